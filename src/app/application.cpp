#include "app/application.h"

#include <cstdio>
#include <filesystem>
#include <optional>
#include <string>
#include <thread>

#include "app/command_line.h"
#include "app/document_events.h"
#include "app/main_window.h"
#include "app/shutdown.h"
#include "app/startup.h"
#include "app/window_settings.h"
#include "base/japanese.h"
#include "base/paths.h"
#include "document/backups.h"
#include "document/text_panel.h"
#include "editing/events.h"
#include "outline/panes.h"
#include "outline/pictures.h"
#include "outline/setting_nodes.h"
#include "outline/title.h"
#include "platform/delay_loading.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/session_end.h"
#include "platform/toolkit.h"
#include "platform/window.h"
#include "platform/worker.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/settings_store.h"

namespace {

// --- What the program does by itself while it is open

constexpr int kMinute = 60'000;
constexpr int kBackupMinutes = 5;

void LogIdleTime() {
  static int seen = 0, ticks = 0;
  if (option::RecordLog) {
    if (SelectionStamp() == seen) {
      ++ticks;
    } else if (ticks > 0) {
      AppendLogEntry("idled over " + std::to_string(ticks * kBackupMinutes) + " minutes");
      ticks = 0;
    }
  }
  seen = SelectionStamp();
}

void BackupAndIdleTick() {
  if (Busy::With(Reason::Loading)) return;
  BackUpEdits();
  KeepTexts(false);
  LogIdleTime();
}

// The desktop doesn't tell when the user lets go of the window: it has come to rest then.
constexpr int kRest = 400;
void SnapMovedWindow() {
  FindTimer("MovedTimer")->SetEnabled(false);
  Command command;
  FindCommand("SnapWindow")(command);
}

// One at a time: the largest takes a tenth of a second.
constexpr int kPause = 1000;
void LoadModuleAhead() {
  if (!LoadNextModule()) FindTimer("ModulesTimer")->SetEnabled(false);
}

struct Timers {
  Timer backup{"Timer1", kBackupMinutes* kMinute, BackupAndIdleTick};
  Timer save{"Timer3", 60 * kMinute, AutoSaveTree};
  Timer moved{"MovedTimer", kRest, SnapMovedWindow};
  Timer modules{"ModulesTimer", kPause, LoadModuleAhead, Timer::Waits::ForRest};
};
std::optional<Timers> timers;

// What the program does by itself while it is open: back up, save every hour, log how long nobody worked.
void StartTimers() {
  timers.emplace();
  timers->backup.SetEnabled(true);
  timers->save.SetEnabled(true);
  timers->modules.SetEnabled(!Script().on);  // a scenario says when
}

void StopTimers() { timers.reset(); }

std::function<void()> whenStarted;

void PrepareTrees() {
  for (Document& document : Documents) {
    ResetDocumentSettings(document);
    ParseNodeTitle(document.tree.Root());
    UpdateNodeImage(document.tree.Root());
  }
  MainDocument().language = LangCodeFromName(Settings.lang);
  WorkDocument().language = LangCodeFromName(Settings.lang2);
  MainDocument().fileName = CombinePath(FolderOf(Settings.prevOpenFile), kNewFileName);
}

void ShowWindow() {
  TheWindow().Show();
  if (option::SelectEditPanelOnStartup) {
    ActivatePage("EditPanel");
    EditPanel().memo->Focus();
  } else if (const Control* focused = FocusedControl(); !focused || !FindPage(focused->Name())) {
    // Nothing was opened to be worked in. A message leaves the keyboard to the window, and that to the address box.
    PaneOf(MainDocument()).view->Focus();
  }
}

// False when the program is not wanted after all.
bool Start(const CommandLine& line) {
  const Busy busy(Reason::StartingUp);
  App().copy = TakeInstanceNumber();
  LoadSettings();
  // The date of the settings tells a crash from an end in order, also in the first run of all.
  if (!FileExists(SettingsFile())) CloseSettings(false);
  PrepareTrees();
  BuildMenuBar();
  AppendLogEntry("logged in");
  for (Document& document : Documents) ShowNodeText(document, document.tree.Root());
  BringBackTexts();
  if (!OpenStartDocument(line)) return false;
  ShowWindow();
  StartTimers();
  WhenSessionEnds(KeepWork);
  return true;
}

int RunBatchAlone(const CommandLine& line) {
  const Busy busy(Reason::Batch);
  PassSignalsOn();
  Script().on = true;  // nobody is there to answer
  LoadSettings();
  PrepareTrees();
  MainDocument().generatesSource = Settings.prevIsGenSrc;
  return RunBatch(line);
}

int Refuse(const std::string& why) {
  std::fprintf(stderr, "qz: %s\n", why.c_str());
  return 1;
}

}  // namespace

void WhenStarted(std::function<void()> function) { whenStarted = std::move(function); }

int RunApplication(int argc, char** argv) {
  PrepareProcess();
  const CommandLine line =
      ParseCommandLine({argv + 1, argv + std::max(argc, 1)}, std::filesystem::current_path().string());
  SetJapaneseUI(UserIsInJapan());
  App().documentRoleName = line.roleName;
  std::jthread menus;
  try {
    // Without it there are no menus, and a first start would make an empty folder of templates for good.
    if (const std::string data = ShippedDataFolder(); !FolderExists(data + "/menus")) {
      const std::string why =
          Say(data + " がありません。QZ をもう一度ｲﾝｽﾄｰﾙしてください。", data + " is missing. Install QZ again.");
      if (!line.IsBatch() && HasScreen()) ShowWarning(why);
      return Refuse(why);
    }
    if (line.mode == "/S") return RunBatchAlone(line);  // writes files: it needs no window, nor the toolkit behind it
    ReadFontsAhead();
    menus = std::jthread([] { TopMenus(); });  // reads them, meanwhile
    InitToolkit(argc, argv);
  } catch (const MissingModule& missing) {
    return Refuse(missing.what());
  }
  if (!HasScreen() && !whenStarted && !line.IsBatch()) {
    return Refuse("no screen found; a window needs a display (DISPLAY or WAYLAND_DISPLAY)");
  }
  CreateMainWindow();
  ConnectDocuments();
  ConnectSettings();

  int status = 0;
  if (line.IsBatch()) {
    status = RunBatchAlone(line);
  } else if (Start(line)) {
    UpdateWindowTitle();
    if (whenStarted) whenStarted();
    status = RunEventLoop();
    StopTimers();
    CleanUp();
  }
  WorkerRun::StopAll();
  DestroyMainWindow();
  return status;
}
