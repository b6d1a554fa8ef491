#include "settings/prompts.h"

#include <algorithm>
#include <cctype>
#include <optional>

#include "base/japanese.h"
#include "base/text.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/prompt_box.h"
#include "settings/settings.h"

namespace {

std::function<void(const std::string&)> showPage;

enum class Entry : char { Text, Number, Address, Suffix };

struct PromptRow {
  std::string_view variant;
  const char* japanese;
  const char* english;
  int width;
  StoredList* list;  // its first entry is the value; beside one of the next two it is only their history
  Entry entry = Entry::Text;
  std::string* text = nullptr;
  int* number = nullptr;
  Option* option = nullptr;  // switched on with the value
};
const PromptRow kPrompts[] = {
    {"Author", "作者(Author) 設定", "Set Author", 400, &Lists.authors},
    {"MailHeader", "返信ﾒｰﾙ先頭行設定", "Set first line of Reply mail", 600, &Lists.replyMailsFirstLines},
    {"MailCommand", "ﾒｰﾙﾌﾟﾛｸﾞﾗﾑのｺﾏﾝﾄﾞ ([[to]] [[cc]] [[subject]] [[body]] [[file]])",
     "Command for mails ([[to]] [[cc]] [[subject]] [[body]] [[file]])", 600, &Lists.mailCommands},
    {"DefaultCorporation", "返信ﾒｰﾙ先頭行設定", "Set first line of Reply mail", 600, &Lists.replyMailsFirstLines},
    {"SmartDocOpt", "SmartDoc 用ｵﾌﾟｼｮﾝ", "Option for SmartDoc", 400, nullptr, Entry::Text, &Settings.smartDocOpt},
    {"CScriptOpt", "CScript 用ｵﾌﾟｼｮﾝ", "Option for CScript", 400, nullptr, Entry::Text, &Settings.cScriptOpt},
    {"ServerDir", "ｻｰﾊﾞ1用 ﾃﾞｨﾚｸﾄﾘ設定", "Server dir", 400, &Lists.serverDirs},
    {"Server2Dir", "ｻｰﾊﾞ2用 ﾃﾞｨﾚｸﾄﾘ設定", "Server2 dir", 400, &Lists.serverDir2s},
    {"ServerURL", "ｻｰﾊﾞ1 用 URL 設定", "Server1 URL", 400, &Lists.serverURLs, Entry::Address},
    {"Server2URL", "ｻｰﾊﾞ2 用 URL 設定", "Server2 URL", 400, &Lists.serverURL2s, Entry::Address},
    {"ServerURLForSearch", "検索ｴﾝｼﾞﾝ設定", "Search engine", 600, &Lists.serverURLForSearchs, Entry::Address},
    {"ServerURLForSearch2", "検索ｴﾝｼﾞﾝ2設定", "Search engine2", 600, &Lists.serverURLForSearch2s, Entry::Address},
    {"ServerURLForSearch3", "検索ｴﾝｼﾞﾝ3設定", "Search engine3", 600, &Lists.serverURLForSearch3s, Entry::Address},
    {"ServerURLForSearch4", "検索ｴﾝｼﾞﾝ4設定", "Search engine4", 600, &Lists.serverURLForSearch4s, Entry::Address},
    {"ServerURLForTrans1", "翻訳ｴﾝｼﾞﾝ設定", "Translation engine", 600, &Lists.serverURLForTranss, Entry::Address},
    {"ServerURLForTrans2", "翻訳ｴﾝｼﾞﾝ2設定", "Translation engine2", 600, &Lists.serverURLForTrans2s, Entry::Address},
    {"DateFormat", "ﾃｷｽﾄ挿入用日付ﾌｫｰﾏｯﾄ設定", "Set date format", 300, &Lists.dateFormatToMemos},
    {"TimeFormat", "ﾃｷｽﾄ挿入用時刻ﾌｫｰﾏｯﾄ設定", "Set time format", 300, &Lists.timeFormatToMemos},
    {"DateFormatOfWeblog", "ﾌﾞﾛｸﾞ用日付ﾌｫｰﾏｯﾄ設定", "Set date format for blog", 300, &Lists.dateFormatOfWeblogs},
    {"TimeFormatOfWeblog", "ﾌﾞﾛｸﾞ用時刻ﾌｫｰﾏｯﾄ設定", "Set time format for weblog", 300, &Lists.timeFormatOfWeblogs},
    {"DateTimeFormat", "last update 用日付ﾌｫｰﾏｯﾄ設定", "Set date format of last update", 300,
     &Lists.dateFormatToMemo2s},
    {"DateTimeFormat2", "last update 用時刻ﾌｫｰﾏｯﾄ設定", "Set time format of last update", 300,
     &Lists.timeFormatToMemo2s},
    {"PrefixOfDateLabel", "日付ﾗﾍﾞﾙ用ﾌﾟﾚﾌｨｯｸｽ設定", "Set prefix of date label", 300, nullptr, Entry::Text,
     &Settings.prefixOfDateLabel},
    {"PrefixOfTimeLabel", "時刻ﾗﾍﾞﾙ用ﾌﾟﾚﾌｨｯｸｽ設定", "Set prefix of Time label", 300, nullptr, Entry::Text,
     &Settings.prefixOfTimeLabel},
    {"HeaderChars", "先頭文字設定", "Set header chars", 300, &Lists.headerChars},
    {"JpegQuality", "圧縮品質設定", "Compression Quality", 300, nullptr, Entry::Number, &Settings.jpegQuality},
    {"ThumbNailWidth", "ｻﾑﾈｰﾙ幅設定", "Thumb nail width", 300, &Lists.thumbNailWidths, Entry::Number},
    {"Pause", "ﾎﾟｰｽﾞ時間設定", "Pause", 300, nullptr, Entry::Number, &Settings.pause},
    {"LineLength", "行幅設定", "Line width", 300, &Lists.lineLengths, Entry::Number, nullptr, &Settings.lineLength},
    {"LineLengthForRef", "参照用行幅設定", "Line width for ref", 300, &Lists.lineLengths, Entry::Number, nullptr,
     &Settings.lineLengthForRef},
    {"LineLengthToGenSrc", "行幅設定", "Line width", 300, &Lists.lineLengths, Entry::Number, nullptr,
     &Settings.lineLengthToGenSrc},
    {"SuffixToLink", "含め指定用添字設定", "suffix to include", 300, &Lists.suffixes, Entry::Suffix,
     &Settings.suffixToLink, nullptr, &option::GenLinkOfFileWithSuffixInDir},
    {"SuffixToExtendLink", "含め指定1用添字設定", "suffix1 to include", 300, &Lists.suffixes, Entry::Suffix,
     &Settings.suffixToExtendLink, nullptr, &option::ExtendLinkWithTheSuffix2},
    {"SubSuffixToExtendLink", "含め指定用添字2設定", "suffix2 to include", 300, &Lists.suffixes, Entry::Suffix,
     &Settings.subSuffixToExtendLink, nullptr, &option::ExtendLinkWithTheSubSuffix2},
    {"DefaultSuffixToGenClone", "含め指定用添字設定", "suffix to include", 300, &Lists.suffixes, Entry::Suffix,
     &Settings.defaultSuffixToGenClone, nullptr, &option::DefaultGenCloneWithTheSuffix2},
    {"SuffixToGenClone", "含め指定用添字設定", "suffix to include", 300, &Lists.suffixes, Entry::Suffix,
     &Settings.suffixToGenClone, nullptr, &option::GenCloneWithTheSuffix2},
    {"SuffixNotToLink", "除外指定用添字設定", "suffix to exclude", 300, &Lists.suffixNotes, Entry::Suffix,
     &Settings.suffixNotToLink, nullptr, &option::GenLinkOfFileWithoutSuffixInDir},
    {"SuffixNotToExtendLink", "除外指定用添字1設定", "suffix1 to exclude", 300, &Lists.suffixNotes, Entry::Suffix,
     &Settings.suffixNotToExtendLink, nullptr, &option::ExtendLinkWithoutTheSuffix2},
    {"SubSuffixNotToExtendLink", "除外指定用添字2設定", "suffix2 to exclude", 300, &Lists.suffixNotes, Entry::Suffix,
     &Settings.subSuffixNotToExtendLink, nullptr, &option::ExtendLinkWithoutTheSubSuffix2},
    {"DefaultSuffixNotToGenClone", "除外指定用添字設定", "suffix to exclude", 300, &Lists.suffixNotes, Entry::Suffix,
     &Settings.defaultSuffixNotToGenClone, nullptr, &option::DefaultGenCloneWithoutTheSuffix2},
    {"SuffixNotToGenClone", "除外指定用添字設定", "suffix to exclude", 300, &Lists.suffixNotes, Entry::Suffix,
     &Settings.suffixNotToGenClone, nullptr, &option::GenCloneWithoutTheSuffix2},
    {"DefaultSuffixToExtendLinkForIntermediateLink", "含め指定1用添字設定", "suffix1 to include", 300, &Lists.suffixes,
     Entry::Suffix, &Settings.defaultSuffixToExtendLinkForIntermediateLink, nullptr,
     &option::DefaultExtendLinkWithTheSuffix2ForIntermediateLink},
    {"DefaultSubSuffixToExtendLinkForIntermediateLink", "含め指定用添字2設定", "suffix2 to include", 300,
     &Lists.suffixes, Entry::Suffix, &Settings.defaultSubSuffixToExtendLinkForIntermediateLink, nullptr,
     &option::DefaultExtendLinkWithTheSubSuffix2ForIntermediateLink},
    {"DefaultSuffixNotToExtendLinkForIntermediateLink", "除外指定用添字1設定", "suffix1 to exclude", 300,
     &Lists.suffixNotes, Entry::Suffix, &Settings.defaultSuffixNotToExtendLinkForIntermediateLink, nullptr,
     &option::DefaultExtendLinkWithoutTheSuffix2ForIntermediateLink},
    {"DefaultSubSuffixNotToExtendLinkForIntermediateLink", "除外指定用添字2設定", "suffix2 to exclude", 300,
     &Lists.suffixNotes, Entry::Suffix, &Settings.defaultSubSuffixNotToExtendLinkForIntermediateLink, nullptr,
     &option::DefaultExtendLinkWithoutTheSubSuffix2ForIntermediateLink},
    {"DefaultSuffixToExtendLinkForTerminalLink", "含め指定1用添字設定", "suffix1 to include", 300, &Lists.suffixes,
     Entry::Suffix, &Settings.defaultSuffixToExtendLinkForTerminalLink, nullptr,
     &option::DefaultExtendLinkWithTheSuffix2ForTerminalLink},
    {"DefaultSubSuffixToExtendLinkForTerminalLink", "含め指定用添字2設定", "suffix2 to include", 300, &Lists.suffixes,
     Entry::Suffix, &Settings.defaultSubSuffixToExtendLinkForTerminalLink, nullptr,
     &option::DefaultExtendLinkWithTheSubSuffix2ForTerminalLink},
    {"DefaultSuffixNotToExtendLinkForTerminalLink", "除外指定用添字1設定", "suffix1 to exclude", 300,
     &Lists.suffixNotes, Entry::Suffix, &Settings.defaultSuffixNotToExtendLinkForTerminalLink, nullptr,
     &option::DefaultExtendLinkWithoutTheSuffix2ForTerminalLink},
    {"DefaultSubSuffixNotToExtendLinkForTerminalLink", "除外指定用添字2設定", "suffix2 to exclude", 300,
     &Lists.suffixNotes, Entry::Suffix, &Settings.defaultSubSuffixNotToExtendLinkForTerminalLink, nullptr,
     &option::DefaultExtendLinkWithoutTheSubSuffix2ForTerminalLink},
};

// The place of the search word is marked by a bar.
std::string PageOf(const std::string& address) {
  const TextPair parts = SplitAt(address, "|");
  return std::string(parts.before).append(parts.after);
}

std::vector<std::string> HistoryOf(const StoredList* list) {
  std::vector<std::string> history;
  if (!list) return history;
  for (const StoredEntry& each : list->entries) {
    if (!each.key.empty()) history.push_back(each.key);
  }
  return history;
}

// What was typed, as it is kept; nothing when it can't be.
std::optional<std::string> Checked(std::string text, Entry entry) {
  if (entry == Entry::Number) {
    text = ToHalfWidth(text);  // as an input method writes figures
    const auto number = ToNumber(text);
    if (!number || *number < 0 || std::to_string(*number) != text) return std::nullopt;
  }
  // "htm" means ".htm"; an expression stays as it is.
  const auto isWord = [](char c) { return std::isalnum(static_cast<unsigned char>(c)); };
  if (entry == Entry::Suffix && std::ranges::all_of(text, isWord) && !text.empty()) text.insert(0, ".");
  return text;
}

void EditSetting(Command& command) {
  const auto* row = RowOf(kPrompts, command);
  if (!row) return;
  std::string text = row->number ? std::to_string(*row->number) : row->text ? *row->text : row->list->Current();
  if (row->entry == Entry::Address && (command.ctrl || command.shift)) {
    if (!text.empty() && showPage) showPage(PageOf(text));
    return;
  }
  Prompt prompt{
      .caption = Say(row->japanese, row->english), .fields = {{{}, text, HistoryOf(row->list)}}, .width = row->width};
  if (!AskText(prompt)) return;
  const auto checked = Checked(prompt.fields.front().text, row->entry);
  if (!checked) return;
  if (row->number) *row->number = std::stoi(*checked);
  if (row->text) *row->text = *checked;
  if (row->list) row->list->SetCurrent(*checked);
  if (row->option) SwitchOption(*row->option, true);
}
const CommandEntry editSetting{"EditSetting", EditSetting};

bool AskForFields(Prompt& prompt, const std::vector<StoredList*>& lists, Modifiers* keysAtClose) {
  if (!AskText(prompt)) return false;
  for (size_t i = 0; i < lists.size(); ++i) lists[i]->SetCurrent(prompt.fields[i].text);
  if (keysAtClose) *keysAtClose = prompt.keysAtClose;
  return true;
}

}  // namespace

bool AskForList(std::string_view caption, StoredList& list, int width, Modifiers* keysAtClose) {
  return AskForLists(caption, {&list}, width, keysAtClose);
}

bool AskForLists(std::string_view caption, const std::vector<StoredList*>& lists, int width, Modifiers* keysAtClose) {
  Prompt prompt{.caption = std::string(caption), .fields = {}, .width = width};
  for (const StoredList* list : lists) prompt.fields.push_back({{}, list->Current(), HistoryOf(list)});
  const std::string_view name = lists.front()->row.name;
  prompt.isPattern = name.starts_with("strTo") || name == "grepStrs";
  return AskForFields(prompt, lists, keysAtClose);
}

bool AskForSearch(std::string_view caption, StoredList& find, SearchLimits& limits) {
  Prompt prompt{.caption = std::string(caption),
                .fields = {{{}, find.Current(), HistoryOf(&find)}},
                .width = 400,
                .isPattern = true,
                .withoutCommentedOut = limits.withoutCommentedOut};
  if (!AskForFields(prompt, {&find}, &limits.keys)) return false;
  limits.withoutCommentedOut = *prompt.withoutCommentedOut;
  return true;
}

bool AskForFindAndReplace(std::string_view caption, StoredList& find, StoredList& replace, SearchLimits* limits,
                          Begins begins) {
  Prompt prompt{.caption = std::string(caption),
                .fields = {{Say("検索する文字列", "Search for"), find.Current(), HistoryOf(&find)},
                           {Say("置換後の文字列", "Replace with"), replace.Current(), HistoryOf(&replace)}},
                .width = 400,
                .isPattern = true,
                .startsBehind = begins != Begins::InFirst};
  if (begins == Begins::InQuotes) prompt.fields[1].caret = 1;
  if (limits) prompt.withoutCommentedOut = limits->withoutCommentedOut;
  const bool confirmed = AskText(prompt);
  if (confirmed) find.SetCurrent(prompt.fields[0].text);
  replace.SetCurrent(prompt.fields[1].text);
  if (!confirmed) return false;
  if (limits) *limits = {prompt.keysAtClose, *prompt.withoutCommentedOut};
  if (prompt.editedFavourite == 0) return true;
  // The box was only used to edit a favourite: nothing is to be replaced.
  Lists.replaces.Remove(static_cast<size_t>(prompt.editedFavourite) - 1);
  AddReplacePattern(find.Current(), replace.Current());
  return false;
}

std::optional<std::string> AskForText(std::string_view caption, std::string_view proposed, const StoredList* history,
                                      int width, Modifiers* keysAtClose) {
  Prompt prompt{
      .caption = std::string(caption), .fields = {{{}, std::string(proposed), HistoryOf(history)}}, .width = width};
  prompt.isNumber = history == &Lists.lineNumbers;
  if (!AskText(prompt)) return std::nullopt;
  if (keysAtClose) *keysAtClose = prompt.keysAtClose;
  const std::string& text = prompt.fields.front().text;
  return prompt.isNumber ? ToHalfWidth(text) : text;
}

void ShowSettingPagesWith(std::function<void(const std::string&)> function) { showPage = std::move(function); }

ProposedText::ProposedText(std::string_view proposed) : text(proposed) {
  if (const size_t at = text.find(kInsertionMark); at != text.npos) mark = at;
}

std::string ProposedText::WithoutMark() const {
  std::string plain = text;
  if (mark) plain.erase(*mark, kInsertionMark.size());
  return plain;
}

std::optional<std::string> PromptForArgument(std::string_view japanese, std::string_view english,
                                             const ProposedText& proposed, bool quiet, StoredList& history) {
  if (quiet && !proposed.mark) return proposed.text;
  PromptField field{
      .label = {}, .text = proposed.WithoutMark(), .history = HistoryOf(&history), .caret = proposed.mark};
  if (quiet && field.text.empty()) {
    field.text = history.Current();
    field.caret.reset();
  }
  Prompt prompt{.caption = Say(japanese, english), .fields = {field}, .width = 500};
  if (!AskText(prompt)) return std::nullopt;
  history.SetCurrent(prompt.fields.front().text);
  return prompt.fields.front().text;
}
