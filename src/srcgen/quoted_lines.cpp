#include "srcgen/quoted_lines.h"

#include <algorithm>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/text.h"

std::string EndHereDocument(std::string source, int language) {
  constexpr size_t npos = std::string::npos;
  const size_t firstEnd = source.find('\n');
  if (firstEnd == npos || !(IsPerlLanguage | IsRubyLanguage)(language) || !Contains(source, "<<")) return source;
  const std::vector<SourceToken> tokens = ScanSource(source, language);
  const auto text = std::find_if(tokens.rbegin(), tokens.rend(), [](const auto& each) { return each.isHereText; });
  if (text == tokens.rend()) return source;
  const std::string rest = source.substr(text->end);
  if (rest.empty() || rest.find_first_not_of(")]};, ") != npos) return source;
  source.resize(text->end);
  return source[firstEnd - 1] == ';' ? source : source.insert(firstEnd, rest);
}

std::string IndentCode(std::string_view source, std::string_view indent, int language) {
  if (indent.empty() || !Contains(source, "\n")) return std::string(source);
  std::string result;
  size_t done = 0;
  const auto indentTo = [&](size_t end) {
    for (; done < end; ++done) {
      result += source[done];
      if (source[done] == '\n') result += indent;
    }
  };
  for (const SourceToken& token : ScanSource(source, language)) {
    if (token.isComment) continue;
    indentTo(token.begin - token.isHereText);  // whose first line belongs to it, too
    result.append(source, done, token.end - done);
    done = token.end;
  }
  indentTo(source.size());
  return result;
}
