// What rows write is compared with their source, piece by piece. Where they say something else, the smallest piece
// stays as it stands.

#include <algorithm>
#include <unordered_map>

#include "base/languages.h"
#include "base/same_source.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/rows/text_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/type_heads.h"

namespace {

// Lines that are one statement or block.
struct Piece {
  size_t begin, end;
};

// Where a branch stands behind them, it writes the end of their block.
std::string WrittenAlone(Node* first, Node* last, int language) {
  const std::string written = WrittenBy(first, last);
  const bool isOpen = HasContinuationSibling(last) && !OpenBrackets(TokensOf(written, language).code).empty();
  return isOpen ? written + "\n}" : written;
}

struct Comparison {
  TextRows& rows;
  const SourceText& text = rows.text;
  const std::vector<SourceLine>& lines = text.Lines();
  // Whether pieces are right, by their first lines, since rows were changed.
  std::unordered_map<size_t, bool> known = {};

  void Repair(const Piece& piece) {
    if (IsRight(piece)) {
      RepairScripts(piece);
      if (IsRight(piece)) return;
    }
    std::vector<Piece> pieces = LongestWithin(piece);
    const size_t wrong = CountWrong(pieces);
    if (wrong < pieces.size()) RepairScripts(pieces[wrong]);
    for (size_t i = 0; i < wrong; ++i) {
      for (const Piece& each : PiecesIn(pieces[i])) {
        const bool isNext = i + 1 < pieces.size() && each.begin == pieces[i + 1].begin;
        if (!isNext && rows[each.begin].node) Repair(each);
      }
    }
    for (pieces.resize(wrong); !pieces.empty(); pieces.pop_back()) {
      if (IsRight(pieces.back())) {
        if (IsRight(piece)) return;
        pieces.resize(CountWrong(pieces));
      }
      Keep(pieces.back());
    }
  }

  bool IsRight(const Piece& piece) {
    if (!known.contains(piece.begin)) known[piece.begin] = Compare(piece);
    return known[piece.begin];
  }

  bool Compare(const Piece& piece) {
    const auto [begin, end] = piece;
    Node* const first = rows[begin].first;
    if (!first) return true;
    const bool isOpen =
        text.IsTyped() && end == lines.size() && (text.IsWithinStatement() || text.LevelOfNext() > lines[begin].level);
    // A head whose body is still to come would get one here: "area(a)" in "class Shape {".
    const size_t lastLine = end - 1;
    const bool isBehindHead = isOpen && lastLine > begin && rows.AwaitsBody(lastLine) && rows[lastLine].first;
    const int language = text.LanguageOf(lines[begin]);
    std::string source = text.SourceOf(begin, isBehindHead ? lastLine : end);
    const bool isLastConstant = IsJavaLanguage(language) && lines[begin].isElement;
    if (isLastConstant && source.ends_with(';')) source.pop_back();  // which the list sets above its members
    if (isOpen) {
      LinePlace at = isBehindHead ? LinePlace{Place::Before, rows[lastLine].first} : rows.Next();
      // "foo(" alone gets its ")" behind what stands in it, and "}).then(" behind what goes on with it.
      const bool isOpening =
          at.Before() && OpensVerbatim(at.Before(), language) &&
          (!HasEnded(at.Before()) || !OpenBrackets(TokensOf(GetNodeHeadText(at.Before()), language).code).empty());
      if (text.IsWithinStatement() && isOpening) at = {Place::LastChild, at.Before()};
      // Behind the last constant of Java anything else would end their list.
      const bool isConstant = IsClassNode(at.Parent()) && IsEnumeration(at.Parent());
      Node* const mark = isConstant ? CreateNode(at.place, at.anchor, std::string(kNextWord) + " (out)")
                                    : KeepVerbatim(at, text.NextStatement());
      Node* last = mark;
      while (last && last->Parent() != first->Parent()) last = last->Parent();
      const std::string written = last ? WrittenAlone(first, last, language) : "";
      EraseNode(mark);
      if (last) {  // as far as the source goes
        const std::string next = "\n" + text.NextStatement();
        return SaysSame(std::string(TrimRight(written.substr(0, written.find(kNextWord)))) + next, source + next,
                        language) &&
               (!isBehindHead || IsRight({lastLine, end}));
      }
    }
    Node* const last = rows.LastNodeOf(begin, end);
    const std::string written = WrittenAlone(first, last, language);
    if (SaysSame(written, source, language) || (isLastConstant && SaysSame(written, source + ";", language)))
      return true;
    if (!rows.AwaitsBody(end - 1)) return false;
    source.replace(LastOfCode(source, language).begin, 1, " {");  // for the ";" that nobody typed
    return Writes(first, last, rows[end - 1].node, TokensOf(source, language), language);
  }

  // The pieces in the blocks of one, each with all that stands below it.
  std::vector<Piece> PiecesIn(const Piece& outer) const {
    std::vector<Piece> inner;
    for (size_t at = outer.begin + 1, next; at < outer.end; at = next) {
      const bool isInner = lines[at].level > lines[outer.begin].level;
      next = isInner ? text.EndOfPiece(at, outer.end) : at + 1;
      if (isInner) inner.push_back({at, next});
    }
    return inner;
  }

  // The piece, the longest one in it, the longest one in that, and so on: whatever stands beside them is short.
  std::vector<Piece> LongestWithin(Piece piece) const {
    std::vector<Piece> pieces;
    const auto length = [](const Piece& each) { return each.end - each.begin; };
    for (;;) {
      pieces.push_back(piece);
      const std::vector<Piece> inner = PiecesIn(piece);
      const auto longest = std::ranges::max_element(inner, {}, length);
      if (longest == inner.end() || !rows[longest->begin].node) return pieces;
      piece = *longest;
    }
  }

  // How many of the pieces are wrong, the first of which is known to be. What is wrong makes all around it wrong, so
  // that few of them have to be read, however deep they stand.
  size_t CountWrong(const std::vector<Piece>& pieces) {
    const auto isWrong = [&](const Piece& piece) { return !IsRight(piece); };
    return size_t(std::ranges::partition_point(pieces, isWrong) - pieces.begin());
  }

  // Scripts are compared by the rules of their own language.
  void RepairScripts(const Piece& piece) {
    for (size_t at = piece.begin + 1; at < piece.end;) {
      const bool isOther = lines[at].language != lines[piece.begin].language;
      const size_t next = isOther ? text.EndOfPiece(at, piece.end) : at + 1;
      if (isOther && rows[at].node) Repair({at, next});
      at = next;
    }
  }

  // Lets as little as possible stand as it was typed: the heads and ends of the piece, or all of it.
  void Keep(const Piece& piece) {
    const std::vector<Piece> inner = PiecesIn(piece);
    if (!inner.empty()) {
      rows.KeepHeads(piece.begin, piece.end);
      known.clear();
      if (IsRight(piece)) return;
      if (text.IsTyped())
        std::ranges::for_each(inner, [&](const Piece& each) { Repair(each); });  // "{" says less there
      rows[piece.begin].isTorn = IsRight(piece);
      if (rows[piece.begin].isTorn) return;
    }
    rows.KeepPiece(piece.begin, piece.end);
    known.clear();
  }
};

}  // namespace

void TextRows::Compare(size_t line, bool isAlone) {
  constexpr size_t kLong = 100;
  // All that stands around a typed line is compared with it, and where that is long what stands as deep.
  const int level = text.IsTyped() && text.Count() > kLong ? Lines()[line].level : 0;
  if (isAlone && text.GoesOnPiece(line)) return;
  while (!isAlone && line > 0 && (Lines()[line].level > level || text.GoesOnPiece(line))) --line;
  Comparison comparison{*this};
  for (size_t end = 0; line < text.Count(); line = end)
    comparison.Repair({line, end = text.EndOfPiece(line, text.Count())});
}
