#include "entry/rows/row_comparison.h"

#include <algorithm>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "entry/words/same_source.h"
#include "outline/create_node.h"
#include "outline/node_kinds.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "srcgen/compiled/c_heads.h"

namespace {

class Comparison {
 public:
  Comparison(TextRows& rows, RightText& right) : rows_(rows), text_(rows.text), lines_(text_.Lines()), right_(right) {}
  void Repair(size_t begin, size_t end);

 private:
  bool IsOpen(size_t begin, size_t end) const;
  bool GoesOnRight(std::string_view written, std::string_view source, int language);
  bool IsRight(size_t begin, size_t end);

  TextRows& rows_;
  const SourceText& text_;
  const std::vector<SourceLine>& lines_;
  RightText& right_;
};

bool Comparison::IsOpen(size_t begin, size_t end) const {
  return text_.IsTyped() && end == lines_.size() &&
         (text_.IsWithinStatement() || text_.LevelOfNext() > lines_[begin].level);
}

// Whether the rows write the source, as far as that goes. What was right before the last line was typed is compared no
// second time, so that a long text doesn't become slow.
bool Comparison::GoesOnRight(std::string_view written, std::string_view source, int language) {
  const std::string next = "\n" + text_.NextStatement();
  const auto isRight = [&](size_t ofWritten, size_t ofSource) {
    return SaysSame(std::string(written.substr(ofWritten)) + next, std::string(source.substr(ofSource)) + next,
                    language);
  };
  const bool goesOn =
      !right_.source.empty() && written.starts_with(right_.written) && source.starts_with(right_.source);
  if (!(goesOn && isRight(right_.written.size(), right_.source.size())) && !isRight(0, 0)) return false;
  right_.written = text_.IsWithinStatement() ? "" : written;
  right_.source = text_.IsWithinStatement() ? "" : source;
  return true;
}

// "else" behind an "if" that was there before: its row begins with the end of that block, and a branch behind it writes
// its own.
std::string WrittenAlone(Node* first, Node* last, std::string_view source, int language) {
  std::string written = WrittenBy(first, last);
  if (TrimLeft(written).starts_with('}') && !source.starts_with('}')) written.erase(0, written.find('}') + 1);
  const bool isOpen = HasContinuationSibling(last) && !OpenBrackets(TokensOf(written, language).code).empty();
  return isOpen ? written + "\n}" : written;
}

bool Comparison::IsRight(size_t begin, size_t end) {
  Node* const first = rows_[begin].first;
  if (!first) return true;
  // A head whose body is still to come would get one here: "area(a)" in "class Shape {".
  const size_t lastLine = end - 1;
  const bool isBehindHead =
      IsOpen(begin, end) && lastLine > begin && rows_.AwaitsBody(lastLine) && rows_[lastLine].first;
  const std::string source = text_.SourceOf(begin, isBehindHead ? lastLine : end);
  const int language = text_.LanguageOf(begin);
  if (IsOpen(begin, end)) {
    LinePlace at = isBehindHead ? LinePlace{Place::Before, rows_[lastLine].first} : rows_.Next();
    // "foo(" alone gets its ")" behind what stands in it.
    if (text_.IsWithinStatement() && at.Before() && OpensVerbatim(at.Before(), language))
      at = {Place::LastChild, at.Before()};
    // Behind the last constant of Java anything else would end their list.
    const bool isConstant = IsClassNode(at.Parent()) && IsEnumeration(at.Parent());
    Node* const mark = isConstant ? CreateNode(at.place, at.anchor, std::string(kNextWord) + " (out)")
                                  : KeepVerbatim(at, text_.NextStatement());
    Node* last = mark;
    while (last && last->Parent() != first->Parent()) last = last->Parent();
    const std::string written = last ? WrittenAlone(first, last, source, language) : "";
    EraseNode(mark);
    if (last) {
      return GoesOnRight(TrimRight(written.substr(0, written.find(kNextWord))), source, language) &&
             (!isBehindHead || IsRight(lastLine, end));
    }
  }
  Node* const last = rows_.LastNodeOf(begin, end);
  const std::string written = WrittenAlone(first, last, source, language);
  if (SaysSame(written, source, language)) return true;
  return rows_.AwaitsBody(end - 1) &&
         Writes(first, last, rows_[end - 1].node, TokensOf(text_.SourceOf(begin, end, " {"), language), language);
}

void Comparison::Repair(size_t begin, size_t end) {
  // Scripts are compared by the rules of their own language.
  const auto isOther = [&](const SourceLine& line) { return line.language != lines_[begin].language; };
  const auto first = lines_.begin() + ptrdiff_t(begin), last = lines_.begin() + ptrdiff_t(end);
  if (IsRight(begin, end) && std::none_of(first, last, isOther)) return;
  bool hasInner = false;
  for (size_t at = begin + 1, next = 0; at < end; at = next) {
    next = at + 1;
    if (lines_[at].level <= lines_[begin].level) continue;
    next = text_.EndOfPiece(at, end);
    if (rows_[at].node) Repair(at, next);
    hasInner = true;
  }
  if (hasInner) {
    if (IsRight(begin, end)) return;
    rows_.KeepHeads(begin, end);
    if (IsRight(begin, end)) return;
  }
  rows_.KeepPiece(begin, end);
}

}  // namespace

void CompareRows(TextRows& rows, size_t line, RightText& right) {
  const SourceText& text = rows.text;
  while (line > 0 && (text.Lines()[line].level > 0 || text.GoesOnPiece(line))) --line;
  Comparison comparison(rows, right);
  for (size_t end = 0; line < text.Count(); line = end)
    comparison.Repair(line, end = text.EndOfPiece(line, text.Count()));
}
