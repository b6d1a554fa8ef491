// The words of each language that the program offers and recognises: built-in types and modifiers. Keywords stand in
// the keyword table.
#pragma once

#include <array>
#include <span>
#include <string_view>

// By sign, in the order of their bits; empty: the sign means nothing there.
using SignWords = std::array<std::string_view, 14>;

struct Vocabulary {
  std::span<const std::string_view> builtinTypes;
  std::span<const std::string_view> typeTemplates;
  std::string_view statements;      // their heading in data/statements.txt; empty: none
  std::string_view menuCaptions;    // the heading in data/sign_captions.txt, for the node-attribute menu
  std::string_view dialogCaptions;  // and for the node input dialog
  SignWords modifiers = {};         // what a sign says in a declaration, each with a blank behind it
};
const Vocabulary& VocabularyOf(int language);

bool IsBuiltinType(std::string_view word, int language);  // ignores case

// The order in which modifier words and captions follow each other, as sign numbers.
inline constexpr std::array<int, 14> ModifierSignOrder = {8, 12, 1, 2, 10, 3, 9, 4, 7, 0, 5, 6, 11, 13};
