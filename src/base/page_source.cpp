#include "base/page_source.h"

#include <algorithm>

#include "base/encoding.h"
#include "base/japanese.h"
#include "base/text.h"

namespace {

bool IsHigh(char c) { return static_cast<signed char>(c) < 0; }
size_t CountHighBytes(std::string_view bytes) { return static_cast<size_t>(std::ranges::count_if(bytes, IsHigh)); }

size_t CountStrayBytes(std::string_view text) {
  size_t count = 0;
  for (const std::string_view first : {"\xEF\x9E", "\xEF\x9F"}) {
    for (size_t at = text.find(first); at != text.npos; at = text.find(first, at + 1)) ++count;
  }
  return count;
}

// Western pages have single letters with accents among others; a Japanese text has kana, or at least pairs of bytes.
bool IsJapanese(std::string_view bytes) {
  bool isPaired = true;
  for (size_t at = 0; at < bytes.size(); ++at) {
    if (!IsHigh(bytes[at])) continue;
    const auto first = static_cast<unsigned char>(bytes[at]);
    const auto second = static_cast<unsigned char>(at + 1 < bytes.size() ? bytes[at + 1] : ' ');
    const bool isKana = ((first == 0x82 || first == 0x83) && second >= 0x40 && second != 0x7F) ||
                        ((first == 0xA4 || first == 0xA5) && second > 0xA0) ||
                        (first >= 0x88 && first < 0xA0 && second >= 0x80);
    if (isKana) return true;
    const size_t start = at;
    while (at + 1 < bytes.size() && IsHigh(bytes[at + 1])) ++at;
    isPaired &= (at - start) % 2 == 1 && first < 0xF5;  // "Grüße": no common character begins so
  }
  return isPaired;
}

}  // namespace

PageSource DecodePage(std::string_view bytes, std::string_view hint) {
  constexpr std::string_view kMark = "\xEF\xBB\xBF";
  constexpr size_t kFewStrays = 20;  // a damaged page still tells its character set; a wrong name spoils all of it
  PageSource page;
  if (bytes.starts_with(kMark) && DecodeAsBrowser(bytes, "UTF-8", page.text)) {  // the mark stays in it
    page.charset = "UTF-8";
    return page;
  }
  for (const std::string& charset : {std::string(hint), std::string(DeclaredCharset(bytes))}) {
    if (charset.empty() || !DecodeAsBrowser(bytes, charset, page.text)) continue;
    const size_t strays = CountStrayBytes(page.text);
    if (strays > 0 && strays * kFewStrays > CountHighBytes(bytes) + kFewStrays) continue;
    page.charset = charset;
    return page;
  }
  if (Contains(bytes, "\x1B$") && DecodeAs(bytes, "ISO-2022-JP", page.text)) {
    page.charset = "ISO-2022-JP";
  } else if (IsValidUtf8(bytes)) {
    page = {std::string(bytes), "UTF-8"};
  } else {
    page.charset = !IsJapanese(bytes) ? "windows-1252" : DetectKanjiCode(bytes) == KanjiCode::Euc ? "EUC-JP" : "CP932";
    DecodeAsBrowser(bytes, page.charset, page.text);
  }
  return page;
}

std::string TextOfPage(std::string_view bytes, std::string_view hint) {
  return ConvertLineBreaks(DecodePage(bytes, hint).text, LineBreak::Lf);
}

bool EncodePageSource(const PageSource& page, std::string& bytes) {
  return EncodeAsBrowser(page.text, page.charset, bytes);
}
