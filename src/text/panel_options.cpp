#include "text/panel_options.h"

#include "document/text_panel.h"
#include "outline/panes.h"
#include "platform/dialogs.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

Document& SideTree() {
  return ActivePage() == PaneOf(WorkDocument()).pageName || ActivePage() == "RefTextPanel" ? WorkDocument()
                                                                                           : LinkDocument();
}
Memo& SideText() { return *FindMemoSlot(PaneOf(SideTree()).memoName)->memo; }

void ShowSourceReadOnlyAndWrapped(Command&) {
  option::PopReadOnly = !option::PopReadOnly;
  option::ReadOnlySrcPanel = option::PopReadOnly.value;
  GetMemo(2)->SetReadOnly(option::PopReadOnly);
  GetMemo(2)->SetWordWrap(option::PopReadOnly);
}

// Black ink is what the desktop has anyway, in its own shade.
Colour Ink() { return Settings.treeViewFontColor == 0 ? kDefaultColour : Settings.treeViewFontColor; }

void ChooseBackground(Command&) {
  static Colour background = Settings.treeViewBackGroundColor;
  const auto chosen = AskColour(background);
  if (!chosen) return;
  background = *chosen;
  for (const int number : {1, 2}) GetMemo(number)->SetColours(Ink(), background);
}

const CommandEntry commands[] = {
    {"ToggleShowNodeNameClick", [](Command&) { ToggleNodeNameInText(SideTree()); }},
    {"ToggleWrappedClick", [](Command&) { SideText().SetWordWrap(!SideText().WordWrap()); }},
    {"PopReadOnlyClick", ShowSourceReadOnlyAndWrapped},
    {"SetBackGroundColorClick", ChooseBackground},
    {"UseDefaultColorsClick", [](Command&) { ShowUsualColours(); }},
};

void ShowChecks(const MenuItem&) {
  CheckItem("ToggleShowNodeName", PaneOf(SideTree()).showNodeName);
  CheckItem("ToggleWrapped", SideText().WordWrap());
}
const struct Registration {
  Registration() { AddMenuRule("PopupMenu3", ShowChecks); }
} registration;

}  // namespace

void ShowUsualColours() {
  for (const MemoSlot& slot : MemoSlots) slot.memo->SetColours(Ink(), Settings.treeViewBackGroundColor);
}
