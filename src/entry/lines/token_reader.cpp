#include "entry/lines/token_reader.h"

#include <algorithm>
#include <utility>

#include "base/source_tokens.h"
#include "base/words.h"

// "operator=" and "operator()" are names, whatever their signs say elsewhere.
static std::vector<SourceToken> TokensOfSource(std::string_view source, int language) {
  std::vector<SourceToken> tokens = ScanSource(source, language);
  if (!IsCppFamilyLanguage(language)) return tokens;
  size_t count = 0;
  for (size_t at = 0; at < tokens.size(); ++at) {
    const std::string_view sign = TextAt(source, tokens, at + 1), behind = TextAt(source, tokens, at + 2);
    const bool isPair = (sign == "(" && behind == ")") || (sign == "[" && behind == "]");
    const bool isSign =
        !sign.empty() && !tokens[at + 1].isComment && !IsPartOfName(sign[0]) && !HasWord(" ( ) ; { } ", sign);
    const size_t last = TextAt(source, tokens, at) != "operator" ? at : isPair ? at + 2 : at + isSign;
    tokens[count] = tokens[at];
    tokens[count++].end = tokens[last].end;
    at = last;
  }
  tokens.resize(count);
  return tokens;
}

TokenReader::TokenReader(std::string_view source, int language, bool isTyped)
    : source_(source), language_(language), isTyped_(isTyped), tokens_(TokensOfSource(source, language)) {
  MatchBrackets(std::vector<bool>(Count(), true));
}

void TokenReader::MatchBrackets(const std::vector<bool>& isCode) {
  partner_.assign(Count(), npos);
  std::vector<size_t> open;
  for (size_t at = 0; at < Count(); ++at) {
    if (!isCode[at]) continue;
    const std::string_view text = Text(at);
    if (IsOpening(text)) open.push_back(at);
    const bool endsList = isTyped_ && text == ";" && !open.empty() && Text(open.back()) == "{" &&
                          Text(open.back() - 1) == "=" && !IsJavaScriptLanguage(language_) &&
                          !BreaksBetween(open.back(), at);
    if (endsList) open.pop_back();  // the "}" of "int a[] = {1, 2;" was forgotten
    if (!IsClosing(text)) continue;
    // Whoever types forgets one of two: the "}" behind "f(a;" ends the block around it, and the ")" of "f a);" nothing,
    // whatever is open around that block.
    const auto partner = std::find_if(open.rbegin(), open.rend(), [&](size_t each) {
      return !isTyped_ || Text(each) == (text == "}" ? "{" : text == ")" ? "(" : "[") || Text(each) == "{";
    });
    if (isTyped_ && text != "}" && (partner == open.rend() || Text(*partner) == "{")) partner_[at] = at;
    if (open.empty() || partner_[at] == at) continue;
    if (partner != open.rend() && text == "}") open.erase(partner.base(), open.end());
    partner_[at] = open.back();
    partner_[open.back()] = at;
    open.pop_back();
  }
}

// --- The text of a line

SourceLine TokenReader::LineOf(size_t first, size_t last) const {
  SourceLine line{.begin = tokens_[first].begin, .end = tokens_[last].end};
  const std::string_view whole = source_.substr(line.begin, line.end - line.begin);
  if (!Contains(whole, "\n") && !IsDirective(first)) {  // "#  include" loses its gap
    line.text = whole;
  } else if (first == last && IsComment(first) && whole.starts_with("/*") && !IsRemarkForTools(whole)) {
    line.text = CommentInOneLine(whole);
  } else if (const auto remarks = RemarksBefore(last); remarks.size() > 1 && first + remarks.size() < last) {
    line.text = LineOf(first, last - remarks.size() - 1).text + " { /* " + Join(remarks, kLineMark) + " */";
  } else if (NeedsItsLines(first, last)) {
    line.text = TextOfLines(source_, line.begin, line.end, language_);
  } else {
    line.text = InOneLine(first, last);
  }
  return line;
}

// The line breaks say something: between line comments, behind an item with one, in a quoted text, in a macro, behind a
// bracket that somebody forgot to close.
bool TokenReader::NeedsItsLines(size_t first, size_t last) const {
  const bool isList = Text(last) == ";" && Text(Before(last)) == "}";
  const bool isOver = last + 1 < Count() || Contains(");]}", Text(last));
  int comments = 0;
  for (size_t at = first; at <= last; ++at) {
    const bool isInside = at > first && at < last && IsComment(at) && EndsItsLine(at);
    comments += isInside;
    const bool isOfItem = isList && isInside && Text(at - 1) == "," && !BeginsItsLine(at);
    const bool isClosed = HasWord(" () [] {} ", std::string(Text(at)).append(Text(partner_[at])));
    const bool isSlip = IsOpening(Text(at)) && !isClosed && isOver && !IsDirective(first);
    if (Contains(Text(at), "\n") || tokens_[at].isHereText || comments > 1 || isOfItem || isSlip ||
        (at < last && NeedsBreakBehind(at)) || (at > first && IsDirective(at)))
      return true;
  }
  const std::string_view whole = source_.substr(tokens_[first].begin, tokens_[last].end - tokens_[first].begin);
  constexpr size_t kLongestOfBasic = 1000;  // signs that its editors take in a line
  if (Is(IsBasicLanguage) && whole.size() > kLongestOfBasic) return true;
  return whole.starts_with("#define") && Contains(whole, "\\\n");
}

std::string TokenReader::InOneLine(size_t first, size_t last) const {
  std::string text, comment;
  for (size_t at = first; at <= last; ++at) {
    if (IsComment(at) && at > first && at < last && EndsItsLine(at)) {  // it would take the next lines with it
      comment = " " + std::string(Text(at));
      continue;
    }
    const bool isDirectiveName = at == first + 1 && IsDirective(first);
    if (at > first && !isDirectiveName) text += Contains(GapBehind(at - 1), "\n") ? " " : GapBehind(at - 1);
    text += Text(at);
    if (at < last && LacksSignBehind(at)) text += ';';
  }
  return text + comment;
}

// "/// What it is", in lines of their own between a head and its "{".
std::vector<std::string> TokenReader::RemarksBefore(size_t brace) const {
  std::vector<std::string> remarks;
  for (size_t at = brace; at-- > 0 && Text(brace) == "{" && IsComment(at) && BeginsItsLine(at);) {
    if (!Text(at).starts_with("//")) break;
    remarks.emplace(remarks.begin(), Trim(TextOfComment(Text(at), language_)));
  }
  return remarks;
}

std::vector<SourceLine> LineReader::Run() {
  for (size_t first = 0, next = 0; first < Count(); first = next) {
    size_t last = WithComments(EndOfLine(first));
    next = last + 1;
    lines_.push_back(LineOf(first, last));
    lines_.back().level = LevelOf(first);
    while (last > first && IsComment(last)) --last;
    if (!IsComment(first)) Follow(lines_.back(), first, last);
  }
  return std::move(lines_);
}
