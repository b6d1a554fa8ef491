#include "base/text.h"

#include <algorithm>
#include <charconv>
#include <cstring>

namespace {

constexpr char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }
constexpr char Upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }
constexpr bool IsBlank(char c) { return static_cast<unsigned char>(c) <= ' '; }
constexpr bool IsInner(char c) { return (static_cast<unsigned char>(c) & 0xC0) == 0x80; }

// Where the next character stands that isn't ASCII, or the end. Sources are mostly ASCII: eight bytes at a time.
size_t SkipAscii(std::string_view text, size_t at) {
  constexpr uint64_t kHighBits = 0x8080808080808080;
  for (uint64_t bytes; at + sizeof bytes <= text.size(); at += sizeof bytes) {
    std::memcpy(&bytes, text.data() + at, sizeof bytes);
    if (bytes & kHighBits) break;
  }
  while (at < text.size() && static_cast<signed char>(text[at]) >= 0) ++at;
  return at;
}

}  // namespace

std::string_view TrimLeft(std::string_view text) {
  size_t start = 0;
  while (start < text.size() && IsBlank(text[start])) ++start;
  return text.substr(start);
}

std::string_view TrimRight(std::string_view text) {
  size_t end = text.size();
  while (end > 0 && IsBlank(text[end - 1])) --end;
  return text.substr(0, end);
}

std::string_view Trim(std::string_view text) { return TrimRight(TrimLeft(text)); }

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

bool HasWord(std::string_view list, std::string_view word) {
  for (size_t at = list.find(word); at != std::string_view::npos && !word.empty(); at = list.find(word, at + 1)) {
    if (at > 0 && list[at - 1] == ' ' && list.substr(at + word.size()).starts_with(' ')) return true;
  }
  return false;
}

bool EndsWithFirst(std::string_view text, std::string_view part) {
  const size_t at = text.find(part);
  return at != std::string_view::npos && at + part.size() == text.size();
}

bool IsAscii(std::string_view text) { return SkipAscii(text, 0) == text.size(); }

std::string LowerCase(std::string_view text) {
  std::string result(text);
  std::transform(result.begin(), result.end(), result.begin(), Lower);
  return result;
}

std::string UpperCase(std::string_view text) {
  std::string result(text);
  std::transform(result.begin(), result.end(), result.begin(), Upper);
  return result;
}

std::string WithFirst(std::string_view text, std::string (*change)(std::string_view)) {
  const size_t first = std::min<size_t>(1, text.size());
  return change(text.substr(0, first)).append(text.substr(first));
}

bool EqualsNoCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
}

bool StartsWithNoCase(std::string_view text, std::string_view start) {
  return EqualsNoCase(text.substr(0, start.size()), start);
}

size_t FindNoCase(std::string_view text, std::string_view part, size_t from) {
  if (from > text.size()) return std::string_view::npos;
  const auto found = std::search(text.begin() + from, text.end(), part.begin(), part.end(),
                                 [](char x, char y) { return Lower(x) == Lower(y); });
  return found == text.end() && !part.empty() ? std::string_view::npos : static_cast<size_t>(found - text.begin());
}

std::string ReplaceAll(std::string_view text, std::string_view part, std::string_view replacement) {
  size_t at = part.empty() ? text.npos : text.find(part), from = 0;
  if (at == text.npos) return std::string(text);
  std::string result;
  result.reserve(text.size() + text.size() / 8);
  for (; at != text.npos; at = text.find(part, from = at + part.size())) {
    result.append(text.substr(from, at - from)).append(replacement);
  }
  return result.append(text.substr(from));
}

std::string Repeat(std::string_view unit, size_t count) {
  std::string result;
  result.reserve(unit.size() * count);
  for (size_t i = 0; i < count; ++i) result.append(unit);
  return result;
}

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
  std::vector<std::string> parts;
  size_t from = 0;
  for (size_t at; (at = text.find(separator, from)) != std::string_view::npos; from = at + separator.size()) {
    parts.emplace_back(text.substr(from, at - from));
  }
  parts.emplace_back(text.substr(from));
  return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
  std::string result;
  for (const std::string& part : parts) {
    if (&part != &parts.front()) result += separator;
    result += part;
  }
  return result;
}

std::string Joined(std::string_view left, std::string_view right) {
  return std::string(left).append(left.empty() || right.empty() ? "" : " ").append(right);
}

std::vector<std::string> Lines(std::string_view text) {
  if (text.empty()) return {};
  if (text.ends_with('\n')) text.remove_suffix(1);
  return Split(text, "\n");
}

TextPair SplitAt(std::string_view text, std::string_view separator) {
  const size_t at = text.find(separator);
  if (at == std::string_view::npos) return {text, {}, false};
  return {text.substr(0, at), text.substr(at + separator.size()), true};
}

std::optional<int> ToNumber(std::string_view text) {
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  int value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return value;
}

// A stray or missing inner byte makes a character of its own, so that no text can break what walks it.
size_t CharLength(std::string_view text, size_t position) {
  if (position >= text.size()) return 0;
  const auto first = static_cast<unsigned char>(text[position]);
  const size_t most = first < 0xC0 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
  size_t length = 1;
  while (length < most && position + length < text.size() && IsInner(text[position + length])) ++length;
  return length;
}

size_t PreviousChar(std::string_view text, size_t position) {
  if (position == 0) return 0;
  size_t start = position - 1;
  while (start > 0 && position - start < 4 && IsInner(text[start])) --start;
  return start + CharLength(text, start) == position ? start : position - 1;
}

char32_t CharAt(std::string_view text, size_t position) {
  const size_t length = CharLength(text, position);
  if (length == 0) return 0;
  const auto first = static_cast<unsigned char>(text[position]);
  if (length == 1) return first;
  char32_t character = first & (0xFF >> (length + 1));
  for (size_t i = 1; i < length; ++i) character = character << 6 | (text[position + i] & 0x3F);
  return character;
}

void AppendChar(std::string& text, char32_t c) {
  if (c < 0x80) {
    text += static_cast<char>(c);
  } else if (c < 0x800) {
    text += {static_cast<char>(0xC0 | c >> 6), static_cast<char>(0x80 | (c & 0x3F))};
  } else if (c < 0x10000) {
    text += {static_cast<char>(0xE0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 0x3F)),
             static_cast<char>(0x80 | (c & 0x3F))};
  } else {
    text += {static_cast<char>(0xF0 | c >> 18), static_cast<char>(0x80 | (c >> 12 & 0x3F)),
             static_cast<char>(0x80 | (c >> 6 & 0x3F)), static_cast<char>(0x80 | (c & 0x3F))};
  }
}

size_t CountChars(std::string_view text) {
  return static_cast<size_t>(std::count_if(text.begin(), text.end(), [](char c) { return !IsInner(c); }));
}

size_t CharToByte(std::string_view text, size_t character) {
  size_t position = 0;
  while (character-- > 0 && position < text.size()) position += CharLength(text, position);
  return position;
}

bool IsValidUtf8(std::string_view text) {
  for (size_t i = SkipAscii(text, 0); i < text.size(); i = SkipAscii(text, i)) {
    const auto first = static_cast<unsigned char>(text[i]);
    const size_t length = first >= 0xC2 && first <= 0xDF   ? 2
                          : (first & 0xF0) == 0xE0         ? 3
                          : first >= 0xF0 && first <= 0xF4 ? 4
                                                           : 0;
    if (length == 0 || CharLength(text, i) < length) return false;
    const char32_t character = CharAt(text.substr(i, length), 0);
    const bool shortest = length == 2 || (length == 3 && character >= 0x800) || (length == 4 && character >= 0x10000);
    if (!shortest || character > 0x10FFFF || (character >= 0xD800 && character <= 0xDFFF)) return false;
    i += length;
  }
  return true;
}

int CharWidth(char32_t c) {
  constexpr std::u32string_view kWide = U"§¨°±´¶×÷", kNarrow = U"–‚„•‹›€";  // as Japanese fonts have them
  const bool halfKana = c >= 0xFF61 && c <= 0xFF9F;
  const bool undefinedByte = c >= 0xF780 && c <= 0xF7FF;
  if (c >= 0x2100) return halfKana || undefinedByte ? 1 : 2;
  return c < 0x80 || (c < 0x250 ? kWide.find(c) == kWide.npos : kNarrow.find(c) != kNarrow.npos) ? 1 : 2;
}

size_t TextWidth(std::string_view text) {
  size_t width = 0;
  for (size_t i = 0; i < text.size(); i += CharLength(text, i)) {
    width += static_cast<unsigned char>(text[i]) < 0x80 ? 1 : CharWidth(CharAt(text, i));
  }
  return width;
}

std::string_view CutToWidth(std::string_view text, size_t width) {
  size_t used = 0;
  for (size_t i = 0; i < text.size(); i += CharLength(text, i)) {
    used += CharWidth(CharAt(text, i));
    if (used > width) return text.substr(0, i);
  }
  return text;
}

std::string WithoutControls(std::string_view text) {
  std::string result;
  for (size_t at = 0; at < text.size(); at += CharLength(text, at)) {
    const char32_t c = CharAt(text, at);
    const bool turns = (c >= 0x2028 && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);  // lines, or the reading direction
    if (c < ' ' || (c >= 0x7F && c < 0xA0) || turns) {
      result += ' ';
    } else {
      result += text.substr(at, CharLength(text, at));
    }
  }
  return result;
}

std::string PadToWidth(std::string_view text, size_t width) {
  std::string result(text);
  const size_t used = TextWidth(text);
  if (used < width) result.append(width - used, ' ');
  return result;
}

uint64_t HashOf(std::string_view bytes) { return std::hash<std::string_view>()(bytes) | 1; }
