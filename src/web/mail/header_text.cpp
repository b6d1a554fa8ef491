#include "web/mail/header_text.h"

#include <glib.h>

#include "base/page_source.h"
#include "base/regex.h"
#include "base/text.h"

namespace {

std::string DecodeBase64(std::string text) {
  text += "==";  // some leave it out
  gsize length = 0;
  guchar* bytes = g_base64_decode(text.c_str(), &length);
  std::string result(reinterpret_cast<const char*>(bytes), length);
  g_free(bytes);
  return result;
}

// "_" is a blank, "=E9" a byte.
std::string DecodeQuoted(std::string_view text) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    const int high = text[i] == '=' && i + 2 < text.size() ? g_ascii_xdigit_value(text[i + 1]) : -1;
    const int low = high >= 0 ? g_ascii_xdigit_value(text[i + 2]) : -1;
    if (low >= 0) i += 2;
    result += low >= 0 ? static_cast<char>(high << 4 | low) : text[i] == '_' ? ' ' : text[i];
  }
  return result;
}

// "=?utf-8?B?...?=" with the language that may follow the character set.
struct Word {
  std::string charset, bytes;
};
Word Decode(std::string_view word) {
  const std::vector<std::string> parts = Split(word.substr(2, word.size() - 4), "?");
  const bool isBase64 = EqualsNoCase(parts[1], "B");
  return {LowerCase(SplitAt(parts[0], "*").before), isBase64 ? DecodeBase64(parts[2]) : DecodeQuoted(parts[2])};
}

std::string Encoded(std::string_view text) {
  char* base64 = g_base64_encode(reinterpret_cast<const guchar*>(text.data()), text.size());
  std::string word = "=?utf-8?B?" + std::string(base64) + "?=";
  g_free(base64);
  return word;
}

}  // namespace

std::string JoinEncodedWords(std::string_view header) {
  static const Regex kWord(R"(=\?[^?= \t\r\n]+\?[BbQq]\?[^? \t\r\n]*\?=)");
  std::string result, text;
  Word run;  // of one character set: a word can end within a character
  size_t from = 0;
  const auto decode = [&] {
    text += DecodePage(run.bytes, run.charset).text;
    run = {};
  };
  const auto finish = [&] {
    decode();
    if (!text.empty()) result += Encoded(text);
    text.clear();
  };
  for (RegexMatch match = kWord.Find(header); match; match = kWord.Find(header, from)) {
    const std::string_view between = header.substr(from, match.start - from);
    Word word = Decode(match.In(header));
    if (from == 0 || !Trim(between).empty()) {  // blanks between two words mean nothing
      finish();
      result += between;
    } else if (word.charset != run.charset) {
      decode();
    }
    run = {std::move(word.charset), run.bytes + word.bytes};
    from = match.End();
  }
  finish();
  return result.append(header.substr(from));
}
