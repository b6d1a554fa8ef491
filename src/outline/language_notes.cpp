#include "outline/language_notes.h"

#include <algorithm>
#include <iterator>

namespace {
constexpr LanguageNote kNotes[] = {
    {"_bnote", kBasic, IsBasicLanguage},   {"_cnote", kC, IsCLanguage},       {"_cppnote", kCPP, IsCppLanguage},
    {"_dnote", kDelphi, IsPascalLanguage}, {"_jnote", kJava, IsJavaLanguage}, {"_pnote", kPerl, IsPerlLanguage},
    {"_tnote", kText, IsTextLanguage},
};
}  // namespace

const LanguageNote* FindLanguageNote(const Node* node) {
  const auto note = std::ranges::find(kNotes, std::string_view(node->rec.name), &LanguageNote::name);
  return note == std::end(kNotes) ? nullptr : note;
}
