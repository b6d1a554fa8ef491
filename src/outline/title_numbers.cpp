#include "outline/title_numbers.h"

#include "base/text.h"
#include "base/text_fields.h"
#include "outline/item_numbers.h"
#include "outline/navigation.h"
#include "outline/parts.h"

namespace {

constexpr size_t npos = std::string_view::npos;

struct Marker {
  std::string_view text;
  bool continues = true;  // what stands before it numbers the parent
  bool isLetter = false;
};
constexpr Marker kMarkers[] = {
    {"１"},
    {"①"},
    {"Ⅰ"},
    {"ⅰ"},
    {"ア", false},
    {"イ", false},
    {"あ", false},
    {"い", false},
    {"1"},
    {"ａ"},
    {"Ａ"},
    {"a", true, true},
    {"A", true, true},
    {"i", true, true},
    {"I", false, true},
};
// The first ones write digit by digit. Behind one of them, a letter is only a letter.
constexpr size_t kDigitStyles = 4;

bool IsLetter(std::string_view text, size_t at) {
  return at < text.size() && ((text[at] >= 'a' && text[at] <= 'z') || (text[at] >= 'A' && text[at] <= 'Z'));
}

// The last place of the marker. A letter within a word, as in "Chapter 1", numbers nothing.
size_t FindMarker(std::string_view pattern, const Marker& marker) {
  size_t at = pattern.rfind(marker.text);
  while (marker.isLetter && at != npos && (IsLetter(pattern, at + 1) || (at > 0 && IsLetter(pattern, at - 1)))) {
    at = at > 0 ? pattern.rfind(marker.text, at - 1) : npos;
  }
  return at;
}

}  // namespace

const ItemNumberLevel& TitleNumbers::Level(int level) const {
  static const ItemNumberLevel kNone;
  return level < 1 || static_cast<size_t>(level) > levels_.size() ? kNone : levels_[static_cast<size_t>(level - 1)];
}

int TitleNumbers::LevelOf(const Node* node) {
  int level = 0;
  for (; node->Parent(); node = OwnerOfHeading(node)) ++level;
  return level;
}

int TitleNumbers::PlaceOf(const Node* node) {
  const size_t level = static_cast<size_t>(LevelOf(node));
  if (known_.size() <= level) known_.resize(level + 1);
  Place& known = known_[level];
  const bool goesOn = known.node && OwnerOfHeading(known.node) == OwnerOfHeading(node) && !IsCategoryNode(node) &&
                      !IsCategoryNode(known.node) && !node->Owner().IsBefore(node, known.node);
  known.number = GetSiblingHeadingNumber(node, !ofText_, goesOn ? known.node : nullptr) + (goesOn ? known.number : 1);
  known.node = node;
  int elsewhere = level == 1 && whole_ ? whole_->PlaceOf(place_) - 1 : 0;
  for (const auto& [part, titles] : parts_) {
    if (OwnerOfHeading(part) == OwnerOfHeading(node) && node->Owner().IsBefore(part, node)) elsewhere += titles;
  }
  return known.number + elsewhere;
}

std::string TitleNumbers::NumberOf(std::string_view pattern, const Node* node) {
  std::string result;
  bool isWide = false, continues = true;
  for (; continues && node->Parent() && !pattern.empty(); node = OwnerOfHeading(node)) {
    continues = false;
    for (size_t i = 0; i < std::size(kMarkers); ++i) {
      const Marker& marker = kMarkers[i];
      const size_t at = isWide && marker.isLetter ? npos : FindMarker(pattern, marker);
      if (at == npos) continue;
      const int place = PlaceOf(node);
      const bool isDigits = i < kDigitStyles;
      const std::string number =
          isDigits ? DigitsNumber(place, static_cast<DigitStyle>(i)) : FormatNumberByTemplate(place, marker.text);
      result = number + std::string(pattern.substr(at + marker.text.size())) + result;
      pattern = pattern.substr(0, at);
      isWide |= isDigits;
      continues = marker.continues;
      break;
    }
  }
  return (continues && whole_ ? whole_->NumberOf(pattern, place_->Parent()) : std::string(pattern)) + result;
}

std::string TitleNumbers::Apply(int level, const Node* node, std::string_view title) {
  const std::string& prefix = Level(level).prefix;
  const std::string_view pattern = StripQuotes(prefix);
  const bool isLiteral = pattern != prefix;
  const std::string number = NumberOf(pattern, node);
  if (Contains(number, "|")) return ReplaceAll(number, "|", title);
  const bool isClosed = number.ends_with("・") || number.ends_with("．") || number.ends_with("）");
  return number + (number.empty() || isLiteral || isClosed ? "" : " ") + std::string(title);
}
