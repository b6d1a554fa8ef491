#include <algorithm>

#include "base/language_facts.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/parts/expressions.h"
#include "entry/parts/line_converter.h"
#include "outline/node_text.h"
#include "outline/source_scan.h"
#include "outline/text_scan.h"

namespace {

// The bases of "class Foo : public Bar, private Baz": their names, and what else is said of them as further entries.
std::string ConvertBases(LineConverter& c, std::string_view text) {
  std::string names;
  for (const std::string& item : SplitAtCommas(text)) {
    const size_t split = scan::FindTypeNameSplit(item);
    const std::string name = split == npos ? item : scan::Tail(item, split);
    names = Joined(names, name);
    std::string type = scan::RemoveWord("public", split == npos ? "" : scan::Head(item, split)), access;
    if (type.empty()) continue;
    for (const std::string_view word : {"private", "protected"}) {
      if (Contains(type, word)) access = std::string(word) + " ";
      type = scan::RemoveWord(word, type);
    }
    c.Record(access + WithText(name, type));
    c.result.entries.back().isPartOfNext = true;
  }
  return names;
}

// "enum Color : int {"
bool TakeDataType(LineConverter& c) {
  constexpr std::string_view kTypes[] = {"typedef enum", "typedef struct", "typedef union", "enum class",
                                         "enum struct",  "enum",           "struct",        "union"};
  const auto* word = std::ranges::find_if(kTypes, [&](std::string_view each) {
    return c.line.starts_with(each) && Contains(" ", c.line.substr(each.size(), 1));
  });
  if (word == std::end(kTypes) || !c.opensBlock) return false;
  const size_t colon = scan::FindTopLevel(":", c.line);
  const std::string name = scan::Tail(scan::Head(c.line, colon), word->size());
  const bool isEnum = word->starts_with("enum");
  const std::string type = colon != npos && isEnum ? " : " + scan::Tail(c.line, colon + 1) : "",
                    bases = colon != npos && !isEnum ? " " + ConvertBases(c, c.line.substr(colon + 1)) : "";
  c.line = (name.empty() ? "_" : name) + bases + " // " + std::string(*word) + type;
  return c.has.object = true;
}

// "class Foo : public Bar {"
bool TakeClass(LineConverter& c) {
  if (!c.has.aClass || (!c.opensBlock && c.Is(IsJavaLanguage))) return false;
  const size_t colon = scan::FindTopLevel(":", c.line), blank = scan::FindTopLevel(" ", c.line);
  std::string name = scan::Head(c.line, colon);
  const bool isFinal = c.Is(IsCppLanguage) && scan::DropEnd(name, " final");
  if (colon != npos) name += " " + ConvertBases(c, std::string_view(c.line).substr(colon + 1));
  if (colon != npos || isFinal) {
    c.line = WithText(name, isFinal ? "final" : "");
  } else if (blank != npos) {
    c.line = scan::Head(c.line, blank) + " " + scan::Tail(c.line, blank);
  }
  return true;
}

// Parts of a type and the name: "std::vector<int>", "char*", "x[5],".
bool AreDeclarationWords(const std::vector<std::string>& words) {
  return std::ranges::all_of(words, [](std::string_view word) {
    word.remove_prefix(std::min(word.find_first_not_of("*&"), word.size()));
    std::string name(word);
    std::erase_if(name, [](char c) { return Contains("<>:,*&[]", {&c, 1}); });
    return scan::IsIdentifier(word.substr(0, 1)) && scan::IsIdentifier(name);
  });
}

// A target as a node has it: "p->next" is the node "p" with "->next" in its text.
NodeLine SplitTarget(std::string_view left, int language) {
  const std::string_view marks = scan::LeadingMarks(left);
  if (!marks.empty()) return {std::string(left.substr(marks.size())), std::string(marks)};
  const std::string_view object = ExtractMemberAccessObject(left, false, language).object;
  if (left.starts_with('(')) return {std::string(left), ""};
  const size_t end = std::min(left.find('('), object.empty() ? left.size() : object.size());
  return {scan::Head(left, end), std::string(left.substr(end))};
}

std::string WithText(const NodeLine& target, std::string_view value = {}) {
  return ::WithText(target.title, target.text + std::string(value));
}

// Signs say in Perl what a name holds.
void TakeSigil(LineConverter& c, std::string& name) {
  if (!c.Is(IsPerlLanguage) || name.size() < 2 || !Contains("$@%", name.substr(0, 1))) return;
  if (name[0] == '@') c.Set(nsPrivate);
  if (name[0] == '%') c.Set(nsProtected);
  name.erase(0, 1);
}

// The value is a call: that comes first, and its target is left open.
bool TakeValueCall(LineConverter& c, std::string_view value, const std::string& target) {
  const CallHead call = ParseCallHead(value, c.language);
  if (call.group.empty() || !LeavesPlace(call.rest, c.language) || !scan::LeadingMarks(call.name).empty()) return false;
  if (c.Is(IsBasicLanguage) && c.context.isLeafName && c.context.isLeafName(call.name)) return false;  // an array
  const bool hasText = Contains(target, " // ");
  c.Record(call.rest.empty() ? target : target + (hasText ? "  " : " //  ") + call.rest);
  c.state.ClearSigns(c.language);
  c.line = call.name + (call.group == "()" ? "" : call.group);
  c.state.isCall = c.has.routine = c.has.property = true;
  return true;
}

Step TakeStep(LineConverter& c) {
  if (scan::FindTopLevel("=", c.line) != npos) return Step::Next;
  for (const std::string_view step : {"++", "--"}) {
    const bool isBefore = c.line.starts_with(step) && c.line.size() > 2;
    if (!isBefore && !c.line.ends_with(step)) continue;
    if (c.state.direction != nkIn) c.state.direction = nkInOut;
    if (isBefore) return c.Finish(scan::Tail(c.line, 2) + " // " + std::string(step) + "(  )");
    const NodeLine target = SplitTarget(scan::Head(c.line, c.line.size() - 2), c.language);
    return c.Finish(WithText(target, (target.text.empty() ? "" : "  ") + std::string(step)));
  }
  return Step::Next;
}

Step TakeCompound(LineConverter& c) {
  constexpr std::string_view kOperators[] = {">>>=", "<<=", ">>=", "**=", "&&=", "||=", "?\?=", "//=", ">>", "<<",
                                             "+=",   "-=",  "*=",  "/=",  "%=",  "&=",  "|=",   "^=",  ".=", "=~"};
  const size_t equals = scan::FindTopLevel("=", c.line);
  for (const std::string_view operation : kOperators) {
    const size_t at = scan::FindTopLevel(operation, c.line);
    if (at == npos || at == 0 || (equals != npos && at + operation.size() - 1 < equals)) continue;
    const std::string left = scan::Head(c.line, at), amount = scan::Tail(c.line, at + operation.size());
    if (!c.IsCall(left)) continue;
    NodeLine target = SplitTarget(left, c.language);
    if (!target.text.empty()) target.text += "  ";
    target.text += operation;
    c.state.SetKind(nkInOut);
    const CallHead value = ParseCallHead(amount, c.language);
    if (value.isWhole) return c.Finish(target.title + " = " + value.name + " // " + target.text);
    return TakeValueCall(c, amount, WithText(target)) ? Step::Finish : c.Finish(WithText(target, " " + amount));
  }
  return Step::Next;
}

// "int (*compare)(int, int)"
Step TakeFunctionPointer(LineConverter& c, std::string_view head, size_t equals) {
  const size_t open = head.find("(*"), close = FindClosing(head, open);
  if (open == npos || close == npos || close <= open + 2) return Step::Next;
  const std::string value = equals == npos ? "" : "  " + scan::Tail(c.line, equals + 1);
  return c.Finish(::WithText(head.substr(open + 2, close - open - 2),
                             std::string(head.substr(0, open + 2)).append(head.substr(close)).append(value)));
}

// "char* a, b": the mark is that of the first name.
Step TakeDeclarators(LineConverter& c, std::string type, size_t split) {
  const size_t marks = type.find_last_not_of("*&") + 1;
  const std::string declarators = type.substr(marks) + c.line.substr(split + 1);
  type.resize(marks);
  return c.Finish(c.ConvertDeclarators(declarators, type) + " // " + type);
}

Step TakeDeclaration(LineConverter& c) {
  const size_t equals = FindEquals(c.line);
  std::string left = scan::Head(c.line, scan::FindTopLevel("=", c.line));
  scan::DropEnd(left, ":");
  if (scan::FindTopLevel(" ", left) == npos) return Step::Next;

  // The name ends before the first "," or "=".
  const size_t comma = scan::FindTopLevel(",", c.line);
  const std::string head = scan::Head(c.line, std::min(equals, comma));
  if (TakeFunctionPointer(c, head, equals) == Step::Finish) return Step::Finish;
  const size_t split = scan::FindTypeNameSplit(head);
  if (split == npos) return Step::Next;
  std::string type = scan::Head(head, split), name = scan::Tail(head, split);
  const size_t stars = std::min(name.find_first_not_of("*&"), name.size());
  type += name.substr(0, stars);
  name.erase(0, stars);
  if (type.ends_with('&')) {
    type.pop_back();
    c.Set(nsFinal);
  }
  TakeSigil(c, name);
  if (comma != npos) return TakeDeclarators(c, scan::Head(head, split), split);
  const std::string index(scan::TrailingIndex(name));
  name.resize(name.size() - index.size());
  type += index;
  if (equals == npos) return c.Finish(name + " // " + type);
  const std::string value = scan::Tail(c.line, equals + 1);
  if (c.IsCall(value) && !StartsWithNoCase(value, "new ") && !c.state.IsParameter())
    return c.Finish(name + " = " + value + " // " + type);
  return c.Finish(name + " // " + type + "  " + value);
}

// "p = new Foo(a)": the object is made before its target takes it.
bool TakeObject(LineConverter& c, const NodeLine& target, const std::string& value) {
  constexpr std::string_view kCreate = ".create";
  const bool isCreate = c.Is(IsPascalLanguage) && LowerCase(value).ends_with(kCreate);
  const bool isNew = !c.Is(IsPascalLanguage) && (StartsWithNoCase(value, "new ") || value.ends_with(".new") ||
                                                 (c.Is(IsRubyLanguage) && Contains(value, ".new(")));
  if (!isNew && !isCreate) return false;
  c.Record(WithText(target));
  c.state.ClearSigns(c.language);
  c.has.object = true;
  c.line = isCreate ? value.substr(0, value.size() - kCreate.size()) : value;
  return true;
}

Step TakeAssignment(LineConverter& c) {
  const size_t equals = FindEquals(c.line);
  if (equals == npos) return Step::Next;
  const bool isPascal = equals > 0 && c.line[equals - 1] == ':';
  std::string left = scan::Head(c.line, equals - isPascal);
  const std::string value = scan::Tail(c.line, equals + 1);
  TakeSigil(c, left);
  const NodeLine target = SplitTarget(left, c.language);
  if (TakeObject(c, target, value)) return Step::Finish;
  const auto withValue = [&](const std::string& name, const std::string& text) {
    return target.text.empty() ? ComposeNodeText(name, text, c.language) : WithText({name, target.text}, "  " + text);
  };
  const CallHead head = ParseCallHead(value, c.language);
  if (head.isWhole) return c.Finish(WithText({target.title + " = " + head.name, target.text}));
  const scan::Group cast = scan::SplitGroup(value);
  if (!cast.group.empty() && c.IsCall(cast.rest) && LeavesPlace(cast.group, c.language))  // "x = (int) y"
    return c.Finish(withValue(target.title + " = " + cast.rest, cast.group));
  if (value.ends_with('{')) return c.Done(withValue(target.title, value));  // "f = function(x) {"
  if (TakeValueCall(c, value, WithText(target))) return Step::Finish;
  if (!target.text.empty()) return c.Finish(WithText(target, "  " + value));
  return c.Finish(c.ConvertExpression(target.title, value, LineConverter::Role::Target));
}

}  // namespace

bool TakeKeyword(LineConverter& c) {
  const size_t blank = scan::FindTopLevel(" ", c.line);
  const bool isKeyword = blank != npos && c.IsKeyword(c.line.substr(0, blank));
  if (isKeyword) c.Statement(DividedAt(c.line, blank));
  return isKeyword;
}

Step LineConverter::ConvertTypeForms() {
  const auto leave = [&](TNodeKind kind) { return state.SetKind(kind), Step::Next; };  // data is for the next stage
  if (state.leaf) return Step::Next;
  if (Is(IsCOrCppLanguage | IsJavaLanguage) && (TakeDataType(*this) || TakeClass(*this))) return Step::Finish;
  const std::vector<std::string> words = Split(line, " ");
  // A declaration ends with its name there, so two words without an operator are one.
  const bool hasTypeAndName =
      Is(WritesTypes) && words.size() > 1 && !Contains("*&", words[0].substr(0, 1)) && AreDeclarationWords(words);
  const bool isOfType = words.size() > 2 && HasWord(" enum struct union ", words[0]);  // struct Point p
  if (Is(IsCOrCppLanguage) && isOfType && hasTypeAndName) return leave(nkOut);
  if (TakeKeyword(*this)) return Step::Finish;
  if (Is(IsRubyLanguage) && has.aClass) line = ReplaceAll(line, " < ", " ");
  if (Is(IsPerlLanguage) && scan::FindTopLevel("=~", line) != npos) return leave(nkInOut);
  if (Is(IsCSharpLanguage) && opensBlock && !has.object && hasTypeAndName) {
    const size_t name = std::min(line.find(" this["), scan::FindTypeNameSplit(line));  // "int this[int i] {"
    return Statement(scan::Tail(line, name) + " // " + scan::Head(line, name));
  }
  if (has.object || opensBlock || IsKeyword(line)) return Step::Finish;
  const auto isStep = [&](std::string_view sign) { return line.starts_with(sign) || line.ends_with(sign); };
  if (isStep("++") || isStep("--")) return leave(nkInOut);
  const bool isMember = has.publicWord || (state.signs & (nsStatic | nsPrivate | nsProtected));
  if (Is(IsPhpLanguage) && isMember && line.starts_with('$') && scan::IsIdentifier(line)) return leave(nkOut);
  return IsDataDeclaration(line) || hasTypeAndName ? leave(nkOut) : Step::Finish;
}

Step LineConverter::ConvertDataForms() {
  // "x = 1", where a parameter is entered
  if (state.Kind() == nkIn && !state.IsParameter()) AdjustKindForAssignment(line, state, language);
  const size_t bracket = line.find(" [");  // "a [1]"
  if (bracket < line.find_first_of("=\"'")) line.erase(bracket, 1);
  for (const auto take : {TakeStep, TakeCompound, TakeDeclaration, TakeAssignment}) {
    if (const Step step = take(*this); step != Step::Next) return step;
  }
  return Finish(WithText(SplitTarget(line, language)));  // "p->next"
}

void LineConverter::FinishStatement() {
  const bool isNew = Is(IsPascalLanguage) && line.starts_with("new ");
  if (isNew) Set(nsTrans, false);
  scan::DropEnd(line, "{");
  if ((line.starts_with("case") || line.starts_with("default")) && scan::DropEnd(line, ":")) has.routine = true;
  if (Is(IsRubyLanguage) && scan::DropEnd(line, ".new")) return state.SetKind(nkClass);
  if (has.object || isNew) {
    state.SetKind(nkClass);
    if (has.aClass && has.abstract) line += " // abstract";
    if (has.aClass && !classWords.empty()) line += (Contains(line, " // ") ? "" : " //") + classWords;
    return;
  }
  const size_t blank = scan::FindTopLevel(" ", line);
  const bool isCall =
      !has.routine && !Contains(line, " // ") && blank != npos && state.Kind() == nkFunc && state.isCall;
  if (has.routine) state.SetKind(has.abstract ? nkVirtual : nkFunc);
  if (has.routine && has.leadingEquals) {
    state.direction = nkIn;
    state.isCall = true;
    Set(nsTrans);
  }
  if (isCall) line = ConvertExpression(scan::Head(line, blank), scan::Tail(line, blank), Role::Callee);
  if (has.property && !line.starts_with("()")) Set(nsTrans);
  if ((has.routine || isCall) && !has.definition) CheckMemberCall(line.substr(0, scan::FindTopLevel(" ", line)));
}

// "Point p(1, 2)" declares data where data is entered.
Step TakeConstructorCall(LineConverter& c) {
  const size_t open = c.line.find('(');
  if (!c.state.leaf || open == npos || c.line.find(')', open) + 1 != c.line.size() ||
      scan::FindTopLevel("=", c.line) != npos) {
    return Step::Next;
  }
  const std::string head = scan::Head(c.line, open);
  const std::string arguments(Trim(std::string_view(c.line).substr(open + 1, c.line.size() - open - 2)));
  const size_t blank = scan::FindTypeNameSplit(head), comma = arguments.find(',');
  const std::string value = arguments.empty() ? "" : " = " + arguments;
  const bool isLiteral = IsLiteralText(arguments, c.language);
  if (blank == npos) {
    c.Set(c.context.parentIsConstructor ? nsSync : nsThrows);
    return c.Done(isLiteral ? ComposeNodeText(head, arguments, c.language) : head + value);
  }
  const std::string type = scan::Head(head, blank), name = scan::Tail(head, blank),
                    first = scan::Head(arguments, comma);
  if (comma != npos && !first.empty() && !IsNumberLiteral(first, c.language)) {
    c.Record(name + " // " + type + "  " + arguments.substr(comma), nkOut, nsThrows);
    c.state.direction = nkIn;
    return c.Done(first);
  }
  c.Set(nsThrows);
  return c.Done(comma != npos || isLiteral ? name + " // " + type + "  " + arguments : name + value + " // " + type);
}
