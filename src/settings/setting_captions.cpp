// Menu items that show the value they set or use.
#include <string>
#include <string_view>
#include <variant>

#include "base/paths.h"
#include "platform/messages.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

struct CaptionRow {
  std::string_view item;
  std::variant<const StoredList*, const std::string*> value;
  std::string_view noJapanese = "(未設定)", noEnglish = "(not set)";  // where there is none
};
constexpr CaptionRow kCaptions[] = {
    {"SetTimeFormatOfWeblog", &Lists.timeFormatOfWeblogs, "(未設定)", "(undefined)"},
    {"SetTimeFormat", &Lists.timeFormatToMemos, "(未設定)", "(undefined)"},
    {"SetDateFormatOfWeblog", &Lists.dateFormatOfWeblogs},
    {"SetDateFormat", &Lists.dateFormatToMemos},
    {"InsertFormatedDateToMemo", &Lists.dateFormatToMemos, "", ""},
    {"InsertFormatedTimeToMemo", &Lists.timeFormatToMemos, "", ""},
    {"SetDateTimeFormat", &Lists.dateFormatToMemo2s},
    {"SetDateTimeFormat2", &Lists.timeFormatToMemo2s, " (未設定) ", " (undefined)"},
    {"ExtendLinkWithTheSuffix2", &Settings.suffixToExtendLink},
    {"ExtendLinkWithTheSubSuffix2", &Settings.subSuffixToExtendLink},
    {"ExtendLinkWithoutTheSuffix2", &Settings.suffixNotToExtendLink},
    {"ExtendLinkWithoutTheSubSuffix2", &Settings.subSuffixNotToExtendLink},
    {"DefaultExtendLinkWithTheSuffix2ForIntermediateLink", &Settings.defaultSuffixToExtendLinkForIntermediateLink},
    {"DefaultExtendLinkWithTheSubSuffix2ForIntermediateLink",
     &Settings.defaultSubSuffixToExtendLinkForIntermediateLink},
    {"DefaultExtendLinkWithoutTheSuffix2ForIntermediateLink",
     &Settings.defaultSuffixNotToExtendLinkForIntermediateLink},
    {"DefaultExtendLinkWithoutTheSubSuffix2ForIntermediateLink",
     &Settings.defaultSubSuffixNotToExtendLinkForIntermediateLink},
    {"DefaultExtendLinkWithTheSuffix2ForTerminalLink", &Settings.defaultSuffixToExtendLinkForTerminalLink},
    {"DefaultExtendLinkWithTheSubSuffix2ForTerminalLink", &Settings.defaultSubSuffixToExtendLinkForTerminalLink},
    {"DefaultExtendLinkWithoutTheSuffix2ForTerminalLink", &Settings.defaultSuffixNotToExtendLinkForTerminalLink},
    {"DefaultExtendLinkWithoutTheSubSuffix2ForTerminalLink", &Settings.defaultSubSuffixNotToExtendLinkForTerminalLink},
    {"GenCloneWithTheSuffix2", &Settings.suffixToGenClone},
    {"GenCloneWithoutTheSuffix2", &Settings.suffixNotToGenClone},
    {"GenLinkOfFileWithSuffixInDir", &Settings.suffixToLink},
    {"GenLinkOfFileWithoutSuffixInDir", &Settings.suffixNotToLink},
    {"MenuSetServerURL", &Lists.serverURLs},
    {"MenuSetServerDir", &Lists.serverDirs},
    {"MenuSetServer2URL", &Lists.serverURL2s},
    {"MenuSetServer2Dir", &Lists.serverDir2s},
    {"MenuSetServerURLForSearch", &Lists.serverURLForSearchs},
    {"MenuSetServerURLForSearch2", &Lists.serverURLForSearch2s},
    {"MenuSetServerURLForSearch3", &Lists.serverURLForSearch3s},
    {"MenuSetServerURLForSearch4", &Lists.serverURLForSearch4s},
};

void ShowIn(std::string_view item, std::string_view value) { CaptionItem(item, CaptionWith(*FindItem(item), value)); }

std::string InParentheses(std::string_view value) { return "(" + ForMenu(value, 40) + ")"; }

void ShowValues(const MenuItem&) {
  for (const CaptionRow& row : kCaptions) {
    const StoredList* const* list = std::get_if<const StoredList*>(&row.value);
    const std::string& value = list ? (*list)->Current() : *std::get<const std::string*>(row.value);
    ShowIn(row.item, value.empty() ? Say(row.noJapanese, row.noEnglish) : InParentheses(value));
  }
  const std::string& date = Lists.dateFormatToMemos.Current();
  ShowIn("InsertFormatedDateTimeToMemo",
         date.empty() ? "" : "(" + date + " " + Lists.timeFormatToMemos.Current() + ")");
  ShowItem("InsertAuthorToMemo", !Lists.authors.Current().empty());
  if (option::EnterToMove) CaptionItem("MenuAddTrunk2", Say("幹を追加", "Add Trunk"));

  const auto showFile = [](std::string_view item, const std::string& path) {
    ShowIn(item, InParentheses(FileNameOf(path)));
  };
  showFile("AutoBackUp", AutoBackupPath());
  showFile("AutoSave", AutoSavePath());
  const TabPage* panel = FindTextPage(ActivePage());
  if (panel) showFile("FilterBackup", MemoBackupPath(panel->treeName ? TextPanel() : *panel));
}
const MenuRuleEntry showValues{"", ShowValues};

}  // namespace
