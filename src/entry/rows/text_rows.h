// The rows of a source in the tree: one for each of its lines, or none where others hold it, behind one another.
#pragma once

#include <string>
#include <vector>

#include "entry/lines/source_text.h"
#include "entry/words/line_place.h"
#include "outline/node_text.h"

class TextRows {
 public:
  struct Row {
    NodeRef first, last, node;  // the node that the line is about
    size_t end = 0;             // behind the lines that it holds as they stand
  };
  // What the user gave a row beside its source: a note, signs. No line says it.
  struct Given {
    NodeRef node;
    std::string name;
    size_t begin;  // of its line
    NodeLine plain, whole;
  };

  TextRows() = default;
  explicit TextRows(LinePlace at);  // the first row stands there
  SourceText text;

  Row& operator[](size_t line) { return rows_[line]; }
  const Row& operator[](size_t line) const { return rows_[line]; }
  size_t Count() const { return rows_.size(); }
  Node* Top() const { return top_; }  // the node that all of them stand in
  Node* First() const;                // at the top, or null
  Node* Last() const { return First() ? LastAtTop() : nullptr; }
  LinePlace Next() const;                            // where the row of the next line will stand
  Node* LastNodeOf(size_t begin, size_t end) const;  // behind which the line at the end of a piece begins
  bool AwaitsBody(size_t line) const;
  bool MayGoOn() const;  // the last line has a row that says all of it, and no sign at its end

  void Enter(size_t from);      // makes the rows of the lines from there on
  void EraseFrom(size_t line);  // and behind it
  void TakeUp(Node* row);       // which holds the text
  void Drop(size_t count);      // forgets the first lines; their rows stay
  // Lines that stay as they were typed: all of a piece in one row, or its heads and ends around the rows of its blocks.
  void KeepPiece(size_t begin, size_t end);
  void KeepHeads(size_t begin, size_t end);

  // What the user did to the rows since they were remembered. A row that says something else, or is new among them,
  // gives the lines that it writes now; one that is gone takes its lines along. False: the text has come to its end.
  void Remember();
  bool TakeChanges();
  bool AreThere() const;     // or some of them
  bool EndsAsTyped() const;  // the last one is as it was
  // What he gave them is taken off while lines are read and compared, and goes along when a row is made anew.
  std::vector<Given> TakeGiven();
  void TakeAway(std::vector<Given>& given);
  bool IsAway(const Node* remark) const;
  void GiveBack(const std::vector<Given>& given);

 private:
  struct Remembered {
    NodeRef node;
    const Node* parent = nullptr;
    NodeLine said;
    size_t line = 0;
  };

  const std::vector<SourceLine>& Lines() const { return text.Lines(); }
  Node* LastAtTop() const { return behind_ ? behind_->PrevSibling() : top_->LastChild(); }
  bool AreAsTyped() const;
  LinePlace PlaceBelow(size_t head) const;
  void EndBlock(size_t head, size_t line);
  void KeepHead(size_t line);

  std::vector<Row> rows_;
  // Notes whose rows stand in a piece as it was typed. Each is a remark before that for as long as its row is gone.
  std::vector<Given> away_;
  std::vector<Remembered> remembered_;  // all nodes of the rows, from the top to the bottom
  NodeRef top_, before_, behind_;       // the node around them, and those beside them
};

std::string SourceToGoOn(Node* row);  // what a line that goes on with the row stands behind
