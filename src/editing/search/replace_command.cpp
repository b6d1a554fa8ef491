// The commands that replace in the nodes of a tree, and those that copy or delete the nodes that match.
#include <algorithm>

#include "base/html_text.h"
#include "base/language_facts.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/higher_folders.h"
#include "editing/clipboard.h"
#include "editing/edit.h"
#include "editing/rename.h"
#include "editing/search/replace_nodes.h"
#include "editing/search/tree_search.h"
#include "editing/search/typed_pattern.h"
#include "editing/title_editor.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/moved_names.h"
#include "outline/names.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/prompts.h"

namespace {

enum class Action { Replace, Copy, Delete, DeleteOthers };
enum class Range { Subtree, Node, Following, ToEnd, SameLevel, SamePlace };
struct ReplaceItem {
  std::string_view variant;
  Action action = Action::Replace;
  Range range = Range::Subtree;
  ReplaceIn where = ReplaceIn::All;
  bool visibleOnly = false;
  bool expression = false;
  bool fromNote = false;  // which can be that of the root
};
constexpr ReplaceItem kItems[] = {
    {.variant = "copy", .action = Action::Copy},
    {.variant = "delete", .action = Action::Delete},
    {.variant = "delete-commented-out", .action = Action::Delete},
    {.variant = "delete-others", .action = Action::DeleteOthers},
    {.variant = "node", .range = Range::Node},
    {.variant = "following", .range = Range::Following},
    {.variant = "following-names", .range = Range::Following, .where = ReplaceIn::Names},
    {.variant = "to-end", .range = Range::ToEnd},
    {.variant = "to-end-names", .range = Range::ToEnd, .where = ReplaceIn::Names},
    {.variant = "same-place", .range = Range::SamePlace},
    {.variant = "same-level", .range = Range::SameLevel},
    {.variant = "names", .where = ReplaceIn::Names},
    {.variant = "texts", .where = ReplaceIn::Texts},
    {.variant = "types", .where = ReplaceIn::Types},
    {.variant = "visible", .visibleOnly = true},
    {.variant = "expression", .expression = true},
    {.variant = "expression-following", .range = Range::Following, .expression = true},
    {.variant = "expression-to-end", .range = Range::ToEnd, .expression = true},
};

constexpr std::string_view kKindPatterns[] = {"\\(in\\)", "\\(out\\)", "\\(inout\\)", "\\(\\)"};

// "_text" means the program's own rows, as no other word does.
bool HoldsKind(std::string_view pattern) {
  return IsOwnRow.Holds(pattern) ||
         std::ranges::any_of(kKindPatterns, [&](std::string_view kind) { return Contains(pattern, kind); });
}
// "//" and "%%" divide the parts of a line; those of an address don't.
bool HoldsSeparator(std::string_view text) {
  return Contains(ReplaceAll(text, "://", ""), "//") || Contains(text, "%%");
}

// --- The nodes in question

struct NodeSpan {
  Node* first;
  Node* end;  // behind the last one; null at the end of the tree
};

RowsToReplace RowsOf(Document& document, Range range) {
  return range == Range::Node ? RowsToReplace{document.tree.Selected()} : TakeRowsToReplace(document);
}

NodeSpan SpanOf(const RowsToReplace& rows, Range range) {
  if (range == Range::Node) return {rows.first, rows.first->Next()};
  if (rows.lastMarked) return {rows.first, rows.lastMarked->NextOutside()};
  const bool toEnd = range == Range::ToEnd || range == Range::SameLevel || range == Range::SamePlace;
  if (toEnd || !option::ReplaceInTree) return {rows.first, nullptr};
  const Node* top = range == Range::Following && rows.first->Parent() ? rows.first->Parent() : rows.first.Get();
  return {rows.first, top->NextOutside()};
}

std::vector<Node*> NodesIn(const NodeSpan& span, Range range, const PassedOver& skip) {
  const Tree& tree = span.first->Owner();
  const size_t end = span.end ? tree.IndexOf(span.end) : tree.Count();
  const size_t place = span.first->Parent() ? span.first->SiblingIndex() : 0;
  std::vector<Node*> nodes;
  const Node* before = nullptr;  // at the same level
  size_t index = 0;
  for (Node* node = span.first; node && tree.IndexOf(node) < end; node = NextSearched(node, skip)) {
    if (!node->Parent()) continue;
    if (range == Range::SameLevel || range == Range::SamePlace) {
      if (node->Level() != span.first->Level()) continue;
      index = before && node->PrevSibling() == before ? index + 1 : node->SiblingIndex();
      before = node;
      if (range == Range::SamePlace && index != place) continue;
    }
    nodes.push_back(node);
  }
  return nodes;
}

// --- Copying and deleting

bool Matches(const Node* node, const SearchWords& words, std::string_view pattern) {
  const bool kinds = HoldsKind(pattern);
  const bool isWhole = kinds || HoldsSeparator(pattern);
  if ((isWhole || !IsOwnRow(node)) && words.Match(isWhole ? DisplayedTitle(node) : node->rec.name)) return true;
  if (!kinds && words.Match(GetNodeHeadText(node))) return true;
  const std::string body = DecodeLineBreaks(Contains(pattern, "%%") ? node->text : GetNodeBodyText(node));
  return !body.empty() && words.Match(body);
}

// A cell says something of its row, whose others would stand in the wrong columns without it.
bool MatchesWithCells(const Node* node, const SearchWords& words, std::string_view pattern) {
  if (Matches(node, words, pattern)) return true;
  const Node* cell = node->FirstChild();
  while (cell && !(IsCell(cell) && Matches(cell, words, pattern))) cell = cell->NextSibling();
  return cell;
}

// All of them together can be pasted at once. What is deleted comes with its subtree, and stays on the clipboard.
void TakeMatches(Document& document, const std::vector<Node*>& nodes, std::string_view pattern, Action action) {
  const SearchWords words(pattern, false);
  std::vector<Node*> taken;
  std::string text;
  bool found = false, stays = false;
  const Node* row = nullptr;  // the last one before its cells
  for (Node* node : nodes) {
    if (IsCell(node) && node->Parent() == row) continue;
    if (node->HasChildren() && IsCell(node->FirstChild())) row = node;
    const bool matches = MatchesWithCells(node, words, pattern);
    const bool inTaken = action != Action::Copy && !taken.empty() && node->IsInside(taken.back());
    found |= matches;
    stays |= matches && !inTaken;
    if (inTaken || matches == (action == Action::DeleteOthers)) continue;
    taken.push_back(node);
    text += TextOfNodes({node}, false, taken.front()->Level() - node->Level());
  }
  if (!found || taken.empty()) return ReportSearch(found);  // what stands nowhere has no others
  if (action == Action::DeleteOthers && !stays &&
      !ConfirmLoss("ﾏｯﾁするﾉｰﾄﾞは全てﾏｯﾁしないﾉｰﾄﾞの下にあります。一緒に削除しますか?",
                   "All that matches stands below nodes that don't. Delete it with them?")) {
    return;
  }
  CopyText(document, text);
  if (action == Action::Copy) return;
  const TreeEdit edit(document, Reason::Deleting);
  EraseNodes(taken);
}

// --- Replacing

// The last row that changed, or null.
Node* ReplaceInNodes(Document& document, const std::vector<Node*>& nodes, const Replacement& replacement) {
  // One name can be typed again; of many nobody knows what they were.
  const auto matches = [&](const Node* node) { return bool(replacement.pattern.Find(node->rec.name)); };
  const auto first = std::ranges::find_if(nodes, matches);
  if (first != nodes.end() && std::any_of(first + 1, nodes.end(), matches)) NoteLoss(document.tree);
  KeepLinksTo(nodes);
  Node* last = nullptr;
  for (Node* node : nodes) {
    if (ReplaceInNode(node, replacement)) last = node;
  }
  return last;
}

// --- What the user is asked

// The pattern as it is proposed: what is being typed, or the selected node.
std::string ProposedText(const Document& document, const Command& command) {
  const bool ofNode = command.variant == "proposing-node";
  if (IsEditingTitle(document)) {
    const std::string text = PaneOf(document).view->EditText();
    return ofNode
               ? text
               : text.substr(PaneOf(document).view->EditSelectionStart(), PaneOf(document).view->EditSelectionLength());
  }
  if (!ofNode) return {};
  const Node* node = document.tree.Selected();
  if (MarkFits(document, Shape::Siblings) && document.tree.IsBefore(document.marked, node)) node = document.marked;
  return node->rec.name;
}

bool AskForPattern(Action action) {
  constexpr std::pair<std::string_view, std::string_view> captions[] = {
      {"", ""},
      {"ｺﾋﾟｰするﾉｰﾄﾞにﾏｯﾁさせる文字列", "String to match copying nodes"},
      {"削除するﾉｰﾄﾞにﾏｯﾁさせる文字列", "String to match deleting nodes"},
      {"削除しないﾉｰﾄﾞにﾏｯﾁさせる文字列", "String to match not deleting nodes"},
  };
  const auto& [japanese, english] = captions[static_cast<size_t>(action)];
  return AskForList(Say(japanese, english), Lists.strToSearchs);
}

bool AskForReplacement(const std::string& proposed, PassedOver& skip) {
  StoredList &from = Lists.strToSearchs, &to = Lists.strToReplaces;
  const std::vector<StoredEntry> fromBefore = from.entries;
  if (!proposed.empty()) {
    from.SetExpression(Regex::Escape(proposed));
    to.SetCurrent(Regex::EscapeReplacement(proposed));
  }
  const auto isValue = [](const std::string& text) {
    return text.size() > 1 && text.starts_with('"') && text.ends_with('"');
  };
  const Begins begins = isValue(from.Current()) && isValue(to.Current()) ? Begins::InQuotes : Begins::InFirst;
  SearchLimits limits{.withoutCommentedOut = skip.commentedOut};
  const std::string asked = from.Current();
  if (!AskForFindAndReplace(Say("置換 (Ctrl - exluding invisible / Shift - excluding excluded)",
                                "Replace(Ctrl - exluding invisible / Shift - excluding excluded)"),
                            from, to, &limits, begins)) {
    if (from.Current() == asked) from.entries = fromBefore;  // else a favourite was added, which is proposed next
    return false;
  }
  skip.folded |= limits.keys.ctrl;
  skip.excluded |= limits.keys.shift;
  skip.commentedOut = limits.withoutCommentedOut;
  SwitchOption(option::SearchWithoutCommentedOut, skip.commentedOut);
  return true;
}

void ReplaceByMatch(Document& document, const ReplaceItem& item, const std::string& proposed, PassedOver skip) {
  if (!AskForReplacement(proposed, skip)) return;
  if (const std::string& typed = Lists.strToSearchs.Current(); typed.empty() || typed == "()") return;
  const SearchedPlace place{.tree = &document.tree};
  const std::string pattern =
      item.expression ? TypedPattern(Lists.strToSearchs, place) : PatternToChange(Lists.strToSearchs, place);
  const std::string& by = Lists.strToReplaces.Current();
  const bool wholeTitle = HoldsKind(pattern) || HoldsSeparator(pattern);
  const RowsToReplace rows = RowsOf(document, item.range);
  std::vector<Node*> nodes = NodesIn(SpanOf(rows, item.range), item.range, skip);
  if (item.fromNote && !rows.first->Parent()) nodes.insert(nodes.begin(), document.tree.Root());
  const TreeEdit edit(document, Reason::Replacing);
  Node* last = ReplaceInNodes(document, nodes,
                              {.pattern = Regex(pattern),
                               .by = item.expression ? by : TypedReplacement(by, pattern),
                               .where = item.where == ReplaceIn::All && wholeTitle ? ReplaceIn::Title : item.where,
                               .isAddress = Contains(pattern, "://")});
  last ? SelectReplaced(rows, last) : ReportSearch(false);
}

PassedOver SkippedBy(const ReplaceItem& item, const Document& document) {
  return {.folded = item.visibleOnly, .commentedOut = !IsInNoteNode(document.tree.Selected()), .styleSheets = true};
}

void ReplaceNodesByMatch(Command& command) {
  Document& document = MainDocument();
  const auto* row = RowOf(kItems, command);
  const ReplaceItem item = row ? *row : ReplaceItem{};
  if (item.action == Action::Replace &&
      RunInTextPanel(command.variant == "proposing-node" ? "ReplaceStrInTheNode" : "ReplaceReg")) {
    return;
  }
  WithdrawNotFound();
  PassedOver skip = SkippedBy(item, document);
  const std::string proposed = ProposedText(document, command);
  if (IsEditingTitle(document)) PaneOf(document).view->EndEdit(true);

  if (item.action != Action::Replace) {
    std::string pattern = "_note \\(\\) // commented out ";
    if (command.variant == "delete-commented-out") {
      skip.commentedOut = false;
    } else if (AskForPattern(item.action)) {
      const SearchedPlace place{.tree = &document.tree};
      pattern = item.action == Action::Copy ? TypedPattern(Lists.strToSearchs, place)
                                            : PatternToChange(Lists.strToSearchs, place);
    } else {
      return;
    }
    const std::vector<Node*> nodes = NodesIn(SpanOf(RowsOf(document, item.range), item.range), item.range, skip);
    return TakeMatches(document, nodes, pattern, item.action);
  }

  ReplaceByMatch(document, item, proposed, skip);
}
const CommandEntry replaceNodesByMatch{"ReplaceNodesByMatch", ReplaceNodesByMatch};

std::string_view FileOfLink(std::string_view link) { return link.substr(0, link.find_first_of("?#")); }

// "pics/front.png", as the row of a picture says it.
bool IsNameAlone(const Node* node, const std::string& text) {
  if (!HasKnownExtension(FileOfLink(text))) return false;
  const bool isOneWord = text.find_first_of(" \t\n") == text.npos;
  return IsOwnRow(node) ? text == GetNodeHeadText(node) : isOneWord && IsTextLanguage(GetTreeLanguage(node));
}

// A part of the name that isn't "front.png", ".png" or "pics/" of "pics/front.png".
bool HoldsAsWord(std::string_view file, const Regex& pattern) {
  const RegexMatch match = pattern.Find(file);
  if (!match) return false;
  const std::string_view found = match.In(file);
  const bool begins = match.start == 0 || Contains("/\\", file.substr(match.start - 1, 1)) || found.starts_with('.');
  return !begins || (match.End() == file.size() ? !Contains(found, ".") : !found.ends_with('/'));
}

// Without its "//" a picture would lose its file.
bool IsDividedAs(const Node* node, const std::string& line) {
  const std::string text = SplitNodeLine(line).text;
  return (GetNodeHeadText(node).empty() || !HeadOfText(text).empty()) &&
         (GetNodeBodyText(node).empty() || !BodyOfText(text).empty());
}

// Of this one, or of one that lies beside the page.
bool IsPageOfOutline(Document& document, const std::string& file) {
  std::vector<FormerPage>& pages = document.before.pages;
  if (pages.empty() && Higher().pagesOf) pages = Higher().pagesOf(document);
  return FileExists(ChangeExtension(file, ".pat")) || std::ranges::count(pages, file, &FormerPage::file) > 0;
}

struct {
  RowsToReplace rows;
  NodeRef selected;
  size_t selectCount = 0;
} before;

}  // namespace

RowsToReplace TakeRowsToReplace(Document& document) {
  Node* selected = document.tree.Selected();
  if (MarkFits(document, Shape::Siblings)) {
    const std::vector<Node*> nodes = TakeOperand(document).nodes;
    return {nodes.front(), nodes.back()};
  }
  const bool follows = before.selected == selected && before.selectCount == document.tree.SelectCount();
  return follows && before.rows.first ? before.rows : RowsToReplace{selected};
}

void SelectReplaced(const RowsToReplace& rows, Node* changedLast) {
  Tree& tree = changedLast->Owner();
  tree.Select(changedLast);
  before = {rows, changedLast, tree.SelectCount()};
}

void ReplaceInRows(std::string_view range) {
  const auto* item = std::ranges::find(kItems, range, &ReplaceItem::variant);
  ReplaceItem chosen = item == std::end(kItems) ? ReplaceItem{} : *item;
  chosen.fromNote = true;
  WithdrawNotFound();
  ReplaceByMatch(MainDocument(), chosen, {}, SkippedBy(chosen, MainDocument()));
}

std::string ChangeWords(const Node* node, const std::string& text, const TextChange& change, const Regex* pattern) {
  const bool isAlone = IsNameAlone(node, text);
  if (!isAlone && !IsTextLanguage(GetTreeLanguage(node))) return change(text);
  constexpr char kMark = '\x01';  // in place of a name
  std::vector<std::string> names;
  const auto fileOf = [&](const std::string& link) {
    return PlaceOfLink(ResolveBeside(DocumentOf(node), CombinePath(FolderOfLinks(node), "page.html")), link).file;
  };
  // A page can be written later; where there is one by the new name, only that of an outline.
  const auto isToCome = [&](const std::string& link, const std::string& file) {
    return IsHtmlFileName(file) && (!FileExists(fileOf(change(link))) || IsPageOfOutline(DocumentOf(node), file));
  };
  const auto isThere = [&](const std::string& link) {
    if (isAlone && IsOwnRow(node)) return true;
    const std::string file = fileOf(link);
    return FileExists(file) || isToCome(link, file);
  };
  const auto hide = [&](const std::string& link, std::string_view) {
    const std::string_view file = FileOfLink(link);
    const bool isWord = HasKnownExtension(file) && !IsUrl(link) && (!pattern || HoldsAsWord(file, *pattern));
    if (!isWord || !isThere(link)) return link;
    names.emplace_back(file);
    return kMark + link.substr(file.size());
  };
  const std::string marked = isAlone ? hide(text, "") : ChangeLinks(text, hide);
  if (names.empty()) return change(text);
  const std::vector<std::string> parts = Split(change(marked), std::string(1, kMark));
  if (parts.size() != names.size() + 1) return change(text);  // all of a link was replaced
  std::string changed = parts[0];
  for (size_t i = 0; i < names.size(); ++i) changed.append(names[i]).append(parts[i + 1]);
  return changed;
}

namespace {

struct Note {
  std::string text, blanks;  // a last line of them isn't shown
};
Note NoteOf(const Node* node) {
  const std::string all = ReplaceAll(GetNodeBodyText(node), kLineMark, "\n"), text = DecodeLineBreaks(all);
  return {text, all.substr(std::min(text.size(), all.size()))};
}

// What has the outline's own signs is looked for in the whole line of a row, and in all lines of its note.
bool ReplaceInLine(Node* node, const Replacement& replacement) {
  const auto& [note, blanks] = NoteOf(node);
  const auto change = [&](const std::string& text) {
    const std::string kHidden = "\x01", kAddress = "://";  // whose "//" divides nothing
    if (replacement.isAddress) return replacement.pattern.ReplaceAll(text, replacement.by);
    return ReplaceAll(replacement.pattern.ReplaceAll(ReplaceAll(text, kAddress, kHidden), replacement.by), kHidden,
                      kAddress);
  };
  const std::string title = TitleWithoutNote(node), mark(note.empty() ? "" : kHeadBodySeparator);
  std::string line = change(title), lines = change(note);
  if (!node->Parent() || (IsOwnRow(node) && !IsDividedAs(node, line + mark + lines))) {
    line = title;  // of a row that goes on meaning what it does
  } else if (!IsOwnRow(node)) {
    const std::string whole = (title + mark).append(TrimLeft(note));
    RegexMatch match;
    for (size_t at = 0; (match = replacement.pattern.Find(whole, at)) && match.End() <= title.size();)
      at = match.End() + (match.length == 0);
    if (match && match.start < title.size() + mark.size()) {  // the mark itself: what was behind it joins the title
      const std::string changed = change(whole);
      const TextPair parts = SplitAt(changed, "\n");
      line = parts.before;
      lines = parts.after;
    }
  }
  if (line == title && lines == note) return false;
  SetNodeBody(node, "");
  ApplyEditedTitle(DocumentOf(node), node, line);
  const std::string typed = DecodeLineBreaks(GetNodeBodyText(node));
  SetNodeBodyWithPreview(node, typed + (typed.empty() || lines.empty() ? "" : "\n") + lines + blanks);
  return true;
}

}  // namespace

bool ReplaceInNode(Node* node, const Replacement& replacement) {
  if (replacement.where == ReplaceIn::Title) return ReplaceInLine(node, replacement);
  const auto replace = [&](ReplaceIn part, const std::string& text, auto store) {
    if (replacement.where != ReplaceIn::All && replacement.where != part) return false;
    // The root and the program's own rows keep their names and, unless that is asked for, what they mean by their
    // heads, but for the names of files.
    const bool isMeant = replacement.where == part || (part == ReplaceIn::Types && IsNameAlone(node, text));
    const bool isKept = !node->Parent() || (IsOwnRow(node) && (part == ReplaceIn::Names || !isMeant));
    if (isKept && part != ReplaceIn::Texts) return false;
    const auto change = [&](const std::string& words) { return replacement.pattern.ReplaceAll(words, replacement.by); };
    const std::string changed =
        part == ReplaceIn::Names ? change(text) : ChangeWords(node, text, change, &replacement.pattern);
    if (changed == text) return false;
    store(changed);
    return true;
  };
  bool changed =
      replace(ReplaceIn::Names, node->rec.name, [&](const std::string& name) { SetProgramName(node, name); });
  // Two blanks say where the value begins, in "int  5" and "  next()", and are no text that blanks are found in.
  const std::string head = GetNodeHeadText(node);
  const size_t gap = head.find("  ");
  const bool isSign = gap != head.npos && (gap == 0 || IsLeafNode(node)) && HasNamesInSource(GetNodeLanguage(node));
  const size_t value = isSign && replacement.pattern.Find("  ") ? gap + 2 : 0;
  changed |= replace(ReplaceIn::Types, head.substr(value),
                     [&](const std::string& typed) { SetNodeHead(node, head.substr(0, value) + typed); });
  const auto& [note, blanks] = NoteOf(node);
  changed |=
      replace(ReplaceIn::Texts, note, [&](const std::string& typed) { SetNodeBodyWithPreview(node, typed + blanks); });
  return changed;
}
