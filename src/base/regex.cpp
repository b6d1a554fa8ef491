#include "base/regex.h"

#include <re2/re2.h>

#include <algorithm>
#include <cstring>
#include <optional>

#include "base/text.h"

namespace {

constexpr std::string_view kSpecial = "^$.[]()|*+?\\";

int DigitOf(char c, int base) {
  const int digit = c >= '0' && c <= '9'   ? c - '0'
                    : c >= 'a' && c <= 'f' ? c - 'a' + 10
                    : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                           : 99;
  return digit < base ? digit : -1;
}

void AppendLiteral(std::string& pattern, char32_t character) {
  char escaped[16];
  snprintf(escaped, sizeof escaped, "\\x{%X}", static_cast<unsigned>(character));
  pattern += escaped;
}

// What \d, \s and \w stand for, upwards; their capitals stand for all between.
struct Span {
  char32_t first, last;
};
struct CharClass {
  char letter;
  std::vector<Span> spans;
};
const std::vector<CharClass>& CharClasses() {
  static const auto& classes = *new std::vector<CharClass>{
      {'d', {{'0', '9'}}},
      {'s', {{'\t', '\r'}, {' ', ' '}, {0xA0, 0xA0}, {0x2000, 0x200A}, {0x2028, 0x2029}, {0x3000, 0x3000}}},
      // Beyond ASCII the letters of all scripts, without the signs that stand among them.
      {'w',
       {{'0', '9'},       {'A', 'Z'},         {'_', '_'},         {'a', 'z'},        {0xAA, 0xAA},     {0xB5, 0xB5},
        {0xBA, 0xBA},     {0xC0, 0xD6},       {0xD8, 0xF6},       {0xF8, 0x1FFF},    {0x2C00, 0x2DFF}, {0x2E80, 0x2FEF},
        {0x3005, 0x3007}, {0x3021, 0x302F},   {0x3031, 0x303C},   {0x3041, 0x309F},  {0x30A1, 0x30FA}, {0x30FC, 0xD7FF},
        {0xF900, 0xFDFF}, {0xFE70, 0xFEFE},   {0xFF10, 0xFF19},   {0xFF21, 0xFF3A},  {0xFF3F, 0xFF3F}, {0xFF41, 0xFF5A},
        {0xFF66, 0xFFDC}, {0x10000, 0x1CFFF}, {0x1E000, 0x1EFFF}, {0x20000, 0x3FFFF}}},
  };
  return classes;
}

void AppendSpan(std::string& pattern, Span span) {
  if (span.first > span.last) return;
  AppendLiteral(pattern, span.first);
  pattern += '-';
  AppendLiteral(pattern, span.last);
}

// To be written in brackets. False: the letter names no class.
bool AppendClass(std::string& pattern, char letter) {
  const bool isRest = letter >= 'A' && letter <= 'Z';
  const auto found = std::ranges::find(CharClasses(), isRest ? letter - 'A' + 'a' : letter, &CharClass::letter);
  if (found == CharClasses().end()) return false;
  char32_t next = 0;
  for (const Span& span : found->spans) {
    AppendSpan(pattern, isRest ? Span{next, span.first - 1} : span);
    next = span.last + 1;
  }
  if (isRest) AppendSpan(pattern, {next, 0x10FFFF});
  return true;
}

// Reads the escape behind a backslash and moves behind it.
char32_t ReadEscape(std::string_view pattern, size_t& i) {
  const auto number = [&](int base, int most) {
    char32_t value = 0;
    for (int digit; most > 0 && i < pattern.size() && (digit = DigitOf(pattern[i], base)) >= 0; ++i, --most) {
      value = value * base + digit;
    }
    return value <= 0x10FFFF && !(value >= 0xD800 && value <= 0xDFFF) ? value : 0xFFFD;
  };
  constexpr std::string_view kLetters = "bnrt", kMeant = "\b\n\r\t";
  if (const size_t letter = kLetters.find(pattern[i]); letter != kLetters.npos) return ++i, kMeant[letter];
  if (pattern[i] == 'x' && i + 1 < pattern.size() && DigitOf(pattern[i + 1], 16) >= 0) return ++i, number(16, 4);
  if (DigitOf(pattern[i], 8) >= 0) return number(8, 6);
  const char32_t character = CharAt(pattern, i);
  i += CharLength(pattern, i);
  return character;
}

std::string Translate(std::string_view pattern) {
  std::string result;
  bool inClass = false;
  size_t classStart = 0;
  for (size_t i = 0; i < pattern.size();) {
    const char c = pattern[i];
    if (pattern.substr(i).starts_with("\\r\\n")) i += 2;  // texts have one character for a line break
    if (c == '\\' && i + 1 < pattern.size()) {
      const char letter = pattern[++i];
      if (std::string spans; AppendClass(spans, letter)) {
        result += inClass ? spans : "[" + spans + "]";
        ++i;
        if (inClass && pattern.substr(i).starts_with('-')) AppendLiteral(result, pattern[i++]);  // no span begins there
      } else if (!inClass && (letter == 'b' || letter == 'B')) {
        result += {c, letter};
        ++i;
      } else {
        AppendLiteral(result, ReadEscape(pattern, i));
      }
      continue;
    }
    if (inClass) {
      if (c == ']' && i > classStart) {
        inClass = false;
        result += c;
      } else if (c == '[' || c == ']' || c == '&') {
        AppendLiteral(result, c);
      } else {
        result += c;
      }
      ++i;
      continue;
    }
    if (c == '[') {
      inClass = true;
      result += c;
      if (++i < pattern.size() && pattern[i] == '^') result += pattern[i++];
      classStart = i;
      continue;
    }
    if (c == '{' || c == '}' || c == '\\') {
      AppendLiteral(result, c);
    } else {
      result += c;
    }
    ++i;
  }
  return result;
}

}  // namespace

struct Regex::Impl {
  std::string words;  // a pattern that means itself needs no expression
  std::optional<re2::RE2> expression;
};

Regex::Regex(std::string_view pattern, Case useCase) : impl_(std::make_unique<Impl>()) {
  if (useCase == Case::Exact && pattern.find_first_of(kSpecial) == pattern.npos) impl_->words = pattern;
  if (!impl_->words.empty()) return;
  re2::RE2::Options options;
  options.set_posix_syntax(true);
  options.set_word_boundary(true);
  options.set_longest_match(true);
  options.set_one_line(false);
  options.set_log_errors(false);
  options.set_case_sensitive(useCase == Case::Exact);
  impl_->expression.emplace(Translate(pattern), options);
}

Regex::~Regex() = default;
Regex::Regex(Regex&&) noexcept = default;
Regex& Regex::operator=(Regex&&) noexcept = default;

bool Regex::IsValid() const { return !impl_->words.empty() || impl_->expression->ok(); }

RegexMatch Regex::Find(std::string_view text, size_t from) const {
  if (const std::string& words = impl_->words; !words.empty()) {
    const void* found =
        from < text.size() ? memmem(&text[from], text.size() - from, words.data(), words.size()) : nullptr;
    return found ? RegexMatch{static_cast<size_t>(static_cast<const char*>(found) - text.data()), words.size()}
                 : RegexMatch{};
  }
  re2::StringPiece match;
  if (from > text.size() || !IsValid() ||
      !impl_->expression->Match({text.data(), text.size()}, from, text.size(), re2::RE2::UNANCHORED, &match, 1)) {
    return {};
  }
  return {static_cast<size_t>(match.data() - text.data()), match.size()};
}

bool Regex::MatchesWhole(std::string_view text) const {
  if (!impl_->words.empty()) return text == impl_->words;
  return IsValid() &&
         impl_->expression->Match({text.data(), text.size()}, 0, text.size(), re2::RE2::ANCHOR_BOTH, nullptr, 0);
}

namespace {

struct Escape {
  std::string_view written;
  char meant;
};
constexpr Escape kReplacementEscapes[] = {{"\\&", '&'}, {"\\\\", '\\'}, {"\\r\\n", '\n'}, {"\\n", '\n'}, {"\\t", '\t'}};

void AppendReplacement(std::string& result, std::string_view replacement, std::string_view match) {
  while (!replacement.empty()) {
    const auto escape = std::ranges::find_if(kReplacementEscapes,
                                             [&](const Escape& each) { return replacement.starts_with(each.written); });
    if (escape != std::end(kReplacementEscapes)) {
      result += escape->meant;
      replacement.remove_prefix(escape->written.size());
      continue;
    }
    if (replacement[0] == '&') {
      result += match;
    } else {
      result += replacement[0];
    }
    replacement.remove_prefix(1);
  }
}

}  // namespace

std::string Regex::ReplaceFirst(std::string_view text, std::string_view replacement) const {
  const RegexMatch match = Find(text);
  if (!match) return std::string(text);
  std::string result(text.substr(0, match.start));
  AppendReplacement(result, replacement, match.In(text));
  return result.append(text.substr(match.End()));
}

std::string Regex::ReplaceAll(std::string_view text, std::string_view replacement, size_t* count) const {
  std::string result;
  result.reserve(text.size());
  size_t copied = 0, found = 0;
  for (size_t from = 0; from <= text.size();) {
    const RegexMatch match = Find(text, from);
    if (!match) break;
    if (match.length == 0 && match.start == copied && found > 0 && from == copied) {  // nothing right behind a match
      from = copied + std::max<size_t>(1, CharLength(text, copied));
      continue;
    }
    ++found;
    result += text.substr(copied, match.start - copied);
    AppendReplacement(result, replacement, match.In(text));
    copied = match.End();
    from = match.length > 0 ? copied : copied + std::max<size_t>(1, CharLength(text, copied));
  }
  if (count) *count = found;
  return result.append(text.substr(copied));
}

std::string Regex::Escape(std::string_view text) {
  std::string result;
  for (const char c : text) {
    if (kSpecial.find(c) != std::string_view::npos) result += '\\';
    result += c;
  }
  return result;
}

std::string Regex::EscapeReplacement(std::string_view text) {
  std::string escaped;
  for (const char c : text) {
    if (c == '\\' || c == '&') escaped += '\\';
    escaped += c;
  }
  return escaped;
}
