#include <cctype>

#include "base/text.h"
#include "platform/menu.h"

namespace {

char Lower(char c) { return static_cast<char>(std::tolower(static_cast<unsigned char>(c))); }
bool IsLetter(char c) { return std::isalnum(static_cast<unsigned char>(c)); }

// Takes the mark out of a caption: "Save As(&A)..." or "&Replace". Gives its letter, 0 when there is none.
char TakeLetter(std::string& caption) {
  for (size_t at = caption.find('&'); at != caption.npos && at + 1 < caption.size(); at = caption.find('&', at + 2)) {
    const char letter = caption[at + 1];
    if (letter == '&') continue;
    const bool alone = at > 0 && caption[at - 1] == '(' && caption.compare(at + 2, 1, ")") == 0;
    if (alone) {
      caption.erase(at - 1, 4);
      caption = TrimRight(caption);
    } else {
      caption.erase(at, 1);
    }
    return Lower(letter);
  }
  return 0;
}

// Where to mark: the wanted letter (0: any that is free, but no digit, which entries of lists have), rather at the
// start of a word. Parentheses hold values and keys.
size_t PlaceOfLetter(std::string_view caption, char wanted, std::string_view taken, bool inParentheses = false) {
  size_t inside = caption.npos;
  int depth = 0;
  for (size_t i = 0; i < caption.size(); ++i) {
    depth += (caption[i] == '(') - (caption[i] == ')');
    if (depth > 0 && !inParentheses) continue;
    const char letter = Lower(caption[i]);
    if (!IsLetter(letter) || (!wanted && std::isdigit(static_cast<unsigned char>(letter))) ||
        (wanted ? letter != wanted : Contains(taken, std::string_view(&letter, 1))))
      continue;
    if (i == 0 || !IsLetter(caption[i - 1])) return i;
    if (inside == caption.npos) inside = i;
  }
  return inside;
}

}  // namespace

void DealLetters(std::vector<MenuEntry>& entries) {
  std::vector<std::string> captions;
  std::vector<char> wanted;
  for (MenuEntry& entry : entries) {
    wanted.push_back(TakeLetter(captions.emplace_back(entry.caption)));
    entry.letter = 0;
  }
  std::string taken;
  const auto deal = [&](size_t i, char letter) {
    const size_t place = *entries[i].letter ? captions[i].npos : PlaceOfLetter(captions[i], letter, taken);
    if (place == captions[i].npos) return;
    entries[i].letter = Lower(captions[i][place]);
    taken += *entries[i].letter;
  };
  for (size_t i = 0; i < entries.size(); ++i) {
    if (wanted[i] && !Contains(taken, std::string_view(&wanted[i], 1))) deal(i, wanted[i]);
  }
  for (size_t i = 0; i < entries.size(); ++i) {
    if (wanted[i]) deal(i, 0);
  }
  for (size_t i = 0; i < entries.size(); ++i) {
    if (!entries[i].verbatim) deal(i, 0);
  }
}

std::string EnglishCaption(const MenuEntry& entry) {
  std::string caption = entry.caption;
  const char own = TakeLetter(caption);
  const char letter = entry.letter.value_or(own);
  if (!entry.verbatim && !caption.empty()) caption[0] = UpperCase(caption.substr(0, 1))[0];
  if (letter == 0) return caption;
  size_t place = PlaceOfLetter(caption, letter, {});
  if (place == caption.npos) place = PlaceOfLetter(caption, letter, {}, true);  // "(Save)"
  // Words that change with the moment don't always hold it.
  if (place == caption.npos) return caption + " (&" + UpperCase(std::string(1, letter)) + ")";
  return caption.insert(place, "&");
}

std::string JapaneseCaption(const MenuEntry& entry, std::string& taken) {
  std::string caption = entry.caption;
  const char letter = TakeLetter(caption);
  if (letter && Contains(taken, std::string_view(&letter, 1))) return caption;
  if (letter) taken += letter;
  return entry.caption;
}
