// The commands that open a tree: a level, all of it, or as far as a pattern matches. Nodes that match can change their
// kind on the way.

#include "base/text.h"
#include "editing/edit.h"
#include "editing/fold.h"
#include "editing/search/tree_search.h"
#include "editing/search/typed_pattern.h"
#include "editing/title_editor.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/shown_rows.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/prompts.h"

namespace {

// --- Children

void ExpandUntilMatch(Node* top, const SearchWords& words) {
  const Node* end = top->NextOutside();
  for (Node* node = top; node != end;) {
    const bool opens = !words.Match(node->rec.name) && (node == top || !node->rec.name.starts_with('_'));
    if (opens) SetExpanded(node, node->HasChildren());
    node = opens ? node->Next() : node->NextOutside();
  }
}

void ExpandNodes(Document& document, std::string_view variant) {
  const Operand operand = TakeOperand(document);
  const SearchWords words(TypedPattern(Lists.strToSearchs, {.tree = &document.tree}), false);
  const FoldChange change(document);
  for (Node* node : operand.nodes) {
    const bool toggles = operand.shape == Shape::One;
    if (variant == "until-match") {
      ExpandUntilMatch(node, words);
    } else if (variant == "children") {
      SetExpanded(node, node->HasChildren() && !(toggles && node->expanded));
    } else if (variant == "all" || !toggles) {
      FoldSubtree(node, true);
    } else if (IsSubtreeExpanded(node)) {
      FoldSubtree(node, false);
    } else {
      ApplyExpandState(node, true);
    }
  }
}

// --- Matching nodes

// "parent/child" names a node below one of the topmost ones; rows are divided by "; ", or by tabs as in a table,
// where both parts are patterns.
struct Row {
  std::string parent, child;
};
std::vector<Row> ReadRows(std::string_view text, const SearchedPlace& place) {
  std::vector<Row> rows;
  const auto whole = [](const std::string& names) { return "^(" + names + ")$"; };
  const auto children = [&](std::string_view typed) {
    const std::string pattern = TypedPattern(typed, place, true);
    return AnyWord(pattern == typed ? ReplaceAll(typed, ".", "\\.") : pattern);
  };
  while (!text.empty()) {
    if (const TextPair cells = SplitAt(text, "\t"); cells.found) {
      const TextPair rest = SplitAt(cells.after, "\t");
      rows.push_back({std::string(cells.before), AnyWord(rest.before)});
      text = rest.after;
      continue;
    }
    const TextPair row = SplitAt(text, "; ");
    const TextPair names = SplitAt(row.before, "/");
    rows.push_back({whole(names.found ? TypedPattern(names.before, place) : ""),
                    whole(children(names.found ? names.after : row.before))});
    text = row.after;
  }
  return rows;
}

std::vector<Node*> FindInRows(const Document& document, std::string_view text, const PassedOver& skip) {
  std::vector<Node*> found;
  for (const Row& row : ReadRows(text, {.tree = &document.tree})) {
    const SearchWords parents(row.parent, false), children(row.child, false);
    Node* parent = document.tree.Selected();
    if (!parents.Match(parent->rec.name)) {
      parent = document.tree.Root()->FirstChild();
      while (parent && !parents.Match(parent->rec.name)) parent = parent->NextSibling();
    }
    if (!parent) continue;
    for (Node* node = NextSearched(parent, skip); node && node->IsInside(parent); node = NextSearched(node, skip)) {
      if (children.Match(node->rec.name)) found.push_back(node);
    }
  }
  return found;
}

void ShowMatches(Document& document, bool allWords, std::string_view convertBy, Modifiers keys) {
  const std::string text = Lists.strToSearchs.Current();
  const SearchedPlace place{.tree = &document.tree};
  const std::string pattern = convertBy.empty() ? TypedPattern(Lists.strToSearchs, place, allWords)
                                                : PatternToChange(Lists.strToSearchs, place, allWords);
  PassedOver skip = FilterOfSearch();
  skip.commentedOut = !IsInNoteNode(document.tree.Selected());
  const bool isPath =
      Contains(text, "/") || Contains(text, "\t") || Contains(text, "; ") || (keys.ctrl && Contains(text, " "));
  const bool anyWord = allWords && keys.shift;
  const std::vector<Node*> found =
      allWords && !anyWord && isPath
          ? FindInRows(document, text, skip)
          : FindAllBehind({anyWord ? AnyWord(pattern) : pattern, allWords && !anyWord, skip}, document.tree.Selected());
  if (found.empty()) return;
  for (Node* node : found) {
    document.tree.MakeVisible(node);
    if (convertBy.empty()) continue;
    document.tree.Select(node);
    RunItem(convertBy);
  }
  document.tree.Select(found.front());
}

void ExpandMenuCommand(Command& command) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) return;
  const bool allWords = command.variant == "matches-of-all", finds = allWords || command.variant == "matches";
  Modifiers keys;
  if ((finds || command.variant == "until-match") &&
      !AskForList(
          allWords ? Say("and でﾏｯﾁさせる文字列", "String to and-match") : Say("ﾏｯﾁさせる文字列", "String to match"),
          Lists.strToSearchs, 400, &keys)) {
    return;
  }
  // The value is the item that changes each match.
  if (finds) return ShowMatches(document, allWords, command.value, keys);
  ExpandNodes(document, command.variant);
}
const CommandEntry expandMenuCommand{"ExpandMenuCommand", ExpandMenuCommand};

}  // namespace
