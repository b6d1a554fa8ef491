#include "editing/edit.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "document/document_state.h"
#include "document/generate/generate_command.h"
#include "editing/program/operand.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/trust.h"
#include "platform/toolkit.h"
#include "platform/tree_view.h"
#include "settings/caption.h"
#include "settings/option.h"

namespace {

// Once the command has ended: what generating has to tell would let another one in.
void GenerateSoon() {
  static bool waits = false;
  if (std::exchange(waits, true)) return;
  ui::Post([] {
    const KeepsRefusals kept;
    GenerateSource(MainDocument());
    waits = false;
  });
}

// Classes that lost all they held. With nothing below it such a row can name a base, make an object, or say nothing.
std::vector<NodeRef> emptied;

void NoteEmptied(Node* owner) {
  constexpr LanguageSet kAlways =
      IsCLanguage | IsJavaScriptLanguage | IsPhpLanguage | IsPythonLanguage | IsRubyLanguage;
  if (!IsClassNode(owner) || owner->HasChildren()) return;
  const int language = GetNodeLanguage(owner);
  if (kAlways(language) || (IsClassLanguage(language) && IsClassNode(owner->Parent()))) emptied.emplace_back(owner);
}

void KeepClasses() {
  const bool isDone = !Busy::With(Reason::Inserting);  // else more may come
  for (const NodeRef& owner : std::exchange(emptied, {})) {
    if (!isDone || !owner || owner->HasChildren() || DeclaresEmptyClass(owner)) continue;
    CreateNode(Place::FirstChild, owner, IsPythonLanguage(GetNodeLanguage(owner)) ? "pass ()" : "_ ()");
  }
}

// The bases of a class lead its rows. What would go above one of them goes below the last, and they stay where they are
// rather than go below a member.
bool MayLeadClass(const Node* node) { return IsClassNode(node) || IsPatternOrCommentNode(node); }
bool NamesBase(const Node* node) {
  if (!IsClassNode(node) || !IsClassNode(node->Parent()) || node->HasChildren()) return false;
  if (IsInnerTypeNode(node) || DeclaresEmptyClass(node)) return false;
  while (node && MayLeadClass(node)) node = node->PrevSibling();
  return !node;
}

struct Target {
  Place place;
  Node* anchor;

  bool IsBelowMember(const Node* owner) const {
    const bool isBeside = place == Place::Before || place == Place::After;
    if ((isBeside ? anchor->Parent() : anchor) != owner) return false;
    const Node* before = place == Place::Before      ? anchor->PrevSibling()
                         : place == Place::After     ? anchor
                         : place == Place::LastChild ? anchor->LastChild()
                                                     : nullptr;
    return before && !MayLeadClass(before);
  }
  Target BelowBases() const {
    Target below = *this;
    const bool isFirst = place == Place::FirstChild;
    Node* next = place == Place::Before || isFirst ? (isFirst ? anchor->FirstChild() : anchor) : nullptr;
    for (; next && MayLeadClass(next); next = next->NextSibling()) {
      if (NamesBase(next)) below = {Place::After, next};
    }
    return below;
  }
};
}  // namespace

void NotifyTreeChanged(Document& document) {
  if (!Busy::With(Reason::Loading)) document.SetModified();
  UpdateNodeImage(document.tree.Selected());
  document.tree.StructureChanged();
  if (option::GenSrcOnChange && &document == &MainDocument()) GenerateSoon();
  UpdateWindowTitle();
}

TreeEdit::~TreeEdit() {
  KeepClasses();
  if (changed) NotifyTreeChanged(document_);
  document_.tree.MakeVisible(document_.tree.Selected());
  if (PaneOf(document_).view) PaneOf(document_).view->SelectionChanged();
}

std::string TextOfNodes(const std::vector<Node*>& nodes, bool visibleOnly, int shift) {
  std::string text;
  for (const Node* top : nodes) {
    const Node* end = top->NextOutside();
    for (const Node* node = top; node != end;) {
      AppendNodeLine(text, node, node->Level() + shift);
      node = visibleOnly && !node->expanded ? node->NextOutside() : node->Next();
    }
  }
  return text;
}

bool MoveNodes(const std::vector<Node*>& nodes, Place place, Node* anchor) {
  if (std::ranges::any_of(nodes, [&](const Node* node) { return !node->Parent() || anchor->IsInside(node); })) {
    return false;
  }
  if (nodes.empty()) return true;
  Target target{place, anchor};
  if (NamesBase(nodes.front()) && target.IsBelowMember(nodes.front()->Parent())) return false;
  if (!IsClassNode(nodes.front())) target = target.BelowBases();
  for (Node* node : nodes) {
    Node* owner = node->Parent();
    node->Owner().Move(node, target.place, target.anchor);
    NoteEmptied(owner);
    target = {Place::After, node};
  }
  return true;
}

namespace {

Node* NearestSurvivor(Node* node, const std::unordered_set<const Node*>& dying) {
  for (Node* each = node; each->Parent(); each = each->Parent()) {
    if (dying.contains(each)) node = each;
  }
  if (!dying.contains(node)) return nullptr;
  Node* near = node;
  while (near && dying.contains(near)) near = near->NextSibling();
  if (near) return near;
  near = node;
  while (near && dying.contains(near)) near = near->PrevSibling();
  return near ? near : node->Parent();
}

}  // namespace

void EraseNodes(const std::vector<Node*>& nodes) {
  if (nodes.empty()) return;
  Tree& tree = nodes.front()->Owner();
  if (nodes.front() == tree.Root()) return EraseNodes(SiblingsFrom(tree.Root()->FirstChild()));
  const std::unordered_set<const Node*> dying(nodes.begin(), nodes.end());
  if (Node* next = NearestSurvivor(tree.Selected(), dying)) tree.Select(next);
  for (Node* node : nodes) {
    Node* owner = node->Parent();
    tree.Delete(node);
    NoteEmptied(owner);
  }
}

Node* LiftChildren(Node* node) {
  const std::vector<Node*> children = SiblingsFrom(node->FirstChild());
  if (children.empty()) return nullptr;
  NoteLoss(node->Owner());  // of what they belonged to
  MoveNodes(children, Place::Before, node);
  return children.back();
}
