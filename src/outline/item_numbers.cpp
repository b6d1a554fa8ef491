#include "outline/item_numbers.h"

#include "base/text.h"

namespace {

constexpr std::string_view kHiragana =
    "あいうえおかきくけこさしすせそたちつてとなにぬねのはひふへほまみむめもやゆよらりるれろわをん";
constexpr std::string_view kKatakana =
    "アイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワヲン";
constexpr std::string_view kIrohaHiragana =
    "いろはにほへとちりぬるをわかよたれそつねならむうゐのおくやまけふこえてあさきゆめみしえひもせすん";
constexpr std::string_view kIrohaKatakana =
    "イロハニホヘトチリヌルヲワカヨタレソツネナラムウヰノオクヤマケフコエテアサキユメミシエヒモセスン";

// Begins again behind the last one.
std::string Entry(std::string_view characters, int number) {
  const size_t count = CountChars(characters);
  const size_t at = CharToByte(characters, static_cast<size_t>(number - 1) % count);
  return std::string(characters.substr(at, CharLength(characters, at)));
}
template <const std::string_view& characters>
std::string Of(int number) {
  return Entry(characters, number);
}

// Behind "z" comes "aa".
std::string Letters(char32_t first, int number) {
  std::string text = number > 26 ? Letters(first, (number - 1) / 26) : "";
  AppendChar(text, first + static_cast<char32_t>((number - 1) % 26));
  return text;
}

std::string ToFullWidthLetters(std::string_view text) {
  std::string wide;
  for (const char c : text) AppendChar(wide, U'！' + static_cast<char32_t>(c - '!'));
  return wide;
}

struct NumberStyle {
  std::string_view marker;
  std::string (*format)(int number);
};
constexpr NumberStyle kStyles[] = {
    {"１", [](int number) { return DigitsNumber(number, DigitStyle::FullWidth); }},
    {"ア", Of<kKatakana>},
    {"イ", Of<kIrohaKatakana>},
    {"あ", Of<kHiragana>},
    {"い", Of<kIrohaHiragana>},
    {"Ａ", [](int number) { return Letters(U'Ａ', number); }},
    {"ａ", [](int number) { return Letters(U'ａ', number); }},
    {"ｉ", [](int number) { return RomanNumber(number, false, true); }},
    {"Ｉ", [](int number) { return RomanNumber(number, true, true); }},
    {"1", [](int number) { return std::to_string(number); }},
    {"a", [](int number) { return Letters(U'a', number); }},
    {"A", [](int number) { return Letters(U'A', number); }},
    {"i", [](int number) { return RomanNumber(number, false); }},
    {"I", [](int number) { return RomanNumber(number, true); }},
};

struct RomanSign {
  int value;
  std::string_view sign;
};
constexpr RomanSign kRomanSigns[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"},
                                     {90, "XC"},  {50, "L"},   {40, "XL"}, {10, "X"},   {9, "IX"},
                                     {5, "V"},    {4, "IV"},   {1, "I"}};

constexpr std::string_view kDigits[] = {"０１２３４５６７８９", "０①②③④⑤⑥⑦⑧⑨", "０ⅠⅡⅢⅣⅤⅥⅦⅧⅨ", "０ⅰⅱⅲⅳⅴⅵⅶⅷⅸ"};

}  // namespace

std::string FormatNumberByTemplate(int number, std::string_view pattern) {
  for (const NumberStyle& style : kStyles) {
    const TextPair parts = SplitAt(pattern, style.marker);
    if (parts.found) return std::string(parts.before).append(style.format(number)).append(parts.after);
  }
  return {};
}

std::string DigitsNumber(int number, DigitStyle style) {
  std::string text;
  for (const char digit : std::to_string(number)) text += Entry(kDigits[static_cast<size_t>(style)], digit - '0' + 1);
  return text;
}

std::string RomanNumber(int number, bool capitals, bool fullWidth) {
  std::string text;
  for (const RomanSign& row : kRomanSigns) {
    for (; number >= row.value; number -= row.value) text += row.sign;
  }
  if (!capitals) text = LowerCase(text);
  return fullWidth ? ToFullWidthLetters(text) : text;
}
