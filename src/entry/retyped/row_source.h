// The source of a row, and what it is with another first line.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/source_tokens.h"
#include "entry/lines/source_text.h"
#include "outline/tree.h"

// What stands before the lines of the row's block, these, what ends it, and "@Test" above its line.
struct RowSource {
  std::string head, lines, tail, above;
  bool saysLines = false;  // the head holds all of them
  bool isTyped = false;    // it stands in the lines that somebody typed

  std::string All() const { return head + lines + tail; }
};
RowSource SourceOf(Node* row, const std::vector<Node*>& block);

bool IsLabel(std::string_view line, int language);  // "case 1:", whose lines have no end

// What is typed over the line that a row begins with.
struct LineOver {
  std::string text;  // with the sign that ends a head
  int language;
  bool isDeclared;  // where "f()" holds a block and is no call
  SourceText typed{language, text};
  SourceTokens tokens = TokensOf(text, language);
  std::string open = FindOpen();
  bool isUnfinished = typed.IsWithinStatement(), opensNothing = open.empty() && !isUnfinished;

  // "while (b)" may hold what stood behind "while (a)", but not "show(1)".
  bool MayHoldBlockOf(std::string_view head, bool isEmpty) const;
  bool HasSignsOf(std::string_view source) const;
  std::string FindOpen() const;  // also the brace that "while (a)" lacks
  bool StandsAlone() const;      // as a statement or the head of a block
};

// Whether the line has a slip: nobody means what the source says with it.
enum class Slip : uint8_t { No, IfNothingFits, Sure };

// The row's source with the line in place of its first one. There can be several ways to read it, the most natural
// first, and none where nothing of the row belongs to the line.
struct NewSource {
  std::vector<RowSource> ways;
  Slip slip = Slip::No;
};
NewSource SourceWith(const RowSource& was, const LineOver& line);
