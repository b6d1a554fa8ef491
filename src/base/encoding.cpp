#include "base/encoding.h"

#include <iconv.h>

#include <algorithm>
#include <array>
#include <vector>

#include "base/japanese.h"
#include "base/regex.h"
#include "base/text.h"

namespace {

constexpr std::string_view kMark = "\xEF\xBB\xBF";
constexpr char32_t kUndefinedBytes = 0xF700;

// Bytes without a meaning in their character set are kept as characters of their own.
enum class StrayBytes { End, Decode, Encode };

bool IsStrayByte(std::string_view text, size_t at) {
  if (!text.substr(at).starts_with("\xEF\x9E") && !text.substr(at).starts_with("\xEF\x9F")) return false;
  const char32_t character = CharAt(text, at);
  return character >= kUndefinedBytes + 0x80 && character <= kUndefinedBytes + 0xFF;
}

bool Convert(std::string_view input, const char* from, const char* to, std::string& output,
             StrayBytes stray = StrayBytes::End) {
  const iconv_t converter = iconv_open(to, from);
  if (converter == reinterpret_cast<iconv_t>(-1)) return false;
  char* in = const_cast<char*>(input.data());
  size_t inLeft = input.size();
  std::array<char, 4096> buffer;
  bool good = true;
  for (bool flushing = false;;) {
    char* out = buffer.data();
    size_t outLeft = buffer.size();
    const size_t result =
        flushing ? iconv(converter, nullptr, nullptr, &out, &outLeft) : iconv(converter, &in, &inLeft, &out, &outLeft);
    output.append(buffer.data(), out - buffer.data());
    if (result == static_cast<size_t>(-1)) {
      if (errno == E2BIG) continue;
      const auto at = static_cast<size_t>(in - input.data());
      if (stray == StrayBytes::Decode) {
        AppendChar(output, kUndefinedBytes + static_cast<unsigned char>(*in));
        ++in, --inLeft;
        continue;
      }
      if (stray == StrayBytes::Encode && IsStrayByte(input, at)) {
        output += static_cast<char>(CharAt(input, at) - kUndefinedBytes);
        in += 3, inLeft -= 3;
        continue;
      }
      good = false;
      break;
    }
    if (flushing) break;
    flushing = true;
  }
  iconv_close(converter);
  return good;
}

bool IsNameOfCp932(std::string_view name) {
  return name == "shift_jis" || name == "sjis" || name == "cp932" || name == "windows-31j";
}

constexpr bool IsLead(unsigned char c) { return (c >= 0x81 && c <= 0x9F) || (c >= 0xE0 && c <= 0xFC); }

// Converts pairs of bytes to pairs of bytes. Those that can't be converted drop out of both.
std::string ConvertPairs(std::string& from, const char* fromSet, const char* toSet) {
  const iconv_t converter = iconv_open(toSet, fromSet);
  std::string good, to(from.size(), '\0');
  char *in = from.data(), *out = to.data();
  size_t inLeft = from.size(), outLeft = to.size();
  while (inLeft > 0) {
    const char* start = in;
    const bool isWhole = iconv(converter, &in, &inLeft, &out, &outLeft) != static_cast<size_t>(-1);
    good.append(start, static_cast<size_t>(in - start));
    if (!isWhole) in += 2, inLeft -= 2;
  }
  iconv_close(converter);
  to.resize(to.size() - outLeft);
  from = std::move(good);
  return to;
}
uint16_t CodeAt(std::string_view bytes, size_t at) {
  return static_cast<uint16_t>(static_cast<unsigned char>(bytes[at]) << 8 | static_cast<unsigned char>(bytes[at + 1]));
}
char16_t CharacterAt(std::string_view bytes, size_t at) {
  return static_cast<char16_t>(static_cast<unsigned char>(bytes[at + 1]) << 8 | static_cast<unsigned char>(bytes[at]));
}

// Code page 932, read once from the system's converter: by byte or by lead and trail byte. 0: undefined.
const std::vector<char16_t>& Cp932ToText() {
  static const std::vector<char16_t> table = [] {
    std::vector<char16_t> text(0x10000);
    for (unsigned code = 1; code < 0x80; ++code) text[code] = static_cast<char16_t>(code);
    for (unsigned code = 0xA1; code <= 0xDF; ++code) text[code] = static_cast<char16_t>(0xFF61 + (code - 0xA1));
    std::string codes;
    for (unsigned lead = 0x81; lead <= 0xFC; ++lead) {
      if (!IsLead(static_cast<unsigned char>(lead))) continue;
      for (unsigned trail = 0x40; trail <= 0xFC; ++trail) codes += {static_cast<char>(lead), static_cast<char>(trail)};
    }
    const std::string characters = ConvertPairs(codes, "CP932", "UTF-16LE");
    for (size_t i = 0; i < codes.size(); i += 2) text[CodeAt(codes, i)] = CharacterAt(characters, i);
    return text;
  }();
  return table;
}

// The other direction. 0: does not fit.
const std::vector<uint16_t>& TextToCp932() {
  static const std::vector<uint16_t> table = [] {
    std::vector<uint16_t> codes(0x10000);
    std::string characters;
    const std::vector<char16_t>& text = Cp932ToText();
    for (unsigned code = 1; code < 0x10000; ++code) {
      if (code >= 0x80 && code < 0x100 && text[code] == 0) codes[kUndefinedBytes + code] = static_cast<uint16_t>(code);
      if (text[code] == 0) continue;
      codes[text[code]] = static_cast<uint16_t>(code);
      if (code > 0xFF) characters += {static_cast<char>(text[code]), static_cast<char>(text[code] >> 8)};
    }
    // A character with two codes is written with the converter's own choice.
    const std::string written = ConvertPairs(characters, "UTF-16LE", "CP932");
    for (size_t i = 0; i < written.size(); i += 2) codes[CharacterAt(characters, i)] = CodeAt(written, i);
    return codes;
  }();
  return table;
}

// Whether the two bytes there are a letter with an accent in a Western word: "smör", "Käthe", "Zoë", "été". Behind
// several capitals they are kana: "CDﾃｨ".
bool IsAccented(std::string_view bytes, size_t at) {
  const auto isLetter = [&](size_t i, char a, char z) { return i < bytes.size() && bytes[i] >= a && bytes[i] <= z; };
  if (bytes[at] < '\xC3' || bytes[at] > '\xC5') return false;
  if (isLetter(at - 1, 'a', 'z') || isLetter(at + 2, 'a', 'z')) return true;
  return isLetter(at - 1, 'A', 'Z') && !isLetter(at - 2, 'A', 'Z');
}

// "80 °C", "5 µm", "§ 5"
bool IsSignOfNumber(std::string_view bytes, size_t at) {
  if (bytes[at] != '\xC2' || !Contains("\xA7\xB0\xB5", bytes.substr(at + 1, 1))) return false;
  std::string_view before = bytes.substr(0, at), behind = bytes.substr(at + 2);
  if (before.ends_with(' ')) before.remove_suffix(1);
  if (behind.starts_with(' ')) behind.remove_prefix(1);
  const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
  return (!before.empty() && isDigit(before.back())) || (!behind.empty() && isDigit(behind.front()));
}

// Every multi-byte sequence of the UTF-8 reading is a pair of bytes that are half-width kana in 932. In Japan they are
// beside numbers, too.
bool CouldBeKana(std::string_view bytes) {
  for (size_t i = 0; i < bytes.size(); i += CharLength(bytes, i)) {
    if (static_cast<signed char>(bytes[i]) >= 0) continue;
    if (IsAccented(bytes, i) || (IsSignOfNumber(bytes, i) && !UserIsInJapan())) return false;
    const auto second = static_cast<unsigned char>(bytes[i + 1]);
    if (CharLength(bytes, i) != 2 || second < 0xA1) return false;
  }
  return true;
}

// Cut or damaged UTF-8: the bytes that belong to no character become characters of their own, the rest stays readable.
std::string RepairUtf8(std::string_view bytes) {
  std::string text;
  text.reserve(bytes.size());
  for (size_t i = 0; i < bytes.size();) {
    const size_t length = CharLength(bytes, i);
    if (IsValidUtf8(bytes.substr(i, length))) {
      text += bytes.substr(i, length);
    } else {
      for (size_t k = 0; k < length; ++k) AppendChar(text, kUndefinedBytes + static_cast<unsigned char>(bytes[i + k]));
    }
    i += length;
  }
  return text;
}

}  // namespace

std::string DecodeCp932(std::string_view bytes) {
  const std::vector<char16_t>& table = Cp932ToText();
  std::string text;
  text.reserve(bytes.size() + bytes.size() / 2);
  for (size_t i = 0; i < bytes.size(); ++i) {
    const auto lead = static_cast<unsigned char>(bytes[i]);
    if (lead < 0x80) {
      text += static_cast<char>(lead);
      continue;
    }
    if (IsLead(lead) && i + 1 < bytes.size()) {
      const auto trail = static_cast<unsigned char>(bytes[i + 1]);
      if (const char16_t character = table[lead << 8 | trail]) {
        AppendChar(text, character);
        ++i;
        continue;
      }
    }
    const char16_t character = table[lead];
    AppendChar(text, character ? character : kUndefinedBytes + lead);
  }
  return text;
}

bool EncodeCp932(std::string_view text, std::string& bytes) {
  const std::vector<uint16_t>& table = TextToCp932();
  bytes.reserve(bytes.size() + text.size());
  for (size_t i = 0; i < text.size();) {
    if (static_cast<signed char>(text[i]) >= 0) {
      bytes += text[i++];
      continue;
    }
    const char32_t character = CharAt(text, i);
    const uint16_t code = character < 0x10000 ? table[character] : 0;
    if (code == 0) return false;
    if (code > 0xFF) bytes += static_cast<char>(code >> 8);
    bytes += static_cast<char>(code);
    i += CharLength(text, i);
  }
  return true;
}

std::string DecodeText(std::string_view bytes, TextEncoding* found) {
  TextEncoding ignored;
  TextEncoding& encoding = found ? *found : ignored;
  if (bytes.starts_with(kMark)) {
    encoding = TextEncoding::Utf8WithMark;
    bytes.remove_prefix(kMark.size());
    return IsValidUtf8(bytes) ? std::string(bytes) : RepairUtf8(bytes);
  }
  encoding = TextEncoding::Cp932;
  if (IsAscii(bytes)) return std::string(bytes);
  if (IsValidUtf8(bytes) && !CouldBeKana(bytes)) {
    encoding = TextEncoding::Utf8;
    return std::string(bytes);
  }
  std::string text = DecodeCp932(bytes);
  if (const std::string western = WesternCharsetOfOwn(bytes, text); !western.empty()) {
    DecodeAsBrowser(bytes, western, text);
  }
  return text;
}

std::string EncodeText(std::string_view text, std::string_view old) {
  if (IsAscii(text)) return std::string(text);
  std::string bytes;
  const std::string western = WesternCharsetOfOwn(old);
  if (!western.empty() && EncodeAsBrowser(text, western, bytes) && DecodeText(bytes) == text) return bytes;
  bytes.clear();
  if (EncodeCp932(text, bytes) && DecodeText(bytes) == text) return bytes;
  return std::string(kMark).append(text);
}

std::string TextFromFile(std::string_view bytes) {
  std::string text = DecodeText(bytes);
  size_t to = 0;
  for (size_t from = 0; from < text.size(); ++from) {
    char c = text[from];
    if (c == '\r') {
      if (from + 1 < text.size() && text[from + 1] == '\n') ++from;
      c = '\n';
    }
    text[to++] = c;
  }
  text.resize(to);
  return text;
}

std::string TextToFile(std::string_view text, std::string_view old) {
  return EncodeText(ReplaceAll(text, "\n", "\r\n"), old);
}

std::string WithLineBreaks(std::string_view text) {
  std::string result(text);
  for (const std::string_view lineEnd : {"\r\n", "\r", "\v", "\u2028", "\u2029"}) {
    result = ReplaceAll(result, lineEnd, "\n");
  }
  return result;
}

namespace {

// Python writes "latin-1" and "euc_jp". Files in EUC have the signs of code page 932, "～" and "①" among them.
std::string NameForConversion(std::string_view charset) {
  std::string name = LowerCase(charset);
  if (name == "latin-1" || name == "iso_8859_1") return "iso-8859-1";
  if (name.starts_with("x-")) name.erase(0, 2);
  return name == "euc_jp" || name == "euc-jp" ? "euc-jp-ms" : name;
}

// JIS has "～" and "－" as well, but its converter knows only their twins "〜" and "−".
std::string WithTwinsOfJis(std::string_view text) {
  std::string bytes, twins;
  const bool hasTwins = Convert(text, "UTF-8", "EUC-JP-MS", bytes) && Convert(bytes, "EUC-JP", "UTF-8", twins);
  return hasTwins ? twins : std::string(text);
}

// What browsers take the names for that pages give: each means the larger set that programs really wrote.
std::string_view SetOfBrowsers(std::string_view name) {
  constexpr std::string_view kSets[][2] = {
      {"ansi_x3.4-1968", "cp1252"}, {"ascii", "cp1252"},         {"big5", "big5-hkscs"},   {"chinese", "gbk"},
      {"euc-kr", "cp949"},          {"gb2312", "gbk"},           {"gb_2312-80", "gbk"},    {"iso-8859-1", "cp1252"},
      {"iso-8859-11", "cp874"},     {"iso-8859-9", "cp1254"},    {"iso8859-1", "cp1252"},  {"iso_8859-1", "cp1252"},
      {"korean", "cp949"},          {"ks_c_5601-1987", "cp949"}, {"ksc5601", "cp949"},     {"l1", "cp1252"},
      {"latin1", "cp1252"},         {"latin5", "cp1254"},        {"tis-620", "cp874"},     {"us-ascii", "cp1252"},
      {"utf-16", "utf-8"},          {"windows-31j", "cp932"},    {"windows-874", "cp874"}, {"windows-949", "cp949"},
  };
  const auto* found = std::ranges::find(kSets, name, [](const auto& row) { return row[0]; });
  return found == std::end(kSets) ? name : (*found)[1];
}

}  // namespace

std::string_view NamedCharset(std::string_view text) {
  static const Regex kName("(charset|coding)([ \\t\\r\\n]*[:=][ \\t\\r\\n]*[\"']?|[ \\t]+[\"'])[-_A-Za-z0-9]+",
                           Case::Ignore);
  const RegexMatch match = kName.Find(text);
  if (!match) return {};
  const std::string_view name = match.In(text);
  return name.substr(name.find_last_of(":= \t\r\n\"'") + 1);
}

static std::string_view CharsetOfPython(std::string_view text) {
  constexpr std::string_view kCoding = "coding";
  for (int line = 0; line < 2; ++line) {
    const std::string_view remark = text.substr(0, text.find('\n'));
    const bool isRemark = TrimLeft(remark).starts_with('#');
    if (!isRemark && !Trim(remark).empty()) break;
    for (size_t at = 0; isRemark && (at = remark.find(kCoding, at)) != remark.npos;) {
      at += kCoding.size();
      if (at == remark.size() || !Contains(":=", remark.substr(at, 1))) continue;
      const std::string_view name = TrimLeft(remark.substr(at + 1));
      const auto isPart = [](unsigned char c) { return std::isalnum(c) || c == '-' || c == '_' || c == '.'; };
      const size_t end = static_cast<size_t>(std::ranges::find_if_not(name, isPart) - name.begin());
      if (end > 0) return name.substr(0, end);
    }
    text.remove_prefix(std::min(remark.size() + 1, text.size()));
  }
  return {};
}

std::string_view DeclaredCharset(std::string_view text, int language) {
  if (IsPythonLanguage(language)) return CharsetOfPython(text);
  constexpr size_t kHead = 2048;
  // A remark that says nothing else, as editors and interpreters look for it.
  static const Regex kDeclaration(
      "^[ \t]*(#|//|/?[*]+|--|%|<!--)[ \t]*(-[*]-.*|vim?:.*|!TEX.*)?(en|fileen)?(charset|coding)[ \t]*[:=][ \t]*$|"
      "^[ \t]*(use encoding|declare|Content-Type:)|@charset",
      Case::Ignore);
  const std::string_view head = text.substr(0, kHead);
  // What such a program prints are the letters of its own file. Others convert them.
  const bool isPage = head.starts_with('<') || Contains(head.substr(0, head.find('\n')), "perl");
  for (std::string_view rest = head;;) {
    const std::string_view name = NamedCharset(rest);
    if (name.empty()) return {};
    const std::string_view before = head.substr(0, static_cast<size_t>(name.data() - head.data()));
    const std::string_view line = before.substr(before.rfind('\n') + 1);
    const std::string_view tag = before.substr(std::min(before.rfind('<'), before.size()));
    const bool isInTag = !Contains(tag, ">") &&
                         (StartsWithNoCase(tag, "<meta") || StartsWithNoCase(tag, "<?xml") || tag.starts_with("<%@"));
    if (isInTag || kDeclaration.Find(line) || (isPage && FindNoCase(line, "html;") != line.npos)) return name;
    rest = head.substr(before.size() + name.size());
  }
}

bool DecodeAsBrowser(std::string_view bytes, std::string_view charset, std::string& text) {
  text.clear();
  const std::string name(SetOfBrowsers(NameForConversion(charset)));
  if (IsNameOfCp932(name)) return text = DecodeCp932(bytes), true;
  if (name == "utf-8" && IsValidUtf8(bytes)) return text = bytes, true;
  return Convert(bytes, name.c_str(), "UTF-8", text, StrayBytes::Decode) && IsValidUtf8(text);
}

bool EncodeAsBrowser(std::string_view text, std::string_view charset, std::string& bytes) {
  bytes.clear();
  const std::string name(SetOfBrowsers(NameForConversion(charset)));
  if (IsNameOfCp932(name)) return EncodeCp932(text, bytes);
  if (name != "utf-8" && name != "utf8") return Convert(text, "UTF-8", name.c_str(), bytes, StrayBytes::Encode);
  for (size_t at = 0; at < text.size();) {
    const size_t next = std::min(text.find('\xEF', at), text.size());
    bytes += text.substr(at, next - at);
    at = next;
    if (at == text.size()) break;
    const bool isStray = IsStrayByte(text, at);
    bytes += isStray ? static_cast<char>(CharAt(text, at) - kUndefinedBytes) : text[at];
    at += isStray ? 3 : 1;
  }
  return true;
}

bool EncodeAs(std::string_view text, const std::string& charset, std::string& bytes) {
  bytes.clear();
  const std::string name = NameForConversion(charset);
  if (name == "utf-8" || name == "utf8") {
    bytes = text;
    return true;
  }
  if (IsNameOfCp932(name)) return EncodeCp932(text, bytes);
  // Most character sets write plain letters as they are.
  constexpr std::string_view kPlain = "\t\n\r !\"#$%&'()*+,-./019:;<=>?@AZ[\\]^_`az{|}~";
  if (IsAscii(text) && Convert(kPlain, "UTF-8", name.c_str(), bytes) && bytes == kPlain) {
    bytes = text;
    return true;
  }
  bytes.clear();
  return Convert(name == "iso-2022-jp" ? WithTwinsOfJis(text) : text, "UTF-8", name.c_str(), bytes);
}

bool DecodeAs(std::string_view bytes, const std::string& charset, std::string& text) {
  text.clear();
  const std::string name = NameForConversion(charset);
  if (IsNameOfCp932(name)) {
    text = DecodeCp932(bytes);
    return true;
  }
  return Convert(bytes, name.c_str(), "UTF-8", text) && IsValidUtf8(text);
}
