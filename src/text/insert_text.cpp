#include "text/insert_text.h"

#include <algorithm>
#include <optional>

#include "base/html_text.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "editing/page_link.h"
#include "outline/completion.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/placeholders.h"
#include "platform/clock.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "text/cut_commands.h"
#include "text/indentation.h"
#include "text/line_width.h"

namespace {

// The last word of a line, with a dot before it, or an opening bracket.
std::string_view WordAtEnd(std::string_view line) {
  static const Regex word("((\\.)?([^\t \\)\\]\\>\\(\\[\\<\\.])+|[\\(\\[\\<])$");
  const RegexMatch match = word.Find(line);
  std::string_view found = match ? match.In(line) : std::string_view();
  for (const std::string_view end : {"）", "」", "。", "　"}) {
    if (const size_t at = found.rfind(end); at != found.npos) found.remove_prefix(at + end.size());
  }
  return found;
}

std::optional<std::string> Complete(const PanelText& panel, std::string_view word) {
  const Memo* memo = panel.slot->memo;
  const auto ask = [&](std::string_view line) {
    return CompleteLastWord({.language = GetMemoLanguage(memo), .line = line, .memo = memo});
  };
  if (const Completion completion = ask(word); completion.found) return completion.text;
  const bool isDotted = word.starts_with('.');
  const Completion other = ask(isDotted ? std::string(word.substr(1)) : "." + std::string(word));
  if (!other.found || other.text.empty()) return std::nullopt;
  return isDotted ? "." + other.text : other.text.substr(1);
}

// A bar marks the place of the caret, "\|" is a bar.
struct Unbarred {
  std::string text;
  size_t caret;
};
Unbarred WithoutBars(std::string_view text) {
  Unbarred answer{{}, text.npos};
  for (size_t i = 0; i < text.size(); ++i) {
    if (text.substr(i).starts_with("\\|")) {
      answer.text += text[++i];
    } else if (text[i] == '|' && answer.caret == text.npos) {
      answer.caret = answer.text.size();
    } else {
      answer.text += text[i];
    }
  }
  answer.caret = std::min(answer.caret, answer.text.size());
  return answer;
}

// --- The commands that insert dates, blocks, quotations and links, and the pasting ones.

std::string Today(std::string_view format) { return FormatDate(Now(), format, JapaneseUI()); }
std::string MemoDate() { return Today(Lists.dateFormatToMemos.Current()); }
std::string MemoTime() { return Today(Lists.timeFormatToMemos.Current()); }

constexpr std::string_view kQuoteOpen = "<div class=\"ref\">\n", kQuoteClose = "\n</div>";

struct TextRow {
  std::string_view variant;
  std::string (*text)(const PanelText&);
};
constexpr TextRow kTexts[] = {
    {"line", [](const PanelText&) -> std::string { return "\n"; }},
    {"line-in-quotation",
     [](const PanelText& panel) {
       return std::string("</div>\n\n<div class=\"ref\">") + (panel.length > 0 ? "" : "\n");
     }},
    {"ruler", [](const PanelText&) -> std::string { return "-----\n\n"; }},
    {"author", [](const PanelText&) { return ExpandMacros(MainDocument(), "[[Author]]"); }},
    {"date", [](const PanelText&) { return Today("yyyy/m/d"); }},
    {"iso-date", [](const PanelText&) { return Today("yyyy-mm-dd"); }},
    {"formatted-date", [](const PanelText&) { return MemoDate(); }},
    {"formatted-time", [](const PanelText&) { return MemoTime(); }},
    {"formatted-date-and-time", [](const PanelText&) { return MemoDate() + " " + MemoTime(); }},
    {"indent", [](const PanelText& panel) { return GetMemoIndent(panel.slot->memo); }},
};

// Quotations of what is on the clipboard.

std::string WithoutFirstIndent(std::string_view text) {
  const std::string_view indent = text.substr(0, text.size() - TrimLeadingBlanks(text).size());
  std::vector<std::string> lines = Split(text, "\n");
  for (std::string& line : lines) {
    if (line.starts_with(indent)) line.erase(0, indent.size());
  }
  return std::string(TrimLeft(Join(lines, "\n")));
}

std::string AsQuotation(std::string_view text) { return EscapeMarkup(WithoutFirstIndent(TrimRight(text))); }

std::string Wrapped(std::string_view text) {
  std::vector<std::string> lines = Split(text, "\n");
  for (std::string& line : lines) {
    line = WrapTextToWidth(line, static_cast<size_t>(std::max(1, Settings.lineLengthForRef)), true);
  }
  return Join(lines, "\n");
}

std::vector<std::string> Paragraphs(std::string_view text) {
  static const Regex leadingBlanks("^( |　)+");
  std::vector<std::string> paragraphs;
  for (const std::string& each : Split(leadingBlanks.ReplaceAll(text, ""), "\n\n")) {
    if (!Trim(each).empty()) paragraphs.push_back(AsQuotation(Wrapped(each)));
  }
  return paragraphs;
}

std::string QuotedParagraphs(std::string_view text) {
  std::vector<std::string> blocks = Paragraphs(text);
  for (std::string& block : blocks) block.insert(0, kQuoteOpen).append(kQuoteClose);
  return Join(blocks, "\n\n") + "\n";
}

std::string QuotedAsOne(std::string_view text) {
  static const Regex breaks("\n+");
  const std::string lines = breaks.ReplaceAll(Join(Paragraphs(text), "\n"), "\n");
  return std::string(kQuoteOpen).append(lines).append(kQuoteClose).append("\n");
}

struct QuotationRow {
  std::string_view variant;
  std::string_view open, close;  // of the empty block that an empty clipboard gives
  std::string (*quote)(std::string_view text);
};
constexpr QuotationRow kQuotations[] = {
    {"quoted-paragraphs", "<div class=\"ref\">", "</div>", QuotedParagraphs},
    {"quotation", "<div class=\"ref\">", "</div>", QuotedAsOne},
    {"preformatted", "<pre>", "</pre>",
     [](std::string_view text) { return "<pre>\n" + AsQuotation(text) + "\n</pre>\n"; }},
    {"between-rulers", "-----", "-----",
     [](std::string_view text) { return "-----\n\n" + AsQuotation(Wrapped(text)) + "\n\n-----\n\n"; }},
};

void InsertQuotation(PanelText& panel, const QuotationRow& row) {
  const std::string clipboard = ClipboardText();
  const std::string_view text = TrimRight(clipboard);
  if (!text.empty()) return InsertText(panel, row.quote(text));
  InsertText(panel, std::string(row.open).append("\n\n").append(row.close));
  panel.PlaceCaret(panel.start - row.close.size() - 1);
}

struct LinkRow {
  std::string_view variant;
  std::string (LinkedPage::*form)() const;
};
constexpr LinkRow kLinks[] = {
    {"link", &LinkedPage::InBrackets},
    {"anchor", &LinkedPage::Anchor},
    {"page", &LinkedPage::Lines},
};

// The selection names the link; of a link in brackets only its title.
std::string SelectedTitle(const PanelText& panel) {
  const std::string_view text = panel.Selected();
  if (!option::UseSelectedPartAsTitle || Contains(text, "\n")) return {};
  const bool isLink = text.starts_with("[[") && text.ends_with("]]") && Contains(text, "!");
  return std::string(isLink ? text.substr(2, text.rfind('!') - 2) : text);
}

// Replaces the word before the caret by what the completion lists have for it. False when they have nothing.
bool CompleteWordAtCaret(PanelText& panel) {
  if (Contains(panel.Selected(), "\n")) return false;
  const size_t lineStart = panel.LineStart(panel.start);
  const std::string line = panel.text.substr(lineStart, panel.start - lineStart);
  const std::string_view word = WordAtEnd(line);
  std::optional<std::string> found = word.empty() ? std::nullopt : Complete(panel, word);
  if (!found) return false;
  const std::string_view before = std::string_view(line).substr(0, line.size() - word.size());
  if (before.ends_with('<') && found->starts_with('<')) found->erase(0, 1);
  const size_t indent = line.size() - TrimLeft(line).size();
  const Unbarred answer = WithoutBars(ReplaceAll(*found, kLineMark, "\n" + std::string(indent, ' ')));
  const size_t start = panel.start - word.size();
  panel.Replace(start, word.size() + panel.length, answer.text);
  panel.PlaceCaret(start + answer.caret);
  return true;
}

// A tag that was begun is completed instead.
bool InsertLink(PanelText& panel, const LinkRow& row) {
  static const Regex begunTag("<[a-zA-Z]*$");
  const size_t line = panel.LineStart(panel.start);
  if (panel.length == 0 && begunTag.Matches(panel.text.substr(line, panel.start - line))) {
    return CompleteWordAtCaret(panel);
  }
  const bool isOfNode = panel.slot == &TextPanel();
  const LinkedPage link =
      LinkToCurrentPage(isOfNode ? MainDocument().fileName : GetActiveDocumentFileName(), SelectedTitle(panel));
  if (link) InsertText(panel, (link.*row.form)());
  return static_cast<bool>(link);
}

// An address that was copied in another browser.
bool InsertCopiedAddress(PanelText& panel) {
  const std::string address = ReplaceAll(ReplaceAll(Trim(ClipboardText()), "!", "%21"), "]]", "%5D%5D");
  if (!IsUrl(address) || Contains(address, "\n")) return false;
  const bool isTitle = panel.length > 0 && !panel.Selected().starts_with("[[") && !Contains(panel.Selected(), "\n");
  const std::string title = isTitle ? std::string(panel.Selected()) : BaseNameOf(address);
  InsertText(panel, "[[" + title + std::string(GetFileTypeLabel(address)) + "!" + address + "]]");
  return true;
}

bool InsertIntoPanel(PanelText& panel, Command& command) {
  if (command.variant == "completion") return CompleteWordAtCaret(panel);
  if (command.variant == "copied-address") return InsertCopiedAddress(panel);
  if (const LinkRow* row = RowOf(kLinks, command)) return InsertLink(panel, *row);
  if (const QuotationRow* row = RowOf(kQuotations, command)) return InsertQuotation(panel, *row), true;
  const TextRow* row = RowOf(kTexts, command);
  if (row) InsertText(panel, row->text(panel));
  return row;
}

std::string WithoutLeftSpaces(std::string_view text) {
  static const Regex blanks("^( |　|\t)+");
  return blanks.ReplaceAll(text, "");
}

bool PasteIntoPanel(PanelText& panel, Command& command) {
  std::string text = command.variant == "local" ? LocalClipboard() : ClipboardText();
  for (const std::string_view lineBreak : {"\r\n", "\r", "\v"}) text = ReplaceAll(text, lineBreak, "\n");
  if (text.empty()) return false;
  if (panel.slot->memo->onPaste) panel.slot->memo->onPaste(text);
  if (command.variant == "without-indents") text = WithoutLeftSpaces(text);
  InsertText(panel, text);
  if (command.variant == "to-the-left") {
    panel.start -= text.size();
    panel.length = text.size();
    MoveToLeftEnd(panel);
    if (panel.length > 0) panel.PlaceCaret(panel.End());
  }
  return true;
}

const CommandEntry commands[] = {
    {"InsertIntoPanel", Edits<InsertIntoPanel>},
    {"PasteIntoPanel", Edits<PasteIntoPanel>},
};

}  // namespace

void InsertText(PanelText& panel, std::string_view text) {
  if (panel.AllSelected()) {
    BackUpText(*panel.slot);
    panel.text.clear();
    panel.PlaceCaret(0);
  } else if (panel.length > 0) {
    DeleteSelection(panel, true);
  }
  panel.Replace(panel.start, 0, text);
}
