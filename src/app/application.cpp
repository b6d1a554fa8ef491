#include "app/application.h"

#include <cstdio>
#include <filesystem>

#include "app/document_events.h"
#include "app/main_window.h"
#include "app/window_settings.h"
#include "document/open_commands.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/window.h"
#include "platform/worker.h"
#include "settings/caption.h"
#include "settings/menu_model.h"
#include "settings/settings_store.h"

namespace {
std::function<void()> whenStarted;
}

void WhenStarted(std::function<void()> function) { whenStarted = std::move(function); }

int RunApplication(int argc, char** argv) {
  InitToolkit(argc, argv);
  if (!HasScreen() && !whenStarted) {
    std::fputs("qz: no screen found; a window needs a display (DISPLAY or WAYLAND_DISPLAY)\n", stderr);
    return 1;
  }
  SetJapaneseUI(UserIsInJapan());
  CreateMainWindow();
  ConnectDocuments();
  ConnectSettings();
  BuildMenuBar();
  auto& window = *Find<Window>("Viewer");
  window.onClosed = [] {
    const Modifiers keys = HeldKeys();
    CloseSettings(!keys.ctrl && !keys.shift);
    QuitEventLoop();
  };
  window.Show();
  MainTree().view->Focus();
  UpdateWindowTitle();
  if (argc > 1) OpenFileIntoTree(MainTree(), ResolveFile(std::filesystem::current_path().string(), argv[1]));
  if (whenStarted) whenStarted();
  const int status = RunEventLoop();
  WorkerRun::StopAll();
  DestroyMainWindow();
  return status;
}
