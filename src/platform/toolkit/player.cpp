#include "platform/player.h"

#include <QProcess>

#include "platform/process.h"
#include "platform/toolkit/native.h"

namespace {

constexpr const char* kPlayers[] = {"mpv --really-quiet",
                                    "ffplay -autoexit -loglevel quiet",
                                    "mplayer -really-quiet",
                                    "cvlc --play-and-exit",
                                    "paplay",
                                    "pw-play",
                                    "aplay -q"};

QPointer<QProcess> running;

QStringList CommandFor(std::string_view program, const std::string& file) {
  QStringList words = QProcess::splitCommand(ToQt(program));
  for (const char* player : kPlayers) {
    if (!words.empty()) break;
    const QStringList known = QProcess::splitCommand(QString(player));
    if (FindProgram(FromQt(known[0]))) words = known;
  }
  if (!words.empty()) words << ToQt(file);
  return words;
}

std::vector<std::string> Plain(const QStringList& words) {
  std::vector<std::string> plain;
  for (const QString& word : words) plain.push_back(FromQt(word));
  return plain;
}

}  // namespace

bool Play(std::string_view program, const std::string& file, std::function<void()> onEnd) {
  StopPlaying();
  QStringList command = CommandFor(program, file);
  if (command.empty()) return false;
  if (Started().noteOnly) return StartProgram(Plain(command));
  auto* process = new QProcess(qApp);
  running = process;
  process->setStandardOutputFile(QProcess::nullDevice());
  process->setStandardErrorFile(QProcess::nullDevice());
  QObject::connect(process, &QProcess::finished, process, [process, onEnd = std::move(onEnd)] {
    process->deleteLater();
    if (process != running) return;
    running = nullptr;
    if (onEnd) onEnd();
  });
  QObject::connect(qApp, &QCoreApplication::aboutToQuit, process, StopPlaying);
  process->start(command.takeFirst(), command);
  return process->waitForStarted();
}

void StopPlaying() {
  QProcess* process = running;
  running = nullptr;
  if (!process) return;
  process->terminate();
  constexpr int kPatience = 300;
  if (!process->waitForFinished(kPatience)) process->kill();
}

bool IsPlaying() { return running; }

bool PlaySound(std::string_view program, const std::string& file) {
  const QStringList command = CommandFor(program, file);
  return !command.empty() && StartProgram(Plain(command));
}
