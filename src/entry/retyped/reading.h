// Lines that were typed one behind the other, read once more in an outline of their own.
#pragma once

#include <algorithm>
#include <span>
#include <unordered_map>
#include <vector>

#include "entry/typed/source_line_entry.h"
#include "outline/document.h"

class Reading {
 public:
  explicit Reading(const TypedLines& typed);
  void Type(const std::vector<LineAsTyped>& typed);
  void KeepAll(const std::vector<LineAsTyped>& typed);   // in one row, as they stand
  void TypeOver(const std::vector<LineAsTyped>& typed);  // what was held, over the rows of their lines alone

  struct Line {
    NodeRef row;                       // whose statement it belongs to; null: it ends a block
    NodeRef last;                      // behind which typing goes on
    size_t begin = std::string::npos;  // in the statement that it belongs to
  };
  std::vector<Line> lines;
  bool AreOfOneRow(size_t a, size_t b) const {  // where both are there
    return std::max(a, b) < lines.size() && lines[a].row && lines[a].row == lines[b].row;
  }

  const Tree& Rows() const { return tree_; }
  Node* Root() const { return tree_.Root(); }
  Node* Last(size_t count = std::string::npos) const;  // behind which typing goes on after so many lines
  size_t CountKept(const Node* head = nullptr) const;  // lines that no row says, but for this head of a block
  int Level() const { return PlaceBehind(Last()).Parent()->Level() + open_; }  // where the next line stands
  bool SaysMoreThan(const Reading& other) const { return CountKept() < other.CountKept() || Level() < other.Level(); }
  const TypingState& State() const { return state_; }

  // What stands around the lines and before them, as it does here.
  std::unordered_map<const Node*, Node*> context;

 private:
  Node* Copy(Node* row, Node* parent, bool withLines);
  LinePlace PlaceOf(const LineAsTyped& line) const;
  void TypeHere(const LineAsTyped& line);
  void ReadHere(std::span<const LineAsTyped> typed);  // that came at once
  void NoteRows(uint64_t number);                     // of the last line that was typed before

  Tree tree_;
  NodeRef block_, start_;  // in which the first line stands, and behind which
  TypingState state_;
  int open_ = 0;                       // blocks that lines which came at once leave open
  size_t statement_ = 0;               // the first line of the last one
  size_t before_ = std::string::npos;  // the line before the last one, but for empty ones
};
