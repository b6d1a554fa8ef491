#include "entry/source_lines.h"

#include <algorithm>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/brace_lines.h"
#include "entry/conversion/scan.h"
#include "entry/element_lines.h"
#include "entry/script_lines.h"
#include "entry/token_reader.h"

namespace {

std::string_view Gap(std::string_view source, size_t from, size_t to) {
  const std::string_view gap = source.substr(from, to - from);
  return Contains(gap, "\n") ? " " : gap;
}
std::string CommentInOneLine(std::string_view comment) {
  std::string text;
  for (const std::string& line : Lines(comment)) {
    std::string_view rest = Trim(line);
    if (!text.empty() && rest != "*/") rest = WithoutCommentStar(rest);
    if (text.empty() && (rest == "/*" || rest == "/**")) {
      text = "/* ";  // its text begins with the next line
      continue;
    }
    text.append(text.empty() || text == "/* " ? "" : rest == "*/" ? " " : kLineMark).append(rest);
  }
  return text;
}

}  // namespace

TokenReader::TokenReader(std::string_view source, int language)
    : source_(source),
      language_(language),
      tokens_(ScanSource(source, language)),
      partner_(tokens_.size(), std::string_view::npos) {
  MatchBrackets(std::vector<bool>(tokens_.size(), true));
}

void TokenReader::MatchBrackets(const std::vector<bool>& isCode) {
  std::ranges::fill(partner_, std::string_view::npos);
  std::vector<size_t> open;
  for (size_t at = 0; at < tokens_.size(); ++at) {
    if (tokens_[at].isComment || !isCode[at]) continue;
    const std::string_view text = Text(at);
    if (IsOpening(text)) open.push_back(at);
    if (!IsClosing(text) || open.empty()) continue;
    partner_[at] = open.back();
    partner_[open.back()] = at;
    open.pop_back();
  }
}

// "(a = f(b)" above "a) == 0": neither line goes on with the other.
bool TokenReader::EndsRubyStatement(size_t at) const {
  if (!Is(IsRubyLanguage) || !EndsItsLine(at) || IsComment(at) || IsContinued(at)) return false;
  const std::string_view text = Text(at), behind = Text(Next(at));
  constexpr std::string_view kGoesOn = " and or not unless if while until = ";
  const char end = text.empty() ? ' ' : text.back();
  const bool isValue = Contains("\"')]}", {&end, 1}) || scan::IsIdentifier({&end, 1}) || IsDigit(end);
  return isValue && !HasWord(kGoesOn, text) && !IsClosing(behind) && behind != "." && behind != "&.";
}

// Those that stand in lines of their own between a head and its "{".
size_t TokenReader::FirstRemarkBefore(size_t brace) const {
  size_t first = brace;
  while (first > 0 && Text(brace) == "{" && IsComment(first - 1) && BeginsItsLine(first - 1) &&
         Text(first - 1).starts_with("//"))
    --first;
  return first;
}

SourceLine TokenReader::LineOf(size_t first, size_t last) const {
  SourceLine line{.begin = tokens_[first].begin, .end = tokens_[last].end};
  const std::string_view whole = source_.substr(line.begin, line.end - line.begin);
  const bool hasGap = IsDirective(first) && first < last && tokens_[first + 1].begin > tokens_[first].end;
  if (!Contains(whole, "\n") && !hasGap) {
    line.text = whole;
    return line;
  }
  if (first == last && IsComment(first) && whole.starts_with("/*") && !IsRemarkForTools(whole)) {
    line.text = CommentInOneLine(whole);
    return line;
  }
  if (whole.starts_with("#define") && Contains(whole, "\\\n")) {  // a macro, in the lines that somebody gave it
    line.text = TextOfLines(source_, line.begin, line.end, language_);
    return line;
  }
  if (const size_t remark = FirstRemarkBefore(last); remark > first && remark + 1 < last) {  // "/// what it is"
    line = LineOf(first, remark - 1);
    std::vector<std::string> remarks;
    for (size_t at = remark; at < last; ++at) {
      const std::string_view text = Text(at);
      remarks.emplace_back(Trim(text.substr(std::min(text.find_first_not_of("/!<"), text.size()))));
    }
    line.text += " " + std::string(Text(last)) + " /* " + Join(remarks, kLineMark) + " */";
    line.end = tokens_[last].end;
    return line;
  }
  std::string comment;
  int comments = 0;
  for (size_t at = first; at <= last; ++at) {
    const bool isLong = Contains(Text(at), "\n"), isInside = IsComment(at) && at > first && at < last;
    comments += isInside && EndsItsLine(at);
    if (isLong || comments > 1 || (at < last && EndsRubyStatement(at)) ||
        (at > first && IsDirective(at))) {  // each line break says something
      line.text = TextOfLines(source_, line.begin, line.end, language_);
      return line;
    }
  }
  for (size_t at = first; at <= last; ++at) {
    if (IsComment(at) && at > first && at < last && EndsItsLine(at)) {  // it would take the next lines with it
      comment = " " + std::string(Text(at));
      continue;
    }
    const bool isWord = at == first + 1 && IsDirective(first);  // "#  include"
    if (at > first && !isWord) line.text += Gap(source_, tokens_[at - 1].end, tokens_[at].begin);
    line.text += Text(at);
  }
  line.text += comment;
  return line;
}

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

std::string WithEndSign(std::string_view line, int language, std::string_view sign) {
  size_t code = 0;
  for (const SourceToken& token : ScanSource(line, language)) {
    if (!token.isComment) code = token.end;
  }
  return std::string(line).insert(code, sign);
}

std::vector<SourceLine> SplitIntoLines(std::string_view source, int language, bool isTyped) {
  constexpr LanguageSet kHasBraces = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPerlLanguage |
                                     IsPhpLanguage | IsStyleSheetLanguage | LanguageSet::Of(kLSL);
  const auto split = IsMarkupLanguage(language) ? SplitIntoElements
                     : kHasBraces(language)     ? SplitAtBraces
                                                : SplitAtLineEnds;
  return split(source, language, isTyped);
}
