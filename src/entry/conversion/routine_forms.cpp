#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/conversion/expressions.h"
#include "entry/conversion/line_converter.h"
#include "entry/conversion/scan.h"

namespace {

using scan::npos;

// A declaration ends with its name there, so two words without an operator are one.
constexpr LanguageSet kTypesBeforeNames = IsCOrCppLanguage | IsJavaLanguage | LanguageSet::Of(kLSL);

// The "=" of an assignment, not that of a comparison or an operator's name.
size_t FindAssignment(std::string_view line) {
  const size_t at = scan::FindTopLevel("=", line);
  if (at == npos || Contains(line.substr(0, at), "operator")) return npos;
  if (line.substr(0, at).ends_with("<<") || line.substr(0, at).ends_with(">>")) return at;
  const char before = at > 0 ? line[at - 1] : ' ', after = at + 1 < line.size() ? line[at + 1] : ' ';
  return before == '!' || before == '<' || before == '>' || after == '=' || after == '~' || after == '>' ? npos : at;
}

// Where the group opens that ends the text: "(x)" of "a.b(1).c(x)".
size_t FindLastGroup(std::string_view text) {
  for (size_t from = 0;;) {
    const size_t found = scan::FindStatementMark("(", text.substr(from)), open = from + found;
    const size_t close = found == npos ? npos : scan::FindClosing(text, open);
    if (close == npos) return npos;
    if (close + 1 == text.size()) return open;
    from = close + 1;
  }
}

// A part of a type, or the name: "std::vector<int>", "char*", "x[5],".
bool IsDeclarationWord(std::string_view word) {
  const auto isName = [](char c) { return scan::IsIdentifier({&c, 1}) || (c & 0x80); };
  word.remove_prefix(std::min(word.find_first_not_of("*&"), word.size()));
  return !word.empty() && isName(word[0]) && std::ranges::all_of(word, [&](char c) {
    return isName(c) || IsDigit(c) || Contains("<>:,*&[]", {&c, 1});
  });
}

TypedName SplitType(std::string_view head) {
  // "operator int" gives an int.
  if (const size_t word = head.rfind("operator "); word != npos && (word == 0 || head[word - 1] == ' ')) {
    const std::string_view type = head.substr(word + 9);
    if (scan::IsIdentifier(type)) return {scan::Head(head, word), "operator_" + std::string(type)};
  }
  const size_t split = scan::FindTypeNameSplit(head);
  const bool isCallOperator = head.ends_with(" operator()");
  if (split == npos || (Contains(head.substr(split), "(") && !isCallOperator)) return {"", std::string(head)};
  TypedName parts{scan::Head(head, split), scan::Tail(head, split)};
  while (parts.name.starts_with('*') || parts.name.starts_with('&')) {
    parts.type += parts.name[0];
    parts.name.erase(0, 1);
  }
  return parts;
}

std::string Joined(std::string_view name, std::string_view arguments, std::string_view type) {
  std::string text(name);
  if (!arguments.empty()) text.append(" ").append(arguments);
  if (!type.empty()) text.append(" // ").append(type);
  return text;
}

}  // namespace

Step LineConverter::ConvertRoutineForms() {
  if (line.starts_with("friend ") && !opensBlock) return Statement("friend // " + scan::Tail(line, 7));
  if (line.starts_with("friend ")) {  // with its body
    isFriend = true;
    line = scan::Tail(line, 7);
  }
  const size_t bracket = scan::FindUnquoted("[", line);
  const size_t equals = has.routine ? npos : FindAssignment(line);  // "def name=(value)"
  size_t open = scan::FindUnquoted("(", line);
  constexpr std::string_view kCallOperator = "operator()";
  if (const size_t call = line.find(kCallOperator); Is(IsCppFamilyLanguage) && call != npos) {
    open = line.find('(', call + kCallOperator.size());
  }
  if (language == kCS && has.aClass && Contains(line, " where ")) open = npos;  // "where T : new()"
  createsArray = has.aNew && bracket < open;
  if (createsArray) open = bracket;
  const size_t close = open == npos ? npos : scan::FindClosing(line, open);
  if (equals != npos) {
    const std::string value = scan::Tail(line, equals + 1);
    const bool isDefinition = open < equals && (value == "0" || value == "default" || value == "delete");
    if (!isDefinition) {
      if (Is(IsCppFamilyLanguage) && state.Kind() == nkClass && state.Has(nsSync)) {
        line = scan::Head(line, equals) + " " + value;
        state.isCall = true;
        return Step::Finish;
      }
      if (!state.leaf) state.MakeLeaf(nkOut);
      return Step::Next;
    }
    if (value == "0") Set(nsInterface);
  }
  // "cout << f(x)" goes on with an expression.
  const size_t shift = std::min(scan::FindStatementMark("<<", line), scan::FindStatementMark(">>", line));
  if (Is(IsCppFamilyLanguage) && !state.leaf && shift < open &&
      IsCall(TrimRight(std::string_view(line).substr(0, shift)))) {
    line = ConvertExpression(scan::Head(line, shift), scan::Tail(line, shift), Role::Callee);
    return Step::Finish;
  }
  if (close != npos && !state.leaf) return ConvertWithGroup(open);
  return state.leaf ? Step::Next : ConvertTypeHead();
}

void LineConverter::ReadBehindGroup(const std::string& head, std::string_view behind) {
  if (Contains(behind.substr(0, behind.find("->")), "const")) Set(nsConst);
  if (const size_t at = behind.find("throws"); at != npos) {
    Record(scan::Tail(behind, at + 6), nkClass, nsThrows);
  } else if (const size_t thrown = behind.find("throw"); thrown != npos) {
    const std::string group = scan::SplitGroup(TrimLeft(behind.substr(thrown + 5))).group;
    if (group == "()") Record("_", nkClass, nsThrows);
    if (group.size() > 2) Record(group.substr(1, group.size() - 2), nkClass, nsThrows);
  }
  if (behind.starts_with(':') && !head.empty()) RecordInitializers(behind.substr(1));
}

// What says more about a routine behind its parameters: "-> int", ": int" and "override".
TypedName LineConverter::WithResult(TypedName parts, std::string_view behind) const {
  if (behind.ends_with('{')) behind = TrimRight(behind.substr(0, behind.size() - 1));
  if (Is(IsPythonLanguage) && behind.starts_with("->")) parts.type = behind;
  if (Is(IsPhpLanguage) && behind.starts_with(':')) parts.type = Trim(behind.substr(1));
  if (language == kCS && behind.starts_with("where ")) parts.type.append("  ").append(behind);
  if (Is(IsCppLanguage)) {
    const size_t arrow = Contains(parts.type, "auto") ? std::min(behind.find("->"), behind.size()) : behind.size();
    for (const std::string& word : Split(behind.substr(0, arrow), " ")) {
      if (HasWord(" final noexcept override ", word)) parts.type.append(parts.type.empty() ? "" : " ").append(word);
    }
    if (arrow < behind.size()) parts.type.append(" ").append(behind.substr(arrow));
  }
  if (has.setWord) parts.type = "Set";
  if (isFriend) parts.type = Trim((IsBasicLanguage(language) ? "Friend " : "friend ") + parts.type);
  return parts;
}

Step LineConverter::ConvertWithGroup(size_t open) {
  size_t close = scan::FindClosing(line, open);
  const std::string behind = scan::Tail(line, close + 1);
  const std::string_view first = std::string_view(line).substr(open + 1, 1);
  if (open > 0 && behind.starts_with('(') && first == "*") {  // "int (*compare)(int, int)"
    state.MakeLeaf(nkOut);
    return Step::Next;
  }
  // Of "a.b().c(x)" the last group holds the arguments, and what stands before it is called.
  const bool hasResult =
      Is(IsCppLanguage) && behind.starts_with("->") && Contains(" " + line.substr(0, open), " auto ");
  const bool isChain = !createsArray && !hasResult && !has.routine && !behind.empty() &&
                       Contains(".([-", std::string_view(behind).substr(0, 1));
  if (const size_t last = isChain ? FindLastGroup(line) : npos; last != npos && last > open) {
    const std::string head = scan::Head(line, last);
    std::string inner(Trim(std::string_view(line).substr(last + 1, line.size() - last - 2)));
    has.routine = true;
    state.MakeTrunk(TrunkKind::Func);
    line = ConvertExpression(head, inner, Role::Callee, false);
    return Step::Finish;
  }
  if (line.starts_with("(void)") && !behind.empty()) {  // the value is not wanted
    line = behind;
    return ConvertRoutineForms();
  }
  if (open == 0 && Is(IsJavaScriptLanguage) && behind.empty() && Contains(line, " = ")) {  // "({ a, b } = c)"
    state.MakeLeaf(nkInOut);
    return Step::Done;
  }
  if (open == 0) {
    state.MakeLeaf(nkIn);
    line = ConvertExpression("", line, Role::Callee, false);
    return Step::Done;
  }
  if (IsBasicLanguage(language) && !has.function && !has.routine) {  // "ReDim a(10)"
    if (std::string text = ConvertKeywordLine(line); text != line && Contains(line.substr(0, open), " ")) {
      line = std::move(text);
      return Step::Finish;
    }
  }
  std::string head = scan::Head(line, open);
  const std::string inner(Trim(std::string_view(line).substr(open + 1, close - open - 1)));
  // "const char* name()": what the function returns is constant, not the function.
  if (has.constWord && !state.isCall && Is(IsCOrCppLanguage) && !SplitType(head).type.empty()) {
    Set(nsConst, false);
    head.insert(0, "const ");
  }
  if (!IsKeyword(head)) ReadBehindGroup(head, behind);
  if (behind.starts_with("or ")) Record("or // " + scan::Tail(behind, 3), nkFunc);  // "open(F, $name) or die"
  if (has.externC) head = "extern \"C\" " + head;
  if (Is(IsRubyLanguage) && head.ends_with(".new") && behind.empty()) {
    has.object = true;
    return Step::Finish;
  }
  if (createsArray && !behind.empty()) {
    line = ConvertNew(line);
    return Step::Done;
  }
  if (inner.empty()) {
    if (!createsArray) has.routine = true;
    const TypedName parts = WithResult(SplitType(head), behind);
    line = Joined(parts.name, templateText, parts.type);
    return Step::Finish;
  }
  // "Point p(1, 2)" within a function makes an object.
  const TypedName parts = SplitType(head);
  const bool isTyped = scan::FindTopLevel(" ", inner) < scan::FindTopLevel(",", inner);
  if (Is(IsCppFamilyLanguage) && state.isCall && !opensBlock && !parts.type.empty() && !IsKeyword(head) && !isTyped &&
      !IsBuiltinTypeName(inner, language)) {
    state.MakeLeaf(nkOut);
    return ConvertConstructorCall();
  }
  const bool isDefinition = has.function || has.procedure || !state.isCall;
  return isDefinition ? ConvertDefinition(head, inner, behind) : ConvertArguments(head, inner);
}

Step LineConverter::ConvertArguments(const std::string& head, const std::string& inner) {
  if (!createsArray) {
    state.MakeTrunk(has.abstract ? TrunkKind::Virtual : has.object ? TrunkKind::Class : TrunkKind::Func);
  }
  has.routine = !createsArray;
  const TypedName parts = SplitType(head);
  const CallHead value = ParseCallHead(inner, language);
  const std::string lowered = LowerCase(head);
  const bool adds = lowered == "inc" || lowered == "incr", steps = adds || lowered == "dec" || lowered == "decr";

  if (value.isWhole || !parts.type.empty() || has.isVoid) {
    const bool isTyped = scan::FindTopLevel(" ", inner) < scan::FindTopLevel(",", inner);
    std::string arguments = isTyped ? ConvertParameters(inner, "", nsArgument, true) : inner;
    if (!templateText.empty()) arguments += " " + templateText;
    if (Is(IsPascalLanguage) && steps) {
      has.routine = false;
      state.MakeLeaf(nkInOut);
      line = inner + (adds ? " // ++" : " // --");
    } else {
      line = Joined(parts.name, arguments, createsArray ? "[  ]" : parts.type);
    }
    return Step::Finish;
  }
  if (!value.name.empty() && !value.group.empty()) {
    // What is called in the arguments comes first, and the call that takes its value is left open.
    const std::string_view marks = scan::LeadingMarks(value.name);
    std::string rest = value.rest.empty() ? "" : " //  " + value.rest;
    if (!marks.empty()) rest = " // " + std::string(marks) + (value.rest.empty() ? "" : "  " + value.rest);
    RecordCallName(head, createsArray ? " // [  " + value.rest + "]" : rest);
    line = value.name.substr(marks.size()) + (value.group == "()" ? "" : value.group);
    has.property = state.isCall = true;
    has.object = false;
    return Step::Finish;
  }
  if (!value.name.empty() && Is(IsPascalLanguage) && steps && value.rest.starts_with(',')) {
    const std::string amount = scan::Tail(value.rest, 1);
    const std::string target = value.name + (adds ? " // +=" : " // -=");
    has.routine = false;
    if (IsCall(amount)) {
      Record(target, nkInOut);
      state.MakeLeaf(nkIn);
      line = amount;
    } else {
      state.MakeLeaf(nkInOut);
      line = target + " " + amount;
    }
    return Step::Finish;
  }
  if (!value.name.empty() && !createsArray) {
    line = head + " " + value.name + " // " + value.rest;
    return Step::Finish;
  }
  line = ConvertExpression(head, createsArray ? "[" + inner + "]" : inner, Role::Callee);
  return Step::Finish;
}

Step LineConverter::ConvertDefinition(const std::string& head, const std::string& inner, std::string_view behind) {
  const TypedName parts = WithResult(SplitType(head), behind);
  const bool isCatch = head.starts_with("catch");
  if (IsKeyword(head) && parts.type.empty() && !IsCall(inner) && !isCatch && !has.isVoid) {
    return ConvertArguments(head, inner);
  }
  has.routine = !createsArray;
  if (isCatch || has.function || has.procedure) state.isCall = false;
  if (!createsArray) state.MakeTrunk(has.abstract ? TrunkKind::Virtual : TrunkKind::Func);
  // "($$)" and "($x, $y = 2)" say more than names do.
  if (Is(IsPerlLanguage) && (inner.find_first_not_of("$@%&*;\\[]_+ ") == npos || Contains(inner, "="))) {
    line = parts.name + " // (" + inner + ")";
    return Step::Finish;
  }
  std::string parameters = ConvertParameters(inner, "", nsArgument, !has.object);
  if (!templateText.empty()) parameters += " " + templateText;
  line = Joined(parts.name, parameters, parts.type);
  return Step::Finish;
}

Step LineConverter::ConvertTypeHead() {
  if (Is(IsCOrCppLanguage | IsJavaLanguage) && (opensBlock || (has.aClass && !Is(IsJavaLanguage)))) {
    for (const std::string_view keyword :
         {"typedef enum", "typedef struct", "typedef union", "enum class", "enum struct", "enum", "struct", "union"}) {
      if (line != keyword && !line.starts_with(std::string(keyword) + " ")) continue;
      has.object = true;
      const size_t colon = scan::FindTopLevel(":", line);
      const std::string name = scan::Tail(scan::Head(line, colon), keyword.size());
      std::string bases, type;
      if (colon != npos && keyword.starts_with("enum")) {
        type = " : " + scan::Tail(line, colon + 1);
      } else if (colon != npos) {
        bases = " " + ConvertMembers(std::string_view(line).substr(colon + 1));
      }
      line = (name.empty() ? "_" : name) + bases + " // " + std::string(keyword) + type;
      return Step::Finish;
    }
    if (line == "extern\"C\"") {
      has.object = true;
      line = "\"C\" // extern";
      return Step::Finish;
    }
    if (has.aClass) {
      const size_t colon = scan::FindTopLevel(":", line), blank = scan::FindTopLevel(" ", line);
      std::string name = scan::Head(line, colon);
      const bool isFinal = Is(IsCppLanguage) && name.ends_with(" final");
      if (isFinal) name = scan::Head(name, name.size() - 6);
      if (colon != npos || isFinal)
        line = name + (colon == npos ? "" : " " + ConvertMembers(std::string_view(line).substr(colon + 1))) +
               (isFinal ? " // final" : "");
      else if (blank != npos)
        line = scan::Head(line, blank) + " " + scan::Tail(line, blank);
      return Step::Finish;
    }
  }
  const std::vector<std::string> words = Split(line, " ");
  const bool isOfType = Is(IsCOrCppLanguage) && words.size() > 2 && HasWord(" enum struct union ", words[0]) &&
                        std::ranges::all_of(words, IsDeclarationWord);  // "struct Point p"
  if (isOfType) {
    state.MakeLeaf(nkOut);
    return Step::Next;
  }
  if (std::string text = ConvertKeywordLine(line); text != line) {
    line = std::move(text);
    return Step::Finish;
  }
  if (Is(IsRubyLanguage) && has.aClass) line = ReplaceAll(line, " < ", " ");
  if (scan::FindTopLevel("=~", line) != npos && Is(IsPerlLanguage)) {
    state.MakeLeaf(nkInOut);
    return Step::Next;
  }
  const bool changes = line.ends_with("++") || line.ends_with("--") || line.starts_with("++") || line.starts_with("--");
  const bool isTypedName = kTypesBeforeNames(language) && words.size() > 1 && !Contains("*&", words[0].substr(0, 1)) &&
                           std::ranges::all_of(words, IsDeclarationWord);
  if (language == kCS && opensBlock && isTypedName && !has.object) {  // "int Count {" and "int this[int i] {"
    const size_t name = std::min(line.find(" this["), scan::FindTypeNameSplit(line));
    return Statement(scan::Tail(line, name) + " // " + scan::Head(line, name));
  }
  if (has.object || opensBlock || IsKeyword(line)) return Step::Finish;
  // "public static $count"
  const bool isMember = Is(IsPhpLanguage) && line.starts_with('$') && scan::IsIdentifier(line) &&
                        (has.publicWord || (state.signs & (nsStatic | nsPrivate | nsProtected)));
  const bool declares = IsDataDeclaration(line) || isTypedName || isMember;
  if (!changes && !declares) return Step::Finish;
  state.MakeLeaf(changes ? nkInOut : nkOut);
  return Step::Next;
}
