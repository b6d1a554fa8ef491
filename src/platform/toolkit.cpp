// What a run without a window asks of the toolkit, which isn't loaded to answer that.
#include "platform/toolkit.h"

#include <dlfcn.h>

#include <thread>

static const std::thread::id mainThread = std::this_thread::get_id();

static std::jthread fontReader;

void ReadFontsAhead() {
  if (toolkitRuns) return;
  fontReader = std::jthread([] {
    void* library = dlopen("libfontconfig.so.1", RTLD_LAZY);
    if (void* read = library ? dlsym(library, "FcInit") : nullptr) reinterpret_cast<int (*)()>(read)();
  });
}
void WaitForFonts() {
  if (fontReader.joinable()) fontReader.join();
}

ScreenSize GetScreenSize() {
  // Nobody looks at a screen, but settings have values that depend on it.
  return toolkitRuns ? SizeOfScreen() : ScreenSize{1024, 768};
}

BusyCursor::BusyCursor() : shown_(toolkitRuns) {
  if (shown_) ShowHourglass(true);
}
BusyCursor::~BusyCursor() {
  if (shown_) ShowHourglass(false);
}

bool ui::OnMainThread() { return !toolkitRuns || std::this_thread::get_id() == mainThread; }

bool ui::Call(const std::function<void()>& function) {
  if (!OnMainThread()) return CallFromWorker(function);
  function();
  return true;
}
