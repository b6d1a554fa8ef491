#include <gtest/gtest.h>

#include <fstream>

#include "base/languages.h"
#include "base/text.h"
#include "entry/parts/convert_line.h"

namespace {

constexpr std::string_view kSigns[] = {"Sync",  "Private", "Protected", "Final",     "Static",   "Argument", "Throws",
                                       "Trans", "Native",  "Const",     "Interface", "Template", "Public"};
constexpr std::string_view kKinds[] = {"in", "out", "inout", "class", "virtual", "func"};

std::string Describe(std::string_view text, const EntryState& state) {
  std::string words = "`" + std::string(text) + "` " + std::string(kKinds[state.Kind()]);
  for (size_t sign = 0; sign < std::size(kSigns); ++sign) {
    if (state.signs >> sign & 1) words += " " + std::string(kSigns[sign]);
  }
  return words;
}

ConvertedLine Convert(int language, char place, std::string_view line) {
  LineContext context{.language = language};
  EntryState state;
  if (place == 'F' || place == 'L') context.parentName = "main";
  if (place == 'S') context.parentName = "switch";
  if (place == 'M' || place == 'N') context.parentName = "Foo", context.parentIsClass = true;
  state.leaf = place == 'L' || place == 'N';
  state.isCall = place == 'F' || place == 'S';
  return ConvertLine(line, state, context);
}

}  // namespace

TEST(Conversion, GivesEachLineTheTextOfItsNode) {
  std::ifstream cases(QZ_SOURCE_DIR "/tests/unit/entry_conversion.txt");
  int count = 0;
  for (std::string row; std::getline(cases, row);) {
    if (row.empty() || row[0] == '#') continue;
    const TextPair sides = SplitAt(row, "` -> ");
    const std::vector<std::string> words = Split(SplitAt(sides.before, " `").before, " ");
    const ConvertedLine line = Convert(LangCodeFromName(words[0]), words[1][0], SplitAt(sides.before, "`").after);
    std::string found = Describe(line.text, line.state);
    for (const HistoryEntry& entry : line.entries) found += ", " + Describe(entry.text, entry.state);
    EXPECT_EQ(found, sides.after) << row;
    ++count;
  }
  EXPECT_GT(count, 40);
}

TEST(Conversion, TakesAnyLine) {
  constexpr std::string_view kPieces[] = {
      "(",       ")",         "{",         "}",    "[",      "]",      "<",     ">",       "\"",       "'",
      "=",       ":=",        ":",         "::",   ";",      ",",      " ",     "  ",      "//",       "/*",
      "*/",      "*",         "&",         "->",   ".",      "++",     "x",     "foo",     "int ",     "class ",
      "new ",    "if ",       "for ",      "do ",  " as ",   "else ",  "case ", "return ", "virtual ", "template",
      "extern ", "function ", "property ", " = 0", "\\",     "日本",   "\xff",  "|",       "_",        "#",
      "$",       "@",         "%",         "1",    " then ", "throw ", " in ",  "static ", "!",        "\t"};
  uint32_t seed = 7;
  const auto next = [&](uint32_t limit) { return (seed = seed * 1664525 + 1013904223) / 65536 % limit; };
  for (int round = 0; round < 20000; ++round) {
    std::string line;
    for (uint32_t pieces = next(12); pieces > 0; --pieces) line += kPieces[next(std::size(kPieces))];
    const ConvertedLine converted = Convert(int(next(kNone)), "FDMSLN"[next(6)], line);
    EXPECT_TRUE(!converted.text.empty() || Trim(line).empty()) << line;
  }
}

TEST(Conversion, TakesLongLinesInLinearTime) {
  for (const std::string_view piece :
       {"(", "{", "a;", "a,", "int a, ", "f(a, ", "x = ", "\"", "a b ", "<a ", "a::", " [", "if ("}) {
    const std::string line = Repeat(piece, 100000 / piece.size());
    for (const int language : {kCPP, kDelphi}) {
      for (const char place : {'F', 'L'}) {
        const std::clock_t start = std::clock();
        Convert(language, place, line);
        const double seconds = double(std::clock() - start) / CLOCKS_PER_SEC;
        EXPECT_LT(seconds, 3) << piece << " " << language << " " << place;
      }
    }
  }
}
