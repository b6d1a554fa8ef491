// A source becomes rows: one for each statement, with its block below it. What the rows write is compared with the
// source, piece by piece; where it says something else, the smallest piece stays as it stands.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "entry/line_place.h"
#include "entry/lines/source_lines.h"
#include "outline/node_text.h"

class SourceReader {
 public:
  SourceReader() = default;
  explicit SourceReader(LinePlace at);  // the rows stand there, one behind the other

  void Read(std::string_view source);  // all of it

  // Takes up the unfinished statement that the row holds as it was typed: the next line goes on with it, whenever that
  // comes. False: the row holds none.
  bool TakeUp(Node* row);
  // A text that is being typed grows by a line. Rows of earlier lines stay unless it shows that these say something
  // else: "foo" above ".bar();".
  EnteredLine Type(std::string_view line);
  // The last line got a "{" that nobody typed: the next one may bring it.
  void MayGetBrace() { mayGetBrace_ = true; }
  // Gives the row of the last line the signs that the user chose for it, beside those that the line says. They stay
  // when the next lines make another row of it.
  void GiveChosenSigns(uint32_t signs);
  // What a line says that ends a block around this text; nothing for any other line.
  std::vector<SourceLine> EndsAround(std::string_view line) const;
  bool GoesOnAt(LinePlace at) const;  // the next line stands there, and nobody has changed the rows since
  bool IsAtTop() const { return !isWithin_ && nextLevel_ == 0; }  // the next line stands beside the first
  bool IsWithinStatement() const { return isWithin_; }            // the next line goes on with the last one
  bool IsWithinText() const;                                      // and begins in a quoted text or a comment
  bool IsWithinBrackets() const;                                  // and begins in these, or between brackets
  LinePlace Next() const;                                         // where the row of the next line will stand
  Node* Top() const { return top_; }                              // the node that the whole text stands in
  Node* First() const;                                            // the first of its topmost rows, or null
  Node* Last() const { return First() ? LastAtTop() : nullptr; }
  void NoteChanges();  // whatever changed in the rows until now belongs to the last line

 private:
  struct Row {
    NodeRef first, last, node;  // the node that the line is about
    size_t end = 0;             // behind the lines that it holds as they stand
    uint32_t signs = 0;         // that the user chose
    NodeLine plain = {};        // the row without them
  };

  std::vector<SourceLine> LinesOf(std::string_view source) const;
  std::string_view EndSignOf(const SourceLine& line, std::string_view statement) const;
  int LanguageOf(size_t line) const;
  Node* LastAtTop() const;
  size_t StateOfRows() const;
  LinePlace PlaceBelow(size_t head) const;
  size_t HeadOf(size_t line) const;
  bool GoesOnPiece(size_t line) const;
  size_t EndOfPiece(size_t begin, size_t end) const;
  std::vector<SourceLine> Append(std::string_view line);
  size_t CountKept(const std::vector<SourceLine>& former) const;
  std::vector<uint32_t> TakeChosenSigns();
  EnteredLine LastEntered() const;
  void EraseFrom(size_t line);
  void Enter(size_t from);
  void EndBlock(size_t head, size_t line);
  void NoteAwaited(Node* last);
  void GiveSignsTo(Row& row, uint32_t signs);
  void Split(std::string_view source, size_t lastStatement);
  void KeepUnfinished(SourceLine& line) const;
  std::string IndentationBehind(std::string_view source, size_t statement) const;
  size_t FirstOpen() const;
  void DropDone();
  void Compare(size_t from);

  bool EndsCode(std::string_view line) const;
  std::string SourceOf(size_t begin, size_t end, std::string_view lastSign = {}) const;
  bool AwaitsBody(size_t line) const;
  bool AwaitsOneStatement() const;  // "if (a)" without its brace
  Node* LastNodeOf(size_t begin, size_t end) const;
  bool IsOpen(size_t begin, size_t end) const;
  bool GoesOnRight(std::string_view written, std::string_view source, int language);
  bool IsRight(size_t begin, size_t end);
  void Repair(size_t begin, size_t end);
  void KeepHead(size_t line);
  void KeepHeads(size_t begin, size_t end);
  std::string TextOfPiece(size_t begin, size_t end) const;
  void KeepPiece(size_t begin, size_t end);

  std::string source_;
  std::string list_;  // "t = {" where the text stands in a list: what the reader of lines has to see before it
  int language_ = kNone;
  bool isTyped_ = false;
  std::vector<SourceLine> lines_;
  std::vector<Row> rows_;                     // one for each of the lines
  NodeRef top_, before_, behind_;             // the node that the text stands in, and those beside its rows
  std::string rightWritten_, rightSource_;    // the last text that was compared and found right
  int nextLevel_ = 0, nextLanguage_ = kNone;  // those of the line that is typed next
  bool isWithin_ = false;                     // the next line goes on with the last statement
  bool mayGetBrace_ = false;                  // the next line may bring the "{" that the last one got
  size_t state_ = 0;                          // of its rows when the last line was done
};
