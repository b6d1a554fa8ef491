#include "platform/session_end.h"

#include <fcntl.h>
#include <unistd.h>

#include <QApplication>
#include <QSocketNotifier>
#include <csignal>

namespace {

int ends[2];  // of a pipe: a signal may do no more than write there

void NoteSignal(int number) {
  const char byte = static_cast<char>(number);
  if (write(ends[1], &byte, 1) != 1) _exit(128 + number);
}

}  // namespace

void WhenSessionEnds(std::function<void()> keepWork) {
  QObject::connect(
      qApp, &QApplication::commitDataRequest, qApp, [keepWork](QSessionManager&) { keepWork(); }, Qt::DirectConnection);
  if (pipe2(ends, O_CLOEXEC | O_NONBLOCK) != 0) return;
  auto* notifier = new QSocketNotifier(ends[0], QSocketNotifier::Read, qApp);
  QObject::connect(notifier, &QSocketNotifier::activated, [keepWork] {
    char number;
    if (read(ends[0], &number, 1) != 1) return;
    keepWork();
    std::signal(number, SIG_DFL);
    std::raise(number);
  });
  for (const int number : {SIGTERM, SIGHUP, SIGINT}) {
    if (std::signal(number, NoteSignal) == SIG_IGN) std::signal(number, SIG_IGN);  // started by nohup
  }
}
