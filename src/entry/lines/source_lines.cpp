#include "entry/lines/source_lines.h"

#include <algorithm>
#include <utility>

#include "base/language_facts.h"
#include "base/text.h"
#include "entry/lines/readers.h"

std::string TextOfLines(std::string_view source, size_t begin, size_t end, int language) {
  const size_t start = begin == 0 ? 0 : source.rfind('\n', begin - 1) + 1;
  const std::string_view indentation = source.substr(start, begin - start), text = source.substr(begin, end - begin);
  if (!Trim(indentation).empty()) return std::string(text);
  const std::string lineBreak = "\n" + std::string(indentation);
  std::string lines;
  size_t from = 0;  // behind the last text that goes over several lines
  for (const SourceToken& token : ScanSource(text, language)) {
    const std::string_view said = text.substr(token.begin, token.end - token.begin);
    if (token.isComment || !Contains(said, "\n")) continue;
    lines += ReplaceAll(text.substr(from, token.begin - from), lineBreak, "\n");
    lines += said;
    from = token.end;
  }
  return lines + ReplaceAll(text.substr(from), lineBreak, "\n");
}

SourceToken LastOfCode(std::string_view source, int language) {
  const std::vector<SourceToken> tokens = ScanSource(source, language);
  const auto last = std::find_if(tokens.rbegin(), tokens.rend(), [language](const SourceToken& token) {
    return !token.isComment && !(token.isHereText && EndsBeforeHereText(language));
  });
  return last == tokens.rend() ? SourceToken() : *last;
}

std::string WithEndSign(std::string_view line, int language, std::string_view sign) {
  const SourceToken last = LastOfCode(line, language);
  const bool isOther = sign == ":" && Contains(";{", line.substr(last.begin, last.end - last.begin));  // "if a;"
  return std::string(line).replace(isOther ? last.begin : last.end, isOther, sign);
}

std::vector<SourceLine> SplitIntoLines(std::string_view source, int language, bool isTyped) {
  // The first row that holds the language splits its sources.
  static const std::pair<LanguageSet, LineSplitter> splitters[] = {
      {IsMarkupLanguage | LanguageSet::Of(kDTD), SplitElements},
      {IsCSharpLanguage, SplitCSharp},
      {IsCOrCppLanguage, SplitC},
      {IsJavaLanguage, SplitJava},
      {IsJavaScriptLanguage, SplitJavaScript},
      {IsPerlLanguage, SplitPerl},
      {IsPhpLanguage, SplitPhp},
      {IsStyleSheetLanguage, SplitStyleSheet},
      {LanguageSet::Of(kLSL), SplitAtBraces},
      {IsPythonLanguage, SplitPython},
      {IsRubyLanguage, SplitRuby},
      {IsBasicLanguage, SplitBasic},
      {LanguageSet::Of(kSQL), SplitQueries},
      {kAnyLanguage, SplitAtBrackets},
  };
  const auto* row = std::ranges::find_if(splitters, [&](const auto& each) { return each.first(language); });
  return row->second(source, language, isTyped);
}
