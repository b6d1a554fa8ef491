#include "srcgen/language_table.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace {

constexpr CommentForm kCBlock = {"/**", "   ", "*/"};
constexpr CommentForm kMarkupBlock = {"<!--", "  ", "-->"};
constexpr std::string_view kStars = "'**************************************************************";

constexpr OperatorSpelling kBasicOperators[] = {{". ", "& "}, {"!=", "<> "}};
constexpr OperatorSpelling kPascalOperators[] = {{". ", "+ "}, {"& ", "+ "},   {"&&", "and "}, {"||", "or "},
                                                 {"|", "or "}, {"<<", "shl "}, {">>", "shr "}, {"!=", "<> "}};

constexpr std::string_view kMain = "main ()";

// Outlines can be written in these, but what they generate is not written yet.
struct Row {
  LanguageSet languages;
  LanguageTable table;
};
constexpr Row kRows[] = {
    {LanguageSet::Of(kVBScript), {kMarkupBlock, kMarkupBlock, "' ", "", " ", {}, kMain, kBasicOperators}},
    {IsBasicLanguage, {{kStars, "'", kStars}, {kStars, "'", kStars}, "' ", "", "' ", {}, kMain, kBasicOperators}},
    {LanguageSet::Of(kDelphi),
     {{"{", "  ", "}"}, {"{", "  ", "}"}, "// ", "", " ", {}, kMain, kPascalOperators, "not "}},
    {LanguageSet::Of(kRascal), {{"{", " ", "}"}, {"{", " ", "}"}, "// ", "", " ", {}, kMain, kPascalOperators, "not "}},
    {LanguageSet::Of(kLex), {{"(*", "   ", "*)"}, {"(*", "   ", "*)"}, "// ", "", " "}},
    {LanguageSet::Of(kLisp), {{";", ";", ";"}, {";", ";", ";"}, "; ", "", "; "}},
    {LanguageSet::Of(kYacc), {{"/*", "   ", "*/"}, {"/*", "   ", "*/"}, "// ", "", " "}},
    {LanguageSet::Of(kSQL), {{"--", "-- ", "--"}, {"--", "-- ", "--"}, "-- ", "", "-- "}},
    {LanguageSet::Of(kWSH2), {{"//", "  ", ""}, {"//", "  ", ""}, "// ", "", "// "}},
    {LanguageSet::Of(kWSH3), {{"'", "  ", "'"}, {"'", "  ", "'"}, "' ", "", "' "}},
};

// Filled from the rows above; entries take the place of theirs whenever they come.
std::array<LanguageTable, 128>& Tables() {
  static std::array<LanguageTable, 128> tables = [] {
    std::array<LanguageTable, 128> filled;
    for (int language = 0; language < kLanguageCount; ++language) {
      const auto row =
          std::find_if(std::begin(kRows), std::end(kRows), [&](const Row& each) { return each.languages(language); });
      if (row != std::end(kRows)) filled[static_cast<size_t>(language)] = row->table;
    }
    return filled;
  }();
  return tables;
}

}  // namespace

const LanguageTable& TableOf(int language) { return Tables()[static_cast<size_t>(language & 127)]; }

LanguageEntry::LanguageEntry(LanguageSet languages, const Generator& generator, LanguageTable table) {
  table.generator = &generator;
  for (int language = 0; language < kLanguageCount; ++language) {
    if (languages(language)) Tables()[static_cast<size_t>(language)] = table;
  }
}
