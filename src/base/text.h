// Small text helpers. A text is UTF-8 with "\n" line breaks; a position is a byte offset on a character border.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Blanks here are all characters up to the blank, as stored outlines count them.
std::string_view TrimLeft(std::string_view text);
std::string_view TrimRight(std::string_view text);
std::string_view Trim(std::string_view text);

inline constexpr std::string_view kWideBlank = "　";
inline constexpr std::string_view kLineMark = " CRLF ";  // a line break in a text that is stored in one line
inline constexpr bool IsDigit(char c) { return c >= '0' && c <= '9'; }

bool Contains(std::string_view text, std::string_view part);
bool HasWord(std::string_view list, std::string_view word);        // " one two ", a blank around each of its words
bool EndsWithFirst(std::string_view text, std::string_view part);  // "a.pat" with ".pat", but not "a.pat.pat"
bool IsAscii(std::string_view text);
std::string LowerCase(std::string_view text);                                           // A to Z only
std::string WithFirst(std::string_view text, std::string (*change)(std::string_view));  // WithFirst(name, UpperCase)
std::string UpperCase(std::string_view text);
bool EqualsNoCase(std::string_view a, std::string_view b);  // A to Z only
bool StartsWithNoCase(std::string_view text, std::string_view start);
size_t FindNoCase(std::string_view text, std::string_view part, size_t from = 0);
std::string ReplaceAll(std::string_view text, std::string_view part, std::string_view replacement);
std::string Repeat(std::string_view unit, size_t count);

std::vector<std::string> Split(std::string_view text, std::string_view separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Joined(std::string_view left, std::string_view right);  // with a blank between them where there are two
std::vector<std::string> Lines(std::string_view text);              // a last line break opens no further line

// The text before and behind the first separator; the second is empty without one.
struct TextPair {
  std::string_view before, after;
  bool found = false;
};
TextPair SplitAt(std::string_view text, std::string_view separator);

std::optional<int> ToNumber(std::string_view text);  // a whole number and nothing else

// Characters.
size_t CharLength(std::string_view text, size_t position);  // bytes of the character there, 0 at the end
size_t PreviousChar(std::string_view text, size_t position);
char32_t CharAt(std::string_view text, size_t position);
void AppendChar(std::string& text, char32_t character);
size_t CountChars(std::string_view text);
size_t CharToByte(std::string_view text, size_t character);  // at most the text's length
bool IsValidUtf8(std::string_view text);

// Width as a person or a file sees it: 1 for Latin letters and half-width kana, 2 for the rest.
int CharWidth(char32_t character);
size_t TextWidth(std::string_view text);
std::string_view CutToWidth(std::string_view text, size_t width);  // never splits a character
std::string WithoutControls(std::string_view text);                // in one line, for titles, questions and terminals
std::string PadToWidth(std::string_view text, size_t width);

uint64_t HashOf(std::string_view bytes);  // never 0
