#include "app/application.h"

#include <cstdio>

#include "app/main_window.h"
#include "base/encoding.h"
#include "outline/outline_text.h"
#include "outline/title.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/window.h"
#include "platform/worker.h"
#include "settings/menu_model.h"

namespace {
std::function<void()> whenStarted;
}

namespace {

void OpenOutline(const std::string& file) {
  const std::optional<std::string> bytes = ReadFile(file);
  if (!bytes) return ShowMessageLang("ファイルを開けません: " + file, "Can't open the file: " + file);
  Tree& tree = MainTree().tree;
  ParseTreeFile(tree, TextFromFile(*bytes));
  for (Node* node = tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
  tree.ExpandAll(tree.Root());
}

}  // namespace

void WhenStarted(std::function<void()> function) { whenStarted = std::move(function); }

int RunApplication(int argc, char** argv) {
  InitToolkit(argc, argv);
  if (!HasScreen() && !whenStarted) {
    std::fputs("qz: no screen found; a window needs a display (DISPLAY or WAYLAND_DISPLAY)\n", stderr);
    return 1;
  }
  SetJapaneseUI(UserIsInJapan());
  CreateMainWindow();
  BuildMenuBar();
  auto& window = *Find<Window>("Viewer");
  window.onClosed = [] { QuitEventLoop(); };
  window.Show();
  if (argc > 1) OpenOutline(argv[1]);
  if (whenStarted) whenStarted();
  const int status = RunEventLoop();
  WorkerRun::StopAll();
  DestroyMainWindow();
  return status;
}
