// The border between our texts (UTF-8) and the bytes of files.
#pragma once

#include <string>
#include <string_view>

#include "base/languages.h"

enum class TextEncoding { Cp932, Utf8, Utf8WithMark };

// Bytes to text: a byte-order mark decides, else valid UTF-8 that could not be half-width kana, else code page 932, or
// that of the West where the text can't be Japanese: "Küche".
// A byte that 932 does not define becomes a character from U+F780 to U+F7FF and survives the way back.
std::string DecodeText(std::string_view bytes, TextEncoding* found = nullptr);

// Text to bytes: code page 932 where every character fits and reads back the same, else UTF-8 with a byte-order mark.
// That of the West comes first where the old bytes are in it: older programs there know no other.
std::string EncodeText(std::string_view text, std::string_view old = {});

std::string DecodeCp932(std::string_view bytes);
// False when a character does not fit; the result then ends before it.
bool EncodeCp932(std::string_view text, std::string& bytes);

// Whole files: CR LF on disk, "\n" in memory.
std::string TextFromFile(std::string_view bytes);
std::string TextToFile(std::string_view text, std::string_view old = {});

// Of another program, which can begin a line with "\v", as those for offices do, or with a sign that nobody sees.
std::string WithLineBreaks(std::string_view text);

// Any character set that iconv knows ("utf-8", "euc-jp", "Shift_JIS"). Nothing is replaced: false when a character
// does not fit or the set is not known.
bool EncodeAs(std::string_view text, const std::string& charset, std::string& bytes);
bool DecodeAs(std::string_view bytes, const std::string& charset, std::string& text);

// The first one in a text, as in "charset=utf-8" or "coding: latin-1". Part of the text, or empty.
std::string_view NamedCharset(std::string_view text);
// That which a text itself is in by its first lines. A program can speak of others: "open(name, encoding='latin-1')",
// "DEFAULT CHARSET=utf8". Python takes a remark in its first two lines at its word, whatever else that says.
std::string_view DeclaredCharset(std::string_view text, int language = kText);

// For pages and mails, whose names of character sets mean what browsers take them for: iso-8859-1 is that of
// Windows. A byte that means nothing becomes a character of its own, as in DecodeText. False for unknown sets.
bool DecodeAsBrowser(std::string_view bytes, std::string_view charset, std::string& text);
bool EncodeAsBrowser(std::string_view text, std::string_view charset, std::string& bytes);
