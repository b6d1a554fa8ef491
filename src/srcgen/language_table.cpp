#include "srcgen/language_table.h"

#include "base/at_start.h"

#include <array>
#include <bit>

namespace {

struct Slot {
  LanguageTable table;
  int sharers = kLanguageCount;  // languages that have this table in common
};
std::array<Slot, 128>& Slots() {
  static std::array<Slot, 128> slots;
  return slots;
}

void Enter(LanguageSet languages, const LanguageTable& table) {
  const int sharers = std::popcount(languages.bits);
  for (int language = 0; language < kLanguageCount; ++language) {
    Slot& slot = Slots()[static_cast<size_t>(language)];
    if (languages(language) && sharers <= slot.sharers) slot = {table, sharers};
  }
}

// Pascal sources aren't written, but its expressions are shown.
constexpr OperatorSpelling kPascalOperators[] = {{". ", "+ "}, {"& ", "+ "},   {"&&", "and "}, {"||", "or "},
                                                 {"|", "or "}, {"<<", "shl "}, {">>", "shr "}, {"!=", "<> "}};
const AtStart pascal{[] { Enter(IsPascalLanguage, {.operators = kPascalOperators, .negation = "not "}); }};

}  // namespace

const LanguageTable& TableOf(int language) { return Slots()[static_cast<size_t>(language & 127)].table; }

LanguageEntry::LanguageEntry(LanguageSet languages, const Generator& generator, LanguageTable table) {
  table.generator = &generator;
  // Deeper comments look like those at the top, and the mark of one that consists of lines is enough for each of them.
  constexpr LanguageTable kUsual;
  const std::string_view mark = table.comment.middle;
  if (table.innerComment.middle.empty()) table.innerComment = table.comment;
  if (table.comment.start.empty() && table.commentOut == kUsual.commentOut) table.commentOut = mark;
  if (table.comment.start.empty() && table.linePrefix == kUsual.linePrefix) table.linePrefix = mark;
  Enter(languages, table);
}
