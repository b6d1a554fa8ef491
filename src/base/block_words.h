// The words that blocks of statements begin with, "if" and "try", and those that go on with them, "else" and "catch".
// The one table of them for whoever reads, compares or enters source: a word that a language has is a row. Routines
// and types have blocks, too; their words stand in modifiers.h.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/languages.h"

struct BlockWord {
  enum Head : uint8_t { Condition, Alone };

  LanguageSet languages;
  std::string_view word;
  Head head = Condition;             // "if (a)", but "else"
  std::string_view goesOnWith = {};  // the blocks that a branch can stand behind; empty: it begins one itself
  // "}" of "try", whose block no statement alone can take the place of; "next" of "for". Empty: as others end there.
  std::string_view end = {};
};
// Null for any other word.
const BlockWord* FindBlockWord(std::string_view word, int language);
inline bool IsBlockWord(std::string_view word, int language) { return FindBlockWord(word, language); }
bool BeginsBlock(std::string_view word, int language);                           // "if"
bool IsBranchWord(std::string_view word, int language);                          // "else"
bool GoesOnWith(std::string_view branch, std::string_view block, int language);  // "else" with "if"
bool MayHaveBranches(std::string_view word, int language);                       // "if", "else", but not "for"
bool NeedsBraces(std::string_view word, int language);                           // "try", but not "if"
bool TestsLoop(std::string_view word, int language);                             // "while" behind the lines of a "do"
bool StandsBeforeCondition(std::string_view word, int language);                 // "constexpr" in "if constexpr (a)"

// What the word ends: "for" for "next", and for "end" whatever stands behind that. Nothing for other words.
std::string BlockEndedBy(std::string_view word, std::string_view behind, int language);
