#include "entry/retyped/retyped_line.h"

#include <cctype>
#include <ranges>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/same_source.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/lines/readers.h"
#include "entry/lines/source_text.h"
#include "entry/retyped/meant_line.h"
#include "entry/words/line_place.h"
#include "entry/words/typed_words.h"
#include "outline/function_values.h"
#include "outline/marks_above.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "srcgen/whole_statement.h"

std::string TextOf(std::span<const LineAsTyped> lines) {
  std::string text;
  for (const LineAsTyped& line : lines) text += line.text + "\n";
  return text;
}

bool OpensValue(std::string_view line) {
  line = TrimRight(line);
  if (line.empty() || !Contains("([{", line.substr(line.size() - 1))) return false;
  const std::string_view before = TrimRight(line.substr(0, line.size() - 1));
  return line.back() == '(' || (!before.empty() && Contains("=(,:]", before.substr(before.size() - 1))) ||
         (line.back() == '[' && before.size() + 1 < line.size());
}

std::optional<std::string_view> BehindLabel(std::string_view line, int language) {
  if (!HasWord(" case default ", FirstWordOf(Trim(line))) || !HasBraces(language)) return std::nullopt;
  const std::vector<SourceToken> tokens = ScanSource(line, language);
  const auto sign = std::ranges::find_if(tokens, [&](const auto& each) { return line[each.begin] == ':'; });
  return sign == tokens.end() ? std::nullopt : std::optional(Trim(line.substr(sign->end)));
}

namespace {

constexpr std::string_view kOpening = "([{", kClosing = ")]}";

// "a = sort([" over "a = [" has one more to end: "]);".
void CloseBrackets(std::string& source, int language) {
  const SourceToken last = LastOfCode(source, language);
  const size_t end = source[last.begin] == ';' ? source.find_last_not_of(" \t\n", last.begin - 1) + 1 : last.end;
  for (const char bracket : OpenBehind(source, language)) source.insert(end, 1, kClosing[kOpening.find(bracket)]);
}

// "a = sorted([" holds the value of "a = ['b', 'a']", "a = (" that of "a = [ 1, 2 ]", whose entries stood in lines of
// their own, and "a = [0," the entries of both.
std::string WithValueOf(const std::string& line, std::string_view former, int language) {
  const std::string awaited = OpenBehind(line, language);
  if (awaited.empty() || !(OpensValue(line) || line.ends_with(','))) return line;
  std::vector<size_t> open;
  size_t value = former.npos, end = 0;
  for (const SourceToken& token : ScanSource(former, language)) {
    const std::string_view text = former.substr(token.begin, token.end - token.begin);
    if (HasWord(" ( [ { ", text)) open.push_back(token.begin);
    if (!HasWord(" ) ] } ", text) || open.empty()) continue;
    const size_t begin = open.back();
    const bool isBroken = former[begin + 1] == ' ' && former[begin] != '{' && OpensValue(former.substr(0, begin + 1));
    const bool isAlike =
        former[begin] == awaited.back() && (line.ends_with(',') || OpensValue(former.substr(0, begin + 1)));
    if (isAlike || isBroken) value = begin, end = token.begin;
    open.pop_back();
  }
  const bool opensBlock = open.size() == 1 && former.ends_with('{') && line.ends_with(',');  // "void f(int a, int b) {"
  if (!(open.empty() || opensBlock) || value == former.npos) return line;
  const size_t said = line.ends_with(',') && awaited.back() == '(' ? size_t(std::ranges::count(line, ',')) : 0;
  for (size_t entry = 0; entry < said; ++entry) value = std::min(former.find(',', value + 1), end - 1);  // "f(c,"
  if (line.ends_with(',') && Trim(former.substr(value + 1, end - value - 1)).empty()) return line;  // which is the next
  std::string rest(former);
  rest[end] = kClosing[kOpening.find(awaited.back())];
  std::string whole = line + rest.substr(value + 1);
  if (!opensBlock) CloseBrackets(whole, language);
  return whole;
}

// Who types a part of a routine's head over it means the rest, too: "int size" what it takes, "area(int a) {" its type.
std::string WithRestOfRoutine(const std::string& line, const std::string& head, const Node* row) {
  const int language = GetNodeLanguage(row);
  const size_t last = head.rfind(")."), call = last == head.npos ? head.rfind('.', head.find('(')) : last + 1;
  const bool isLastCall = line.starts_with('.') && OpensFunctionValue(line) && OpensFunctionValue(head);
  if (isLastCall && call != head.npos) return head.substr(0, call) + line;  // ".then(b => {" over "f(1).then(a => {"
  const std::string& name = row->rec.name;
  const size_t at = head.find(name + "(");
  const bool isDeclared = IsFuncOrVirtualNode(row) && !HoldsSourceLines(row) && IsDeclaredBelow(row->Parent());
  const size_t type = IsClassNode(row) && IsPythonLanguage(language) ? head.find(name) : head.npos;
  if (type != head.npos && line.find_first_of("(:") == line.npos && IsPartOfName(line.back()))
    return line + head.substr(type + name.size());  // its bases stay
  const size_t initializers = IsDeclaredBelow(row->Parent()) && !Contains(line, " : ") ? head.find(") : ") : head.npos;
  if (initializers != head.npos) {  // "A(int n) : size(n), all(n) {" may have stood in a line for each
    if (line.ends_with(')')) return line + head.substr(initializers + 1);
    const size_t part = head.find(" " + line.substr(0, line.find('(')) + "(", initializers);
    if (part != head.npos && line.ends_with('{')) return head.substr(0, part + 1) + line;
  }
  if (!isDeclared || at == head.npos) return line;
  if (HasOwnTypes(language) && !GetNodeHeadText(row).empty()) {
    const bool hasType = !BehindModifiers(head.substr(0, at), language).empty();  // not "explicit Shelf(int size)"
    if (line.starts_with(name) && TrimLeft(line.substr(name.size())).starts_with('('))
      return hasType ? head.substr(0, at) + line : line;
  }
  return NamesRoutine(line, language, true) ? line + head.substr(at + name.size()) : line;
}

// "class Item", "int count()" and "each(new Visitor<Object>()" hold what stood behind the brace of the former line.
bool LacksBrace(const std::string& line, const std::string& former, const Node* row) {
  const int language = GetNodeLanguage(row);
  const std::string_view words =
      BehindModifiers(TrimLeft(std::string_view(line).substr(line.starts_with('}'))), language);
  const std::vector<std::string> code = TokensOf(line, language).code;
  const std::string open = OpenBrackets(code);
  const bool mayEnd = !code.empty() && open.empty() && code[0] != "#" && !HasWord(" : , ] ", code.back());
  const bool isHead =
      mayEnd && (IsBlockWord(FirstWordOf(words), language) || NeedsBlock(words, language) ||
                 IsBlockWord(FirstWordOf(line), language) || IsDeclaringWord(FirstWordOf(words), language) ||
                 (IsDeclaredBelow(row->Parent()) && (row->Level() > 1 || DeclaresAtTop(language))) ||
                 IsStyleSheetLanguage(language) ||
                 (IsVrmlLanguage(language) && std::isupper(static_cast<unsigned char>(code.back()[0]))) ||
                 (HasOwnTypes(language) && Contains(words.substr(0, words.find('(')), " ")));
  const bool isArgument = line.ends_with(')') && open.ends_with('(') && open + "{" == OpenBehind(former, language);
  const bool hasValue = Contains(std::string_view(line).substr(0, line.find('(')), "=") && !Contains(line, "= new ");
  return isArgument || (isHead && !HasBlocksWithoutBraces(language) && !AreMarks(line, language) &&
                        !hasValue &&  // "struct point a = b"
                        line.find_first_of("{;", line.rfind(')') + 1) == line.npos);
}

// "go(1);" than "run", but not "brek;" than "break", nor "naem);" than "name".
bool SaysMore(std::string_view former, std::string_view name, int language) {
  const auto count = [&](std::string_view text) {
    std::vector<std::string> code = TokensOf(text, language).code;
    while (code.size() > 1 && (Contains(":;,", code.back()) || !MatchesBrackets(code))) code.pop_back();
    return code.size();
  };
  return Contains(Trim(former), " ") || count(former) > count(name);
}

// "While" of "While a", "property" of "Public Property Get Size()"
std::string WordOfBasicBlock(std::string_view head) {
  const std::string word = FirstWordOf(BehindModifiers(Trim(head), kBasic));
  const bool hasEnd = IsDeclaringWord(word, kBasic) || (IsBlockWord(word, kBasic) && !IsBranchWord(word, kBasic));
  return hasEnd ? word : "";
}

// "i" of "For i = 1 To 3" and "For Each i In all"
std::string CounterOf(std::string_view head) {
  const std::vector<std::string> code = TokensOf(head, kBasic).code;
  const size_t at = code.size() > 2 && EqualsNoCase(code[1], "each") ? 2 : 1;
  return at < code.size() && EqualsNoCase(code[0], "for") ? code[at] : "";
}

// A block of Basic ends with what its head asks for: "Loop" where "While a" takes the place of "For i = 1 To 3".
void EndAsHead(std::vector<LineAsTyped>& lines, size_t at, const std::string& former) {
  std::string& head = lines[at].text;
  const std::string word = WordOfBasicBlock(head), was = WordOfBasicBlock(former);
  const auto hasTest = [](const std::string& line) {
    return HoldsWord(LowerCase(line), "while") || HoldsWord(LowerCase(line), "until");
  };
  if (word.empty() || was.empty() || (word == was && !hasTest(head) && word != "for")) return;
  const std::string source = former + "\n" + TextOf(std::span(lines).subspan(at + 1));
  const std::vector<SourceLine> said = SplitIntoLines(source, kBasic, true);
  const auto last = std::ranges::find_if(said | std::views::drop(1), [](const auto& line) { return line.level <= 0; });
  if (last == said.end() || !last->endsBlock || Contains(last->text, ",")) return;  // "Next j, i"
  std::string& end = lines[at + size_t(std::ranges::count(source.substr(0, last->begin), '\n'))].text;
  if (word == was && EqualsNoCase(Trim(end), "Next " + CounterOf(former))) end = "Next " + CounterOf(head);
  if (word == was && !(hasTest(end) && StartsWithNoCase(Trim(end), "loop"))) return;
  if (word == "while") head.insert(BlanksOf(head), "Do ");
  const std::string_view own = FindBlockWord(word, kBasic) ? FindBlockWord(word, kBasic)->end : "";
  end = word == "while" ? "Loop"
        : own.empty()   ? "End " + head.substr(FindNoCase(head, word), word.size())
                        : std::string(own);
}

// An element of a page ends with its own name.
void EndAsTag(std::vector<LineAsTyped>& lines, size_t at, const std::string& former, int language) {
  const std::string end = MissingEndTags(lines[at].text, language), was = MissingEndTags(former, language);
  if (end.empty() || was.empty() || end == was) return;
  const std::string source = TextOf(std::span(lines).subspan(at + 1));
  const size_t place = FindEndTag(source, std::string_view(was).substr(2, was.size() - 3), 0);
  if (source.compare(place, was.size(), was) != 0) return;
  std::string& last = lines[at + 1 + size_t(std::count(source.begin(), source.begin() + ptrdiff_t(place), '\n'))].text;
  last.replace(place - (source.rfind('\n', place) + 1), was.size(), end);
}

// "foreach ($a as $c) {" over "foreach ($a as $b): ?>": the row shows neither its ":" nor where the page goes on.
std::string WithWordsOfPhp(const std::string& line, std::string_view former, const Node* row) {
  const bool mayGoOn = !HoldsSourceLines(row) && !Contains(line, "?>") && !Trim(former).starts_with("<?");
  const std::string_view code = TrimRight(former.substr(0, mayGoOn ? former.rfind("?>") : former.npos));
  if (!code.ends_with(':')) return InBraces(line);
  std::string head(TrimRight(std::string_view(line).substr(0, line.size() - line.ends_with('{'))));
  if (line.ends_with('{')) head += ':';
  return head.append(former.substr(code.size()));
}

// "if (b)" over "if (a) go();" keeps the statement.
std::string WithStatementOf(const std::string& line, std::string_view former, int language) {
  const size_t statement = StatementInLine(former, language);
  const bool isHead = statement != 0 && !line.ends_with('{') && SplitIntoLines(line, language).size() == 1 &&
                      SourceText(language, line).StaysOpen();
  return isHead ? line + " " + std::string(former.substr(statement)) : line;
}

// "one(1);" over "one(); two();" leaves the next statement, which has a row of its own.
std::string WithNextOf(const std::string& line, std::string_view former, int language) {
  const std::vector<SourceLine> said = SplitIntoLines(former, language);
  const auto isApart = [](const SourceLine& each) { return each.level == 0 && !each.opensBlock && !each.endsBlock; };
  const bool hasNext = said.size() > 1 && std::ranges::any_of(said[1].text, IsPartOfName) &&
                       TrimRight(former.substr(0, said[1].begin)).ends_with(';') &&
                       std::ranges::all_of(said, isApart) && SplitIntoLines(line, language).size() == 1;
  return hasNext ? line + (line.ends_with(';') ? " " : "; ") + std::string(former.substr(said[1].begin)) : line;
}

// A row shows its block as "{}": what stands behind that is the end of the block. In "draw(options = {})" it is a
// value.
void PartAtBlock(std::vector<LineAsTyped>& lines, size_t at, const std::string& former, int language) {
  std::string& text = lines[at].text;
  const size_t block = text.rfind("{}");
  if (block == text.npos || !HasBraces(language)) return;
  const std::vector<std::string> before = TokensOf(text.substr(0, block), language).code;
  if (before.empty() || (before.back() == "=" && OpenBrackets(before).ends_with('('))) return;
  std::string open = OpenBehind(former, language);
  size_t end = at;
  while (!open.empty() && ++end < lines.size()) open = OpenBehind(lines[end].text, language, std::move(open));
  if (end == at || end == lines.size()) return;
  std::string rest;
  for (const LineAsTyped& line : lines) rest = OpenBehind(&line == &lines[at] ? former : line.text, language, rest);
  if (!rest.empty()) return;  // nothing ended the block
  lines[end].text = text.substr(block + 1);
  text.resize(block + 1);
}

// "one" of "/* one", "* one" and "one */"
std::string_view WordsOfRemark(std::string_view line) {
  line.remove_prefix(std::min(line.find_first_not_of("/*# \t"), line.size()));
  return Trim(line.substr(0, line.size() - 2 * size_t(line.ends_with("*/"))));
}

}  // namespace

bool MendsRemark(const Node* row, std::string_view former, std::string_view line) {
  const std::string_view was = WordsOfRemark(former), said = WordsOfRemark(line);
  const bool isLine =
      IsCommentLikeNode(row) && (Contains(row->text, kLineMark) || line.starts_with('*')) && !line.starts_with("/*");
  return isLine && was != said && IsSlipOf(was, said);
}

size_t StatementInLine(std::string_view line, int language) {
  if (!IsBlockWord(FirstWordOf(line), language) || !OpenBehind(line, language).empty()) return 0;
  const std::vector<SourceLine> said = SplitIntoLines(line, language);
  const bool hasStatement = said.size() == 2 && said[0].opensBlock && said[1].level == 1 && !Contains(line, "\n") &&
                            std::ranges::any_of(said[1].text, IsPartOfName);  // not "if a:):"
  return hasStatement ? said[1].begin : 0;
}

size_t LastStatement(std::string_view line, int language) {
  const std::vector<SourceLine> said = SplitIntoLines(line, language);
  return said.size() > 1 ? said.back().begin : 0;
}

std::string Retyped::Over(const LineAsTyped& typed, const Node* row) const {
  const bool saysPlace = Contains(" \t", line.substr(0, 1));  // by its blanks
  for (const std::string& known : typed.former)
    if (Trim(known) == Trim(line)) return saysPlace ? std::string(line) : known;
  if (Trim(typed.text) == Trim(line)) return saysPlace ? std::string(line) : typed.text;
  const int language = GetNodeLanguage(row);
  const std::string_view former = SplitAt(WasHeld(typed) ? typed.over : typed.text, "\n").before,
                         blanks = former.substr(0, saysPlace ? 0 : BlanksOf(former));
  if (const std::string_view words = WordsOfRemark(former); MendsRemark(row, former, line))
    return std::string(former).replace(former.find(words), words.size(), WordsOfRemark(line));
  const size_t last = LastStatement(former, language);
  const bool isBehind = std::ranges::any_of(former.substr(0, last), IsPartOfName);  // not "} wwhile (a);"
  if (isBehind && !FirstWordOf(Trim(former.substr(last))).empty() && IsSlipOf(Trim(former.substr(last)), Trim(line)))
    return std::string(former.substr(0, last)).append(Trim(line));
  const bool isMark = AreMarks(std::string(line), language),
             isTorn = !MatchesBrackets(TokensOf(row->rec.name + " " + GetNodeHeadText(row), language).code) ||
                      (row->rec.name == "return" && !Contains(former, "return")),  // which has no other name
      isMended = IsSlipOf(Trim(former), Trim(line)) && (isMark || isTorn || !Contains(Trim(former), Trim(line)));
  const bool lacksBrace = former.ends_with('{') && LacksBrace(std::string(line), typed.text, row);
  if (isMended) return std::string(blanks).append(line).append(lacksBrace ? " {" : "");  // it says all of the line
  if (isTitle && !Contains(Trim(line), " ") && SaysMore(former, line, language)) return "";
  std::string whole(line);
  if (!isMark) whole = WithRestOfRoutine(whole, std::string(Trim(former)), row);
  if (IsPhpLanguage(language)) whole = WithWordsOfPhp(whole, former, row);
  if (Trim(typed.text).starts_with("} ") && !whole.starts_with('}'))
    whole.insert(0, "} ");  // which ends the block above it
  // Its end is that of its line, also among others that came at once.
  const SourceText said(language, whole);
  const bool isWhole = language == kSQL ? OpenBehind(whole, language).empty() : !said.StaysOpen();
  const bool lacksEnd = said.Lines().back().lacksEndSign;  // not "#include <b.h>"
  const std::vector<std::string> code = TokensOf(typed.text, language).code;
  const size_t brace = typed.text.find(" {");  // of a block in the line, too
  const bool isInLine =
      brace != typed.text.npos && !whole.ends_with('\\') && !OpensValue(typed.text.substr(0, brace + 2));
  if (!code.empty() && (code.back() == "{" || isInLine) && LacksBrace(whole, typed.text, row))
    whole = code.back() == "{" ? WithEndSign(whole, language, " {") : whole + typed.text.substr(brace);
  const std::optional<std::string_view> step = BehindLabel(former, language);
  if (step && HasWord(" case default ", FirstWordOf(whole))) {
    if (!BehindLabel(whole, language)) whole += ':';
    if (std::ranges::any_of(*step, IsPartOfName) && whole.ends_with(':')) whole.append(" ").append(*step);
  }
  whole = WithStatementOf(whole, former, language);
  if (former.ends_with(';') && lacksEnd && isWhole) whole = WithEndSign(whole, language);
  if (language == kSQL && !code.empty() && code.back() == "(" && !Contains(whole, "(")) whole += " (";
  whole = WithValueOf(whole, former, language);
  whole = WithNextOf(whole, former, language);
  whole.insert(0, blanks);
  const bool isAbove = isMark && !AreMarks(std::string(former), language);
  return isAbove ? whole + "\n" + std::string(former) : whole;
}

void EndBlockOf(std::vector<LineAsTyped>& lines, size_t at, const std::string& former, int language) {
  PartAtBlock(lines, at, former, language);
  if (IsBasicLanguage(language)) EndAsHead(lines, at, former);
  if (IsMarkupLanguage(language)) EndAsTag(lines, at, former, language);
}
