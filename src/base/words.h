// What a single word or literal of source text is. Whether a number is one can depend on the language.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "base/languages.h"

// Of a word, which may have letters of any script.
constexpr bool IsPartOfName(char c) {
  return c == '_' || (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c & 0x80);
}

bool IsOneName(std::string_view text);              // "size", "$size", but not "a.b"
std::string_view NameAtEnd(std::string_view text);  // "size" of "int size"

bool IsNumeric(std::string_view text);  // "0", "17", but not "007"
bool IsNumberLiteral(std::string_view text, int language);
bool IsLiteralText(std::string_view text, int language);      // a number or a quoted text
bool IsConstantValue(std::string_view text, int language);    // "null" and "new X()" too
bool IsBuiltinTypeName(std::string_view word, int language);  // where declarations name types
bool LooksLikeType(std::string_view word, int language);      // "Point", "size_t", "std::string" there, too

bool IsOperatorSymbol(std::string_view word, bool symbolsOnly = true);  // one that can be overloaded; else "new" too
bool BeginsWithOperator(std::string_view text);
inline bool IsNewOrDelete(std::string_view word) { return word == "new" || word == "delete"; }

// Words that some languages have, with a blank around each where HasWord is to find them.
struct WordsOfLanguages {
  LanguageSet languages;
  std::string_view words;
};
bool HasWord(std::span<const WordsOfLanguages> rows, std::string_view word, int language);

bool HoldsWord(std::string_view text, std::string_view word);  // "Set", but not within "Settings"
bool IsPerlBuiltinName(std::string_view name);
bool IsQualifiedIdentifier(std::string_view text);  // "a.b"
bool IsColorValue(std::string_view text);           // "#ff0080"
bool HasEmptyCallParens(std::string_view text);     // "()" at its start or behind a ">"

// "12" or "12, 5".
struct LineNumberSpec {
  int first = 0;
  std::optional<int> second;
};
std::optional<LineNumberSpec> ParseLineNumberSpec(std::string_view text);
