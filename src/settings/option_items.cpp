// Options whose menu items do more than switch them.
#include <algorithm>
#include <string>
#include <vector>

#include "base/at_start.h"
#include "platform/control.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "platform/window.h"
#include "settings/app_info.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/log.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/settings_store.h"
#include "settings/system_defaults.h"
#include "settings/tool_paths.h"

namespace {

// Presets: what each of them switches on and off.
struct PresetRow {
  std::string_view variant;
  std::vector<Option*> on, off;
};
const std::vector<PresetRow>& Presets() {
  using namespace option;
  static const std::vector<PresetRow> rows = {
      {"speed", {}, {&DispCaptionSrc, &DispMiniView, &DoNotUseLineNumber, &RedrawOnResize, &UseAttrMenu}},
      {"usual",
       {&DispCaptionSrc, &UseAttrMenu},
       {&DisableEnableControl, &DispMiniView, &DoNotUseLineNumber, &RedrawOnResize}},
      {"display", {&DispCaptionSrc, &UseAttrMenu}, {&DisableEnableControl, &DoNotUseLineNumber, &RedrawOnResize}},
      {"text",
       {&DispCaptionEditPanel, &DragAndDropToEditPanel, &SelectEditPanelOnStartup, &SetLangOnReadingToEditPanel},
       {}},
      {"tree",
       {},
       {&DispCaptionEditPanel, &DragAndDropToEditPanel, &SelectEditPanelOnStartup, &SetLangOnReadingToEditPanel}},
      {"all-sounds", {&PlaySoundOnCompileCompleted, &PlaySoundAfterSrcGen}, {}},
      {"no-sound",
       {},
       {&PlaySoundOnClick2, &PlaySoundOnCompileCompleted, &PlaySoundAfterSrcGen, &PlaySoundOnSearched,
        &PlaySoundOnSearchEnded, &PlaySoundOnEditText, &PlaySoundOnStartRegion}},
  };
  return rows;
}

void GoTo(std::string_view page, std::string_view control) {
  UpdateWindowTitle();
  ActivatePage(page);
  if (Control* target = FindControl(control)) target->Focus();
}

void ApplyPreset(Command& command) {
  for (const PresetRow& row : Presets()) {
    if (command.variant != row.variant) continue;
    for (Option* each : row.on) *each = true;
    for (Option* each : row.off) *each = false;
  }
  if (command.variant == "text") GoTo("EditPanel", "Memo5");
  if (command.variant == "tree") GoTo("TextPanel", "TreeView1");
}
const CommandEntry applyPreset{"ApplyPreset", ApplyPreset};

void InitializeSearchEngine(Command&) {
  ResetSearchEngines();
  option::SwapSearchEngine = true;
}
const CommandEntry initializeSearchEngine{"InitializeSearchEngine", InitializeSearchEngine};

// The log tells of its own end and start.
void SwitchLog(Command&) {
  if (option::RecordLog) AppendLogEntry("ended logging");
  option::RecordLog = !option::RecordLog;
  if (option::RecordLog) AppendLogEntry("started logging");
}
const CommandEntry switchLog{"SwitchLog", SwitchLog};

// The tab stops follow a chosen width at once, the default one with the next start.
void SetTabWidth(Command& command) {
  const bool isDefault = command.variant == "usual";
  Settings.tabWidth = isDefault ? 8 : std::stoi(command.value);
  if (Memo* memo = TextPanel().memo; memo && !isDefault) memo->SetTabWidth(Settings.tabWidth);
}
const CommandEntry setTabWidth{"SetTabWidth", SetTabWidth};

void SetStartingOrder(Command& command) { App().copy = std::stoi(command.value); }
const CommandEntry setStartingOrder{"SetStartingOrder", SetStartingOrder};

// A tall window takes the height of the screen and half of its width.
void FitWindowToOption() {
  Control* window = FindControl("Viewer");
  if (!window) return;
  const ScreenSize screen = GetScreenSize();
  const int height = screen.height - kTaskBar;
  Rect bounds = window->Bounds();
  if (option::LongTreeView == (bounds.height == height)) return;
  bounds.width = screen.width / 2;
  bounds.height = option::LongTreeView ? height : height / 2;
  window->SetBounds(bounds);
}

void ShowSourceReadOnly() {
  if (Memo* source = SrcPanel().memo) source->SetReadOnly(option::ReadOnlySrcPanel);
}

void ShowTreesUnderlined() {
  for (const char* name : {"TreeView1", "TreeView3", "TreeView4"}) {
    if (auto* view = Find<TreeView>(name)) view->SetHotTrack(option::DispTreeUnderlined);
  }
}

void AfterSwitching(const Command& command) {
  const Option* switched = command.item->option;
  if (switched == &option::ReadOnlySrcPanel) {
    ShowSourceReadOnly();
  } else if (switched == &option::DispTreeUnderlined) {
    ShowTreesUnderlined();
  } else if (switched == &option::DispCaptionEditPanel || switched == &option::DispCaptionSrc) {
    UpdateWindowTitle();
  } else if (switched == &option::LongTreeView) {
    FitWindowToOption();
  } else if (switched == &option::UseViewerToEditComment && !HasTool("Editor")) {
    RunItem("MenuSetEditor");
  }
}

void AfterLoading() {
  ShowSourceReadOnly();
  ShowTreesUnderlined();
  if (Memo* text = TextPanel().memo) text->SetTabWidth(Settings.tabWidth);
}

void CheckItemsOfValue(std::string_view menuName, int value) {
  const MenuItem* menu = FindItem(menuName);
  if (!menu) return;
  for (MenuItem* each : menu->children) each->checked = each->value == std::to_string(value);
}

void ShowChecks(const MenuItem&) {
  CheckItemsOfValue("SetTabWidth", Settings.tabWidth);
  CheckItemsOfValue("StartingOrder", App().copy);
}

const MenuRuleEntry showChecks{"Setting", ShowChecks};

const AtStart followsSwitches{[] {
  AfterEachCommand(AfterSwitching);
  AfterLoadingSettings(AfterLoading);
}};

}  // namespace
