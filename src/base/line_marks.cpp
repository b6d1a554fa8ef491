#include "base/line_marks.h"

#include "base/text.h"

namespace {
constexpr std::string_view kWord = "CRLF", kKeptWord = "CRLF\t";
}

std::string KeepLineMarkWords(std::string_view text) {
  std::string kept;
  size_t done = 0;
  for (size_t at = text.find(kWord); at != text.npos; at = text.find(kWord, at + 1)) {
    const size_t end = at + kWord.size();
    const bool isWord = (at == 0 || Contains(" \n", text.substr(at - 1, 1))) &&
                        (end == text.size() || Contains(" \r\n", text.substr(end, 1)));
    if (!isWord) continue;
    kept.append(text, done, end - done).append("\t");
    done = end + text.substr(end).starts_with(' ');
  }
  return kept.append(text.substr(done));
}

std::string RestoreLineMarkWords(std::string text) {
  if (!Contains(text, kKeptWord)) return text;
  std::string restored = ReplaceAll(text, "CRLF\t\n", "CRLF\n");
  if (restored.ends_with(kKeptWord)) restored.pop_back();
  return ReplaceAll(restored, kKeptWord, "CRLF ");
}
