#include "settings/settings_store.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/encoding.h"
#include "platform/files.h"
#include "platform/ini_file.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/key_assignment.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/shared_files.h"
#include "settings/stored_values.h"
#include "settings/system_defaults.h"
#include "settings/tool_paths.h"

std::string SettingsFile() { return SettingsFolder() + "/QZ.INI"; }

namespace {

struct Store {
  bool loaded = false;
  SharedValues values;
  std::unordered_map<const StoredList*, std::vector<StoredEntry>> lists;  // as the files had them
};
Store store;

// Filled before the program starts, by whoever keeps a setting.
struct Hooks {
  std::vector<std::function<void()>> afterLoading, beforeSaving;
};
Hooks& AllHooks() {
  static Hooks hooks;
  return hooks;
}

// The files, by the home of the lists in them.
struct Files {
  IniFile settings{SettingsFile()};
  IniFile histories{SettingsFolder() + "/QZHIST.INI"};
  IniFile hidden{SettingsFolder() + "/QZHIDDENBOOKMARK.INI"};

  IniFile* Of(const StoredList& list) {
    switch (list.row.home) {
      case ListHome::Settings:
        return &settings;
      case ListHome::Histories:
        return &histories;
      case ListHome::Hidden:
        return &hidden;
      case ListHome::None:
        break;
    }
    return nullptr;
  }
};

Values AllValues() {
  Values values = ValuesToStore();
  for (auto& each : ToolPathsToStore()) values.push_back(std::move(each));
  return values;
}

// A pattern may grow beyond what a line of some settings files holds; then it has a file of its own as well.
constexpr size_t kLongPattern = 2000;
struct LongPattern {
  StoredList& list;
  const char* file;
};
const LongPattern kLongPatterns[] = {{Lists.strToReplacesToDel, "_MaskToDel"},
                                     {Lists.strToSearchsToDel, "_MaskToDel2"}};

void LoadLongPatterns() {
  for (const auto& [list, file] : kLongPatterns) {
    if (list.Current().size() <= kLongPattern) continue;
    if (const auto bytes = ReadFile(TemplatePath(file))) list.entries.front().key = TextFromFile(*bytes);
  }
}

void SaveLongPatterns() {
  for (const auto& [list, file] : kLongPatterns) {
    if (list.Current().size() > kLongPattern) WriteFile(TemplatePath(file), TextToFile(list.Current()));
  }
}

void LoadLists(Files& files) {
  for (StoredList* list : AllLists()) {
    list->entries.clear();
    const bool used = list->row.home != ListHome::Hidden || Settings.registedHiddenBookMark;
    if (const IniFile* file = files.Of(*list); file && used && list->row.read) list->Load(*file);
    store.lists[list] = list->entries;
  }
  if (!files.histories.Read("NumOfKeywords")) ResetKeywordList();
  if (Lists.replaces.entries.empty()) ResetReplaceList();
  LoadLongPatterns();
}

void SaveLists(Files& files) {
  for (StoredList* list : AllLists()) {
    IniFile* file = files.Of(*list);
    if (!file) continue;
    if (list->row.home == ListHome::Hidden && list->entries.empty() && !Settings.registedHiddenBookMark) continue;
    std::vector<StoredEntry>& before = store.lists[list];
    if (list->row.read) {
      StoredList theirs{list->row, {}};
      theirs.Load(*file);
      // A list that was never stored is no list that the other copy emptied.
      if (file->Read(std::string("NumOf") + list->row.count)) {
        list->entries = MergeEntries(list->entries, before, theirs.entries);
        if (list->entries.size() > list->row.capacity) list->entries.resize(list->row.capacity);
      }
    }
    list->Save(*file);
    before = list->entries;
  }
}

// A backup that is newer than QZ.INI tells the next start of a crash, whoever saves the settings meanwhile. Copies that
// end together do it one after the other. One that ends in order has made its own old.
class KeptBackups {
 public:
  KeptBackups() = default;
  ~KeptBackups() {
    for (int copy = 0; before_ && copy <= kMostBackups; ++copy) {
      const std::string backup = AutoBackupPath(copy);
      if (const auto written = FileTime(backup); written && *written >= *before_) MakeNewerThan(settings_, backup);
    }
  }
  KeptBackups(const KeptBackups&) = delete;

 private:
  const FolderLock alone_{TemplatesFolder()};
  const std::string settings_ = SettingsFile();
  const std::optional<int64_t> before_ = FileTime(settings_);
};

// The settings and the place of the window. Gives what went wrong, or empty.
std::string SaveAll(bool withWindow) {
  const KeptBackups kept;
  std::string error = SaveSettings();
  if (withWindow) SaveWindowGeometry();
  return error;
}

void TellFailure(const std::string& error) {
  if (error.empty()) return;
  ShowWarning(Say("設定を保存できませんでした", "The settings could not be saved") + "\n" + error);
}

// "UpdateRegistry" keeps the place of the window as it was saved last.
void SaveSettingsCommand(Command& command) {
  ShowTitleMessage("ﾚｼﾞｽﾄﾘにｾｰﾌﾞ中...", "Saving to registry...");
  const std::string error = SaveAll(command.variant == "with-window");
  UpdateWindowTitle();
  if (!error.empty()) return TellFailure(error);
  ShowStatus(Say("設定を保存しました", "Saved the settings"));
}
const CommandEntry saveSettingsCommand{"SaveSettingsCommand", SaveSettingsCommand};

void LoadSettingsCommand(Command&) {
  LoadSettings();
  UpdateWindowTitle();
  ShowStatus(Say("設定を読み出しました", "Restored the settings"));
}
const CommandEntry loadSettingsCommand{"LoadSettingsCommand", LoadSettingsCommand};

void RunAll(const std::vector<std::function<void()>>& functions) {
  for (const auto& each : functions) each();
}

}  // namespace

void AfterLoadingSettings(std::function<void()> function) { AllHooks().afterLoading.push_back(std::move(function)); }
void BeforeSavingSettings(std::function<void()> function) { AllHooks().beforeSaving.push_back(std::move(function)); }

void LoadSettings() {
  if (!Busy::With(Reason::Batch)) ReadKeyAssignments();  // they belong to menus, which nobody opens there
  Files files;
  LoadValues(files.settings);
  LoadToolPaths(files.settings);
  LoadLists(files);
  CompleteSettings();
  Settings.viewFont = JapaneseUI() ? "ＭＳ ゴシック" : "Courier New";
  Settings.viewFontSize = 8;

  if (!Busy::With(Reason::Batch)) store.values.Remember(files.settings, AllValues());  // to save them
  store.loaded = true;
  RunAll(AllHooks().afterLoading);
}

std::string SaveSettings() {
  if (!store.loaded || Busy::With(Reason::Batch)) return {};
  RunAll(AllHooks().beforeSaving);
  WriteKeyAssignments();
  Files files;
  SaveLists(files);
  SaveLongPatterns();
  // Also the last one that was deleted must go from its file.
  if (Settings.registedHiddenBookMark || !Lists.hiddenBookMarks.entries.empty()) {
    Settings.registedHiddenBookMark |= files.hidden.Save().empty();
  }
  store.values.Write(files.settings, AllValues());
  files.settings.Write("MySeq", std::max(Settings.mySeq, files.settings.ReadNumber("MySeq", 0)));
  const std::string error = files.histories.Save();
  const std::string settingsError = files.settings.Save();
  return error.empty() ? settingsError : error;
}

void SaveWindowGeometry() {
  if (!store.loaded || Busy::With(Reason::Batch)) return;
  RunAll(AllHooks().beforeSaving);
  IniFile file(SettingsFile());
  const Rect& window = Settings.windowBounds;
  file.Write("Height", window.height);
  file.Write("Width", window.width);
  file.Write("Top", window.top);
  file.Write("Left", window.left);
  if (option::SaveConfigOnExit) {
    file.Write("Panel1Width", Settings.panel1Width);
    if (!Settings.inTreeViewMode) file.Write("ScrollBox1Height", Settings.scrollBox1Height);
  }
  file.Write("SavedClientWidth", Settings.savedClientWidth);
  file.Save();
}

void CloseSettings(bool save) {
  if (save && store.loaded && !Busy::With(Reason::Batch)) {
    ShowTitleMessage("ﾚｼﾞｽﾄﾘにｾｰﾌﾞ中...", "Saving to registry...");
    return TellFailure(SaveAll(true));
  }
  const KeptBackups kept;
  IniFile file(SettingsFile());
  file.Write("Dummy", true);
  file.Save();
}

void SaveSettingsForOthers() { SaveAll(true); }

void OpenInOtherCopy(const std::vector<std::string>& arguments) {
  SaveSettingsForOthers();
  setenv(kStartersFolder, TemporaryFolder().c_str(), 1);
  StartAnotherCopy(arguments);
}
