// The Japanese codes that pages, mails and files of other systems come in, and the two widths of a character.
#pragma once

#include <optional>
#include <string>
#include <string_view>

bool UserIsInJapan();  // the country of the locale; "C" has none

enum class KanjiCode {
  Ascii,
  Binary,
  Jis,
  OldJis,
  Euc,
  Sjis,
  EucOrSjis,  // undecided
};

// On bytes. A text that is undecided, binary or of the wanted code already comes back as it is.
KanjiCode DetectKanjiCode(std::string_view bytes);
std::string ConvertKanjiCode(std::string_view bytes, KanjiCode target);  // to Jis, Euc or Sjis

enum class LineBreak { None, CrLf, Cr, Lf };
LineBreak DetectLineBreak(std::string_view text);
std::string ConvertLineBreaks(std::string_view text, LineBreak target);

// Text from bytes of any of these codes, or UTF-8, with our line breaks. Whatever else it is, is of the set that it
// declares, or Windows-1252; in Japan only what can't be Japanese is.
std::string TextOfAnyCode(std::string_view bytes, bool inJapan = true);
std::optional<std::string> DecodeWide(std::string_view bytes);  // of two bytes a letter, with their mark
// That set, for DecodeAsBrowser and back. Empty: plain letters, or one of the codes above.
std::string WesternCharset(std::string_view bytes, bool inJapan);
// The same of a text that this program or an older one wrote, and what it says in code page 932: some damage among its
// words makes it no Western one.
std::string WesternCharsetOfOwn(std::string_view bytes, std::string_view inCp932);
std::string WesternCharsetOfOwn(std::string_view bytes);

// On texts: half-width katakana to full-width, a voicing mark joining its kana; full-width letters, digits and symbols
// to ASCII.
std::string ToFullWidth(std::string_view text);
std::string ToHalfWidth(std::string_view text);
