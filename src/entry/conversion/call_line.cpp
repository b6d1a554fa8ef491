#include "base/languages.h"

#include <utility>
#include "base/text.h"
#include "base/words.h"
#include "entry/conversion/expressions.h"
#include "entry/conversion/line_converter.h"
#include "entry/conversion/scan.h"
#include "outline/source_scan.h"

namespace {

using scan::npos;

std::string Inside(std::string_view text, size_t open) {
  return std::string(Trim(text.substr(open + 1, text.size() - open - 2)));
}

std::string WithText(std::string_view name, std::string_view text) {
  return std::string(name).append(text.empty() ? "" : " // ").append(text);
}

}  // namespace

void LineConverter::CheckMemberCall(std::string& name) {
  const MemberAccess access = ExtractMemberAccessObject(name, false, language);
  if (access.object.empty() || access.object == name) return;
  if (access.operation == MemberOperator::Arrow && !access.member.empty()) state.isCall = true;
  if (access.operation == MemberOperator::Dot && Is(IsPascalLanguage) && state.Kind() == nkClass &&
      EqualsNoCase(access.member, "create")) {
    name = std::string(access.object);
    Set(nsTrans, false);
    Set(nsStatic, false);
    return;
  }
  if (state.isCall) Set(nsStatic, !context.isDeclared || !context.isDeclared(access.object));
}

void LineConverter::RecordCallName(std::string name, std::string_view rest) {
  const EntryState before = state;
  CheckMemberCall(name);
  Record(name.append(rest));
  state = before;
}

std::string LineConverter::ConvertKeywordLine(std::string_view text) {
  if (text.starts_with("extern\"C\""))
    return state.trunk = TrunkKind::Func, "extern // \"C\"" + std::string(text.substr(9));
  const size_t blank = scan::FindTopLevel(" ", text);
  if (blank == npos || !IsKeyword(text.substr(0, blank))) return std::string(text);
  state.trunk = TrunkKind::Func;
  return scan::Head(text, blank) + " // " + scan::Tail(text, blank);
}

std::string LineConverter::ConvertExpression(std::string_view name, std::string_view text, Role role, bool record) {
  if (text.empty()) return std::string(name);
  const bool isTarget = role == Role::Target;
  const Variable variable = FindFirstVariable(text, language, isTarget);
  if (!variable) {
    if (name.empty()) return std::string(text);
    if (isTarget) return ComposeNodeText(name, text, language);
    return std::string(name).append(scan::IsIdentifier(text) ? " " : " // ").append(text);
  }
  const std::string before = scan::Head(text, variable.start), after = scan::Tail(text, variable.end);
  const scan::Group group = scan::SplitGroup(after);
  if (!group.group.empty()) {
    std::string left = WithText(name, before);
    if (isTarget && !before.empty()) left = ComposeNodeText(name, group.isWhole ? before : std::string(text), language);
    if (!group.isWhole && !(isTarget && !before.empty())) {
      left = before.empty() ? ComposeNodeText(name, group.rest, language) : WithText(name, before) + "  " + group.rest;
    }
    const bool isArray = IsBasicLanguage(language) && context.isLeafName && context.isLeafName(variable.name);
    if (record && !name.empty()) isTarget ? Record(left) : RecordCallName(left);
    if (isArray) {
      state.MakeLeaf(nkIn);
    } else if (record) {
      state.MakeTrunk(TrunkKind::Func);
      state.direction = nkIn;
      state.isCall = true;
      Set(nsTrans);
    }
    return variable.name + (group.group == "()" ? "" : group.group);
  }
  if (isTarget) {
    const std::string assigned = std::string(name) + " = " + variable.name;
    if (!before.empty() && !after.empty()) return ComposeNodeText(name, text, language);
    return before.empty() && after.empty() ? assigned : assigned + " //  " + before + after;
  }
  const std::string called = (name.empty() ? "" : std::string(name) + " ") + variable.name;
  if (!before.empty() && !after.empty()) return called + " // " + before + "  " + after;
  return WithText(called, before + after);
}

std::string LineConverter::ConvertCallLine(std::string text) {
  if (context.parentIsClass && !state.leaf) {
    const std::string scope = context.parentName + "::";
    if (text.starts_with(scope)) {
      text.erase(0, scope.size());
      Set(nsTrans);
    } else if (const size_t at = text.find(scope + "operator"); at != npos && at + scope.size() + 8 == text.size()) {
      text = scan::Head(text, at) + " operator";
      Set(nsTrans);
    }
  }
  text = std::string(Trim(text));
  if (Is(IsPascalLanguage) && state.Kind() == nkClass && StartsWithNoCase(text, "type ")) text.erase(0, 5);
  if (!state.leaf && !has.object && IsKeyword(text)) state.trunk = TrunkKind::Func;
  if (const std::string lowered = LowerCase(text); lowered.ends_with(" do")) {
    text.resize(text.size() - (lowered.ends_with(" // do") ? 6 : 3));
    state.trunk = TrunkKind::Func;
  }
  const size_t blank = text.find(' ');
  for (const std::string_view word : {"return", "throw"}) {
    if (!StartsWithNoCase(text, std::string(word) + " new ")) continue;
    state.trunk = TrunkKind::Func;
    Record(std::string(word));
    state.trunk = TrunkKind::Class;
    text = scan::Tail(text, blank);
    break;
  }
  const size_t created = text.find(".new(");
  if (!Is(IsPascalLanguage) && (StartsWithNoCase(text, "new ") || (created != npos && Is(IsRubyLanguage)))) {
    text = ConvertNew(StartsWithNoCase(text, "new ") ? scan::Tail(text, 4)
                                                     : text.substr(0, created) + text.substr(created + 4));
    if (context.parentIsClass && context.startsMembers) {
      Record(text);
      state.trunk = TrunkKind::Func;
      text = "_commentout // needed to separate classes";
    }
  } else if (const size_t open = scan::FindUnquoted("(", text);
             open != npos && open > 0 && scan::FindClosing(text, open) + 1 == text.size()) {
    std::string name = scan::Head(text, open);
    if (Is(IsRubyLanguage) && name.ends_with(".new")) {
      name.resize(name.size() - 4);
      state.MakeTrunk(TrunkKind::Class);
    }
    if (scan::IsIdentifier(name)) {
      state.isCall = true;
      text = ConvertExpression(name, Inside(text, open), Role::Callee);
    }
  }
  for (const std::string_view end : {"}", ";", "//"}) {
    if (end == ";" && IsBasicLanguage(language)) continue;  // Print "a";
    if (text.ends_with(end) && scan::FindTopLevel(end, text) + end.size() == text.size()) {
      text = scan::Head(text, text.size() - end.size());
    }
  }
  const std::string_view head = std::string_view(text).substr(0, text.find(' '));
  if (Is(IsJavaLanguage) && !has.publicWord && !(state.signs & (nsPrivate | nsProtected | nsPublic)) && !state.isCall &&
      !state.leaf && !head.empty() && !IsKeyword(head)) {
    Set(nsPublic);
  }
  if (Is(IsPascalLanguage) && !directives_.empty()) {
    text += (Contains(text, "//") ? " " : " // ") + std::exchange(directives_, {});
  }
  return text;
}

// What follows "new": a call of a constructor, or an array.
std::string LineConverter::ConvertNew(std::string text) {
  state.trunk = TrunkKind::Class;
  if (scan::IsIdentifier(text)) {
    Set(nsTrans, false);
    return text;
  }
  const size_t open = text.find('('), bracket = text.find('[');
  if (open != npos && open < bracket && scan::FindClosing(text, open) + 1 == text.size()) {
    state.isCall = true;
    const std::string name = scan::Head(text, open), arguments = Inside(text, open);
    return ConvertExpression(name, arguments, Role::Callee);
  }
  const size_t end = scan::FindClosing(text, bracket);
  if (end == npos) return text;
  state.isCall = true;
  const std::string index(Trim(std::string_view(text).substr(bracket + 1, end - bracket - 1)));
  const std::string type = scan::Head(text, bracket), values = scan::Tail(text, end + 1);
  const std::string initializer = (values.starts_with('{') ? " " : "") + values;
  if (index.empty() && values.size() > 2 && values.ends_with('}')) {
    // What is put into the new array comes first.
    const std::string value(Trim(std::string_view(values).substr(1, values.size() - 2)));
    const size_t group = value.find('(');
    const bool isObject =
        value.starts_with("new ") && group != npos && scan::FindClosing(value, group) + 1 == value.size();
    if (isObject || scan::IsIdentifier(value)) Record(type + " // [] {  }");
    if (isObject) {
      const std::string name(Trim(std::string_view(value).substr(4, group - 4))), arguments = Inside(value, group);
      if (!scan::IsIdentifier(arguments)) return WithText(name, arguments);
      Record(name);
      state.MakeLeaf(nkIn);
      return arguments;
    }
    if (scan::IsIdentifier(value)) {
      state.MakeLeaf(nkIn);
      return value;
    }
  }
  if (scan::IsIdentifier(index)) return type + " " + index + " // [  ]" + initializer;
  return type + " // [" + index + "]" + initializer;
}
