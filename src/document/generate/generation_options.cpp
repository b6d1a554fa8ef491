// What the generate menu sets: skins of pages, and the defaults of groups of options.
#include "document/lists/list_outline.h"
#include "document/open.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/setting_nodes.h"
#include "outline/styles.h"
#include "platform/files.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/settings.h"

namespace {

struct SkinItem {
  std::string_view variant;
  std::string SettingValues::*skin;
};
constexpr SkinItem kSkinItems[] = {
    {"html", &SettingValues::cssForHtml},
    {"xsl", &SettingValues::cssForXslHtml},
    {"xsl-table", &SettingValues::cssForXslTable},
};

void ChooseSkin(Command& command) {
  const std::string file = TemplatePath(command.value + "_CSSPart.pat");
  if (command.ctrl && command.shift && FileExists(file)) {  // to edit it
    OpenFileIntoTree(FocusedDocument(), file);
    return;
  }
  if (const SkinItem* row = RowOf(kSkinItems, command)) Settings.*row->skin = command.value;
}
const CommandEntry chooseSkin{"ChooseSkin", ChooseSkin};

struct DefaultOption {
  std::string_view variant;
  Option& option;
  bool value;
};
const DefaultOption kDefaults[] = {
    {"html", option::OutFileCommentForHtml, false},
    {"html", option::OutIndexForHtml, false},
    {"html", option::OutIndexNumberForHtml, false},
    {"html", option::OutLinkForHtml, false},
    {"html", option::OutTitleForHtml, false},
    {"html", option::OutMarginForHtml, false},
    {"html", option::OutPreForHtml, false},
    {"html", option::OutSvgForHtml, false},
    {"html", option::OutVrmlForHtml, false},
    {"html", option::OutPathForHtml, false},
    {"html", option::ReplaceURLToLinkForHtml, false},
    {"xsl", option::OutFileNameForXsl, true},
    {"xsl", option::OutItemNameForXsl, true},
    {"xsl", option::OutSeqNumForXsl, true},
    {"xsl-table", option::OutFileNameForXslAsTable, true},
    {"xsl-table", option::OutItemNameForXslAsTable, true},
    {"xsl-table", option::OutSeqNumForXslAsTable, true},
    {"text", option::DeleteLastDot, true},
    {"text", option::IndentAfterNumbered, true},
    {"text", option::AlignLineLengthToGenSrc, true},
    {"text", option::DeleteHtmlTags, true},
    {"text", option::IndentTxtFile, false},
    {"text", option::OutCommentPartOnly, false},
};

void SetGenerationDefaults(Command& command) {
  for (const DefaultOption& row : kDefaults) {
    if (command.variant == row.variant) row.option = row.value;
  }
  if (command.variant == "html") {
    Settings.defaultColorScheme = "Clear";
    Settings.cssForHtml = "HTML";
  }
  if (command.variant == "xsl") Settings.cssForXslHtml = "HTML";
  if (command.variant == "xsl-table") Settings.cssForXslTable = "HTML";
  if (command.variant == "text") Settings.lineLengthToGenSrc = 80;
}
const CommandEntry setGenerationDefaults{"SetGenerationDefaults", SetGenerationDefaults};

// --- Styles of item numbers

// The user keeps them in an outline. The chosen one is that of the document, and of each that names none.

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
