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

// Where to mark: the wanted letter (0: any that is free), rather at the start of a word. Parentheses hold values and
// keys.
size_t PlaceOfLetter(std::string_view caption, char wanted, std::string_view taken) {
  size_t inside = caption.npos;
  int depth = 0;
  for (size_t i = 0; i < caption.size(); ++i) {
    depth += (caption[i] == '(') - (caption[i] == ')');
    if (depth > 0) continue;
    const char letter = Lower(caption[i]);
    if (!IsLetter(letter) || (wanted ? letter != wanted : Contains(taken, std::string_view(&letter, 1)))) continue;
    if (i == 0 || !IsLetter(caption[i - 1])) return i;
    if (inside == caption.npos) inside = i;
  }
  return inside;
}

}  // namespace

std::vector<std::string> EnglishCaptions(const std::vector<MenuEntry>& entries) {
  std::vector<std::string> captions;
  std::vector<char> letters;  // wanted
  for (const MenuEntry& entry : entries) {
    std::string& caption = captions.emplace_back(entry.caption);
    letters.push_back(TakeLetter(caption));
    if (!entry.verbatim && !caption.empty()) caption[0] = UpperCase(caption.substr(0, 1))[0];
  }
  std::string taken;
  std::vector<bool> marked(captions.size());
  const auto mark = [&](size_t i, char wanted) {
    const size_t place = marked[i] ? captions[i].npos : PlaceOfLetter(captions[i], wanted, taken);
    if (place == captions[i].npos) return;
    taken += Lower(captions[i][place]);
    captions[i].insert(place, "&");
    marked[i] = true;
  };
  for (size_t i = 0; i < captions.size(); ++i) {
    if (letters[i] && !Contains(taken, std::string_view(&letters[i], 1))) mark(i, letters[i]);
  }
  for (size_t i = 0; i < captions.size(); ++i) {
    if (letters[i]) mark(i, 0);
  }
  for (size_t i = 0; i < captions.size(); ++i) {
    if (!entries[i].verbatim) mark(i, 0);
  }
  return captions;
}
