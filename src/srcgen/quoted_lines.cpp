#include "srcgen/quoted_lines.h"

#include <algorithm>

#include "base/languages.h"
#include "base/regex.h"
#include "base/source_scanner.h"
#include "base/text.h"

namespace {
// Where the last here-document ends; npos: there is none.
size_t EndOfHereText(const std::string& source, int language) {
  constexpr LanguageSet kLanguages = IsPerlLanguage | IsRubyLanguage;
  if (!kLanguages(language) || !Contains(source, "\n") || !Contains(source, "<<")) return std::string::npos;
  const std::vector<SourceToken> tokens = ScanSource(source, language);
  const auto text = std::find_if(tokens.rbegin(), tokens.rend(), [](const auto& each) { return each.isHereText; });
  return text == tokens.rend() ? std::string::npos : text->end;
}
}  // namespace

std::string EndHereDocument(std::string source, int language) {
  const size_t end = EndOfHereText(source, language), firstEnd = source.find('\n');
  if (end == std::string::npos) return source;
  const std::string rest = source.substr(end);
  if (rest.empty() || rest.find_first_not_of(")]};, ") != std::string::npos) return source;
  source.resize(end);
  return source[firstEnd - 1] == ';' ? source : source.insert(firstEnd, rest);
}

bool GoesOn(std::string_view line, int language) {
  constexpr LanguageSet kBackslash = IsCOrCppLanguage | IsPythonLanguage | IsRubyLanguage;
  return line.ends_with(IsBasicLanguage(language) ? " _" : "\\") && (kBackslash | IsBasicLanguage)(language);
}

size_t PlaceOfRemark(const std::string& source, int language) {
  static const Regex kText("<<<[\"']?[A-Za-z_0-9]+[\"']?$");
  const std::string_view last = std::string_view(source).substr(source.rfind('\n') + 1);
  if (GoesOn(last, language) || (Contains(last, "<<<") && kText.Find(last))) return std::string::npos;
  return EndOfHereText(source, language) == source.size() ? source.find('\n') : source.size();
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
    const bool isDocumentation = token.isComment && source[token.begin] == '=';  // "=begin" begins its line
    if (token.isComment && !isDocumentation) continue;
    indentTo(token.begin - token.isHereText);  // whose first line belongs to it, too
    if (isDocumentation && token.begin > 0) result.resize(result.size() - indent.size());
    result.append(source, done, token.end - done);
    done = token.end;
  }
  indentTo(source.size());
  return result;
}
