#include "editing/title_completion.h"

#include <algorithm>
#include <set>

#include "base/language_facts.h"
#include "editing/edit.h"
#include "editing/page_link.h"
#include "editing/program/completion_entries.h"
#include "editing/title_editor.h"
#include "outline/completion.h"
#include "outline/names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/title.h"
#include "platform/tree_view.h"

namespace {

Completion Complete(const Document& document, std::string_view line) {
  const CompletionRequest request{.language = document.language, .line = line, .node = document.tree.Selected()};
  return CompleteLastWordInText(request);
}

bool BringsKind(std::string_view line) { return ParseTitle(SplitNodeLine(line).title).hadKind; }
bool IsKind(std::string_view text) { return text.starts_with(" (") && text.find(')') == text.size() - 1; }

}  // namespace

void CompleteTreeTitle(Document& document, bool shift) {
  Node* node = document.tree.Selected();
  if (!node->Parent() || !PaneOf(document).view || &document != &MainDocument()) return;
  TreeView& view = *PaneOf(document).view;
  if (!view.IsEditing()) {
    if (ExpandCompletionEntry(document, node)) return;
    const Completion completion = Complete(document, node->rec.name);
    EditTitle(document, node);
    if (completion.found && node->text.empty()) SetTitleEditorText(document, "", completion.text);
    return;
  }

  const std::string line = view.EditText();
  const size_t start = view.EditSelectionStart(), length = view.EditSelectionLength();
  const std::string before = line.substr(0, start), selected = line.substr(start, length);
  const std::string after = line.substr(start + length);
  const LinkedPage link = LinkToCurrentPage(document.fileName, selected.size() < line.size() ? selected : "");
  const std::string linkText = shift ? link.NodeLine(document) : link.Anchor();
  if (line.empty() || line == " ()" || selected == line) {
    if (link) SetTitleEditorText(document, linkText + (line.empty() ? "" : shift ? " " : " () "), "");
  } else if (length > 0) {
    if (link) SetTitleEditorText(document, before + link.Anchor() + after + " ", "");
  } else if (before.ends_with(' ')) {
    if (link) SetTitleEditorText(document, before, link.Anchor(), after);
  } else if (const Completion completion = Complete(document, before); completion.found) {
    SetTitleEditorText(document, "", completion.text, BringsKind(completion.text) && IsKind(after) ? "" : after);
    if (shift) view.EndEdit(true);
  } else if (GrowsIntoNodes(document, before) && (after.empty() || after == " ()")) {
    view.EndEdit(true);
    ExpandCompletionEntry(document, document.tree.Selected());
  }
}

void NameAfterPage(Document& document) {
  const LinkedPage link = LinkToCurrentPage(document.fileName);
  Node* node = document.tree.Selected();
  if (!link || !node->Parent()) return;
  PaneOf(document).view->EndEdit(false);
  const TreeEdit edit(document, Reason::Inserting);
  SetNodeName(node, OutsideTitleIn(document, link.title, "page"));
  CreateNode(Place::LastChild, node, link.url + " () /");
  FoldSubtree(node, true);
}

void OfferNextName(Document& document) {
  static std::string typed, offered;
  if (&document != &MainDocument()) return;
  const TreeView& view = *PaneOf(document).view;
  const std::string selected = SelectedInTitle(document);
  const size_t start = view.EditSelectionStart();
  const bool goesOn = selected.empty() && !offered.empty() && view.EditText() == offered;
  if (!goesOn) {
    typed = selected;
    offered.clear();
  }
  if (typed.empty()) return;

  std::string first, next;
  std::set<std::string> seen = {typed};
  bool isBehind = !goesOn;
  const auto look = [&](const std::string& name) {
    if (!next.empty() || !name.starts_with(typed) || !seen.insert(name).second) return;
    if (first.empty()) first = name;
    if (isBehind) next = name;
    isBehind = isBehind || name == offered;
  };
  for (const Node* node = document.tree.At(1); node && next.empty(); node = node->Next()) {
    look(node->rec.name);
    if (HasNamesInSource(document.language)) std::ranges::for_each(NamesOf(node), look);
  }
  if (next.empty()) next = first;  // from the beginning again
  if (next.empty()) return;
  offered = next;
  PaneOf(document).view->SetEditText(next);
  PaneOf(document).view->SelectEditText(std::min(start, next.size()), 0);
}
