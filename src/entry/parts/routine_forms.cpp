#include <algorithm>

#include "base/text.h"
#include "base/words.h"
#include "entry/parts/expressions.h"
#include "entry/parts/line_converter.h"
#include "outline/names.h"
#include "outline/text_scan.h"

namespace {

DeclaredName SplitType(std::string_view head) {
  // "operator int" gives an int.
  if (const size_t word = head.rfind("operator "); word != npos && (word == 0 || head[word - 1] == ' ')) {
    const std::string_view type = head.substr(word + 9);
    if (scan::IsIdentifier(type)) return {"operator_" + std::string(type), scan::Head(head, word)};
  }
  const size_t split = scan::FindTypeNameSplit(head);
  const bool isCallOperator = head.ends_with(" operator()");
  if (split == npos || (Contains(head.substr(split), "(") && !isCallOperator)) return {std::string(head), ""};
  DeclaredName parts{scan::Tail(head, split), scan::Head(head, split)};
  const size_t marks = std::min(parts.name.find_first_not_of("*&"), parts.name.size());
  parts.type.append(parts.name, 0, marks);
  parts.name.erase(0, marks);
  return parts;
}

std::string RowText(const LineConverter& c, std::string_view name, std::string_view arguments, std::string_view type) {
  return WithText(Joined(Joined(name, arguments), c.templateText), type);
}

// The list of a line, "(x)" or the "[x]" of a new array, and what stands around it.
struct Group {
  std::string head, inner, behind;
};

size_t FindGroup(const LineConverter& c) {
  if (c.createsArray) return PosOutsideQuotes("[", c.line);
  constexpr std::string_view kCallOperator = "operator()";
  if (c.language == kCS && c.has.aClass && Contains(c.line, " where ")) return npos;  // "where T : new()"
  const size_t call = c.Is(IsCppFamilyLanguage) ? c.line.find(kCallOperator) : npos;
  return call == npos ? PosOutsideQuotes("(", c.line) : c.line.find('(', call + kCallOperator.size());
}

// A comma comes later: the list declares parameters.
bool HoldsTypes(std::string_view inner) { return scan::FindTopLevel(" ", inner) < scan::FindTopLevel(",", inner); }

// "a.b(1).c(x)": the last group holds the arguments, and what stands before it is called.
Step TakeChain(LineConverter& c, size_t open, std::string_view behind) {
  const bool hasResult =
      c.Is(IsCppLanguage) && behind.starts_with("->") && Contains(" " + c.line.substr(0, open), " auto ");
  if (c.createsArray || hasResult || c.has.routine || behind.empty() || !Contains(".([-", behind.substr(0, 1))) {
    return Step::Next;
  }
  while (!behind.empty()) {
    const size_t next = scan::FindStatementMark("(", behind), close = FindClosing(behind, next);
    if (close == npos) return Step::Next;
    open = c.line.size() - behind.size() + next;
    behind.remove_prefix(close + 1);
  }
  const std::string arguments = scan::Inside(c.line, open);
  std::string callee = scan::Head(c.line, open);
  if (std::exchange(c.has.aNew, false)) callee.insert(0, "new ");  // the line calls what it makes
  c.has.routine = true;
  c.has.object = false;
  return c.Finish(c.ConvertExpression(callee, arguments, LineConverter::Role::Callee, false));
}

// "Foo(int n) : Bar(n), size(n)"
void RecordInitializers(LineConverter& c, std::string_view text) {
  for (const std::string_view item : scan::ItemsFromEnd(text, ",")) {
    const size_t open = item.find('(');
    if (open == npos) continue;
    const std::string name = scan::Head(item, open);
    const std::string value(Trim(item.substr(open + 1, item.size() - open - 1 - item.ends_with(')'))));
    const bool isCall = c.language == kCS && (name == "base" || name == "this");
    isCall ? c.Record(WithText(name, value), nkClass, nsSync)
           : c.Record(name + (value.empty() ? "" : " = " + value), nkOut, nsSync);
  }
}

// What is done when a call fails, what a routine can throw, and what its members begin with.
void ReadBehind(LineConverter& c, const Group& group) {
  const std::string_view behind = group.behind;
  if (behind.starts_with("or ")) c.Record("or // " + scan::Tail(behind, 3), nkFunc);  // "open(F, $name) or die"
  if (c.IsKeyword(group.head)) return;
  if (Contains(behind.substr(0, behind.find("->")), "const")) c.Set(nsConst);
  if (const size_t at = behind.find("throws"); at != npos) {
    c.Record(scan::Tail(behind, at + 6), nkClass, nsThrows);
  } else if (const size_t thrown = behind.find("throw"); thrown != npos) {
    const std::string list = scan::SplitGroup(TrimLeft(behind.substr(thrown + 5))).group;
    if (!list.empty()) c.Record(list == "()" ? "_" : list.substr(1, list.size() - 2), nkClass, nsThrows);
  }
  if (behind.starts_with(':')) RecordInitializers(c, behind.substr(1));
}

// What says more about a routine behind its parameters: "-> int", ": int" and "override".
DeclaredName SplitHead(const LineConverter& c, const Group& group) {
  DeclaredName parts = SplitType(group.head);
  std::string_view behind = group.behind;
  if (c.Is(IsPythonLanguage) && behind.starts_with("->")) parts.type = behind;
  if (c.Is(IsPhpLanguage) && behind.starts_with(':')) parts.type = Trim(behind.substr(1));
  if (c.language == kCS && behind.starts_with("where ")) parts.type.append("  ").append(behind);
  if (c.Is(IsCppLanguage)) {
    const size_t arrow = Contains(parts.type, "auto") ? std::min(behind.find("->"), behind.size()) : behind.size();
    for (const std::string& word : Split(behind.substr(0, arrow), " ")) {
      if (HasWord(" final noexcept override ", word)) parts.type = Joined(parts.type, word);
    }
    if (arrow < behind.size()) parts.type.append(" ").append(behind.substr(arrow));
  }
  if (c.has.setWord) parts.type = "Set";
  if (c.isFriend) parts.type = Trim((c.Is(IsBasicLanguage) ? "Friend " : "friend ") + parts.type);
  return parts;
}

// "int add(int a, int b)"
Step TakeDefinition(LineConverter& c, const Group& group) {
  if (!c.has.definition && c.state.isCall) return Step::Next;
  const DeclaredName parts = SplitHead(c, group);
  const std::string& inner = group.inner;
  const bool isCatch = group.head.starts_with("catch");
  if (c.IsKeyword(group.head) && parts.type.empty() && !c.IsCall(inner) && !isCatch) return Step::Next;
  c.state.isCall = false;
  // "($$)" and "($x, $y = 2)" say more than names do.
  if (c.Is(IsPerlLanguage) && (inner.find_first_not_of("$@%&*;\\[]_+ ") == npos || Contains(inner, "=")))
    return c.Finish(parts.name + " // (" + inner + ")");
  return c.Finish(RowText(c, parts.name, c.ConvertParameters(inner, nsArgument, !c.has.object), parts.type));
}

// "inc(x)" is "x++", "dec(x, 2)" is "x -= 2".
Step TakeIncrement(LineConverter& c, const Group& group) {
  const std::string lowered = LowerCase(group.head);
  const bool adds = HasWord(" inc incr ", lowered);
  const CallHead value = ParseCallHead(group.inner, c.language);
  if ((!adds && !HasWord(" dec decr ", lowered)) || (!value.isWhole && !value.rest.starts_with(','))) return Step::Next;
  c.has.routine = false;
  c.state.SetKind(nkInOut);
  const std::string amount = scan::Tail(value.rest, 1), target = value.name + (adds ? " // +=" : " // -=");
  if (value.isWhole) return c.Finish(group.inner + (adds ? " // ++" : " // --"));
  if (!c.IsCall(amount)) return c.Finish(target + " " + amount);
  c.Record(target, nkInOut);
  c.state.SetKind(nkIn);
  return c.Finish(amount);
}

Step TakeCall(LineConverter& c, const Group& group) {
  c.state.SetKind(c.has.abstract ? nkVirtual : c.has.object ? nkClass : nkFunc);
  if (c.Is(IsPascalLanguage) && TakeIncrement(c, group) == Step::Finish) return Step::Finish;
  const DeclaredName parts = SplitType(group.head);
  const CallHead value = ParseCallHead(group.inner, c.language);
  if (value.isWhole || !parts.type.empty() || c.has.isVoid) {  // f(x)
    const std::string arguments =
        HoldsTypes(group.inner) ? c.ConvertParameters(group.inner, nsArgument, true) : group.inner;
    return c.Finish(RowText(c, parts.name, arguments, c.createsArray ? "[  ]" : parts.type));
  }
  if (!value.group.empty() && LeavesPlace(value.rest, c.language)) {
    // "f(g(x))": what is called in the arguments comes first, and the call that takes its value is left open.
    const std::string_view marks = scan::LeadingMarks(value.name);
    std::string rest = value.rest.empty() ? "" : " //  " + value.rest;
    if (!marks.empty()) rest = " // " + std::string(marks) + (value.rest.empty() ? "" : "  " + value.rest);
    c.RecordCallName(group.head, c.createsArray ? " // [  " + value.rest + "]" : rest);
    c.has.property = c.state.isCall = true;
    c.has.object = false;
    return c.Finish(value.name.substr(marks.size()) + (value.group == "()" ? "" : value.group));
  }
  if (!value.group.empty()) return c.Finish(ComposeNodeText(group.head, group.inner, c.language));
  if (!value.name.empty() && !c.createsArray)  // f(x + 1)
    return c.Finish(group.head + " " + value.name + " // " + value.rest);
  const std::string text = c.createsArray ? "[" + group.inner + "]" : group.inner;
  return c.Finish(c.ConvertExpression(group.head, text, LineConverter::Role::Callee));
}

Step TakeGroup(LineConverter& c) {
  const size_t open = FindGroup(c), close = FindClosing(c.line, open);
  if (c.state.leaf || close == npos) return Step::Next;
  Group group{scan::Head(c.line, open), scan::Inside(c.line, open), scan::Tail(c.line, close + 1)};
  if (open > 0 && group.behind.starts_with('(') && group.inner.starts_with('*')) {  // int (*compare)(int, int)
    return c.state.SetKind(nkOut), Step::Next;
  }
  if (TakeChain(c, open, group.behind) == Step::Finish) return Step::Finish;
  if (c.line.starts_with("(void)") && !group.behind.empty()) {  // the value is not wanted
    c.line = group.behind;
    return c.ConvertRoutineForms();
  }
  if (open == 0 && c.Is(IsJavaScriptLanguage) && group.behind.empty() && Contains(c.line, " = ")) {
    return c.state.SetKind(nkInOut), Step::Done;  // ({ a, b } = c)
  }
  if (open == 0) {  // (a + b) * c
    c.state.SetKind(nkIn);
    return c.Done(c.ConvertExpression("", c.line, LineConverter::Role::Callee, false));
  }
  if (c.Is(IsBasicLanguage) && !c.has.function && !c.has.routine && TakeKeyword(c)) return Step::Finish;  // ReDim a(10)
  const bool hasType = !SplitType(group.head).type.empty();
  if (c.Is(IsCOrCppLanguage) && c.has.constWord && !c.state.isCall && hasType) {
    // What the function returns is constant, not the function.
    c.Set(nsConst, false);
    group.head.insert(0, "const ");
  }
  ReadBehind(c, group);
  if (c.has.externC) group.head.insert(0, "extern \"C\" ");
  if (c.Is(IsRubyLanguage) && group.head.ends_with(".new") && group.behind.empty()) {
    return c.has.object = true, Step::Finish;
  }
  if (c.createsArray && !group.behind.empty()) return c.Done(c.ConvertNew(c.line));  // new int[] {1, 2}
  if (group.inner.empty()) {                                                         // f()
    if (!c.createsArray) c.has.routine = true;
    const DeclaredName parts = SplitHead(c, group);
    return c.Finish(RowText(c, parts.name, "", parts.type));
  }
  if (c.Is(IsCppFamilyLanguage) && c.state.isCall && !c.opensBlock && hasType && !c.IsKeyword(group.head) &&
      !HoldsTypes(group.inner) && !IsBuiltinTypeName(group.inner, c.language)) {
    c.state.SetKind(nkOut);  // "Point p(1, 2)" makes an object where functions are called
    return TakeConstructorCall(c);
  }
  c.has.routine = !c.createsArray;
  return TakeDefinition(c, group) == Step::Finish ? Step::Finish : TakeCall(c, group);
}

// The "=" of an assignment, not that of a comparison or an operator's name.
size_t FindAssignment(std::string_view line) {
  const size_t at = FindEquals(line);
  if (at == npos || Contains(line.substr(0, at), "operator")) return npos;
  if (line.substr(0, at).ends_with("<<") || line.substr(0, at).ends_with(">>")) return at;
  const char before = at > 0 ? line[at - 1] : ' ', after = at + 1 < line.size() ? line[at + 1] : ' ';
  return before == '!' || before == '<' || before == '>' || after == '~' || after == '>' ? npos : at;
}

// "x = f(1)" is data, "void f() = 0" a definition.
bool IsAssignment(LineConverter& c) {
  const size_t equals = c.has.routine ? npos : FindAssignment(c.line);  // "def name=(value)"
  if (equals == npos) return false;
  const std::string value = scan::Tail(c.line, equals + 1);
  if (FindGroup(c) > equals || !HasWord(" 0 default delete ", value)) return true;
  if (value == "0") c.Set(nsInterface);
  if (value == "0" && c.has.abstract) c.line = scan::Head(c.line, equals);
  return false;
}

}  // namespace

Step LineConverter::ConvertRoutineForms() {
  if (line.starts_with("friend ")) {
    if (!opensBlock) return Statement("friend // " + scan::Tail(line, 7));
    isFriend = true;  // with its body
    line = scan::Tail(line, 7);
  }
  createsArray = has.aNew && PosOutsideQuotes("[", line) < FindGroup(*this);
  if (IsAssignment(*this)) {
    if (!state.leaf) state.SetKind(nkOut);
    return Step::Next;
  }
  const size_t shift = std::min(scan::FindStatementMark("<<", line), scan::FindStatementMark(">>", line));
  if (Is(IsCppFamilyLanguage) && !state.leaf && shift < FindGroup(*this) && IsCall(scan::Head(line, shift)))
    return Finish(ConvertExpression(scan::Head(line, shift), scan::Tail(line, shift), Role::Callee));  // cout << f(x)
  return TakeGroup(*this);
}
