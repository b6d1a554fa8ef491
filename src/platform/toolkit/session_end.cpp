#include "platform/session_end.h"

#include <fcntl.h>
#include <unistd.h>

#include <QApplication>
#include <QSocketNotifier>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <utility>

#include "platform/dialogs.h"
#include "platform/process.h"
#include "platform/toolkit.h"
#include "platform/toolkit/native.h"

namespace {

std::function<void()> keepWork;
std::atomic<pid_t> program = 0;  // this process, and none that it starts
int ends[2];                     // of a pipe: a signal may do no more than write there
constexpr int kNoSignal = 0;

void NoteSignal(int number) {
  const char byte = static_cast<char>(number);
  if (write(ends[1], &byte, 1) != 1) std::_Exit(128 + number);
}

// Nobody is there to answer; but the session may go on after all.
void Keep() {
  if (IsQuitting()) return;  // the user closed the window
  DialogScript before = std::exchange(Script(), {.on = true});
  keepWork();
  Script() = std::move(before);
}

void KeepAndEnd(int status) {
  static bool isEnding = false;
  if (!std::exchange(isEnding, true)) Keep();
  PassSignalOn(SIGTERM);
  std::quick_exit(status);
}

// The main thread ends the program, unless it can't.
void KeepBeforeExit(int status) {
  if (getpid() != program) return;
  if (ui::OnMainThread()) KeepAndEnd(status);
  NoteSignal(kNoSignal);
  for (unsigned patience = 30; patience > 0;) patience = sleep(patience);
}

// An exception that nobody took.
void EndByException() {
  try {
    if (const std::exception_ptr exception = std::current_exception()) std::rethrow_exception(exception);
  } catch (const std::exception& exception) {
    std::fprintf(stderr, "qz: %s\n", exception.what());
  } catch (...) {
  }
  exit(128 + SIGABRT);
}

}  // namespace

void WhenSessionEnds(std::function<void()> function) {
  keepWork = std::move(function);
  program = getpid();
  beforeExit = KeepBeforeExit;
  std::set_terminate(EndByException);
  QObject::connect(
      qApp, &QApplication::commitDataRequest, qApp, [](QSessionManager&) { Keep(); }, Qt::DirectConnection);
  // The session manager has waited for all programs. The toolkit would close the window, which asks.
  qApp->installEventFilter(new EventTarget(qApp, [](QObject*, QEvent* event) {
    if (event->type() == QEvent::Quit) KeepAndEnd(0);
    return false;
  }));
  if (pipe2(ends, O_CLOEXEC | O_NONBLOCK) != 0) return;
  auto* notifier = new QSocketNotifier(ends[0], QSocketNotifier::Read, qApp);
  QObject::connect(notifier, &QSocketNotifier::activated, [] {
    char number;
    if (read(ends[0], &number, 1) != 1) return;
    if (number == kNoSignal) KeepAndEnd(EXIT_FAILURE);
    Keep();
    PassSignalOn(number);
    std::signal(number, SIG_DFL);
    std::raise(number);
  });
  for (const int number : {SIGTERM, SIGHUP, SIGINT}) {
    if (std::signal(number, NoteSignal) == SIG_IGN) std::signal(number, SIG_IGN);  // started by nohup
  }
}
