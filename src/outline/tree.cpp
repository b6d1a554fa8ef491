#include "outline/tree.h"

#include <cassert>

#include "outline/shown_rows.h"
#include "outline/task_groups.h"
#include "settings/busy.h"

void (*BeforeRewording)(const Node* row) = nullptr;
void (*BeforeMoving)(Tree& tree) = nullptr;
void (*BeforeLoss)(Tree& tree) = nullptr;

namespace {
// The first row of a subtree that was there before this step.
const Node* FirstFormer(const Node* top) {
  const Node *node = top, *const end = top->NextOutside();
  while (node != end && node->IsNew()) node = node->Next();
  return node == end ? nullptr : node;
}
void NoteMove(const Node* row) {
  if (BeforeMoving && !row->IsNew()) BeforeMoving(row->Owner());
}
bool IsEmpty(const Node* node) { return !node->HasChildren() && node->text.empty() && node->rec.name.empty(); }
}  // namespace

void NodeRef::Link(Node* node) {
  node_ = node;
  if (!node) return;
  next_ = node->refs_;
  link_ = &node->refs_;
  if (next_) next_->link_ = &next_;
  node->refs_ = this;
}

void NodeRef::Unlink() {
  if (!node_) return;
  *link_ = next_;
  if (next_) next_->link_ = link_;
  node_ = nullptr;
}

NodeRef& NodeRef::operator=(Node* node) {
  if (node != node_) {
    Unlink();
    Link(node);
  }
  return *this;
}

Node::~Node() {
  while (refs_) refs_->Unlink();
}

size_t Node::ChildCount() const {
  size_t count = 0;
  for (Node* child = firstChild_; child; child = child->nextSibling_) ++count;
  return count;
}

size_t Node::SiblingIndex() const {
  size_t index = 0;
  for (Node* node = prevSibling_; node; node = node->prevSibling_) ++index;
  return index;
}

Node* Node::Next() const { return firstChild_ ? firstChild_ : NextOutside(); }

Node* Node::NextOutside() const {
  for (const Node* node = this; node; node = node->parent_) {
    if (node->nextSibling_) return node->nextSibling_;
  }
  return nullptr;
}

Node* Node::Prev() const { return prevSibling_ ? prevSibling_->LastDescendant() : parent_; }

Node* Node::LastDescendant() const {
  const Node* node = this;
  while (node->lastChild_) node = node->lastChild_;
  return const_cast<Node*>(node);
}

bool Node::IsInside(const Node* ancestor) const {
  const Node* node = this;
  while (node && node->level_ > ancestor->level_) node = node->parent_;
  return node == ancestor;
}

bool Node::IsVisible() const {
  for (const Node* node = parent_; node; node = node->parent_) {
    if (!node->expanded) return false;
  }
  return true;
}

Tree::Tree(Document* document) : document_(document), root_(new Node(*this)), selected_(root_) {
  root_->title = "root ()";
}

Tree::Tree(const Tree& other) : document_(other.document_), root_(new Node(*this)), selected_(root_) {
  Node* copy = root_;
  for (const Node* node = other.root_; node;) {
    copy->title = node->title;
    copy->text = node->text;
    copy->rec = node->rec;
    copy->picture = node->picture;
    copy->mark = node->mark;
    copy->awaits = node->awaits;
    const Node* const next = node->Next();
    if (!next) break;
    for (int up = node->level_ - next->level_; up >= 0; --up) copy = copy->parent_;
    Node* const child = new Node(*this);
    Attach(child, Place::LastChild, copy);
    ++count_;
    copy = child;
    node = next;
  }
}

Tree::~Tree() { Free(root_); }

void Tree::StructureChanged() {
  ++changes_;
  if (onStructure) onStructure();
}

bool Tree::IsNumbered(const Node* node) const { return node->index_ < order_.size() && order_[node->index_] == node; }

void Tree::ForgetNumbersFrom(const Node* node) {
  if (node && IsNumbered(node)) order_.resize(node->index_);
}

Node* Tree::NumberNext() const {
  Node* const node = order_.empty() ? root_ : order_.back()->Next();
  if (!node) return nullptr;
  node->index_ = static_cast<uint32_t>(order_.size());
  order_.push_back(node);
  return node;
}

size_t Tree::IndexOf(const Node* node) const {
  while (!IsNumbered(node) && NumberNext()) continue;
  return node->index_;
}

Node* Tree::At(size_t index) const {
  while (index >= order_.size() && NumberNext()) continue;
  return index < order_.size() ? order_[index] : nullptr;
}

void Tree::SetLevels(Node* node, int level) {
  const int shift = level - node->level_;
  if (shift == 0) return;
  Node* end = node->NextOutside();
  for (Node* each = node; each != end; each = each->Next()) each->level_ += shift;
}

void Tree::Attach(Node* node, Place place, Node* anchor) {
  if (anchor == root_ && (place == Place::Before || place == Place::After)) place = Place::LastChild;
  Node* parent = anchor;
  Node* before = nullptr;  // the sibling that will follow; null at the end
  switch (place) {
    case Place::Before:
      parent = anchor->parent_;
      before = anchor;
      break;
    case Place::After:
      parent = anchor->parent_;
      before = anchor->nextSibling_;
      break;
    case Place::FirstChild:
      before = anchor->firstChild_;
      break;
    case Place::LastChild:
      break;
  }
  node->parent_ = parent;
  node->nextSibling_ = before;
  node->prevSibling_ = before ? before->prevSibling_ : parent->lastChild_;
  (node->prevSibling_ ? node->prevSibling_->nextSibling_ : parent->firstChild_) = node;
  (before ? before->prevSibling_ : parent->lastChild_) = node;
  SetLevels(node, parent->level_ + 1);
  NoteGroup(parent);
  ForgetNumbersFrom(node->NextOutside());
  ShownRows::Show(node, node->NextOutside());
}

void Tree::Detach(Node* node) {
  ForgetNumbersFrom(node);
  ShownRows::Hide(node, node->NextOutside());
  Node* parent = node->parent_;
  (node->prevSibling_ ? node->prevSibling_->nextSibling_ : parent->firstChild_) = node->nextSibling_;
  (node->nextSibling_ ? node->nextSibling_->prevSibling_ : parent->lastChild_) = node->prevSibling_;
  node->parent_ = node->prevSibling_ = node->nextSibling_ = nullptr;
  if (!parent->firstChild_) SetExpanded(parent, false);
  NoteGroup(parent, IsDoneOrOpen(node));
}

Node* Tree::Insert(Place place, Node* anchor, std::string title) {
  Node* node = new Node(*this);
  node->title = std::move(title);
  if (!Busy::With(Reason::Loading)) node->step_ = step_;
  Attach(node, place, anchor);
  ++count_;
  StructureChanged();
  return node;
}

bool Tree::Move(Node* node, Place place, Node* anchor) {
  if (node == root_ || anchor->IsInside(node)) return false;
  NoteMove(node);
  Detach(node);
  Attach(node, place, anchor);
  StructureChanged();
  return true;
}

void Tree::Free(Node* node) {
  // From the deepest last node upwards, so that no depth overruns the stack.
  Node* each = node->LastDescendant();
  while (each != node) {
    Node* next = each->prevSibling_ ? each->prevSibling_->LastDescendant() : each->parent_;
    delete each;
    --count_;
    each = next;
  }
  delete node;
  --count_;
}

void Tree::Delete(Node* node) {
  if (const Node* const former = FirstFormer(node)) {
    NoteMove(former);
    if (!IsEmpty(node)) NoteLoss(*this);
  }
  if (node == root_) {
    Node* old = selected_;
    selected_ = root_;
    while (Node* child = root_->lastChild_) {
      Detach(child);
      Free(child);
    }
    root_->text.clear();
    StructureChanged();
    if (old != root_ && onSelect) onSelect(root_);
    return;
  }
  Node* neighbour = nullptr;
  if (selected_->IsInside(node)) {
    neighbour = node->nextSibling_ ? node->nextSibling_ : node->prevSibling_ ? node->prevSibling_ : node->parent_;
  }
  if (neighbour) selected_ = neighbour;
  Detach(node);
  Free(node);
  StructureChanged();
  if (neighbour && onSelect) onSelect(neighbour);
}

void Tree::Reorder(Node* parent, const std::vector<Node*>& children) {
  assert(children.size() == parent->ChildCount());
  NoteMove(parent);
  ForgetNumbersFrom(parent->firstChild_);
  ShownRows::Hide(parent->firstChild_, parent->NextOutside());
  Node* previous = nullptr;
  for (Node* child : children) {
    child->prevSibling_ = previous;
    (previous ? previous->nextSibling_ : parent->firstChild_) = child;
    previous = child;
  }
  if (previous) previous->nextSibling_ = nullptr;
  parent->lastChild_ = previous;
  ShownRows::Show(parent->firstChild_, parent->NextOutside());
  StructureChanged();
}

void Tree::Select(Node* node) {
  ++selectCount_;
  if (!node || node == selected_) return;
  selected_ = node;
  if (onSelect) onSelect(node);
}

void Tree::Expand(Node* node) {
  if (node->expanded || !node->HasChildren()) return;
  SetExpanded(node, true);
  if (onExpand) onExpand(node);
}

void Tree::Collapse(Node* node) {
  if (!node->expanded) return;
  SetExpanded(node, false);
  if (selected_ != node && selected_->IsInside(node)) Select(node);
  if (onCollapse) onCollapse(node);
}

void Tree::ExpandAll(Node* node) {
  const NodeRef end = node->NextOutside();
  for (Node* each = node; each && each != end; each = each->Next()) Expand(each);
}

void Tree::MakeVisible(Node* node) {
  std::vector<Node*> folded;
  for (Node* each = node->Parent(); each; each = each->Parent()) {
    if (!each->expanded) folded.push_back(each);
  }
  for (auto each = folded.rbegin(); each != folded.rend(); ++each) Expand(*each);
}
