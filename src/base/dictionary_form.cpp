#include "base/dictionary_form.h"

#include "base/text.h"

namespace {

std::string WithoutAccents(std::string_view text) {
  // From U+00C0 and from U+0100 on; a blank leaves the letter as it is.
  constexpr std::string_view kLetters[] = {"aaaaaa ceeeeiiii nooooo ouuuuy  aaaaaa ceeeeiiii nooooo ouuuuy y",
                                           "aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiii  jjkk llllll  llnnnnnn  "
                                           " oooooo  rrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzz "};
  if (IsAscii(text)) return std::string(text);
  std::string result;
  for (size_t at = 0; at < text.size(); at += CharLength(text, at)) {
    const char32_t letter = CharAt(text, at);
    const size_t block = letter >= 0x100 ? 1 : 0, index = letter - (block ? 0x100 : 0xC0);
    const bool isKnown = letter >= 0xC0 && index < kLetters[block].size() && kLetters[block][index] != ' ';
    result += isKnown ? std::string(1, kLetters[block][index]) : std::string(text.substr(at, CharLength(text, at)));
  }
  return result;
}

}  // namespace

std::string DictionaryForm(std::string_view text) { return LowerCase(WithoutAccents(text)); }
