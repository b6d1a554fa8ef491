// The styles of item numbers, as the user keeps them in an outline: the chosen one is that of the document, and of each
// that names none.
#include "document/lists/list_outline.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/setting_nodes.h"
#include "outline/styles.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/settings.h"

namespace {

std::vector<MenuChoice> ListItemNumberStyles(const MenuItem&) {
  constexpr size_t kMost = 20;
  const Node* setting = FindSettingNode(MainDocument().tree, "_itemnumber");
  const std::string now = setting ? GetNodeHeadText(setting) : Settings.currentItemNumberDef;
  std::vector<MenuChoice> choices;
  for (const Style& style : ReadStyles("ItemNumber.pat")) {
    if (choices.size() == kMost) break;
    choices.push_back({MakeAcceleratedCaption(style.name, style.suffix), style.name, style.name == now});
  }
  return choices;
}
const MenuListEntry itemNumberStyles{"ItemNumberStyles", ListItemNumberStyles};

void ChooseItemNumberStyle(Command& command) {
  Settings.currentItemNumberDef = command.value;
  if (Node* setting = FindSettingNode(MainDocument().tree, "_itemnumber")) {
    SetNodeHead(setting, command.value);
    MainDocument().SetModified();
  }
}
const CommandEntry chooseItemNumberStyle{"ChooseItemNumberStyle", ChooseItemNumberStyle};

}  // namespace
