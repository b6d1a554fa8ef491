#include <unistd.h>

#include <cstdio>
#include <cstdlib>

#include "platform/session_end.h"

// Libraries end the program when they lose the display or the session manager: without a word to anybody, on the thread
// that noticed it. What they call is found here first.
void exit(int status) noexcept {
  if (beforeExit) beforeExit(status);
  std::fflush(nullptr);
  std::quick_exit(status);  // other threads still use what a real one would destroy
}
void _exit(int status) {
  if (beforeExit) beforeExit(status);
  std::_Exit(status);
}
