#include "base/japanese.h"

#include <algorithm>
#include <cstdlib>

#include "base/encoding.h"
#include "base/text.h"

namespace {

using Byte = unsigned char;

constexpr bool In(Byte c, int first, int last) { return c >= first && c <= last; }
constexpr bool IsHalfKana(Byte c) { return In(c, 0xA1, 0xDF); }

constexpr std::string_view kEnterJis = "\x1B$B";
constexpr std::string_view kLeaveJis = "\x1B(J";

struct Pair {
  int first = 0, second = 0;
};

constexpr Pair JisCharToSjis(Pair jis) {
  const int first = (jis.first + 1) / 2 + (jis.first < 0x5F ? 0x70 : 0xB0);
  const int shift = jis.first % 2 == 0 ? 0x7E : jis.second <= 0x5F ? 0x1F : 0x20;
  return {first, jis.second + shift};
}

constexpr Pair SjisCharToJis(Pair sjis) {
  const int first = 2 * (sjis.first - (sjis.first < 0xA0 ? 0x70 : 0xB0));
  if (sjis.second < 0x9F) return {first - 1, sjis.second - (sjis.second < 0x80 ? 0x1F : 0x20)};
  return {first, sjis.second - 0x7E};
}

void Append(std::string& text, Pair pair) { text += {static_cast<char>(pair.first), static_cast<char>(pair.second)}; }

// The lead bytes from 0xF0 on have no place in JIS, but most of their characters have a second code that does.
Pair WithPlaceInJis(Pair sjis) {
  if (sjis.first < 0xF0) return sjis;
  std::string bytes;
  Append(bytes, sjis);
  const std::string character = DecodeCp932(bytes);
  for (int first = 0xED; first <= 0xEE; ++first) {
    for (int second = 0x40; second <= 0xFC; ++second) {
      std::string twin;
      Append(twin, {first, second});
      if (DecodeCp932(twin) == character) return {first, second};
    }
  }
  return {0x81, 0xAC};  // "〓", which stands for a character that is missing
}

// Second byte of the full-width character for each half-width one from 0xA1 on; its first byte is 0x21 for symbols.
constexpr Byte kFullKana[] = {
    0x23, 0x56, 0x57, 0x22, 0x26, 0x72, 0x21, 0x23, 0x25, 0x27, 0x29, 0x63, 0x65, 0x67, 0x43, 0x3C,
    0x22, 0x24, 0x26, 0x28, 0x2A, 0x2B, 0x2D, 0x2F, 0x31, 0x33, 0x35, 0x37, 0x39, 0x3B, 0x3D, 0x3F,
    0x41, 0x44, 0x46, 0x48, 0x4A, 0x4B, 0x4C, 0x4D, 0x4E, 0x4F, 0x52, 0x55, 0x58, 0x5B, 0x5E, 0x5F,
    0x60, 0x61, 0x62, 0x64, 0x66, 0x68, 0x69, 0x6A, 0x6B, 0x6C, 0x6D, 0x6F, 0x73, 0x2B, 0x2C,
};
static_assert(std::size(kFullKana) == 0xDF - 0xA1 + 1);

constexpr Byte kVoiced = 0xDE, kSemiVoiced = 0xDF;

// What a voicing mark behind a half-width kana adds to the code of the full-width one; 0: it stays by itself.
constexpr int Voicing(Byte kana, Byte mark) {
  const bool isHa = In(kana, 0xCA, 0xCE);
  if (mark == kVoiced) return In(kana, 0xB6, 0xC4) || isHa ? 1 : 0;
  return mark == kSemiVoiced && isHa ? 2 : 0;
}

Pair FullKana(Byte kana, Byte next, bool& tookNext) {
  const bool isSymbol = kana <= 0xA5 || kana == 0xB0 || kana >= kVoiced;
  const Pair plain{isSymbol ? 0x21 : 0x25, kFullKana[kana - 0xA1]};
  const int voicing = kana == 0xB3 && next == kVoiced ? 0x74 - plain.second : Voicing(kana, next);
  tookNext = voicing != 0;
  return {plain.first, plain.second + voicing};
}

std::string JisTo(std::string_view bytes, KanjiCode target) {
  std::string result;
  bool twoBytes = false;
  for (size_t i = 0; i < bytes.size(); ++i) {
    const Byte c = static_cast<Byte>(bytes[i]);
    if (c == 0x1B && i + 2 < bytes.size()) {
      if (bytes[i + 1] == '$') twoBytes = true;
      if (bytes[i + 1] == '(') twoBytes = false;
      i += 2;
    } else if (!twoBytes || !In(c, 0x21, 0x7E) || i + 1 == bytes.size() || static_cast<Byte>(bytes[i + 1]) <= ' ') {
      result += bytes[i];
    } else if (target == KanjiCode::Euc) {
      Append(result, {c | 0x80, bytes[++i] | 0x80});
    } else {
      Append(result, JisCharToSjis({c, static_cast<Byte>(bytes[++i])}));
    }
  }
  return result;
}

// The characters of a text in EUC or Shift-JIS, told to a function: a pair of JIS bytes, or a single one with first 0.
template <class Take>
void EachCharacter(std::string_view bytes, KanjiCode code, Take take) {
  const auto at = [&](size_t i) { return i < bytes.size() ? static_cast<Byte>(bytes[i]) : Byte{0}; };
  for (size_t i = 0; i < bytes.size(); ++i) {
    const Byte c = at(i);
    if (code == KanjiCode::Euc) {
      if (c == 0x8E && IsHalfKana(at(i + 1))) {
        ++i;
        take(Pair{0, at(i)}, at(i + 1) == 0x8E ? at(i + 2) : Byte{0}, i);
      } else if (c <= 0x80 || c == 0xFF || at(i + 1) < 0x80) {
        take(Pair{0, c}, Byte{0}, i);
      } else {
        take(Pair{c & 0x7F, at(++i) & 0x7F}, Byte{0}, i);
      }
    } else if (c <= 0x80 || IsHalfKana(c) || c == 0xA0 || c > 0xFC || at(i + 1) < 0x40) {
      take(Pair{0, c}, at(i + 1), i);
    } else {
      ++i;
      take(SjisCharToJis(WithPlaceInJis({c, at(i)})), Byte{0}, i);
    }
  }
}

std::string ToJis(std::string_view bytes, KanjiCode from) {
  std::string result;
  bool twoBytes = false;
  const auto enter = [&](bool two) {
    if (two != twoBytes) result += two ? kEnterJis : kLeaveJis;
    twoBytes = two;
  };
  EachCharacter(bytes, from, [&](Pair character, Byte next, size_t& i) {
    const Byte single = static_cast<Byte>(character.second);
    if (character.first == 0 && IsHalfKana(single)) {
      bool tookNext = false;
      character = FullKana(single, next, tookNext);
      if (tookNext) i += from == KanjiCode::Euc ? 2 : 1;
    }
    enter(character.first != 0);
    if (character.first != 0) {
      Append(result, character);
    } else {
      result += static_cast<char>(single);
    }
  });
  return result;
}

std::string EucToSjis(std::string_view bytes) {
  std::string result;
  EachCharacter(bytes, KanjiCode::Euc, [&](Pair character, Byte, size_t&) {
    if (character.first != 0) {
      Append(result, JisCharToSjis(character));
    } else {
      result += static_cast<char>(character.second);
    }
  });
  return result;
}

std::string SjisToEuc(std::string_view bytes) {
  std::string result;
  EachCharacter(bytes, KanjiCode::Sjis, [&](Pair character, Byte, size_t&) {
    if (character.first != 0) {
      Append(result, {character.first | 0x80, character.second | 0x80});
    } else {
      if (IsHalfKana(static_cast<Byte>(character.second))) result += '\x8E';
      result += static_cast<char>(character.second);
    }
  });
  return result;
}

}  // namespace

// Half-width katakana hardly ever make a text in EUC with hiragana among its words.
static bool ReadsAsEuc(std::string_view bytes) {
  std::string text;
  int hiragana = 0;
  if (!DecodeAs(bytes, "EUC-JP", text)) return false;
  for (size_t i = 0; i < text.size(); i += CharLength(text, i)) {
    const char32_t character = CharAt(text, i);
    hiragana += character > 0x3040 && character < 0x30A0;
  }
  return hiragana > 1;
}

KanjiCode DetectKanjiCode(std::string_view bytes) {
  constexpr size_t kBinaryCheck = 512;
  const size_t last = bytes.empty() ? 0 : bytes.size() - 1;  // nothing begins at the last byte
  for (size_t i = 0; i < std::min(kBinaryCheck, last); ++i) {
    const Byte c = static_cast<Byte>(bytes[i]);
    if (c < 8 || c == 0xFF) return KanjiCode::Binary;
  }
  KanjiCode code = KanjiCode::Ascii;
  const auto isOpen = [&] { return code == KanjiCode::Ascii || code == KanjiCode::EucOrSjis; };
  for (size_t i = 0; i < last && isOpen(); ++i) {
    const auto next = [&] { return ++i < bytes.size() ? static_cast<Byte>(bytes[i]) : Byte{0}; };
    const Byte c = static_cast<Byte>(bytes[i]);
    if (c == 0x1B) {
      if (next() != '$') continue;
      const Byte form = next();
      if (form == 'B') code = KanjiCode::Jis;
      if (form == '@') code = KanjiCode::OldJis;
    } else if (c == 0x8E) {
      const Byte d = next();
      if (In(d, 0x40, 0x7E) || In(d, 0x80, 0xA0) || In(d, 0xE0, 0xFC)) code = KanjiCode::Sjis;
      if (IsHalfKana(d)) code = KanjiCode::EucOrSjis;
    } else if (In(c, 0x81, 0x9F)) {
      code = KanjiCode::Sjis;
    } else if (IsHalfKana(c)) {
      Byte d = next();
      if (In(d, 0xF0, 0xFE)) {
        code = KanjiCode::Euc;
      } else if (IsHalfKana(d)) {
        code = KanjiCode::EucOrSjis;
      } else if (In(d, 0xE0, 0xEF)) {
        code = KanjiCode::EucOrSjis;
        for (; d >= 0x40 && code == KanjiCode::EucOrSjis; d = next()) {
          if (In(d, 0x81, 0x8D) || In(d, 0x8F, 0x9C)) code = KanjiCode::Sjis;
          if (In(d, 0xFD, 0xFE)) code = KanjiCode::Euc;
        }
      } else if (i < bytes.size() && d <= 0x9F) {
        code = KanjiCode::Sjis;
      }
    } else if (In(c, 0xF0, 0xFE)) {
      code = KanjiCode::Euc;
    } else if (In(c, 0xE0, 0xEF)) {
      const Byte d = next();
      if (In(d, 0x40, 0x7E) || In(d, 0x80, 0xA0)) code = KanjiCode::Sjis;
      if (In(d, 0xFD, 0xFE)) code = KanjiCode::Euc;
      if (In(d, 0xA1, 0xFC)) code = KanjiCode::EucOrSjis;
    }
  }
  return code == KanjiCode::EucOrSjis && ReadsAsEuc(bytes) ? KanjiCode::Euc : code;
}

std::string ConvertKanjiCode(std::string_view bytes, KanjiCode target) {
  const KanjiCode from = DetectKanjiCode(bytes);
  const bool fromJis = from == KanjiCode::Jis || from == KanjiCode::OldJis;
  if (from != target) {
    if (fromJis && (target == KanjiCode::Euc || target == KanjiCode::Sjis)) return JisTo(bytes, target);
    if (from == KanjiCode::Euc && target == KanjiCode::Sjis) return EucToSjis(bytes);
    if (from == KanjiCode::Sjis && target == KanjiCode::Euc) return SjisToEuc(bytes);
    if ((from == KanjiCode::Euc || from == KanjiCode::Sjis) && target == KanjiCode::Jis) return ToJis(bytes, from);
  }
  return std::string(bytes);
}

LineBreak DetectLineBreak(std::string_view text) {
  const size_t at = text.find_first_of("\r\n");
  if (at == std::string_view::npos) return LineBreak::None;
  if (text[at] == '\n') return LineBreak::Lf;
  return text.substr(at + 1).starts_with('\n') ? LineBreak::CrLf : LineBreak::Cr;
}

std::string ConvertLineBreaks(std::string_view text, LineBreak target) {
  std::string result;
  result.reserve(text.size());
  for (size_t from = 0;;) {
    const size_t at = text.find('\r', from);
    result.append(text.substr(from, at - from));
    if (at == text.npos) break;
    result += '\n';
    from = at + (text.substr(at).starts_with("\r\n") ? 2 : 1);
  }
  return target == LineBreak::Lf ? result : ReplaceAll(result, "\n", target == LineBreak::Cr ? "\r" : "\r\n");
}

namespace {

// In the code page of the West these bytes would be a low quote or a currency sign in front of a letter with an accent,
// or mean nothing.
bool IsSurelyJapanese(std::string_view bytes) {
  for (size_t i = 0; i + 1 < bytes.size(); ++i) {
    const Byte first = static_cast<Byte>(bytes[i]), second = static_cast<Byte>(bytes[i + 1]);
    if (first == 0x81 && second >= 0x40) return true;
    if ((first == 0x82 && In(second, 0x9F, 0xF1)) || (first == 0xA4 && In(second, 0xA1, 0xF3))) return true;
  }
  return false;
}

// Two different characters side by side that every text has: signs, kana, kanji of the first level. In the code page of
// the West that would be quotes and dashes with an accented letter between them, where "A–B–C" has plain ones. All the
// rest has to be Shift_JIS as well.
bool HoldsJapaneseWord(std::string_view bytes) {
  bool isFound = false;
  for (size_t i = 0, before = 0; i < bytes.size(); ++i) {
    const Byte lead = static_cast<Byte>(bytes[i]);
    size_t code = 0;
    if (lead >= 0x80 && !IsHalfKana(lead)) {
      const Byte trail = ++i < bytes.size() ? static_cast<Byte>(bytes[i]) : Byte{0};
      if (!(In(lead, 0x81, 0x9F) || In(lead, 0xE0, 0xFC)) || !(In(trail, 0x40, 0x7E) || In(trail, 0x80, 0xFC))) {
        return false;
      }
      code = static_cast<size_t>(lead) << 8 | trail;
      if (!In(lead, 0x81, 0x84) && (code < 0x889F || code > 0x9872)) code = 0;
    }
    isFound = isFound || (code != 0 && before != 0 && code != before && ((code | before) & 0x80) != 0);
    before = code;
  }
  return isFound;
}

// The same in a text of which not all is Shift_JIS: there are at least as many such words as bytes that mean nothing.
bool IsDamagedJapanese(std::string_view bytes) {
  size_t words = 0, strays = 0, kana = 0, before = 0;
  for (size_t i = 0; i < bytes.size(); ++i) {
    const Byte lead = static_cast<Byte>(bytes[i]);
    const Byte trail = i + 1 < bytes.size() ? static_cast<Byte>(bytes[i + 1]) : Byte{0};
    kana = IsHalfKana(lead) ? kana + 1 : 0;
    words += kana == 3 ? 3 : kana > 3;
    const bool isPair =
        (In(lead, 0x81, 0x9F) || In(lead, 0xE0, 0xEF)) && (In(trail, 0x40, 0x7E) || In(trail, 0x80, 0xFC));
    strays += lead >= 0x80 && kana == 0 && !isPair;
    const size_t code = isPair ? static_cast<size_t>(lead) << 8 | trail : 0;
    const bool isCommon = In(lead, 0x81, 0x84) || (code >= 0x889F && code <= 0x9872);
    words += isPair && isCommon && before != 0 && code != before;
    before = isPair && isCommon ? code : 0;
    i += isPair;
  }
  return words > 0 && words >= strays;
}

// "Käse", "Straße", "Größe: 20 °C": letters with accents and signs, each alone among plain letters. In code page 932
// they would be kana and rare kanji, and no Japanese text has nothing else. Nor can some stand there: small kana, what
// belongs to the kana before it, a kanji within a word or half of one.
bool HoldsAccentsAlone(std::string_view bytes) {
  const auto at = [&](size_t i) { return i < bytes.size() ? static_cast<Byte>(bytes[i]) : Byte{0}; };
  const auto isSmall = [&](size_t i) { return std::islower(at(i)) != 0; };
  bool isFound = false;
  for (size_t i = 0, end = 0; i < bytes.size(); i = end + 1) {
    end = i;
    while (at(end) >= 0x80) ++end;
    if (end == i) continue;
    const bool isInWord = std::isalpha(at(i - 1)) != 0 && std::isalpha(at(end)) != 0;
    const Byte first = at(i);
    if (end - i == 2 && at(i + 1) >= 0xC0 && (first >= 0xE0 || (first >= 0xC0 && isInWord))) {  // "größer", "créée"
      isFound = isFound || isInWord || isSmall(i - 1) || isSmall(end);
    } else if (end - i > 1 || first < 0xA0) {
      return false;
    } else if (first >= 0xE0) {
      isFound = isFound || isInWord || !In(at(end), 0x40, 0x7E) || (std::isalpha(at(end)) != 0 && isSmall(end + 1));
    } else {
      const bool isLetter = first >= 0xC0 && (isInWord || isSmall(i - 1) || isSmall(end));
      isFound = isFound || isLetter || In(first, 0xA7, 0xB0) || first >= 0xDE;
    }
  }
  return isFound;
}

// What means nothing there is a private character.
bool IsWhole(std::string_view text) {
  return !Contains(text, "\xEE") && !Contains(text, "\xEF\x9E") && !Contains(text, "\xEF\x9F");
}

// Letters with accents rarely make pairs that mean something there. No text in EUC has the quotes and dashes of the
// West.
bool FitsJapaneseCode(std::string_view bytes) {
  const auto isQuote = [](char c) {
    return In(static_cast<Byte>(c), 0x80, 0x8D) || In(static_cast<Byte>(c), 0x90, 0x9F);
  };
  std::string text;
  return (std::ranges::none_of(bytes, isQuote) && DecodeAs(bytes, "euc-jp-ms", text)) || IsWhole(DecodeCp932(bytes));
}

}  // namespace

std::string WesternCharset(std::string_view bytes, bool inJapan) {
  if (IsAscii(bytes) || bytes.starts_with("\xEF\xBB\xBF")) return {};
  if (IsValidUtf8(bytes)) return inJapan ? "" : "utf-8";
  const bool isJapanese = IsSurelyJapanese(bytes) || HoldsJapaneseWord(bytes);
  constexpr size_t kHead = 2048;
  const std::string declared(NamedCharset(bytes.substr(0, kHead)));  // a dump speaks of its own: "CHARSET=cp1251"
  std::string text;
  // Old Japanese pages declare whatever their editor came with.
  const bool mayDeclare = !declared.empty() && !(inJapan && isJapanese);
  if (mayDeclare && (inJapan ? DecodeAs(bytes, declared, text) : DecodeAsBrowser(bytes, declared, text)))
    return declared;
  return isJapanese || (inJapan && FitsJapaneseCode(bytes)) ? "" : "windows-1252";
}

std::string WesternCharsetOfOwn(std::string_view bytes, std::string_view inCp932) {
  if (HoldsAccentsAlone(bytes)) return "windows-1252";
  return IsWhole(inCp932) || IsDamagedJapanese(bytes) ? std::string() : WesternCharset(bytes, true);
}

std::string WesternCharsetOfOwn(std::string_view bytes) {
  if (IsAscii(bytes)) return {};
  return HoldsAccentsAlone(bytes) ? "windows-1252" : WesternCharsetOfOwn(bytes, DecodeCp932(bytes));
}

std::optional<std::string> DecodeWide(std::string_view bytes) {
  const bool isWide = bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF");
  std::string text;
  if (!isWide || !DecodeAs(bytes.substr(2), bytes[0] == '\xFF' ? "UTF-16LE" : "UTF-16BE", text)) return std::nullopt;
  return text;
}

std::string TextOfAnyCode(std::string_view bytes, bool inJapan) {
  if (const auto wide = DecodeWide(bytes)) return ConvertLineBreaks(*wide, LineBreak::Lf);
  std::string text;
  if (const std::string charset = WesternCharset(bytes, inJapan); !charset.empty()) {
    DecodeAsBrowser(bytes, charset, text);
    return ConvertLineBreaks(text, LineBreak::Lf);
  }
  TextEncoding encoding;
  text = DecodeText(bytes, &encoding);
  const bool isPlain = IsAscii(bytes) && !Contains(bytes, "\x1B");  // else it may be an older code of Japanese
  if (encoding == TextEncoding::Cp932 && !isPlain) text = DecodeCp932(ConvertKanjiCode(bytes, KanjiCode::Sjis));
  return ConvertLineBreaks(text, LineBreak::Lf);
}

std::string ToFullWidth(std::string_view text) {
  static constexpr char32_t kFull[] =
      U"。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラ"
      U"リルレロワン゛゜";
  constexpr char32_t kFirst = U'｡', kLast = U'ﾟ';
  static_assert(std::size(kFull) - 1 == kLast - kFirst + 1);
  const auto byteOf = [](char32_t c) {
    return c >= kFirst && c <= kLast ? static_cast<Byte>(c - kFirst + 0xA1) : Byte{0};
  };
  std::string result;
  for (size_t i = 0; i < text.size();) {
    const size_t length = CharLength(text, i);
    const Byte kana = byteOf(CharAt(text, i));
    if (kana == 0) {
      result += text.substr(i, length);
      i += length;
      continue;
    }
    i += length;
    const int voicing = Voicing(kana, byteOf(CharAt(text, i)));
    AppendChar(result, kFull[kana - 0xA1] + static_cast<char32_t>(voicing));
    if (voicing != 0) i += CharLength(text, i);
  }
  return result;
}

std::string ToHalfWidth(std::string_view text) {
  struct Partner {
    char32_t full;
    char ascii;
  };
  static constexpr Partner kPartners[] = {{U'　', ' '}, {U'￥', '\\'}, {U'￣', '~'},
                                          {U'’', '\''}, {U'”', '"'},   {U'‘', '`'}};
  static constexpr std::u32string_view kKept = U"＼～＇＂｀";  // the full-width forms of those five
  std::string result;
  for (size_t i = 0; i < text.size();) {
    const size_t length = CharLength(text, i);
    const char32_t c = CharAt(text, i);
    const auto* partner =
        std::find_if(std::begin(kPartners), std::end(kPartners), [&](Partner row) { return row.full == c; });
    if (partner != std::end(kPartners)) {
      result += partner->ascii;
    } else if (c >= U'！' && c <= U'～' && kKept.find(c) == std::u32string_view::npos) {
      result += static_cast<char>(c - U'！' + '!');
    } else {
      result += text.substr(i, length);
    }
    i += length;
  }
  return result;
}

bool UserIsInJapan() {
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    if (const char* locale = getenv(variable); locale && *locale) {
      return std::string_view(locale).find("_JP") != std::string_view::npos;
    }
  }
  return false;
}
