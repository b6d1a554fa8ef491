#include "editing/convert/separate_text.h"

#include <utility>

#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "document/text_panel.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "editing/search/typed_pattern.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/panels.h"
#include "settings/prompts.h"

namespace {

constexpr std::string_view kRuler = "-----";
constexpr size_t kWidestTitle = 250;

// Full-width blanks count.
std::string_view TrimStart(std::string_view text) { return TrimLeft(TrimLeadingBlanks(TrimLeft(text))); }

// What stands from there on, and behind nothing but blanks its whole line.
std::string_view LinesFrom(std::string_view text, size_t at) {
  const size_t line = at == 0 ? 0 : text.rfind('\n', at - 1) + 1;
  const bool startsLine = Trim(text.substr(line, at - line)).empty();
  const std::string_view rest = TrimBlankLines(startsLine ? text.substr(line) : TrimLeadingBlanks(text.substr(at)));
  return TrimLeft(rest).starts_with(kWideBlank) ? TrimStart(rest) : rest;  // it begins a paragraph
}

std::string TitleFrom(std::string_view text) {
  static const Regex blanks("[ \t\r\n]+"), end("(　| )+$");
  return end.ReplaceAll(TrimStart(blanks.ReplaceAll(text, " ")), "");
}

TitleUse UseOf(const Command& command) {
  return command.variant == "keep" ? TitleUse::Kept : command.variant == "take" ? TitleUse::Taken : TitleUse::None;
}

// The node keeps its text and takes the title; what it was called stands before it.
void RenameFromText(Node* node, const SeparatedText& parts, TitleUse use) {
  if (!IsTextNode(node)) {
    CreateNode(Place::Before, node, node->title, GetNodeHeadText(node));
    SetNodeHead(node, "");
  }
  if (use == TitleUse::Taken) SetNodeText(node, TextFromPanel(GetNodeHeadText(node), parts.rest));
  SetNodeName(node, parts.title);  // at the end: a plain text becomes another one with it
}

Node* AddSeparated(Node* node, const SeparatedText& parts, std::string_view head, bool areWords) {
  const bool isRoot = !node->Parent();
  const Place place = isRoot || node->HasChildren() ? Place::FirstChild : Place::After;
  Node* added = CreateTitledNode(place, node, parts.title, parts.rest, areWords);
  if (!head.empty()) SetNodeHead(added, head);
  if (!isRoot) SetNodeKind(added, node->rec.kind);
  return added;
}

void SeparateTextIntoNodes(Command& command) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  Document& document = MainDocument();
  Node* node = document.tree.Selected();
  const Memo& memo = *slot->memo;
  const bool isItsText = slot == PaneOf(document).text;
  const size_t start = memo.SelectionStart(), length = memo.SelectionLength();
  if ((isItsText && memo.ReadOnly()) || (start + length == 0 && IsTextNode(node))) return;

  const TitleUse use = UseOf(command);
  SeparatedText parts = SeparateAt(memo.Text(), start, length, use);
  if (parts.title.empty()) return;
  const bool areWords = ShowsPlainText(*slot), areTitled = areWords && use != TitleUse::None;
  if (areTitled) {
    const std::string words = std::exchange(parts.title, TitleOfWords(node, parts.title));
    if (use == TitleUse::Taken && !parts.title.ends_with(words)) parts.rest.insert(0, words + "\n");
  }
  if (TextWidth(parts.title) > kWidestTitle) {
    const std::string limit = std::to_string(kWidestTitle);
    return ShowMessageLang("名前が長すぎます " + limit + " 文字以下にして下さい",
                           "too long name, need to be < " + limit);
  }

  NoteWordsTakenIn(document, memo.Text(), OriginsOf(*slot));
  const TreeEdit edit(document, Reason::Inserting);
  if (isItsText) {
    const bool mayRename = use != TitleUse::None && node->Parent();
    if (mayRename && parts.fromStart) return RenameFromText(node, parts, use);
    if (mayRename && parts.before.empty()) {
      SetNodeText(node, TextFromPanel(GetNodeHeadText(node), parts.rest));
      SetNodeName(node, parts.title);
      return ActivatePage("TextPanel");
    }
  }
  std::string head;
  if (isItsText) {
    // A bar divides what the head describes; it goes where the bar goes.
    if (!Contains(parts.before, "|") && Contains(parts.rest, "|") && IsTextBlockNode(node)) {
      head = GetNodeHeadText(node);
    }
    SetNodeText(node, TextFromPanel(head.empty() ? GetNodeHeadText(node) : "", parts.before));
  }
  if (areWords && !areTitled) head = kPlainText;
  document.tree.Select(AddSeparated(node, parts, head, areTitled));
  ActivatePage("TextPanel");
}
const CommandEntry separateTextIntoNodes{"SeparateTextIntoNodes", SeparateTextIntoNodes};

// Each match becomes the title of a node that takes the text up to the next one. What stands before the first stays; a
// node of which nothing stays takes that title itself.
void SeparateTextWithPattern(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (!slot || !AskForList(Say("ﾊﾟﾀｰﾝ", "pattern"), Lists.strToSearchs)) return;
  const std::string text = slot->memo->Text();
  const Regex pattern(TypedPattern(Lists.strToSearchs, {.text = text}), Case::Ignore);
  RegexMatch match = pattern.Find(text, slot->memo->SelectionStart() + slot->memo->SelectionLength());
  const bool isItsText = slot == PaneOf(MainDocument()).text;
  if (!match || match.length == 0 || (isItsText && slot->memo->ReadOnly())) return;

  Document& document = MainDocument();
  NoteWordsTakenIn(document, text, OriginsOf(*slot));
  const bool areWords = ShowsPlainText(*slot);
  const TreeEdit edit(document, Reason::Inserting);
  Node* node = document.tree.Selected();
  const std::string before(TrimBlankLines(std::string_view(text).substr(0, match.start)));
  bool takesTitle = isItsText && node->Parent() && before.empty();
  if (isItsText) SetNodeText(node, TextFromPanel(GetNodeHeadText(node), before));
  for (Place place = node->Parent() && !node->HasChildren() ? Place::After : Place::FirstChild; match;) {
    const RegexMatch next = pattern.Find(text, match.End());
    const size_t end = next && next.length > 0 ? next.start : text.size();
    const std::string title = TitleFrom(match.In(text));
    const std::string_view body = LinesFrom(std::string_view(text).substr(0, end), match.End());
    if (takesTitle) {
      SetNodeText(node, TextFromPanel(GetNodeHeadText(node), body));
      SetNodeName(node, areWords ? TitleOfWords(node, title) : title);
      takesTitle = false;
    } else {
      node = CreateTitledNode(place, node, title, body, areWords);
      place = Place::After;
    }
    match = end < text.size() ? next : RegexMatch{};
  }
  document.tree.Select(node);
  ActivatePage("TextPanel");
}
const CommandEntry separateTextWithPattern{"SeparateTextWithPattern", SeparateTextWithPattern};

// Without the rulers and line breaks around it.
std::string_view WithoutRulers(std::string_view text) {
  for (size_t before = text.size() + 1; text.size() < before;) {
    before = text.size();
    for (const std::string_view mark : {kRuler, std::string_view("\n")}) {
      if (text.starts_with(mark)) text.remove_prefix(mark.size());
      if (text.ends_with(mark)) text.remove_suffix(mark.size());
    }
  }
  return text;
}

void ExtractSelectionToNode(Command&) {
  const TabPage* slot = ActiveTextPage();
  const std::string text = slot && !slot->memo->ReadOnly() ? slot->memo->SelectedText() : std::string();
  if (text.empty()) return;
  Document& document = MainDocument();
  NoteWordsTakenIn(document, text, OriginsOf(*slot));
  const std::string_view head = ShowsPlainText(*slot) ? kPlainText : "";
  const TreeEdit edit(document, Reason::Inserting);
  slot->memo->ReplaceSelection("");
  CreateTextNode(Place::After, document.tree.Selected(), WithoutRulers(text), head);
}
const CommandEntry extractSelectionToNode{"ExtractSelectionToNode", ExtractSelectionToNode};

}  // namespace

SeparatedText SeparateAt(std::string_view text, size_t start, size_t length, TitleUse use) {
  if (length > 0 && TrimStart(text.substr(start, length)).empty()) {
    const size_t line = start == 0 ? 0 : text.rfind('\n', start - 1) + 1;
    length = start - line;
    start = line;
  }
  SeparatedText parts;
  parts.before = TrimBlankLines(text.substr(0, start));
  if (parts.before.ends_with(kRuler))
    parts.before = TrimRight(parts.before.substr(0, parts.before.size() - kRuler.size()));
  parts.rest = LinesFrom(text, use == TitleUse::Taken ? start + length : start);
  if (use == TitleUse::None) {
    parts.title = "_text";
  } else if (length > 0) {
    parts.title = TitleFrom(text.substr(start, length));
    parts.fromStart = start == 0;
  } else {
    const std::string rest = parts.rest;
    const TextPair lines = SplitAt(rest, "\n");
    parts.title = TitleFrom(lines.before);
    if (use == TitleUse::Taken) parts.rest = lines.after;
  }
  return parts;
}
