// The node tree: plain data that needs no window.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/keywords.h"
#include "base/state_mark.h"

class Tree;
class Node;
struct Document;

enum TNodeKind : uint8_t { nkIn, nkOut, nkInOut, nkClass, nkVirtual, nkFunc };

// One bit for each sign character that may follow a title.
enum TNodeSigns : uint32_t {
  nsSync = 0x1,
  nsPrivate = 0x2,
  nsProtected = 0x4,
  nsFinal = 0x8,
  nsStatic = 0x10,
  nsArgument = 0x20,
  nsThrows = 0x40,
  nsTrans = 0x80,
  nsNative = 0x100,
  nsConst = 0x200,
  nsInterface = 0x400,
  nsTemplate = 0x800,
  nsPublic = 0x1000,
  nsSpare = 0x8000,
};

// What the parser finds in a title.
struct TNodeRec {
  TNodeKind kind = nkFunc;
  TKeywordCode keywordCode = kNotClassified;
  uint32_t qualifierLength = 0;  // where the earliest of "->", "::" and "." begins in the name
  uint32_t memberStart = 0;      // where the part behind it begins; 0: the name is not qualified
  uint32_t signs = 0;
  int32_t srcFirstLine = -1;
  int32_t srcLastLine = -1;
  uint32_t memoCaret = 0;  // caret in the text panel, kept while another node is shown
  std::string name;

  bool Unqualified() const { return memberStart == 0; }
  std::string_view Qualifier() const {
    return Unqualified() ? std::string_view(name) : std::string_view(name).substr(0, qualifierLength);
  }
  std::string_view Member() const {
    return Unqualified() ? std::string_view() : std::string_view(name).substr(memberStart);
  }
};

// Keeps a node across edits: turns null when the node dies.
class NodeRef {
 public:
  NodeRef() = default;
  NodeRef(Node* node) { Link(node); }
  NodeRef(const NodeRef& other) { Link(other.node_); }
  NodeRef& operator=(const NodeRef& other) { return *this = other.node_; }
  NodeRef& operator=(Node* node);
  ~NodeRef() { Unlink(); }

  Node* Get() const { return node_; }
  operator Node*() const { return node_; }
  Node* operator->() const { return node_; }

 private:
  friend class Node;
  void Link(Node* node);
  void Unlink();

  Node* node_ = nullptr;
  NodeRef* next_ = nullptr;
  NodeRef** link_ = nullptr;
};

// What a row that was typed as source still awaits: the lines of its block, one statement, "if (a)", a block that may
// follow, "class A", or the rest of its own line. Ended: the end of its block was typed.
enum class Awaits : uint8_t { Nothing, Lines, Statement, Block, Rest, Ended };

class Node {
 public:
  // The title as it is stored, "main ()"; set through SetNodeTitle (title.h), which keeps the record in step.
  std::string title;
  // The attached text in one raw string, " CRLF " for a line break; empty when there is none.
  std::string text;
  TNodeRec rec;
  bool expanded : 1 = false;
  bool isTakenIn : 1 = false;  // out of another outline, into a copy of this one
  uint8_t picture = 0;         // index in the shared picture list
  StateMark mark = StateMark::None;
  // Where typing goes on behind the row (next_line.h).
  Awaits awaits = Awaits::Nothing;

  Tree& Owner() const { return *tree_; }
  Node* Parent() const { return parent_; }
  Node* FirstChild() const { return firstChild_; }
  Node* LastChild() const { return lastChild_; }
  Node* NextSibling() const { return nextSibling_; }
  Node* PrevSibling() const { return prevSibling_; }
  bool HasChildren() const { return firstChild_ != nullptr; }
  int Level() const { return level_; }  // 0 for the root
  size_t ChildCount() const;
  size_t SiblingIndex() const;  // from 0

  // Display order over all nodes, folded ones included.
  Node* Next() const;
  Node* Prev() const;
  Node* NextOutside() const;                  // the first node behind the subtree
  Node* LastDescendant() const;               // itself for a leaf
  bool IsInside(const Node* ancestor) const;  // true for the node itself too
  bool IsVisible() const;                     // every ancestor is expanded
  bool IsNew() const;                         // the current step made it

  Node(const Node&) = delete;
  Node& operator=(const Node&) = delete;

 private:
  friend class Tree;
  friend class NodeRef;
  explicit Node(Tree& tree) : tree_(&tree) {}
  ~Node();

  uint32_t step_ = 0;  // that made it; here it takes no room of its own
  Tree* tree_;
  Node* parent_ = nullptr;
  Node* firstChild_ = nullptr;
  Node* lastChild_ = nullptr;
  Node* nextSibling_ = nullptr;
  Node* prevSibling_ = nullptr;
  NodeRef* refs_ = nullptr;
  int32_t level_ = 0;
  uint32_t index_ = 0;  // valid while the tree's numbering is
};

// Where a node goes, relative to another one.
enum class Place { Before, After, FirstChild, LastChild };

// A step is what one command, click or typed title does. Whoever keeps copies is told before it changes the words or
// the place of a row that was there, and before such a row or its words are lost for good.
extern void (*BeforeRewording)(const Node* row);
extern void (*BeforeMoving)(Tree& tree);
extern void (*BeforeLoss)(Tree& tree);

// While one lives, what a change removes is kept elsewhere: in the file that it came from, in a copy made before. The
// clipboard is none: the next cut takes its place.
class KeptElsewhere {
 public:
  KeptElsewhere() { ++depth_; }
  ~KeptElsewhere() { --depth_; }
  KeptElsewhere(const KeptElsewhere&) = delete;
  static bool Now() { return depth_ > 0; }

 private:
  static inline int depth_ = 0;
};

// Called before a change that takes something away for good.
inline void NoteLoss(Tree& tree) {
  if (BeforeLoss && !KeptElsewhere::Now()) BeforeLoss(tree);
}
// Called before the words of a row change.
inline void NoteEdit(const Node* row, bool isLoss = false) {
  if (row->IsNew()) return;
  if (BeforeRewording) BeforeRewording(row);
  if (isLoss) NoteLoss(row->Owner());
}

// One outline. It always has a root; a place beside the root counts as its last child.
class Tree {
 public:
  explicit Tree(Document* document = nullptr);  // whose rows these are
  explicit Tree(const Tree& other);             // its rows once more, for a while: they belong to the same document
  ~Tree();
  Tree& operator=(const Tree&) = delete;

  Node* Root() const { return root_; }
  Document* OwnDocument() const { return document_; }
  size_t Count() const { return count_; }

  // Absolute index, the root being 0. Numbered once behind a change, then constant time.
  size_t IndexOf(const Node* node) const;
  Node* At(size_t index) const;  // null beyond the end
  bool IsBefore(const Node* a, const Node* b) const { return IndexOf(a) < IndexOf(b); }

  // A bare node: parses nothing, selects nothing. The usual way is CreateNode (node_setters.h).
  Node* Insert(Place place, Node* anchor, std::string title);
  // Moves the node with its subtree, record, text and expand state. False for a place inside itself.
  bool Move(Node* node, Place place, Node* anchor);
  // Deletes the node with its subtree; of the root only the children and the text. Selects a neighbour when needed.
  void Delete(Node* node);
  void Clear() { Delete(root_); }
  // Puts the children into this order, which must hold each of them once.
  void Reorder(Node* parent, const std::vector<Node*>& children);

  Node* Selected() const { return selected_; }
  // Fires onSelect at once, also from code; nothing happens for the node already selected.
  void Select(Node* node);
  size_t SelectCount() const { return selectCount_; }  // also grows when the selected node is chosen again
  // Fire onExpand and onCollapse at once. Collapsing an ancestor of the selection selects that ancestor.
  void Expand(Node* node);
  void Collapse(Node* node);
  void ExpandAll(Node* node);
  void MakeVisible(Node* node);  // expands every ancestor

  // Whatever shows the tree is told through these. A row changed: its title, text, picture or mark.
  std::function<void()> onStructure;
  std::function<void(Node*)> onRow;
  std::function<void(Node*)> onSelect;
  std::function<void(Node*)> onExpand;
  std::function<void(Node*)> onCollapse;

  void RowChanged(Node* node) {
    if (onRow) onRow(node);
  }
  void StructureChanged();
  void FoldsChanged() {  // which the outline doesn't tell
    if (onStructure) onStructure();
  }

  // Grows with every change of a title, a text or the structure.
  uint64_t Changes() const { return changes_; }
  void NoteChange() { ++changes_; }
  static void EndStep() { ++step_; }

 private:
  friend class Node;
  void Attach(Node* node, Place place, Node* anchor);
  void Detach(Node* node);
  void SetLevels(Node* node, int level);
  void Free(Node* node);
  bool IsNumbered(const Node* node) const;
  void ForgetNumbersFrom(const Node* node);
  Node* NumberNext() const;  // null when all are

  static inline uint32_t step_ = 1;
  Document* const document_;
  Node* root_;
  Node* selected_;
  size_t selectCount_ = 0;
  size_t count_ = 1;
  uint64_t changes_ = 0;
  mutable std::vector<Node*> order_;  // the nodes numbered so far
};

inline bool Node::IsNew() const { return step_ == Tree::step_; }
