#include "editing/drag.h"

#include <utility>

#include "editing/clipboard.h"
#include "editing/edit.h"
#include "editing/move.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "srcgen/written_source.h"

namespace {

constexpr int kSideways = 5;  // pixels that are no move yet

// As state images.
struct {
  Document* source = nullptr;
  NodeRef node;
  Modifiers keys;  // when it began
  NodeRef marked;
  StateMark before = StateMark::None;  // what the marked node showed
  bool Following() const { return keys.ctrl != keys.shift; }
  bool BothKeys() const { return keys.ctrl && keys.shift; }
} drag;

void ShowMark(Node* node, StateMark mark) {
  EndNodeDrag();
  if (!node || mark == StateMark::None) return;
  drag.marked = node;
  drag.before = std::exchange(node->mark, mark);
  node->Owner().RowChanged(node);
}

// --- Where to

struct DropPlace {
  Place place;
  StateMark mark;
};
DropPlace PlaceFor(const Node* target, const Modifiers& keys) {
  if (keys.shift && !IsDataNode(target)) return {Place::LastChild, StateMark::DropChild};
  const bool behind = target->NextSibling() ? keys.ctrl : !keys.ctrl;
  return behind ? DropPlace{Place::After, StateMark::DropBehind} : DropPlace{Place::Before, StateMark::DropBefore};
}

Node* TargetOf(const TreeDrop& drop) {
  if (drop.row) return static_cast<Node*>(drop.row);
  Tree& tree = MainDocument().tree;
  return drag.source != &MainDocument() && tree.Count() < 2 ? tree.Root() : nullptr;
}

// --- Sideways: into the previous sibling, or out of the parent

// The last one that belongs to the node: data, pictures and the like.
Node* LastCompanion(Node* node) {
  const auto belongs = [](const Node* each) {
    return IsDataNode(each) || IsImagePartNode(each) || NodeNamed{"script"}(each) ||
           (NodeNamed{"children"}(each) && GetNodeHeadText(each) == "USE");
  };
  Node* last = node;
  for (Node* each = node->NextSibling(); each; each = each->NextSibling()) {
    if (belongs(each)) last = each;
  }
  return last;
}

// The node at the same place below each of the siblings that follow its parent, or the parent of that.
std::vector<Node*> NodesInFollowingGroups(Node* node, bool ofParent) {
  std::vector<Node*> nodes;
  const size_t index = node->SiblingIndex(), parent = node->Parent()->SiblingIndex();
  for (const Node* group = ofParent ? node->Parent() : node->Parent()->Parent(); group; group = group->NextSibling()) {
    const Node* owner = ofParent ? group : ChildAt(group, parent);
    if (Node* child = owner ? ChildAt(owner, index) : nullptr) nodes.push_back(child);
  }
  return nodes;
}

void MoveSideways(Document& document, Node* node, bool right) {
  if (!node->Parent()) return;
  const bool alone = !drag.keys.ctrl && !drag.keys.shift;
  const Operand dragged =
      alone ? TakeOperand(document, {Shape::Siblings, right ? Shape::Counterparts : Shape::Level}) : Operand{{node}};
  std::vector<Operand> runs = {dragged};
  const bool isOneGroup = dragged.shape == Shape::One || dragged.shape == Shape::Siblings;
  if (drag.keys.alt && isOneGroup && node->Level() > (right ? 1 : 2)) {
    runs.clear();
    for (Node* each : NodesInFollowingGroups(dragged.nodes.front(), right)) {
      runs.push_back({SiblingsFrom(each)});
      if (runs.back().nodes.size() > dragged.nodes.size()) runs.back().nodes.resize(dragged.nodes.size());
    }
  }
  for (Operand& run : runs) {
    Node* first = run.nodes.front();
    if (drag.Following() || (drag.BothKeys() && !right)) run = {SiblingsFrom(first)};
    if (drag.BothKeys() && right) run = {SiblingsBetween(first, LastCompanion(first))};
    if (right) {
      Demote(document, run);
    } else {
      Promote(document, run.nodes);
    }
  }
}

// --- To another node

bool IsAmong(const Node* target, const std::vector<Node*>& nodes) {
  const Node *first = nodes.front(), *last = nodes.back()->LastDescendant();
  const Tree& tree = first->Owner();
  return &target->Owner() == &tree && !tree.IsBefore(target, first) && !tree.IsBefore(last, target);
}

// The first goes into the target, the second into the sibling behind it, and so on.
void Distribute(const std::vector<Node*>& nodes, Node* target) {
  for (Node* node : nodes) {
    if (!target) return;
    if (&node->Owner() == &target->Owner()) {
      MoveNodes({node}, Place::LastChild, target);
    } else {
      CopyNodesTo(Place::LastChild, target, {node});
    }
    target = target->NextSibling();
  }
}

void MoveTo(Node* target, const Modifiers& keys) {
  Document& document = MainDocument();
  const std::vector<Node*> nodes = DraggedNodes();
  if (IsAmong(target, nodes)) return;
  const bool wasEmpty = document.tree.Count() < 2;
  const TreeEdit edit(document, Reason::Moving);
  if (drag.keys.alt && keys.ctrl && keys.shift) return Distribute(nodes, target);

  const Place place = PlaceFor(target, keys).place;
  const bool staysFolded = place == Place::LastChild && IsInNoteNode(target) && !target->expanded;
  if (Node* const beside = BesideValue({place, target}).anchor; !IsAmong(beside, nodes)) target = beside;
  if (drag.source == &document) {
    if (MoveNodes(nodes, place, target)) KeepBranchesTogether(nodes, place);
    if (staysFolded) document.tree.Select(target);
    return;
  }
  const std::vector<Node*> copies = CopyNodesTo(place, target, nodes);
  KeepBranchesTogether(copies, place);
  if (!copies.empty()) document.tree.Select(staysFolded ? target : copies.front());
  if (wasEmpty) ApplyExpandState(document.tree.Root(), true);
}

}  // namespace

bool StartNodeDrag(Document& source, Node* node) {
  EndNodeDrag();
  drag.source = &source;
  drag.node = node;
  drag.keys = HeldKeys();
  return true;
}

Node* DraggedNode() { return drag.node; }

std::vector<Node*> DraggedNodes() {
  if (!drag.node) return {};
  Document& source = *drag.source;
  const bool following = !MarkFits(source, Shape::Siblings) && drag.Following() && drag.node->Parent();
  return WithBranches(following ? SiblingsFrom(drag.node) : TakeOperand(source, {Shape::Siblings, Shape::Level}).nodes);
}

bool DragNodesOver(const TreeDrop& drop) {
  Node* target = drop.files.empty() && drag.node ? TargetOf(drop) : nullptr;
  if (!target || Busy::WithAny()) {
    EndNodeDrag();
    return false;
  }
  if (target == drag.node) {
    ShowMark(target, !target->Parent()              ? StateMark::None
                     : drop.movedRight > kSideways  ? StateMark::DropRight
                     : drop.movedRight < -kSideways ? StateMark::DropLeft
                                                    : StateMark::None);
    return true;
  }
  if (&target->Owner() == &drag.node->Owner() && target->IsInside(drag.node)) {
    EndNodeDrag();
    return false;
  }
  ShowMark(target, target->Parent() ? PlaceFor(target, drop.keys).mark : StateMark::None);
  return true;
}

void DropNodes(const TreeDrop& drop) {
  EndNodeDrag();
  Node* node = drag.node;
  Node* target = node ? TargetOf(drop) : nullptr;
  if (!target) return;
  if (target != node) {
    MoveTo(target, drop.keys);
  } else if (std::abs(drop.movedRight) > kSideways) {
    MoveSideways(MainDocument(), node, drop.movedRight > 0);
  }
  drag.node = nullptr;
}

void EndNodeDrag() {
  if (Node* node = drag.marked) {
    node->mark = drag.before;
    node->Owner().RowChanged(node);
  }
  drag.marked = nullptr;
}
