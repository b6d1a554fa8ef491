// What a line that is typed over another one leaves to that: its end, its block, the rest of its statement.
#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "outline/typed_lines.h"

// What is typed over a row.
struct Retyped {
  std::string_view line;
  uint32_t signs = 0;
  bool isTitle = false;    // it looks like one: a name alone is another one for the row, unless its line was one
  bool dropsNote = false;  // it takes the place of the row's note as well

  // The line that was typed before, with this one in its place; empty: it says something else.
  std::string Over(const LineAsTyped& former, const Node* row) const;
};

// Each with a line break behind it.
std::string TextOf(std::span<const LineAsTyped> lines);
inline bool WasHeld(const LineAsTyped& line) { return !line.over.empty(); }
// The place of the first thing that isn't white.
inline size_t BlanksOf(std::string_view line) { return std::min(line.find_first_not_of(" \t"), line.size()); }

// Where the statement of a block begins that stands in its head's line, "go();" of "if (a) go();". 0: there is none.
size_t StatementInLine(std::string_view line, int language);
// Where the line has another statement behind one, "b();" of "a(); b();". 0: it hasn't.
size_t LastStatement(std::string_view line, int language);
bool OpensValue(std::string_view line);  // "a = (", "f(b, [", "return [": what follows is no index and no block
// A remark over several lines shows no sign of them: "one", "* one" and "// one" mend "oone */".
bool MendsRemark(const Node* row, std::string_view former, std::string_view line);
// What stands behind a label, "a = 9;" of "case 4: a = 9;"; nothing where the line is none.
std::optional<std::string_view> BehindLabel(std::string_view line, int language);
// The block of the changed line ends as that asks for: "</ul>" where "<ul>" took the place of "<div>".
void EndBlockOf(std::vector<LineAsTyped>& lines, size_t at, const std::string& former, int language);
