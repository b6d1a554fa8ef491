#include "editing/fold.h"

#include "document/text_panel.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "outline/markup.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/shown_rows.h"
#include "platform/clock.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/lists.h"

FoldChange::~FoldChange() {
  Tree& tree = document_.tree;
  Node* visible = tree.Selected();
  for (Node* node = visible->Parent(); node; node = node->Parent()) {
    if (!node->expanded) visible = node;
  }
  tree.FoldsChanged();
  tree.Select(visible);
  if (PaneOf(document_).view) PaneOf(document_).view->SelectionChanged();
  if (&document_ == &MainDocument()) ShowFoldMark();
}

namespace {

// Each with all its descendants.
void FoldChildren(const Node* parent, const Node* except = nullptr) {
  for (Node* child = parent->FirstChild(); child; child = child->NextSibling()) {
    if (child != except) FoldSubtree(child, false);
  }
}

void SetFold(Node* node, bool expanded) { SetExpanded(node, expanded && node->HasChildren()); }

Node* AncestorAtLevel(Node* node, int level) {
  while (node->Level() > level) node = node->Parent();
  return node;
}

// --- At a level

void CollapseAtLevel(Node* top, int level, const Node* selected) {
  const Node* end = top->NextOutside();
  for (Node* node = top; node != end;) {
    const bool isClosed = IsNoteNode(node) || (IsPartNode(node) && !selected->IsInside(node));
    const bool opens = node->Level() < level && !isClosed;
    SetFold(node, opens);
    node = opens ? node->Next() : node->NextOutside();
  }
}

void CollapseOtherTree(Document& document) {
  const FoldChange change(document);
  for (const Node* node = document.tree.Selected(); node->Parent(); node = node->Parent()) {
    for (Node* other = node->Parent()->FirstChild(); other; other = other->NextSibling()) {
      if (other != node) SetExpanded(other, false);
    }
  }
}

void CollapseAtLevelCommand(Command& command) {
  Document& document = FocusedDocument();
  if (command.variant == "others") return CollapseOtherTree(document);
  Node* selected = document.tree.Selected();
  int level = selected->Level();
  if (const Node* mark = command.variant == "marked" ? document.marked.Get() : nullptr) {
    if (level > mark->Level()) return;
    level = mark->Level();
    SetMark(document, nullptr);
  }
  Node* top = command.variant == "tree" ? document.tree.Root() : selected;
  if (command.variant.ends_with("parent")) top = top->Parent();
  if (command.variant == "grandparent" && top) top = top->Parent();
  if (!top) return;
  const FoldChange change(document);
  CollapseAtLevel(top, level, selected);
}
const CommandEntry collapseAtLevelCommand{"CollapseAtLevelCommand", CollapseAtLevelCommand};

// --- Beside the selected node

void CollapseSiblingsCommand(Command&) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  Node* node = selected->Parent() ? selected : selected->FirstChild();
  if (!node) return;
  bool allFolded = true;
  for (const Node* each = node; each->Parent(); each = each->Parent()) {
    const auto isOpen = [&](const Node* other) { return other != each && other->expanded; };
    if (FindChild(each->Parent(), isOpen)) allFolded = false;
  }
  if (allFolded && !selected->Parent()) return;
  const FoldChange change(document);
  if (allFolded && selected->HasChildren()) {
    if (IsSubtreeExpanded(selected)) return FoldSubtree(selected, false);
    return ApplyExpandState(selected, true);
  }
  FoldChildren(node->Parent());
  for (const Node* each = node->Parent(); each->Parent(); each = each->Parent()) FoldChildren(each->Parent(), each);
}
const CommandEntry collapseSiblingsCommand{"CollapseSiblingsCommand", CollapseSiblingsCommand};

// Only the way to the selected node stays open.
void CollapseOthers(Command& command) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  const FoldChange change(document);
  if (command.variant == "with-children") FoldSubtree(selected, false);
  for (const Node* node = selected; node->Parent(); node = node->Parent()) FoldChildren(node->Parent(), node);
}
const CommandEntry collapseOthers{"CollapseOthers", CollapseOthers};

void CollapseParents(Command&) {
  Document& document = FocusedDocument();
  Node* parent = document.tree.Selected()->Parent();
  if (!parent) parent = document.tree.Root();
  const FoldChange change(document);
  document.tree.Select(parent);
  if (parent->Parent()) {
    FoldChildren(parent->Parent());
  } else {
    FoldSubtree(parent, false);
  }
}
const CommandEntry collapseParents{"CollapseParents", CollapseParents};

// --- Below it

void ExpandDescendants(Command&) {
  Document& document = FocusedDocument();
  const FoldChange change(document);
  FoldSubtree(document.tree.Selected(), true);
}
const CommandEntry expandDescendants{"ExpandDescendants", ExpandDescendants};

void CollapseAll(Command& command) {
  Document& document = FocusedDocument();
  const bool whole = command.variant == "tree";
  if (IsEditingTitle(document)) {
    // There the key of "collapse all" types the time.
    if (whole && &document == &MainDocument())
      TypeIntoTitle(document, FormatDate(Now(), Lists.timeFormatToMemos.Current()));
    return;
  }
  if (whole) document.tree.Select(document.tree.Root());
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  const FoldChange change(document);
  for (Node* node : nodes) FoldSubtree(node, false);
}
const CommandEntry collapseAll{"CollapseAll", CollapseAll};

void CollapseChildren(Command&) {
  Document& document = FocusedDocument();
  const FoldChange change(document);
  FoldChildren(document.tree.Selected());
}
const CommandEntry collapseChildren{"CollapseChildren", CollapseChildren};

void CollapseToChild(Command& command) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  const FoldChange change(document);
  FoldChildren(selected);
  SetFold(selected, true);
  if (command.variant != "grandchildren") return;
  for (Node* child = selected->FirstChild(); child; child = child->NextSibling()) SetFold(child, true);
}
const CommandEntry collapseToChild{"CollapseToChild", CollapseToChild};

// --- The whole tree

// From a note, a style sheet or a page's head on all opens, else what is content.
void ExpandWholeTree(Command&) {
  Document& document = FocusedDocument();
  const Node* selected = document.tree.Selected();
  const bool all = IsNoteNode(selected) || IsCssPartNode(selected) || IsHeadNode(selected);
  const FoldChange change(document);
  if (all) return FoldSubtree(document.tree.Root(), true);
  ApplyExpandState(document.tree.Root());
}
const CommandEntry expandWholeTree{"ExpandWholeTree", ExpandWholeTree};

// Level 1 shows the children of the root.
void ExpandToLevel(Command& command) {
  Document& document = FocusedDocument();
  const int level = std::stoi(command.value);
  Node* selected = AncestorAtLevel(document.tree.Selected(), level);
  const FoldChange change(document);
  document.tree.Select(selected);
  for (Node* node = document.tree.Root(); node;) {
    const bool opens = node->Level() < level && !(node->Level() == 2 && IsCssPartNode(node));
    if (!opens) FoldSubtree(node, false);
    if (opens) SetFold(node, true);
    node = opens ? node->Next() : node->NextOutside();
  }
}
const CommandEntry expandToLevel{"ExpandToLevel", ExpandToLevel};

}  // namespace
