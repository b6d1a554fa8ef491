#include "base/text.h"
#include "entry/parts/expressions.h"
#include "entry/parts/line_converter.h"
#include "outline/source_scan.h"
#include "outline/text_scan.h"

void LineConverter::CheckMemberCall(std::string_view name) {
  const MemberAccess access = ExtractMemberAccessObject(name, false, language);
  if (access.object.empty()) return;
  if (access.operation == MemberOperator::Arrow && !access.member.empty()) state.isCall = true;
  if (state.isCall) Set(nsStatic, !context.isDeclared || !context.isDeclared(access.object));
}

void LineConverter::RecordCallName(std::string name, std::string_view rest) {
  const EntryState before = state;
  CheckMemberCall(name);
  Record(name.append(rest));
  state = before;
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
    if (!name.empty() && !LeavesPlace(group.rest, language)) return ComposeNodeText(name, text, language);
    std::string left = WithText(name, before);
    if (isTarget && !before.empty()) {
      left = ComposeNodeText(name, group.isWhole ? before : std::string(text), language);
    } else if (!group.isWhole) {
      left = before.empty() ? ComposeNodeText(name, group.rest, language) : left + "  " + group.rest;
    }
    const bool isArray = IsBasicLanguage(language) && context.isLeafName && context.isLeafName(variable.name);
    if (record && !name.empty()) isTarget ? Record(left) : RecordCallName(left);
    if (isArray) {
      state.SetKind(nkIn);
    } else if (record) {
      state.SetKind(nkFunc);
      state.direction = nkIn;
      state.isCall = true;
      Set(nsTrans);
    }
    return variable.name + (group.group == "()" ? "" : group.group);
  }
  if (isTarget) {
    const bool isOneSided = before.empty() || after.empty();
    if (!isOneSided || !LeavesPlace(before + after, language)) return ComposeNodeText(name, text, language);
    return std::string(name) + " = " + variable.name + " //  " + before + after;
  }
  const std::string called = (name.empty() ? "" : std::string(name) + " ") + variable.name;
  if (!before.empty() && !after.empty()) return called + " // " + before + "  " + after;
  return WithText(called, before + after);
}

static bool TakeNew(LineConverter& c, std::string& text) {
  const std::string behind = scan::Tail(text, BehindBracket(text, text.find('(')));
  if (behind.starts_with('.') || behind.starts_with("->")) return false;  // "new Pie(ctx).show" calls what it makes
  const size_t created = c.Is(IsRubyLanguage) ? text.find(".new(") : npos;
  const bool isWord = StartsWithNoCase(text, "new ");
  if (c.Is(IsPascalLanguage) || (!isWord && created == npos)) return false;
  text = c.ConvertNew(isWord ? scan::Tail(text, 4) : text.substr(0, created) + text.substr(created + 4));
  if (!c.context.startsMembers) return true;
  c.Record(text);
  c.state.trunk = nkFunc;
  text = "_commentout // needed to separate classes";
  return true;
}

static void TakeCall(LineConverter& c, std::string& text) {
  if (TakeNew(c, text)) return;
  const size_t open = PosOutsideQuotes("(", text);
  const std::string name = scan::Head(text, open);
  if (!scan::IsIdentifier(name) || FindClosing(text, open) + 1 != text.size()) return;
  c.state.isCall = true;
  text = c.ConvertExpression(name, scan::Inside(text, open), LineConverter::Role::Callee);
}

std::string LineConverter::ConvertCallLine(std::string text) {
  text = std::string(Trim(text));
  const std::string scope = context.parentName + "::";
  if (context.parentIsClass && !state.leaf && text.starts_with(scope)) {  // a member is named without its class there
    text.erase(0, scope.size());
    Set(nsTrans);
  }
  if (const std::string lowered = LowerCase(text); lowered.ends_with(" do")) {
    text.resize(text.size() - (lowered.ends_with(" // do") ? 6 : 3));
    state.trunk = nkFunc;
  }
  // The object is made before the statement that takes it.
  if (StartsWithNoCase(text, "return new ") || StartsWithNoCase(text, "throw new ")) {
    const std::string word = LowerCase(text.substr(0, text.find(' ')));
    state.trunk = nkFunc;
    Record(word);
    state.trunk = nkClass;
    text = scan::Tail(text, word.size());
  }
  TakeCall(*this, text);
  for (const std::string_view end : {"}", ";", "//"}) {
    if (end == ";" && Is(IsBasicLanguage)) continue;  // Print "a";
    if (scan::FindTopLevel(end, text) + end.size() == text.size()) scan::DropEnd(text, end);
  }
  return text;
}

// What follows "new": a call of a constructor, or an array.
std::string LineConverter::ConvertNew(std::string text) {
  state.trunk = nkClass;
  const size_t open = text.find('('), bracket = text.find('[');
  if (open < bracket && FindClosing(text, open) + 1 == text.size()) {
    state.isCall = true;
    return ConvertExpression(scan::Head(text, open), scan::Inside(text, open), Role::Callee);
  }
  const size_t end = FindClosing(text, bracket);
  if (end == npos) return text;
  state.isCall = true;
  const std::string index = scan::Inside(text, bracket), type = scan::Head(text, bracket),
                    values = scan::Tail(text, end + 1);
  const std::string initializer = (values.starts_with('{') ? " " : "") + values;
  if (index.empty() && values.size() > 2 && values.ends_with('}')) {
    // What is put into the new array comes first.
    std::string value = scan::Inside(values, 0);
    const size_t group = value.find('(');
    const bool isObject = value.starts_with("new ") && FindClosing(value, group) + 1 == value.size();
    if (isObject || scan::IsIdentifier(value)) Record(type + " // [] {  }");
    if (isObject) {
      const std::string name(Trim(std::string_view(value).substr(4, group - 4)));
      value = scan::Inside(value, group);
      if (!scan::IsIdentifier(value)) return WithText(name, value);
      Record(name);
    }
    if (scan::IsIdentifier(value)) {
      state.SetKind(nkIn);
      return value;
    }
  }
  if (scan::IsIdentifier(index)) return type + " " + index + " // [  ]" + initializer;
  return type + " // [" + index + "]" + initializer;
}
