// A source as lines, whole or while it is typed: what came so far, and where the next line will stand. It knows no
// rows.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "entry/lines/source_lines.h"

// "</style>" behind a rule, "?>" behind code: the page around them goes on.
bool EndsCodeOfPage(std::string_view source);

class SourceText {
 public:
  SourceText() = default;
  explicit SourceText(int language) : language_(language), nextLanguage_(language) {}
  SourceText(int language, std::string_view typed) : SourceText(language) { Append(typed); }

  // The source is read behind the heads of the blocks that it stands in.
  void StandsIn(std::string heads);
  void Read(std::string_view source);          // all of it
  void Append(std::string_view line);          // is typed
  void MayGetBrace() { mayGetBrace_ = true; }  // the last line got a "{" that the next one may bring
  bool EndsListWithComma();                    // whether the last line did, as it shows from now on
  bool TakesBrace(std::string_view line) const { return mayGetBrace_ && line.starts_with('{'); }
  size_t EndAround() const { return endAround_; }  // where the last line ends a block around the source; or npos

  const std::vector<SourceLine>& Lines() const { return lines_; }
  size_t Count() const { return lines_.size(); }
  bool IsEmpty() const { return source_.empty(); }
  // Of what was typed last, behind its blanks; 0 for the first line.
  size_t BeginOfLast() const { return lastLine_ == 0 ? 0 : source_.find_first_not_of(" \t", lastLine_); }
  bool IsTyped() const { return isTyped_; }
  int Language() const { return language_; }
  int LanguageOf(const SourceLine& line) const { return line.language == kNone ? language_ : line.language; }

  // The line whose block this one ends or goes on with; npos: that stands in another source.
  size_t HeadOf(size_t line) const;
  // A piece is a line with its block and what goes on with that: "} else {", "end".
  bool GoesOnPiece(size_t line) const;
  size_t EndOfPiece(size_t begin, size_t end) const;
  bool HoldsOneStatement(size_t line) const;                // the head of a block without braces: "if (a)"
  std::string SourceOf(size_t begin, size_t end) const;     // of some lines, with the signs that nobody wrote
  std::string TextOfPiece(size_t begin, size_t end) const;  // as it is laid out in a row

  // What was typed at once can be a piece of a program. "if (a) {" and "f(a,": what comes next belongs to a block or a
  // statement of it. "}" and "else": it ends a block around it, or branches from it.
  bool StaysOpen() const;
  bool EndsAround() const;

  // The next line
  bool IsWithinStatement() const { return isWithin_; }  // it goes on with the last one
  bool IsWithinText() const;                            // and begins in a quoted text or a comment
  bool IsWithinBrackets() const;                        // and begins in these, or between brackets
  int LevelOfNext() const { return nextLevel_; }
  size_t HeadOfNext() const;          // the line in whose block it stands, or npos
  std::string NextStatement() const;  // one that says nothing

 private:
  std::vector<SourceLine> LinesOf(std::string_view source);
  std::string_view EndSignOf(const SourceLine& line, std::string_view statement) const;
  void Split(std::string_view source);
  void KeepUnfinished(SourceLine& line) const;

  std::string source_, around_, indentation_;  // of the next line, where that tells what it belongs to
  int language_ = kNone;
  bool isTyped_ = false;
  std::vector<SourceLine> lines_;
  size_t lastLine_ = 0, endAround_ = std::string_view::npos;
  int levelAround_ = 0, levelOfHead_ = 0, nextLevel_ = 0, nextLanguage_ = kNone;  // the head is the last one around it
  bool isWithin_ = false, mayGetBrace_ = false;
};
