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
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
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
  using namespace option::unread;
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
    for (Option* each : row.on) SwitchOption(*each, true);
    for (Option* each : row.off) SwitchOption(*each, false);
  }
  if (command.variant == "text") GoTo("EditPanel", "Memo5");
  if (command.variant == "tree") GoTo("TextPanel", "TreeView1");
}
const CommandEntry applyPreset{"ApplyPreset", ApplyPreset};

void InitializeSearchEngine(Command&) {
  ResetSearchEngines();
  SwitchOption(option::SwapSearchEngine, true);
}
const CommandEntry initializeSearchEngine{"InitializeSearchEngine", InitializeSearchEngine};

// The log tells of its own end and start.
void SwitchLog(Command&) {
  if (option::RecordLog) AppendLogEntry("ended logging");
  SwitchOption(option::RecordLog, !option::RecordLog);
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

void ShowSourceReadOnlyAndWrapped() {
  Memo* source = SrcPanel().memo;
  if (!source) return;
  source->SetReadOnly(option::ReadOnlySrcPanel);
  source->SetWordWrap(option::ReadOnlySrcPanel);
}

void ShowTreesUnderlined() {
  for (const char* name : {"TreeView1", "TreeView3", "TreeView4"}) {
    if (auto* view = Find<TreeView>(name)) view->SetHotTrack(option::DispTreeUnderlined);
  }
}

void AskForEditor() {
  if (!HasTool("Editor")) RunItem("MenuSetEditor");
}

const struct {
  const Option& option;
  void (*apply)();
} kEffects[] = {
    {option::ReadOnlySrcPanel, ShowSourceReadOnlyAndWrapped},
    {option::DispTreeUnderlined, ShowTreesUnderlined},
    {option::DispCaptionEditPanel, [] { UpdateWindowTitle(); }},
    {option::DispCaptionSrc, [] { UpdateWindowTitle(); }},
    {option::LongTreeView, FitWindowToOption},
    {option::UseViewerToEditComment, AskForEditor},
};

void AfterLoading() {
  // One of these is on whenever the file says nothing of the others.
  if (option::EditByDoubleClick || option::DispSrcByDoubleClick) option::EditCommentByDoubleClick = false;
  ShowSourceReadOnlyAndWrapped();
  ShowTreesUnderlined();
  if (Memo* text = TextPanel().memo) text->SetTabWidth(Settings.tabWidth);
}

void ShowChecks(const MenuItem&) {
  CheckValue("SetTabWidth", std::to_string(Settings.tabWidth));
  CheckValue("StartingOrder", App().copy == 1 ? "1" : "2");
}

const MenuRuleEntry showChecks{"Setting", ShowChecks};

const AtStart followsSwitches{[] {
  AfterSwitching([](const Option& option) {
    for (const auto& row : kEffects) {
      if (&row.option == &option) row.apply();
    }
  });
  AfterLoadingSettings(AfterLoading);
}};

}  // namespace
