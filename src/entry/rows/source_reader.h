// A source becomes rows: one for each statement, with its block below it. Its lines are those of source_text.h, their
// rows those of text_rows.h, and row_comparison.h sees to it that these write what came.
#pragma once

#include <string_view>
#include <vector>

#include "entry/rows/row_comparison.h"
#include "outline/tree_state.h"

class SourceReader {
 public:
  SourceReader() = default;
  explicit SourceReader(LinePlace at) : rows_(at) {}  // the rows stand there, one behind the other

  void Read(std::string_view source);  // all of it

  // Takes up the unfinished statement that the row holds as it was typed: the next line goes on with it, whenever that
  // comes. False: the row holds none.
  bool TakeUp(Node* row);
  // Takes up a row that may be whole, "$list" or "std::cout << a", where the line goes on with it.
  bool TakeUpFor(std::string_view line, Node* row);
  // A text that is being typed grows by a line. Rows of earlier lines stay unless it shows that these say something
  // else: "foo" above ".bar();".
  EnteredLine Type(std::string_view line);
  void MayGetBrace() { Text().MayGetBrace(); }
  void MayGoOn(std::string_view line, Node* last);  // that is its row: it is whole, but has no sign at its end
  // Gives the row of the last line the signs that the user chose for it, beside those that the line says. They stay
  // when the next lines make another row of it.
  void GiveChosenSigns(uint32_t signs);
  void TakeChanges();  // what the user did to the rows since the last line

  // What a line says that ends a block around this text; nothing for any other line.
  std::vector<SourceLine> EndsAround(std::string_view line) const;
  bool IsBehindOpen(std::string_view end) const;            // the head of a block was selected to end that
  bool GoesOnAt(LinePlace at) const;                        // the next line stands there
  bool EndsAsTyped() const { return rows_.EndsAsTyped(); }  // the last row is as it was
  bool GoesOnWith(std::string_view line) const;             // which shows that the last one says something else
  bool IsAtTop() const { return !IsWithinStatement() && Text().LevelOfNext() == 0; }  // it stands beside the first
  bool IsWithinStatement() const { return Text().IsWithinStatement(); }
  bool IsWithinText() const { return Text().IsWithinText(); }
  bool IsWithinBrackets() const { return Text().IsWithinBrackets(); }

  LinePlace Next() const { return rows_.Next(); }
  Node* Top() const { return rows_.Top(); }
  Node* First() const { return rows_.First(); }
  Node* Last() const { return rows_.Last(); }

 private:
  SourceText& Text() { return rows_.text; }
  const SourceText& Text() const { return rows_.text; }
  bool EndsCode(std::string_view line) const;
  void Remember();
  static SourceReader Of(Node* row);
  size_t CountKept(const std::vector<SourceLine>& former) const;
  EnteredLine LastEntered() const;
  void NoteAwaited(Node* last);
  void DropDone();

  TextRows rows_;
  RightText right_;
  TreeState state_;  // when the last line was done
};
