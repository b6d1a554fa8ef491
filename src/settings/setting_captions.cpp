// Menu items that show the value they set or use.
#include <string>
#include <string_view>
#include <variant>

#include "base/paths.h"
#include "base/text.h"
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
  std::string_view japanese, english;  // the value stands in place of the bar, in parentheses
  std::string_view noJapanese = "(未設定)", noEnglish = "(not set)";  // or this, where there is none
};
constexpr CaptionRow kCaptions[] = {
    {"SetTimeFormatOfWeblog", &Lists.timeFormatOfWeblogs, "ﾌﾞﾛｸﾞ用時刻ﾌｫｰﾏｯﾄ|設定(&F)...",
     "Set time format| for blog(&F)...", "(未設定)", "(undefined)"},
    {"SetTimeFormat", &Lists.timeFormatToMemos, "<- 用時刻ﾌｫｰﾏｯﾄ|設定(&F)...", "Set time format| to insert(&F)...",
     "(未設定)", "(undefined)"},
    {"SetDateFormatOfWeblog", &Lists.dateFormatOfWeblogs, "ﾌﾞﾛｸﾞ用日付ﾌｫｰﾏｯﾄ|設定(&F)...",
     "Set date format| for blog(&F)..."},
    {"SetDateFormat", &Lists.dateFormatToMemos, "<- 用日付ﾌｫｰﾏｯﾄ|設定(&F)...", "Set date format| to insert(&F)..."},
    {"InsertFormatedDateToMemo", &Lists.dateFormatToMemos, "日付|(&D)", "Date|(&D)", "", ""},
    {"InsertFormatedTimeToMemo", &Lists.timeFormatToMemos, "時刻|(&H)", "Time|(&H)", "", ""},
    {"SetDateTimeFormat", &Lists.dateFormatToMemo2s, "last update 用日付ﾌｫｰﾏｯﾄ|設定(&F)...",
     "Set date format| of last update(&F)..."},
    {"SetDateTimeFormat2", &Lists.timeFormatToMemo2s, "last update 用時刻ﾌｫｰﾏｯﾄ|設定(&F)...",
     "Set time format| of last update(&F)...", " (未設定) ", " (undefined)"},
    {"ExtendLinkWithTheSuffix2", &Settings.suffixToExtendLink, "添字1|を含め(&I)", "including suffix1|(&I)"},
    {"ExtendLinkWithTheSubSuffix2", &Settings.subSuffixToExtendLink, "添字2|を含め(&I)", "including suffix2|(&I)"},
    {"ExtendLinkWithoutTheSuffix2", &Settings.suffixNotToExtendLink, "添字1|を除外し(&E)", "excluding suffix1|(&E)"},
    {"ExtendLinkWithoutTheSubSuffix2", &Settings.subSuffixNotToExtendLink, "添字2|を除外し(&E)",
     "excluding suffix2|(&E)"},
    {"DefaultExtendLinkWithTheSuffix2ForIntermediateLink", &Settings.defaultSuffixToExtendLinkForIntermediateLink,
     "添字1|を含め(&I)", "including suffix1|(&I)"},
    {"DefaultExtendLinkWithTheSubSuffix2ForIntermediateLink", &Settings.defaultSubSuffixToExtendLinkForIntermediateLink,
     "添字2|を含め(&I)", "including suffix2|(&I)"},
    {"DefaultExtendLinkWithoutTheSuffix2ForIntermediateLink", &Settings.defaultSuffixNotToExtendLinkForIntermediateLink,
     "添字1|を除外し(&E)", "excluding suffix1|(&E)"},
    {"DefaultExtendLinkWithoutTheSubSuffix2ForIntermediateLink",
     &Settings.defaultSubSuffixNotToExtendLinkForIntermediateLink, "添字2|を除外し(&E)", "excluding suffix2|(&E)"},
    {"DefaultExtendLinkWithTheSuffix2ForTerminalLink", &Settings.defaultSuffixToExtendLinkForTerminalLink,
     "添字1|を含め(&I)", "including suffix1|(&I)"},
    {"DefaultExtendLinkWithTheSubSuffix2ForTerminalLink", &Settings.defaultSubSuffixToExtendLinkForTerminalLink,
     "添字2|を含め(&I)", "including suffix2|(&I)"},
    {"DefaultExtendLinkWithoutTheSuffix2ForTerminalLink", &Settings.defaultSuffixNotToExtendLinkForTerminalLink,
     "添字1|を除外し(&E)", "excluding suffix1|(&E)"},
    {"DefaultExtendLinkWithoutTheSubSuffix2ForTerminalLink", &Settings.defaultSubSuffixNotToExtendLinkForTerminalLink,
     "添字2|を除外し(&E)", "excluding suffix2|(&E)"},
    {"GenCloneWithTheSuffix2", &Settings.suffixToGenClone, "添字|を含め(&I)", "including suffix|(&I)"},
    {"GenCloneWithoutTheSuffix2", &Settings.suffixNotToGenClone, "添字|を除外し(&E)", "excluding suffix|(&E)"},
    {"GenLinkOfFileWithSuffixInDir", &Settings.suffixToLink, "添字|を包含し(&I)", "including suffix|(&I)"},
    {"GenLinkOfFileWithoutSuffixInDir", &Settings.suffixNotToLink, "添字|を除外し(&E)", "excluding suffix|(&E)"},
    {"MenuSetServerURL", &Lists.serverURLs, "ｻｰﾊﾞ1 URL|(&U)...", "server1 URL|(&U)..."},
    {"MenuSetServerDir", &Lists.serverDirs, "ｻｰﾊﾞ1 ﾃﾞｨﾚｸﾄﾘ|(&D)...", "server1 dir|(&D)..."},
    {"MenuSetServer2URL", &Lists.serverURL2s, "ｻｰﾊﾞ2 URL|(&U)...", "server2 URL|(&U)..."},
    {"MenuSetServer2Dir", &Lists.serverDir2s, "ｻｰﾊﾞ2 ﾃﾞｨﾚｸﾄﾘ|(&D)...", "server2 dir|(&D)..."},
    {"MenuSetHome", &Settings.home, "ﾎｰﾑ|(&H)...", "Home|(&H)..."},
    {"MenuSetServerURLForSearch", &Lists.serverURLForSearchs, "検索ｴﾝｼﾞﾝ|(&1)...", "Search engine|(&1)..."},
    {"MenuSetServerURLForSearch2", &Lists.serverURLForSearch2s, "検索ｴﾝｼﾞﾝ2(Ctrl)|(&2)...",
     "Search engine2(Ctrl)|(&2)..."},
    {"MenuSetServerURLForSearch3", &Lists.serverURLForSearch3s, "検索ｴﾝｼﾞﾝ3(Shift)|(&3)...",
     "Search engine3(Shift)|(&3)..."},
    {"MenuSetServerURLForSearch4", &Lists.serverURLForSearch4s, "検索ｴﾝｼﾞﾝ4(Shift + Ctrl)|(&4)...",
     "Search engine4(Shift + Ctrl)|(&4)..."},
    {"MenuSetServerURLForTrans1", &Lists.serverURLForTranss, "翻訳ｴﾝｼﾞﾝ|(&T)...", "Translate engine|(&T)..."},
    {"MenuSetServerURLForTrans2", &Lists.serverURLForTrans2s, "翻訳ｴﾝｼﾞﾝ2|(&T)...", "Translate engine2|(&T)..."},
};

constexpr size_t kWidestValue = 40;

std::string CaptionOf(const CaptionRow& row) {
  const StoredList* const* list = std::get_if<const StoredList*>(&row.value);
  const std::string& value = list ? (*list)->Current() : *std::get<const std::string*>(row.value);
  const std::string shown = "(" + ForMenu(value, kWidestValue) + ")";
  return ReplaceAll(Say(row.japanese, row.english), "|", value.empty() ? Say(row.noJapanese, row.noEnglish) : shown);
}

void ShowValues(const MenuItem&) {
  for (const CaptionRow& row : kCaptions) CaptionItem(row.item, CaptionOf(row));

  const std::string& date = Lists.dateFormatToMemos.Current();
  std::string dateTime = Say("日時", "Date time");
  if (!date.empty()) dateTime += "(" + date + " " + Lists.timeFormatToMemos.Current() + ")";
  CaptionItem("InsertFormatedDateTimeToMemo", dateTime + "(&O)");
  CaptionItem("InsertCurrentURLFromBrowser",
              (option::UseIEAsBrowser ? "IE" : "Netscape") + Say(" -> URL参照(&R)", " -> URL ref(&R)"));
  ShowItem("InsertAuthorToMemo", !Lists.authors.Current().empty());

  const std::string addTrunk = Say("幹を追加", "Add Trunk");
  CaptionItem("MenuAddTrunk2", option::EnterToMove ? addTrunk : addTrunk + "(Enter)");

  const auto ownFile = [](const std::string& path) { return "(" + ForMenu(FileNameOf(path), kWidestValue) + ")"; };
  CaptionItem("AutoBackUp", Say("自動ﾊﾞｯｸｱｯﾌﾟ", "Auto backup") + ownFile(AutoBackupPath()) + "(&A)");
  CaptionItem("AutoSave", Say("自動ｾｰﾌﾞ", "Auto save") + ownFile(AutoSavePath()) + "(&2)");
  const TabPage* panel = FindTextPage(ActivePage());
  if (panel && panel->treeName) panel = &TextPanel();
  CaptionItem("FilterBackup", Say("ﾌｨﾙﾀ/ｺﾋﾟｰ/ﾍﾟｰｽﾄｵｰﾙ/D&&D/置換/実行時ﾊﾞｯｸｱｯﾌﾟ",
                                  "Backup on filtering/copying/pasting all/D&&D/replacing/executing") +
                                  (panel ? ownFile(MemoBackupPath(*panel)) : "") + "(&F)");
}
const MenuRuleEntry showValues{"", ShowValues};

}  // namespace
