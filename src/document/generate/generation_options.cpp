// What the generate menu sets: skins of pages, and the defaults of groups of options.
#include "document/open.h"
#include "platform/files.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/settings.h"

namespace {

struct SkinItem {
  std::string_view item;
  std::string SettingValues::*skin;
};
constexpr SkinItem kSkinItems[] = {
    {"CssForHtmlItem", &SettingValues::cssForHtml},
    {"CssForXslHtmlItem", &SettingValues::cssForXslHtml},
    {"CssForXslTableItem", &SettingValues::cssForXslTable},
};

void ChooseSkin(Command& command) {
  const std::string file = TemplatePath(command.value + "_CSSPart.pat");
  if (command.ctrl && command.shift && FileExists(file)) {  // to edit it
    OpenFileIntoTree(FindFocusedTree(), file);
    return;
  }
  for (const SkinItem& row : kSkinItems) {
    if (command.Is(row.item)) Settings.*row.skin = command.value;
  }
}
const CommandEntry cssForHtmlItemClick{"CssForBookItemClick", ChooseSkin};
const CommandEntry cssForXslHtmlItemClick{"CssForXslHtmlItemClick", ChooseSkin};
const CommandEntry cssForXslTableItemClick{"CssForXslTableItemClick", ChooseSkin};

struct DefaultOption {
  std::string_view item;
  Option& option;
  bool value;
};
const DefaultOption kDefaults[] = {
    {"SetDefaultForHtml", option::OutFileCommentForHtml, false},
    {"SetDefaultForHtml", option::OutIndexForHtml, false},
    {"SetDefaultForHtml", option::OutIndexNumberForHtml, false},
    {"SetDefaultForHtml", option::OutLinkForHtml, false},
    {"SetDefaultForHtml", option::OutTitleForHtml, false},
    {"SetDefaultForHtml", option::OutMarginForHtml, false},
    {"SetDefaultForHtml", option::OutPreForHtml, false},
    {"SetDefaultForHtml", option::OutSvgForHtml, false},
    {"SetDefaultForHtml", option::OutVrmlForHtml, false},
    {"SetDefaultForHtml", option::OutPathForHtml, false},
    {"SetDefaultForHtml", option::ReplaceURLToLinkForHtml, false},
    {"SetDefaultForXsl", option::OutFileNameForXsl, true},
    {"SetDefaultForXsl", option::OutItemNameForXsl, true},
    {"SetDefaultForXsl", option::OutSeqNumForXsl, true},
    {"SetDefaultForXslAsTable", option::OutFileNameForXslAsTable, true},
    {"SetDefaultForXslAsTable", option::OutItemNameForXslAsTable, true},
    {"SetDefaultForXslAsTable", option::OutSeqNumForXslAsTable, true},
    {"SetToDefaultToGenText", option::DeleteLastDot, true},
    {"SetToDefaultToGenText", option::IndentAfterNumbered, true},
    {"SetToDefaultToGenText", option::AlignLineLengthToGenSrc, true},
    {"SetToDefaultToGenText", option::DeleteHtmlTags, true},
    {"SetToDefaultToGenText", option::IndentTxtFile, false},
    {"SetToDefaultToGenText", option::OutCommentPartOnly, false},
};

void SetGenerationDefaults(Command& command) {
  for (const DefaultOption& row : kDefaults) {
    if (command.Is(row.item)) row.option = row.value;
  }
  if (command.Is("SetDefaultForHtml")) {
    Settings.defaultColorScheme = "Clear";
    Settings.cssForHtml = "HTML";
  }
  if (command.Is("SetDefaultForXsl")) Settings.cssForXslHtml = "HTML";
  if (command.Is("SetDefaultForXslAsTable")) Settings.cssForXslTable = "HTML";
  if (command.Is("SetToDefaultToGenText")) Settings.lineLengthToGenSrc = 80;
}
const CommandEntry setDefaultForHtmlClick{"SetDefaultForHtmlClick", SetGenerationDefaults};
const CommandEntry setDefaultForXslClick{"SetDefaultForXslClick", SetGenerationDefaults};
const CommandEntry setDefaultForXslAsTableClick{"SetDefaultForXslAsTableClick", SetGenerationDefaults};
const CommandEntry setToDefaultToGenTextClick{"SetToDefaultToGenTextClick", SetGenerationDefaults};

}  // namespace
