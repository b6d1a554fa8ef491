#include "text/panel_options.h"

#include "document/text_panel.h"
#include "outline/panes.h"
#include "platform/dialogs.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

Document& SideTree() {
  const TabPage* shown = FindPage(ActivePage());
  return shown == &PlayPanel() || shown == &Text2Panel() ? WorkDocument() : LinkDocument();
}
Memo& SideText() { return *PaneOf(SideTree()).text->memo; }

void ChooseBackground(Command&) {
  static Colour background = Settings.treeViewBackGroundColor;
  const auto chosen = AskColour(background);
  if (!chosen) return;
  background = *chosen;
  for (const TabPage* page : {&TextPanel(), &SrcPanel()})
    page->memo->SetColours(Settings.treeViewFontColor, background);
}

const CommandEntry commands[] = {
    {"ToggleNodeNameInText", [](Command&) { ToggleNodeNameInText(SideTree()); }},
    {"ToggleSideWrap", [](Command&) { SideText().SetWordWrap(!SideText().WordWrap()); }},
    {"ChooseBackground", ChooseBackground},
    {"UseDefaultColors", [](Command&) { ShowUsualColours(); }},
};

void ShowChecks(const MenuItem&) {
  CheckItem("ToggleShowNodeName", PaneOf(SideTree()).showNodeName);
  CheckItem("ToggleWrapped", SideText().WordWrap());
}
const MenuRuleEntry showChecks{"PopupMenu3", ShowChecks};

}  // namespace

void ShowUsualColours() {
  for (const TabPage& slot : TextPages)
    slot.memo->SetColours(Settings.treeViewFontColor, Settings.treeViewBackGroundColor);
}
