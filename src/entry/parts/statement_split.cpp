#include <algorithm>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/text.h"
#include "entry/parts/line_converter.h"
#include "entry/rows/block_ends.h"
#include "outline/function_values.h"
#include "outline/text_scan.h"

namespace {

// What follows the constants of an enumeration tells how their list ends.
Step TakeConstant(LineConverter& c) {
  if (!c.context.parentHead.starts_with("enum")) return Step::Next;
  std::string_view text = c.line;
  if (text.ends_with(',') || text.ends_with(';')) text = TrimRight(text.substr(0, text.size() - 1));
  const size_t open = std::min(text.find('('), text.size());
  const std::string name(TrimRight(text.substr(0, open))), values(text.substr(open));
  const bool isConstructor = name == c.context.parentName;  // whose "{" is still to come
  const bool isWhole = values.empty() || FindClosing(values, 0) == values.size() - 1;
  if (isConstructor || !isWhole || !scan::IsIdentifier(name) || c.IsKeyword(name)) return Step::Next;
  c.state.SetKind(nkOut);
  return c.Done(WithText(name, values));
}

// The lines that follow are the body of a function within the statement.
Step TakeFunctionValue(LineConverter& c) {
  std::string text = c.line;
  if (text.starts_with("})")) text = scan::Tail(text, std::min(text.find_first_not_of("})"), text.size()));
  if (!OpensFunctionValue(text)) return Step::Next;
  if (Contains(text, " = function") && ClosingBrackets(text).size() == 1) return Step::Next;  // a value like any other
  if (text.starts_with("return ")) return c.Statement("return // " + scan::Tail(text, 7)), Step::Done;
  const size_t equals = text.find(" = "), open = text.find('(');
  c.state.SetKind(equals < open ? nkOut : nkInOut);
  if (open > 0 && open < equals) return c.Done(text.substr(0, open) + " // " + text.substr(open));
  if (open == 0 || equals == npos) return c.Done(text);
  const std::string target = text.substr(0, equals), value = "  " + scan::Tail(text, equals + 3);
  const size_t blank = target.rfind(' ');
  return c.Done(blank == npos ? target + " //" + value
                              : target.substr(blank + 1) + " // " + target.substr(0, blank) + value);
}

// These are no data, wherever they are typed.
bool HoldsRoutine(const LineConverter& c) {
  if (c.state.IsParameter()) return false;
  const std::string_view text = c.line;
  const size_t equals = scan::FindTopLevel("=", text);
  if (text.ends_with('{')) return equals == npos && !c.Is(IsPerlLanguage);
  const std::string_view word = text.substr(0, text.find_first_of(" ;("));
  const bool isStatement = c.IsKeyword(word) && !HasWord(" enum struct union ", word);
  if (isStatement && word != text && !c.Is(IsPascalLanguage)) return true;
  const size_t open = PosOutsideQuotes("(", text), close = FindClosing(text, open);
  if (open == 0 || close == npos || equals < open) return false;
  if (c.Is(IsBasicLanguage | IsPascalLanguage) || text[open + 1] == '*') return false;
  const std::string_view behind = TrimLeft(text.substr(close + 1));
  // "Point p(1, 2)" makes an object in C++.
  if (behind.empty() || behind == ";") return !c.Is(IsCppFamilyLanguage);
  return scan::IsIdentifier(behind.substr(0, 1)) || behind[0] == '{';
}

// The type's members are to follow, those of "struct Point;" are not.
void AwaitMembers(LineConverter& c) {
  const size_t blank = c.line.find(' ');
  if (c.state.leaf || blank == npos) return;
  c.opensBlock =
      HasWord(" enum namespace struct union ", c.line.substr(0, blank)) && scan::IsIdentifier(c.line.substr(blank + 1));
}

bool TakeLabelOfLoop(LineConverter& c) {
  const size_t mark = c.line.find(':');
  if (c.state.leaf || mark == npos || !scan::IsIdentifier(c.line.substr(0, mark)) || c.line.starts_with("default"))
    return false;
  const std::string loop = scan::Tail(c.line, mark + 1);
  if (!HasWord(" do for while ", loop.substr(0, loop.find_first_of(" ({")))) return false;
  c.RecordAsTyped(loop);
  return c.Statement(c.line.substr(0, mark + 1)), true;
}

void SplitMethodAndValue(LineConverter& c) {
  const size_t close = FindClosing(c.line, c.line.find('('));
  if (!c.line.starts_with("def ") || close == npos || !c.line.substr(close + 1).starts_with(" = ")) return;
  c.RecordAsTyped(scan::Tail(c.line, close + 4));
  c.line.resize(close + 1);
}

void SplitAtSemicolon(LineConverter& c) {
  const size_t end = scan::FindStatementMark(";", c.line);
  if (end == npos) return;
  const std::string lowered = LowerCase(c.line);
  const bool isRoutine = c.Is(IsPascalLanguage) && HasWord(" function procedure constructor destructor class ",
                                                           lowered.substr(0, lowered.find(' ')));
  c.RecordStatements(std::string_view(c.line).substr(end + 1), lowered.starts_with("var "), isRoutine);
  c.line = scan::Head(c.line, end);
}

// What follows the word is the block, or its first statement.
void SplitAtWord(LineConverter& c, std::string_view word) {
  const std::string lowered = LowerCase(c.line);
  if (lowered.starts_with(std::string(word) + " ")) {
    c.line = scan::Tail(c.line, word.size());
    return SplitAtSemicolon(c);
  }
  const size_t at = PosOutsideQuotes(" " + std::string(word) + " ", lowered);
  if (at == npos || c.state.leaf || word == "begin") return;
  // "if a then b else c": two branches.
  const std::string behind = c.line.substr(at + word.size() + 2);
  const size_t other = word == "then" ? PosOutsideQuotes(" else ", LowerCase(behind)) : npos;
  c.RecordStatements(other == npos ? behind : behind.substr(0, other) + ";" + behind.substr(other));
  c.line = scan::Head(c.line, at);
}

// Whether the brace that opens there begins a value, and no block.
bool BeginsValue(const LineConverter& c, size_t open) {
  const std::string_view line = c.line, head = line.substr(0, open), word = line.substr(0, line.find_first_of(" ({"));
  const bool isOperator = Contains(line.substr(0, line.find('(')), "operator");
  if (!isOperator && scan::FindTopLevel("=", line) < open) return true;  // int a[] = {1, 2};
  if (word == "return" || word == "throw") return true;
  const char before = open == 0 ? ' ' : line[open - 1];
  const bool makesObject = Contains(head, "new ");
  if (before == ']' || (makesObject && TrimRight(head).ends_with(']'))) return true;  // f(new int[] {1, 2});
  if (c.Is(IsCSharpLanguage) && makesObject && line.ends_with('}')) return true;      // f(new Point {X = 1})
  if (c.Is(IsRubyLanguage | IsPythonLanguage)) return true;                           // a.each { |b| p b }
  if (c.Is(IsPerlLanguage)) {                                                         // $h{a}
    const bool isBlock = IsBlockWord(word, kPerl) || HasWord(" BEGIN END continue do eval package sub ", word);
    return (before != ' ' && before != ')') || !isBlock;
  }
  const std::string words = " " + std::string(head);
  const bool declares = Contains(words, " class ") || Contains(words, " function") || Contains(words, " interface ");
  if (c.Is(IsJavaScriptLanguage)) return !declares && HasWord(" const export import let var ", word);
  // "Point p{1, 2};"
  const bool isPlain = !declares && !Contains(head, "(") && (line.ends_with('}') || line.ends_with("};")) &&
                       !HasWord(" class enum namespace struct typedef union ", word);
  return c.Is(IsCppFamilyLanguage) && (c.state.isCall || isPlain) && scan::IsIdentifier({&before, 1}) &&
         Contains(head, " ");
}

void RecordInside(LineConverter& c, const std::string& head, std::string_view inside) {
  const std::string words = " " + head + " ";
  const bool isEnum = Contains(words, " enum ");
  if (inside.empty() && c.Is(IsCOrCppLanguage) && !isEnum) c.Record("_", nkFunc);
  if (isEnum) return c.Record(c.ConvertDeclarators(inside, ""), nkOut);
  c.RecordStatements(inside, Contains(words, " struct ") || Contains(words, " union "));
}

bool SplitAtBrace(LineConverter& c) {
  if (c.state.leaf) return false;
  const size_t open = scan::FindStatementMark("{", c.line);
  if (open == npos || BeginsValue(c, open)) return false;
  const size_t close = FindClosing(c.line, open);
  std::string head = scan::Head(c.line, open);
  c.opensBlock = true;
  if (close == npos) {
    c.RecordStatements(scan::Tail(c.line, open + 1));
    c.line = head;
    return false;
  }
  const std::string_view inside = Trim(std::string_view(c.line).substr(open + 1, close - open - 1));
  std::string_view behind = Trim(std::string_view(c.line).substr(close + 1));
  if (const std::string test = PostTestOf("}" + std::string(behind), c.language); head == "do" && !test.empty()) {
    c.RecordStatements(inside);
    return c.Statement("do // " + test), true;
  }
  const std::string_view name = TrimRight(behind.substr(0, behind.find(';')));
  if (head.starts_with("typedef ")) {  // "typedef struct { ... } Point;"
    if (behind.ends_with(';')) behind.remove_suffix(1);
    if (scan::IsIdentifier(behind) && !head.ends_with(behind)) head.append(" ").append(behind);
  } else if (scan::IsIdentifier(name) && HasWord(" struct union enum ", head.substr(0, head.find(' ')))) {
    c.Record(std::string(name), nkOut);  // "struct { int x; } p;"
  } else {
    c.RecordStatements(behind);
  }
  RecordInside(c, head, inside);
  c.line = head;
  return false;
}

void SplitAtColons(LineConverter& c) {
  const size_t end = scan::FindStatementMark(": ", c.line);
  if (end == npos) return;
  for (const std::string_view item : scan::ItemsFromEnd(std::string_view(c.line).substr(end + 1), ": ")) {
    if (!EndsBlock(item, c.language)) c.RecordAsTyped(std::string(item));
  }
  // "failed: x = 1" has a label
  c.line = c.line.substr(0, scan::IsIdentifier(c.line.substr(0, end)) ? end + 1 : end);
}

Step TakePattern(LineConverter& c) {
  const size_t pattern = c.line.find(' ') + 1, equals = scan::FindStatementMark(" = ", c.line);
  const std::string word = c.line.substr(0, pattern - 1);
  if (equals == npos || !Contains("{[", c.line.substr(pattern, 1)) || !HasWord(" const let var ", word)) {
    return Step::Next;
  }
  c.state.SetKind(nkOut);
  SplitAtSemicolon(c);
  return c.Done(c.line.substr(pattern, equals - pattern) + " // " + word + "  " + scan::Tail(c.line, equals + 3));
}

void SplitAtLabel(LineConverter& c) {
  const size_t colon = scan::FindTopLevel(":", c.line);
  const std::string lowered = LowerCase(c.line);
  if (colon == npos || c.state.leaf || lowered.substr(colon).starts_with(":=") || Contains(lowered, "function ") ||
      Contains(lowered, "property ") || lowered.starts_with("var ") || lowered.starts_with("on ")) {
    return;
  }
  c.RecordStatements(std::string_view(c.line).substr(colon + 1));
  c.line = "case " + scan::Head(c.line, colon + 1);
}

}  // namespace

// What a line holds beside its first statement.
Step LineConverter::SplitStatements() {
  if (context.parentIsList && IsElementOfList(line)) {  // a: 1,
    state.SetKind(Contains("[{", line.substr(line.size() - 1)) ? nkOut : nkIn);
    return Step::Done;
  }
  if (Is(IsJavaLanguage) && TakeConstant(*this) == Step::Done) return Step::Done;           // LOW(1, "low"),
  if (Is(PassesFunctions) && TakeFunctionValue(*this) == Step::Done) return Step::Done;     // list.forEach(x => {
  if (state.leaf && HoldsRoutine(*this)) state.SetKind(nkFunc);                             // int size() {
  if (Is(HasOwnTypes)) AwaitMembers(*this);                                                 // struct Point
  if (Is(HasOwnTypes | IsJavaScriptLanguage) && TakeLabelOfLoop(*this)) return Step::Done;  // outer: for (;;) {
  if (Is(IsRubyLanguage)) SplitMethodAndValue(*this);                                       // def twice(x) = x * 2
  if (Is(IsPascalLanguage)) SplitAtWord(*this, "begin");                                    // begin x := 1; y := 2
  if (Is(IsPascalLanguage)) SplitAtWord(*this, "do");                                       // while a do b
  if (line.empty()) return Step::Done;
  if (line.starts_with('}')) line = scan::Tail(line, 1);  // } else {
  const bool hasThen = Is(IsPascalLanguage | IsBasicLanguage);
  if (hasThen) SplitAtWord(*this, "then");                                              // if a then b else c
  if (!hasThen && SplitAtBrace(*this)) return Step::Done;                               // if (a) { b; }
  if (Is(IsBasicLanguage)) SplitAtColons(*this);                                        // For i = 1 To 3: Print i: Next
  if (Is(IsJavaScriptLanguage) && TakePattern(*this) == Step::Done) return Step::Done;  // const { a, b } = c
  if (Is(IsPascalLanguage)) SplitAtLabel(*this);                                        // 1: x := 2
  if (!Is(IsBasicLanguage)) SplitAtSemicolon(*this);                                    // a; b; c
  const std::string lowered = LowerCase(line);
  const size_t size = lowered.ends_with(" then") ? 5 : lowered.ends_with(" do") && Is(IsPascalLanguage) ? 3 : 0;
  if (size > 0) line = scan::Head(line, line.size() - size);
  return Step::Next;
}

// What the splitting has left over.
Step LineConverter::Normalize() {
  has.leadingEquals = line.starts_with('=');
  line.erase(0, has.leadingEquals);
  scan::DropEnd(line, " =");
  if (line.starts_with('}')) line = scan::Tail(line, 1);
  if (!scan::DropEnd(line, ";")) scan::DropEnd(line, ",");
  // Python ends the head of a block with a colon, which its generator writes.
  if (Is(IsPythonLanguage) && scan::DropEnd(line, ":")) opensBlock = true;
  line = std::string(Trim(line));
  if (line.empty()) {
    state.hasComment = true;
    return Statement("// "), Step::Done;
  }
  if (Is(IsBasicLanguage)) {  // which declares these with a word and a text
    constexpr std::string_view kEvent = "public event ";
    if (StartsWithNoCase(line, kEvent))
      return Statement("Public // Event " + scan::Tail(line, kEvent.size())), Step::Done;
    for (const std::string_view word : {"attribute ", "event ", "implements "}) {
      if (StartsWithNoCase(line, word)) return Statement(DividedAt(line, word.size())), Step::Done;
    }
  }
  if (Is(IsCppFamilyLanguage) && TakeConstructorCall(*this) == Step::Done) return Step::Done;
  for (const std::string_view word : {"do until", "do while"}) {
    if (StartsWithNoCase(line, word)) line = "do" + std::string(word.substr(3)) + "(" + scan::Tail(line, 8) + ")";
  }
  return Step::Next;
}
