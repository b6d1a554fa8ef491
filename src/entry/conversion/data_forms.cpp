#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/conversion/expressions.h"
#include "entry/conversion/line_converter.h"
#include "entry/conversion/scan.h"
#include "outline/source_scan.h"

namespace {

using scan::npos;

constexpr std::string_view kCompounds[] = {">>>=", "<<=", ">>=", "**=", "&&=", "||=", "?\?=", "//=", ">>", "<<",
                                           "+=",   "-=",  "*=",  "/=",  "%=",  "&=",  "|=",   "^=",  ".=", "=~"};

// A target as a node has it: "p->next" is the node "p" with "->next" in its text.
struct Target {
  std::string name, text;
};
Target SplitTarget(std::string_view left, int language) {
  const std::string_view marks = scan::LeadingMarks(left);
  if (!marks.empty()) return {std::string(left.substr(marks.size())), std::string(marks)};
  const MemberAccess access = ExtractMemberAccessObject(left, false, language);
  std::string_view object = access.object;
  if (const size_t open = object.find('('); open != npos) object = TrimRight(object.substr(0, open));
  if (!object.empty() && object != left) return {std::string(object), std::string(left.substr(object.size()))};
  if (const size_t open = left.find('('); open != npos && open > 0) {
    return {scan::Head(left, open), std::string(left.substr(open))};
  }
  return {std::string(left), ""};
}

std::string WithText(const Target& target, std::string_view value = {}) {
  std::string text = target.name;
  if (!target.text.empty() || !value.empty()) text += " // ";
  return text.append(target.text).append(value);
}

}  // namespace

// The value is a call: that comes first, and its target is left open.
bool LineConverter::ConvertValueCall(std::string_view value, const std::string& target) {
  const CallHead call = ParseCallHead(value, language);
  if (call.name.empty() || call.group.empty() || value.ends_with('{') || !scan::LeadingMarks(call.name).empty())
    return false;
  if (IsBasicLanguage(language) && context.isLeafName && context.isLeafName(call.name)) return false;  // an array
  const bool hasText = Contains(target, " // ");
  Record(call.rest.empty() ? target : target + (hasText ? "  " : " //  ") + call.rest);
  state.ClearSigns(language);
  state.MakeTrunk(TrunkKind::Func);
  line = call.name + (call.group == "()" ? "" : call.group);
  state.isCall = has.routine = has.property = true;
  return true;
}

Step LineConverter::ConvertCompound(std::string_view left, std::string_view operation, std::string_view amount) {
  Target target = SplitTarget(left, language);
  if (!target.text.empty()) target.text += "  ";
  target.text += operation;
  state.MakeLeaf(nkInOut);
  const CallHead value = ParseCallHead(amount, language);
  if (value.isWhole) {
    line = target.name + " = " + value.name + " // " + target.text;
  } else if (ConvertValueCall(amount, WithText(target))) {
    return Step::Finish;
  } else {
    line = WithText(target, " " + std::string(amount));
  }
  return Step::Finish;
}

Step LineConverter::ConvertAssignment(size_t equals) {
  const bool isPascal = equals > 0 && line[equals - 1] == ':';
  std::string left = scan::Head(line, equals - isPascal);
  const std::string value = scan::Tail(line, equals + 1);
  if (Is(IsPerlLanguage) && left.size() > 1 && Contains("$@%", left.substr(0, 1))) {
    if (left[0] == '@') Set(nsPrivate);
    if (left[0] == '%') Set(nsProtected);
    left.erase(0, 1);
  }
  const Target target = SplitTarget(left, language);
  const CallHead head = ParseCallHead(value, language);
  const bool isNew = !Is(IsPascalLanguage) && (StartsWithNoCase(value, "new ") || value.ends_with(".new") ||
                                               (Is(IsRubyLanguage) && Contains(value, ".new(")));
  const bool isCreate =
      Is(IsPascalLanguage) && EqualsNoCase(value.substr(value.size() - std::min<size_t>(value.size(), 7)), ".create");
  if (isNew || isCreate) {
    Record(WithText(target));
    state.ClearSigns(language);
    state.MakeTrunk(TrunkKind::Class);
    has.object = true;
    line = isCreate ? value.substr(0, value.size() - 7) : value;
    return Step::Finish;
  }
  if (head.isWhole) {
    line = target.name + " = " + head.name + (target.text.empty() ? "" : " // " + target.text);
    return Step::Finish;
  }
  if (value.starts_with('(')) {  // a cast
    const scan::Group cast = scan::SplitGroup(value);
    if (!cast.rest.empty() && IsCall(cast.rest)) {
      line = ComposeNodeText(target.name + " = " + cast.rest, cast.group, language);
      if (!target.text.empty()) line = target.name + " = " + cast.rest + " // " + target.text + "  " + cast.group;
      return Step::Finish;
    }
  }
  if (value.ends_with('{')) {  // "f = function(x) {"
    line = target.text.empty() ? ComposeNodeText(target.name, value, language) : WithText(target, "  " + value);
    return Step::Done;
  }
  if (ConvertValueCall(value, WithText(target))) return Step::Finish;
  line = target.text.empty() ? ConvertExpression(target.name, value, Role::Target) : WithText(target, "  " + value);
  return Step::Finish;
}

Step LineConverter::ConvertDeclaration(size_t equals) {
  // The name ends before the first "," or "=".
  const size_t comma = scan::FindTopLevel(",", line), end = std::min(equals, comma);
  std::string head = scan::Head(line, end);
  const size_t pointer = head.find("(*");  // "int (*compare)(int, int)"
  if (const size_t close = scan::FindClosing(head, pointer); pointer != npos && close != npos && close > pointer + 2) {
    line = head.substr(pointer + 2, close - pointer - 2) + " // " + head.substr(0, pointer + 2) + head.substr(close) +
           (equals == npos ? "" : "  " + scan::Tail(line, equals + 1));
    return Step::Finish;
  }
  const size_t split = scan::FindTypeNameSplit(head);
  if (split == npos) return Step::Next;
  std::string type = scan::Head(head, split), name = scan::Tail(head, split);
  while (name.starts_with('*') || name.starts_with('&')) {
    type += name[0];
    name.erase(0, 1);
  }
  if (type.ends_with('&')) {
    type.pop_back();
    Set(nsFinal);
  }
  if (Is(IsPerlLanguage) && name.size() > 1 && Contains("$@%", name.substr(0, 1))) {
    if (name[0] == '@') Set(nsPrivate);
    if (name[0] == '%') Set(nsProtected);
    name.erase(0, 1);
  }
  const std::string index(scan::TrailingIndex(name));
  name.resize(name.size() - index.size());
  if (comma != npos &&
      (equals == npos || comma < equals || scan::FindTopLevel(",", std::string_view(line).substr(equals)) != npos)) {
    // "char* a, b": the mark is that of the first name.
    type = scan::Head(head, split);
    const size_t marks = type.find_last_not_of("*&") + 1;
    const std::string declarators = type.substr(marks) + line.substr(split + 1);
    type.resize(marks);
    line = ConvertDeclarators(declarators, type) + " // " + type;
    return Step::Finish;
  }
  type += index;
  if (equals == npos) {
    line = name + " // " + type;
    return Step::Finish;
  }
  const std::string value = scan::Tail(line, equals + 1);
  if (IsCall(value) && !StartsWithNoCase(value, "new ") && !state.Has(nsArgument) && !state.Has(nsTemplate)) {
    line = name + " = " + value + " // " + type;
  } else {
    line = name + " // " + type + "  " + value;
  }
  return Step::Finish;
}

Step LineConverter::ConvertDataForms() {
  if (state.leaf && state.direction == nkIn && !state.Has(nsArgument) && !state.Has(nsTemplate)) {
    AdjustKindForAssignment(line, state, language);
  }
  if (const size_t bracket = line.find(" ["); bracket < line.find_first_of("=\"'")) line.erase(bracket, 1);

  size_t equals = scan::FindTopLevel("=", line);
  for (const std::string_view step : {"++", "--"}) {
    if (equals != npos) break;
    if (line.starts_with(step) && line.size() > 2) {
      line = scan::Tail(line, 2) + " // " + std::string(step) + "(  )";
    } else if (line.ends_with(step)) {
      const Target target = SplitTarget(scan::Head(line, line.size() - 2), language);
      line =
          target.text.empty() ? target.name + " // " + std::string(step) : WithText(target, "  " + std::string(step));
    } else {
      continue;
    }
    if (state.direction != nkIn) state.direction = nkInOut;
    return Step::Finish;
  }

  const std::string head = equals == npos ? "" : scan::Head(line, equals);
  for (const std::string_view operation : kCompounds) {
    const size_t at = scan::FindTopLevel(operation, line);
    if (at == npos || at == 0 || (equals != npos && at + operation.size() - 1 < equals) ||
        !IsCall(TrimRight(std::string_view(line).substr(0, at))))
      continue;
    const std::string left = scan::Head(line, at);
    return ConvertCompound(left, operation, scan::Tail(line, at + operation.size()));
  }
  if (equals != npos && std::string_view(line).substr(equals).starts_with("==")) equals = npos;

  const size_t blank = scan::FindTopLevel(" ", head.empty() ? std::string_view(line) : head);
  const bool isDeclared =
      blank != npos && !(equals != npos && head.ends_with(':') && !Contains(scan::Head(head, head.size() - 1), " "));
  if (isDeclared) {
    const Step step = ConvertDeclaration(equals);
    if (step != Step::Next) return step;
  }
  if (equals != npos) return ConvertAssignment(equals);

  const Target target = SplitTarget(line, language);
  if (!target.text.empty()) line = WithText(target);
  return Step::Finish;
}

void LineConverter::FinishStatement() {
  if (Is(IsPascalLanguage) && line.starts_with("new ")) {
    Set(nsTrans, false);
    has.object = true;
  }
  if (line.ends_with('{')) line = scan::Head(line, line.size() - 1);
  if (line.ends_with(':') && (line.starts_with("case") || line.starts_with("default"))) {
    line = scan::Head(line, line.size() - 1);
    has.routine = true;
    opensBlock = true;
  }
  if (Is(IsRubyLanguage) && line.ends_with(".new")) {
    line.resize(line.size() - 4);
    state.MakeTrunk(TrunkKind::Class);
    return;
  }
  if (has.object) {
    state.MakeTrunk(TrunkKind::Class);
    if (createsArray) state.isCall = true;
    if (has.aClass && has.abstract) line += " // abstract";
    if (has.aClass && !classWords.empty()) line += (Contains(line, " // ") ? "" : " //") + classWords;
    return;
  }
  const bool isChained = line.starts_with("()");
  const size_t blank = scan::FindTopLevel(" ", line);
  if (has.routine) {
    state.MakeTrunk(has.abstract ? TrunkKind::Virtual : TrunkKind::Func);
    if (has.leadingEquals) {
      state.direction = nkIn;
      state.isCall = true;
      Set(nsTrans);
    }
  } else if (!Contains(line, " // ") && blank != npos && state.Kind() == nkFunc && state.isCall) {
    line = ConvertExpression(scan::Head(line, blank), scan::Tail(line, blank), Role::Callee);
  } else {
    if (has.property && !isChained) Set(nsTrans);
    return;
  }
  if (has.property && !isChained) Set(nsTrans);
  if (has.function || has.procedure) return;
  const size_t end = std::min(scan::FindTopLevel(" ", line), line.size());
  std::string name = line.substr(0, end);
  CheckMemberCall(name);
  line = name + line.substr(end);
}
