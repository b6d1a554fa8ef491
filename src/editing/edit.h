// What tree commands work on, and the changes that they are made of. Lists of nodes are taken before anything changes.
#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "document/load.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "settings/busy.h"

// What a command works on: the selected node, or what the mark and the selection delimit together.
enum class Shape {
  One,           // the selected node alone
  Siblings,      // from one to the other
  Line,          // the selection stands below the mark: the way down between them
  Level,         // all nodes of their level between them, whatever their parents
  Counterparts,  // those at the same place under their parents: a column of a table
};

// Whether mark and selection have this shape. Several can fit at once.
bool MarkFits(const Document& document, Shape shape);

struct Operand {
  std::vector<Node*> nodes;  // in their order; never empty
  Shape shape = Shape::One;
};
// The first shape that fits; the mark has served then. Without one it stays.
Operand TakeOperand(Document& document, std::initializer_list<Shape> shapes = {Shape::Siblings});

std::vector<Node*> SiblingsFrom(Node* first);          // to the last one
std::vector<Node*> SiblingsBetween(Node* a, Node* b);  // both included, in their order

void NotifyTreeChanged(Document& document);  // after every change by a command; TreeEdit does it by itself

// A command's change of a tree: nothing is painted and no handler interferes until its end, which tells everybody if
// there was any.
class TreeEdit {
 public:
  TreeEdit(Document& document, Reason reason)
      : busy_(reason), update_(document), document_(document), before_(document.tree.Changes()) {
    ++depth_;
  }
  ~TreeEdit();
  TreeEdit(const TreeEdit&) = delete;

  bool changed = true;  // false: it was taken back

 private:
  friend void LeadLinksOn();
  Busy busy_;
  TreeUpdate update_;
  Document& document_;
  const uint64_t before_;
  static inline int depth_ = 0;
};

// With their subtrees, in outline form. Visible: what stands below a folded node is left out. The shift is added to
// their levels.
std::string TextOfNodes(const std::vector<Node*>& nodes, bool visibleOnly = false, int shift = 0);

// Rows of a text can be pages, and links lead on from the page that they stand on. Whoever gives rows other names,
// texts or places says so here. At the end of the edit all links lead to the same words and files again: once for all
// that it did, and they change in nothing but their way.
void KeepLinksTo(const std::vector<Node*>& rows);                             // before that
void KeepLinksTo(const std::vector<Node*>& rows, const std::string& folder);  // to which these take their pages
// Once they have come, from pages in that folder unless other rows write these still. Guests are those of another
// outline.
void NoteArrival(const std::vector<Node*>& rows, const std::string& formerFolder = {}, bool areGuests = false);
void KeepLinksIn(Node* row, Node* first, const Node* end);  // that takes in the words of these
void LeadLinksOn();                                         // the end of what no TreeEdit holds together
void SetRow(Node* row, const NodeLine& line);               // all of that for one that gets another title and text

// Each behind the one before it. False, with nothing moved, for a place inside one of them.
bool MoveNodes(const std::vector<Node*>& nodes, Place place, Node* anchor);

// None of them inside another. Of the root only its children go. The selection finds the nearest node that stays.
void EraseNodes(const std::vector<Node*>& nodes);
inline void EraseNode(Node* node) { EraseNodes({node}); }
void EraseRows(Node* first, Node* last);  // siblings, up to the last one; none without a first

// The children take the place before the node; the last of them, or null.
Node* LiftChildren(Node* node);
// They take the place of the node; the first of them. What an element says beside them stays, too, without its tag. An
// "else" goes with its "if": alone it would be that of another one.
Node* Dissolve(Node* node);

// An "if" and its "else" are rows of their own, and stay together whatever is added, moved or taken out beside them. So
// do "@Test" and its method.

// Siblings with what can't stand without them: what goes along when rows are moved or taken out.
std::vector<Node*> WithBranches(const std::vector<Node*>& rows);
std::vector<std::vector<Node*>> EachWithBranches(const std::vector<Node*>& rows);

// Rows that have come between a block and its branch go behind that, unless they are branches too, and those between a
// class and its bases go behind these. Only a query that was put before a clause may be there to take it:
// "delete from people" before "where id = 3".
void KeepBranchesTogether(const std::vector<Node*>& rows, Place place);

// Moves a row with its branches over the statement before or behind it. A branch alone changes places with its
// neighbour.
void MoveOverStatement(Node* row, bool up);
