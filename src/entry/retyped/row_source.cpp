#include "entry/retyped/row_source.h"

#include <algorithm>
#include <optional>
#include <set>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/same_source.h"
#include "base/source_scanner.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/lines/source_lines.h"
#include "entry/words/line_place.h"
#include "outline/marks_above.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

RowSource SourceOf(Node* row, const std::vector<Node*>& block) {
  const std::string note = row->text;
  if (!HoldsSourceLines(row) && !IsMarkupLanguage(GetNodeLanguage(row))) SetNodeBody(row, {});  // which is a remark
  // What still awaits its lines has no end yet, whatever the program writes there.
  const bool isOpen = HoldsSourceLines(row) ? !row->HasChildren() && GetNodeHeadText(row).empty()
                                            : block.empty() && row->awaits == Awaits::Lines;
  RowSource source{.head = isOpen ? HeadOf(row) : WrittenBy(row, row), .isTyped = HoldsSourceLines(row)};
  const bool mayHaveEnd = !block.empty() || (!isOpen && !HoldsSourceLines(row) && Contains(Trim(source.head), "\n"));
  const std::optional<Frame> behind = mayHaveEnd ? FrameOf(row) : std::nullopt,
                             before = block.empty() ? behind : FrameOf(row, row, {Place::Before, block[0]});
  SetNodeText(row, note);
  const size_t head = before ? TrimRight(before->head).size() : 0;
  const std::string tail =
      behind ? behind->tail.substr(behind->tail.starts_with(';')) : "";  // a line of a list has none
  const bool hasBlock =
      behind && head <= source.head.size() && source.head.substr(head).ends_with(tail);  // not "print <<END;"
  if (hasBlock) {
    source.tail = tail;
    source.lines = source.head.substr(head, source.head.size() - head - source.tail.size());
    if (block.empty() && Trim(source.lines) == "pass") source.lines.clear();  // which nobody typed
    source.head.resize(head);
  }
  const size_t first = source.head.find_first_not_of(" \t\n");
  if ((source.lines + source.tail).empty() && first != std::string::npos && !IsMarkupLanguage(GetNodeLanguage(row)))
    source.head = TextOfLines(source.head, first, source.head.size(), GetNodeLanguage(row));
  source.above = TakeMarksAbove(source.head, GetNodeLanguage(row));
  return source;
}

bool IsLabel(std::string_view line, int language) {
  return HasWord(" case default ", FirstWordOf(line)) && !HasBlocksWithoutBraces(language);
}

bool LineOver::MayHoldBlockOf(std::string_view head, bool isEmpty) const {
  if (tokens.code.empty() || HasWord(" ; } ", tokens.code.back())) return false;
  const bool isRoutine = isDeclared && !(isEmpty && IsBasicLanguage(language));  // "Option Explicit" is none
  return isRoutine || NeedsBlock(text, language) || AwaitsStatement(tokens.code, language) ||
         OpensBlock(tokens.code, language) || (!IsBlockWord(tokens.code[0], language) && HasSignsOf(head));
}

bool LineOver::HasSignsOf(std::string_view source) const {
  const std::multiset<std::string> signs = SignsOf(text, language);
  return std::ranges::all_of(SignsOf(source, language), [&](const std::string& sign) {
    return signs.contains(sign) || IsModifier(sign, language) || IsBuiltinTypeName(sign, language) ||
           HasWord(" const let var ", sign);
  });
}

std::string LineOver::FindOpen() const {
  const std::string open = OpenBrackets(tokens.code);
  const bool isInCondition = !open.empty() && !AllowsSingleStatement(language);  // "if a() and ("
  return isInCondition ? open : OpenBrackets(WithBraces(tokens.code, language));
}

bool LineOver::StandsAlone() const {
  const std::vector<std::string>& code = tokens.code;
  // "show(1)", but not "functon show(a)"
  const bool isCall = code.size() < 2 || (!IsPartOfName(code[1][0]) && OpenBrackets(code).empty());
  return isCall || code[0] == "#" || HasWord(" ; } ", code.back()) || typed.Count() > 1 ||
         HasBlocksWithoutBraces(language) || OpensBlock(code, language);
}

namespace {

// The source with the line in place of all before the end.
RowSource SourceBehind(const RowSource& was, const LineOver& line, size_t end) {
  if (end <= was.head.size()) {
    std::string behind = was.head.substr(end);
    const bool isRemark = !line.tokens.comment.empty() && !Trim(behind).empty();  // "show(a,  # all" isn't all of it
    if (isRemark && !behind.starts_with('\n')) behind.insert(0, 1, '\n');
    return {behind.starts_with('\n') ? line.text + behind : WithEndSign(line.text, line.language, TrimRight(behind)),
            was.lines, was.tail};
  }
  std::string rest = was.All().substr(end);  // "if (a) return {" says the first line of the block, too
  for (size_t extra = OpenBrackets(line.tokens.code).size(); extra < line.open.size(); ++extra)
    rest.erase(std::min(rest.rfind('}'), rest.size()));
  return {.head = line.text + rest, .saysLines = true};
}

// "a = sort([" over "a = [" has one more to end: "]);", and "a: list[str] = [" over "a: list[str = [" one less.
void CloseBrackets(std::string& source, int language) {
  std::string open;
  size_t end = 0;
  for (const SourceToken& token : ScanSource(source, language)) {
    const std::string text = source.substr(token.begin, token.end - token.begin);
    if (token.isComment) continue;
    if (open.empty() && HasWord(" ) ] } ", text)) {
      source.erase(token.begin, 1);
      return CloseBrackets(source, language);
    }
    open = OpenBrackets({text}, std::move(open));
    if (text != ";") end = token.end;
  }
  for (const char bracket : open) source.insert(end, 1, ")]}"[std::string_view("([{").find(bracket)]);
}

// Whether the text is one group of brackets, whose entries stood in lines of their own: "[ 1, 2 ]", but not "[1, 2]".
bool IsBrokenGroup(std::string_view text, int language) {
  std::string open;
  for (const SourceToken& token : ScanSource(text, language)) {
    if (!token.isComment)
      open = OpenBrackets({std::string(text.substr(token.begin, token.end - token.begin))}, std::move(open));
    if (open.empty()) return token.end == text.size() && Contains(" \n", text.substr(1, 1));
  }
  return false;
}

// The source with the bracket that the line ends with, where its value has another one: "a = (" over "a = [ 1, 2 ]".
RowSource WithBracketOf(RowSource was, const LineOver& line) {
  constexpr std::string_view kOpening = "([{", kClosing = ")]}";
  const auto find = [&](char bracket) {
    std::string text = line.text, open = line.open;
    text.back() = open.back() = bracket;
    return EndOfLineLike(text, open, was.head, line.language, false);
  };
  const auto isValue = [](std::string_view text) {  // and no block
    const std::string_view before = TrimRight(text.substr(0, text.size() - 1));
    return text.ends_with('(') || (!before.empty() && Contains("=(,:]", before.substr(before.size() - 1)));
  };
  const bool endsOpen = !line.open.empty() && line.text.ends_with(line.open.back());
  if (!endsOpen || !isValue(line.text) || find(line.text.back()) != std::string::npos) return was;
  const size_t last = was.head.find_last_not_of(" \n;,");
  for (const char bracket : kOpening) {
    const size_t end = find(bracket);
    const bool hasNames = bracket == '{' && IsJavaScriptLanguage(line.language);  // "{ a: 1 }", which is no list
    if (end == std::string::npos || hasNames || !isValue(was.head.substr(0, end)) ||
        !IsBrokenGroup(was.head.substr(end - 1, last + 2 - end), line.language))
      continue;
    was.head[end - 1] = line.text.back();
    was.head[last] = kClosing[kOpening.find(line.text.back())];
    return was;
  }
  return was;
}

// Whether the new line is made of the former one, and holds what stood behind that.
bool KeepsRestOf(const LineOver& line, const std::string& former, const RowSource& was) {
  const bool hasBlock = !(was.lines + was.tail).empty(), isInBlock = hasBlock && former.size() > was.head.size();
  const bool isWithin = line.typed.LevelOfNext() == 0 || line.open.ends_with('(') || line.open.ends_with('[');
  if (!isInBlock && !line.opensNothing && (hasBlock || isWithin)) return true;
  return line.opensNothing && hasBlock && !isInBlock ? line.MayHoldBlockOf(former, was.lines.empty())
                                                     : line.HasSignsOf(former);
}

// The first line of the source, in whose place the new one comes.
struct FirstLine {
  size_t end = std::string::npos;  // npos: nothing behind it belongs to the new one
  bool isMistyped = false;
};
FirstLine FindFirstLine(const RowSource& was, const LineOver& line) {
  const std::string source = was.All();
  const auto beginsBlock = [&](std::string_view text) { return IsBlockWord(FirstWordOf(text), line.language); };
  const bool isStatement = source == was.head && !was.isTyped && !beginsBlock(source),
             mayEndBehindName = !line.typed.IsWithinStatement() || Contains(source, " {"),  // not "x = f(a, b"
      isCut = !mayEndBehindName && IsPartOfName(line.tokens.code.back()[0]);
  if (isStatement && (isCut || beginsBlock(line.text))) return {};  // "show({ a: 1 });" has no block for "if (a) {"
  const bool isHead = line.opensNothing && source.size() > was.head.size();
  const std::string_view head =
      std::string_view(was.head).substr(0, was.head.size() - 2 * (isHead && was.head.ends_with(" {")));
  const auto find = [&](std::string_view part, const std::optional<std::string>& open) {
    return EndOfLineLike(line.text, open, part, line.language, line.opensNothing || !open);
  };
  const size_t same = EndOfMistyped(line.text, source), lineEnd = was.head.find('\n');
  const std::string_view behind = same == source.npos ? "" : std::string_view(source).substr(same);
  const bool hasGroup =
      source.ends_with("};") && MatchesBrackets(TokensOf(source, line.language).code);  // "nwe Box { };"
  if (was.isTyped && (lineEnd != source.npos || (source == was.head && !hasGroup))) return {lineEnd};
  const bool isMarkup = IsMarkupLanguage(line.language), isTagOpen = isMarkup && !line.text.ends_with('>');
  const bool isSame = same != source.npos &&
                      (line.isUnfinished || isTagOpen || same == was.head.size() || Trim(behind).empty() ||
                       Contains(";\n", behind.substr(0, 1)) || behind.starts_with(" {")),
             opensText = lineEnd != source.npos && (line.tokens.isOpen || line.text.ends_with('\\'));
  if (isMarkup && !isSame && (line.opensNothing || !isTagOpen)) return {};  // an element has its own end
  // The same but for a letter; all before a text that the line opens; what has the same brackets as that.
  size_t end = isSame ? same : opensText ? lineEnd : find(head, line.open);
  // "if (a) return {" and "case 1: go();" say the first line of the block, too.
  if (end == source.npos ||
      (isHead && !isSame && IsLabel(line.text, line.language) && line.tokens.code.back() == ";")) {
    end = find(source, line.open);
    if (end != source.npos && !line.HasSignsOf(std::string_view(source).substr(0, end))) end = source.npos;
  }
  // So does "f({ a }).then(b => {", which has the brackets of "f({" open.
  const bool mayBeInBlock = same == source.npos && !opensText && !line.open.empty() && end < head.size();
  const size_t inBlock = mayBeInBlock ? find(source, line.open) : 0;
  const bool isInBlock = inBlock > head.size() && inBlock != source.npos;
  if (isInBlock && line.HasSignsOf(std::string_view(source).substr(0, inBlock))) end = inBlock;
  // A mistyped line can lack one of them.
  const size_t like = end == source.npos ? find(head, {}) : end;
  const std::string former = like == source.npos ? "" : source.substr(0, like);
  if (IsMistyped(line.text, former, line.language)) return {like, true};
  // "a = merge(b, [" over "a = [" has one more.
  const bool keepsRest = end == source.npos ? like != end && source == was.head && line.HasSignsOf(former)
                                            : isSame || opensText || KeepsRestOf(line, former, was);
  return keepsRest ? FirstLine{like} : FirstLine{};
}

}  // namespace

NewSource SourceWith(const RowSource& source, const LineOver& line) {
  const RowSource was = WithBracketOf(source, line);
  const bool saysBlock =
      IsPythonLanguage(line.language) && Contains(line.text, "\n") && line.typed.Lines().back().level > 0;
  if (saysBlock) {
    const size_t end = std::min(line.typed.Lines()[0].end, line.text.size());
    const std::string body(TrimLeft(line.text.substr(end)));
    const auto isText = [](const std::string& token) { return Contains("\"'", token.substr(0, 1)); };
    if (!std::ranges::all_of(TokensOf(body, line.language).code, isText)) return {};
    return {{{line.text.substr(0, end) + "\n    " + body, was.lines, was.tail}}};  // a head with its description
  }
  const auto [end, isMistyped] = FindFirstLine(was, line);
  if (isMistyped) return {{SourceBehind(was, line, end)}, Slip::Sure};
  std::vector<RowSource> ways;
  // A row shows its block as "{}", which is none in "draw(options = {})" and "[() => {},".
  const size_t block = line.text.rfind("{}");
  const std::vector<std::string> before = TokensOf(line.text.substr(0, block), line.language).code;
  const bool isValue = !before.empty() && before.back() == "=" && OpenBrackets(before).ends_with('(');
  if (block != std::string::npos && !isValue && line.open.empty())
    ways.push_back({line.text.substr(0, block + 1), was.lines, line.text.substr(block + 1)});
  const std::string behind(end == std::string::npos ? "" : Trim(was.All().substr(end)));
  if (!behind.empty() && behind != ";") {  // which nobody typed
    ways.push_back(SourceBehind(was, line, end));
    const bool hasElse = was.head.starts_with("#if") && Trim(was.tail).empty() && !was.lines.empty();
    if (hasElse) ways.back().tail = "\n#endif";  // which stands behind that
    if (was.All() == was.head) CloseBrackets(ways.back().head, line.language);
    if (line.open.size() > 1) ways.push_back({line.text + was.All().substr(end)});  // of a chain
  }
  const bool isLoop = IsBasicLanguage(line.language) && StartsWithNoCase(line.text, "while ");
  const std::string last = (was.lines + was.tail).empty() ? ""
                           : isLoop                       ? "Loop"
                                                          : EndOfBlock(line.tokens.code, line.language);
  if (!last.empty()) ways.push_back({(isLoop ? "Do " : "") + line.text, was.lines, "\n" + last});
  const bool mayBeMistyped =
      !ways.empty() && ((end != std::string::npos && !line.StandsAlone()) || line.typed.Lines().back().isKept);
  return {ways, mayBeMistyped ? Slip::IfNothingFits : Slip::No};
}
