// A source becomes rows: one for each statement, with its block below it. Its lines are those of source_text.h, their
// rows those of text_rows.h, and row_comparison.cpp sees to it that these write what came.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "entry/rows/text_rows.h"

class SourceReader : TextRows {
 public:
  using TextRows::TextRows, TextRows::text, TextRows::Top, TextRows::First, TextRows::Last;
  void Read(std::string_view source);  // all of it

  // --- A statement that is typed, which can come in several lines. What stands around it is its place and no more.

  // Its first line, or the next one: the row becomes another where that shows that it says something else, as ".bar();"
  // below "foo" does.
  EnteredLine Type(std::string_view line);
  bool GoesOnAt(LinePlace at) const;  // the next line stands there, and the rows say what was typed
  size_t FindEndAround(std::string_view line) const { return With(line).EndAround(); }  // of a block, in the line
  bool GoesOnWith(std::string_view line) const;   // which belongs to the statement
  bool ChangesWith(std::string_view line) const;  // what was typed says something else with it: "if $a" of Perl
  // Takes up the unfinished statement that the row holds as it was typed: the next line goes on with it, whenever that
  // comes. False: the row holds none.
  bool TakeUp(Node* row);
  // Takes up a row that may be whole, "$list" or "std::cout << a", where the line goes on with it.
  bool TakeUpFor(std::string_view line, Node* row);
  // Takes up all that was typed of the "#if" around the place, where a line ends another block than the innermost one.
  // False: there is none, or more stands behind the place.
  bool TakeUpDirective(LinePlace at);
  void MayGetBrace() { next_ = {}, text.MayGetBrace(); }
  void EndList();  // the comma that was typed behind its last element is none of the list
  // Gives the row of the last line the signs that the user chose for it, beside those that the line says.
  void GiveChosenSigns(uint32_t signs);

  // The row of the statement that stands there, also where it has several lines; null for the end of a block.
  Node* RowAt(size_t place) const;
  uint64_t Number() const { return number_; }                // another one for each line that is typed

 private:
  static SourceReader Of(Node* row);
  static SourceReader Of(Node* first, Node* last, const std::string& source);
  void BeginWith(std::string_view source);
  std::string Said(bool all = false) const;
  const SourceText& With(std::string_view line) const;
  size_t CountKept(const SourceText& before, const SourceText& now) const;
  bool LeavesRows(std::string_view line) const;
  void EnterFrom(size_t line);
  EnteredLine LastEntered() const;
  void NoteAwaited(Node* last, size_t first);
  void NoteSaid(Node* last);

  uint64_t number_ = 0;
  NodeRef last_;                                     // the row behind which the next line stands
  std::string said_;                                 // by the rows when the last line was typed
  std::string made_;                                 // all of them, as they were then
  mutable bool hasMore_ = false;                     // the user put something into them that no line says
  mutable uint64_t changes_ = 0;                     // of the tree, up to which that is known
  mutable std::pair<std::string, SourceText> next_;  // a line, and all that was typed with that behind it
};
