// The rows of a source in the tree: one for each of its lines, or none where others hold it, behind one another.
#pragma once

#include <vector>

#include "entry/lines/source_text.h"
#include "entry/words/line_place.h"

class TextRows {
 public:
  struct Row {
    NodeRef first, node;  // that the line is about, behind the rows of its parts, if it has any
    size_t end = 0;       // behind the lines that it holds as they stand
    bool isTorn = false;  // rows below it stand as they were typed: the next line can show what they are
  };

  TextRows() = default;
  explicit TextRows(LinePlace at);  // the first row stands there
  SourceText text;

  Row& operator[](size_t line) { return rows_[line]; }
  Node* Top() const { return top_; }  // the node that all of them stand in
  Node* First() const;                // at the top, or null
  Node* Last() const { return First() ? LastAtTop() : nullptr; }
  LinePlace Next() const;                            // where the row of the next line will stand
  Node* LastNodeOf(size_t begin, size_t end) const;  // behind which the line at the end of a piece begins
  bool AwaitsBody(size_t line) const;
  bool MayGoOn() const;  // the last line has a row that says all of it, and no sign at its end

  void Enter(size_t from);             // makes the rows of the lines from there on, in place of those they had
  void Hold(Node* first, Node* last);  // which hold the text
  // Keeps what the rows don't say, of the line, of all behind it, and, unless it is alone, of the piece around it.
  void Compare(size_t line, bool isAlone);
  // Lines that stay as they were typed: all of a piece in one row, or its heads and ends around the rows of its blocks.
  void KeepPiece(size_t begin, size_t end);
  void KeepHeads(size_t begin, size_t end);

 protected:
  const std::vector<SourceLine>& Lines() const { return text.Lines(); }
  Node* LastAtTop() const { return behind_ ? behind_->PrevSibling() : top_ ? top_->LastChild() : nullptr; }
  LinePlace PlaceBelow(size_t head) const;
  void StandWhereTheyAre();
  void EndBlock(size_t head, size_t line);
  void KeepHead(size_t line);

  std::vector<Row> rows_;
  NodeRef top_, before_, behind_;  // the node around them, and those beside them
};
