// Menu items that show the value they set or use.
#include <string>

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

// The value stands between two texts; without one there is a caption of its own.
struct Wording {
  const char* before;
  const char* after;
  const char* empty;
};
struct CaptionRow {
  const char* item;
  const StoredList* list;
  const std::string* text;
  Wording japanese, english;
};

constexpr Wording kWith1[] = {{"添字1(", ")を含め(&I)", "添字1(未設定)を含め(&I)"},
                              {"including suffix1(", ")(&I)", "including suffix1(not set)(&I)"}};
constexpr Wording kWith2[] = {{"添字2(", ")を含め(&I)", "添字2(未設定)を含め(&I)"},
                              {"including suffix2(", ")(&I)", "including suffix2(not set)(&I)"}};
constexpr Wording kWithout1[] = {{"添字1(", ")を除外し(&E)", "添字1(未設定)を除外し(&E)"},
                                 {"excluding suffix1(", ")(&E)", "excluding suffix1(not set)(&E)"}};
constexpr Wording kWithout2[] = {{"添字2(", ")を除外し(&E)", "添字2(未設定)を除外し(&E)"},
                                 {"excluding suffix2(", ")(&E)", "excluding suffix2(not set)(&E)"}};

const CaptionRow kCaptions[] = {
    {"SetTimeFormatOfWeblog",
     &Lists.timeFormatOfWeblogs,
     nullptr,
     {"ﾌﾞﾛｸﾞ用時刻ﾌｫｰﾏｯﾄ(", ")設定(&F)...", "ﾌﾞﾛｸﾞ用時刻ﾌｫｰﾏｯﾄ(未設定)設定(&F)..."},
     {"Set time format(", ") for blog(&F)...", "Set time format(undefined) for blog(&F)..."}},
    {"SetTimeFormat",
     &Lists.timeFormatToMemos,
     nullptr,
     {"<- 用時刻ﾌｫｰﾏｯﾄ(", ")設定(&F)...", "<- 用時刻ﾌｫｰﾏｯﾄ(未設定)設定(&F)..."},
     {"Set time format(", ") to insert(&F)...", "Set time format(undefined) to insert(&F)..."}},
    {"SetDateFormatOfWeblog",
     &Lists.dateFormatOfWeblogs,
     nullptr,
     {"ﾌﾞﾛｸﾞ用日付ﾌｫｰﾏｯﾄ(", ")設定(&F)...", "ﾌﾞﾛｸﾞ用日付ﾌｫｰﾏｯﾄ(未設定)設定(&F)..."},
     {"Set date format(", ") for blog(&F)...", "Set date format(not set) for blog(&F)..."}},
    {"SetDateFormat",
     &Lists.dateFormatToMemos,
     nullptr,
     {"<- 用日付ﾌｫｰﾏｯﾄ(", ")設定(&F)...", "<- 用日付ﾌｫｰﾏｯﾄ(未設定)設定(&F)..."},
     {"Set date format(", ") to insert(&F)...", "Set date format(not set) to insert(&F)..."}},
    {"InsertFormatedDateToMemo",
     &Lists.dateFormatToMemos,
     nullptr,
     {"日付(", ")(&D)", "日付(&D)"},
     {"Date(", ")(&D)", "Date(&D)"}},
    {"InsertFormatedTimeToMemo",
     &Lists.timeFormatToMemos,
     nullptr,
     {"時刻(", ")(&H)", "時刻(&H)"},
     {"Time(", ")(&H)", "Time(&H)"}},
    {"SetDateTimeFormat",
     &Lists.dateFormatToMemo2s,
     nullptr,
     {"last update 用日付ﾌｫｰﾏｯﾄ(", ")設定(&F)...", "last update 用日付ﾌｫｰﾏｯﾄ(未設定)設定(&F)..."},
     {"Set date format(", ") of last update(&F)...", "Set date format(not set) of last update(&F)..."}},
    {"SetDateTimeFormat2",
     &Lists.timeFormatToMemo2s,
     nullptr,
     {"last update 用時刻ﾌｫｰﾏｯﾄ(", ")設定(&F)...", "last update 用時刻ﾌｫｰﾏｯﾄ (未設定) 設定(&F)..."},
     {"Set time format(", ") of last update(&F)...", "Set time format (undefined) of last update(&F)..."}},
    {"ExtendLinkWithTheSuffix2", nullptr, &Settings.suffixToExtendLink, kWith1[0], kWith1[1]},
    {"ExtendLinkWithTheSubSuffix2", nullptr, &Settings.subSuffixToExtendLink, kWith2[0], kWith2[1]},
    {"ExtendLinkWithoutTheSuffix2", nullptr, &Settings.suffixNotToExtendLink, kWithout1[0], kWithout1[1]},
    {"ExtendLinkWithoutTheSubSuffix2", nullptr, &Settings.subSuffixNotToExtendLink, kWithout2[0], kWithout2[1]},
    {"DefaultExtendLinkWithTheSuffix2ForIntermediateLink", nullptr,
     &Settings.defaultSuffixToExtendLinkForIntermediateLink, kWith1[0], kWith1[1]},
    {"DefaultExtendLinkWithTheSubSuffix2ForIntermediateLink", nullptr,
     &Settings.defaultSubSuffixToExtendLinkForIntermediateLink, kWith2[0], kWith2[1]},
    {"DefaultExtendLinkWithoutTheSuffix2ForIntermediateLink", nullptr,
     &Settings.defaultSuffixNotToExtendLinkForIntermediateLink, kWithout1[0], kWithout1[1]},
    {"DefaultExtendLinkWithoutTheSubSuffix2ForIntermediateLink", nullptr,
     &Settings.defaultSubSuffixNotToExtendLinkForIntermediateLink, kWithout2[0], kWithout2[1]},
    {"DefaultExtendLinkWithTheSuffix2ForTerminalLink", nullptr, &Settings.defaultSuffixToExtendLinkForTerminalLink,
     kWith1[0], kWith1[1]},
    {"DefaultExtendLinkWithTheSubSuffix2ForTerminalLink", nullptr,
     &Settings.defaultSubSuffixToExtendLinkForTerminalLink, kWith2[0], kWith2[1]},
    {"DefaultExtendLinkWithoutTheSuffix2ForTerminalLink", nullptr,
     &Settings.defaultSuffixNotToExtendLinkForTerminalLink, kWithout1[0], kWithout1[1]},
    {"DefaultExtendLinkWithoutTheSubSuffix2ForTerminalLink", nullptr,
     &Settings.defaultSubSuffixNotToExtendLinkForTerminalLink, kWithout2[0], kWithout2[1]},
    {"GenCloneWithTheSuffix2",
     nullptr,
     &Settings.suffixToGenClone,
     {"添字(", ")を含め(&I)", "添字(未設定)を含め(&I)"},
     {"including suffix(", ")(&I)", "including suffix(not set)(&I)"}},
    {"GenCloneWithoutTheSuffix2",
     nullptr,
     &Settings.suffixNotToGenClone,
     {"添字(", ")を除外し(&E)", "添字(未設定)を除外し(&E)"},
     {"excluding suffix(", ")(&E)", "excluding suffix(not set)(&E)"}},
    {"GenLinkOfFileWithSuffixInDir",
     nullptr,
     &Settings.suffixToLink,
     {"添字(", ")を包含し(&I)", "添字(未設定)を包含し(&I)"},
     {"including suffix(", ")(&I)", "including suffix(not set)(&I)"}},
    {"GenLinkOfFileWithoutSuffixInDir",
     nullptr,
     &Settings.suffixNotToLink,
     {"添字(", ")を除外し(&E)", "添字(未設定)を除外し(&E)"},
     {"excluding suffix(", ")(&E)", "excluding suffix(not set)(&E)"}},
    {"MenuSetServerURL",
     &Lists.serverURLs,
     nullptr,
     {"ｻｰﾊﾞ1 URL(", ")(&U)...", "ｻｰﾊﾞ1 URL(未設定)(&U)..."},
     {"server1 URL(", ")(&U)...", "server1 URL(not set)(&U)..."}},
    {"MenuSetServerDir",
     &Lists.serverDirs,
     nullptr,
     {"ｻｰﾊﾞ1 ﾃﾞｨﾚｸﾄﾘ(", ")(&D)...", "ｻｰﾊﾞ1 ﾃﾞｨﾚｸﾄﾘ(未設定)(&D)..."},
     {"server1 dir(", ")(&D)...", "server1 dir(not set)(&D)..."}},
    {"MenuSetServer2URL",
     &Lists.serverURL2s,
     nullptr,
     {"ｻｰﾊﾞ2 URL(", ")(&U)...", "ｻｰﾊﾞ2 URL(未設定)(&U)..."},
     {"server2 URL(", ")(&U)...", "server2 URL(not set)(&U)..."}},
    {"MenuSetServer2Dir",
     &Lists.serverDir2s,
     nullptr,
     {"ｻｰﾊﾞ2 ﾃﾞｨﾚｸﾄﾘ(", ")(&D)...", "ｻｰﾊﾞ2 ﾃﾞｨﾚｸﾄﾘ(未設定)(&D)..."},
     {"server2 dir(", ")(&D)...", "server2 dir(not set)(&D)..."}},
    {"MenuSetHome",
     nullptr,
     &Settings.home,
     {"ﾎｰﾑ(", ")(&H)...", "ﾎｰﾑ(未設定)(&H)..."},
     {"Home(", ")(&H)...", "Home(not set)(&H)..."}},
    {"MenuSetServerURLForSearch",
     &Lists.serverURLForSearchs,
     nullptr,
     {"検索ｴﾝｼﾞﾝ(", ")(&1)...", "検索ｴﾝｼﾞﾝ(未設定)(&1)..."},
     {"Search engine(", ")(&1)...", "Search engine(not set)(&1)..."}},
    {"MenuSetServerURLForSearch2",
     &Lists.serverURLForSearch2s,
     nullptr,
     {"検索ｴﾝｼﾞﾝ2(Ctrl)(", ")(&2)...", "検索ｴﾝｼﾞﾝ2(Ctrl)(未設定)(&2)..."},
     {"Search engine2(Ctrl)(", ")(&2)...", "Search engine2(Ctrl)(not set)(&2)..."}},
    {"MenuSetServerURLForSearch3",
     &Lists.serverURLForSearch3s,
     nullptr,
     {"検索ｴﾝｼﾞﾝ3(Shift)(", ")(&3)...", "検索ｴﾝｼﾞﾝ3(Shift)(未設定)(&3)..."},
     {"Search engine3(Shift)(", ")(&3)...", "Search engine3(Shift)(not set)(&3)..."}},
    {"MenuSetServerURLForSearch4",
     &Lists.serverURLForSearch4s,
     nullptr,
     {"検索ｴﾝｼﾞﾝ4(Shift + Ctrl)(", ")(&4)...", "検索ｴﾝｼﾞﾝ4(Shift + Ctrl)(未設定)(&4)..."},
     {"Search engine4(Shift + Ctrl)(", ")(&4)...", "Search engine4(Shift + Ctrl)(not set)(&4)..."}},
    {"MenuSetServerURLForTrans1",
     &Lists.serverURLForTranss,
     nullptr,
     {"翻訳ｴﾝｼﾞﾝ(", ")(&T)...", "翻訳ｴﾝｼﾞﾝ(未設定)(&T)..."},
     {"Translate engine(", ")(&T)...", "Translate engine(not set)(&T)..."}},
    {"MenuSetServerURLForTrans2",
     &Lists.serverURLForTrans2s,
     nullptr,
     {"翻訳ｴﾝｼﾞﾝ2(", ")(&T)...", "翻訳ｴﾝｼﾞﾝ2(未設定)(&T)..."},
     {"Translate engine2(", ")(&T)...", "Translate engine2(not set)(&T)..."}},
};

constexpr size_t kWidestValue = 40;

std::string CaptionOf(const CaptionRow& row) {
  const Wording& words = JapaneseUI() ? row.japanese : row.english;
  const std::string& value = row.list ? row.list->Current() : *row.text;
  if (value.empty()) return words.empty;
  return words.before + ForMenu(value, kWidestValue) + words.after;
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
