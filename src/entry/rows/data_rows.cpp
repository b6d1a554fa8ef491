// Data: "int n = 5" is "n (out) // int  5", "total += x" is "total (inout) // += x".
#include <algorithm>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "entry/rows/row_rules.h"

size_t BehindNotes(const StatementTerms& terms, int language) {
  size_t at = 0;
  while (IsJavaLanguage(language) && terms[at] == "@" && terms[at + 1] != "interface")
    at += IsGroup(terms[at + 2]) ? 3 : 2;
  while (IsCSharpLanguage(language) && IsGroup(terms[at], '[')) ++at;
  return at;
}

size_t DeclaredName(const StatementTerms& terms, int language) {
  constexpr std::string_view kWordsOfScripts = " const global let local my our state static var ";
  constexpr std::string_view kNoTypes =
      " co_await co_return co_yield delete else emit goto new not return sizeof throw yield ";
  size_t type = terms[0] == "export" && IsJavaScriptLanguage(language) ? 1 : 0;
  const bool declares =
      HasWord(kWordsOfScripts, terms[type]) || (IsPhpLanguage(language) && IsModifier(terms[type], language));
  if ((IsPythonLanguage | IsRubyLanguage)(language) || (IsScriptLanguage(language) && !declares)) return 0;
  type += BehindNotes(terms, language);
  if (!IsName(terms[type]) || HasWord(kNoTypes, terms[type])) return 0;
  AngleDepth depth;
  for (size_t at = type; at < terms.Count(); ++at) {
    size_t behind = at + 1;
    while (IsGroup(terms[behind], '[')) ++behind;
    const std::string_view term = terms[at], next = terms[behind];
    const int angles = depth.Behind(term);
    if (angles < 0) return 0;
    if (angles > 0) continue;
    const std::string_view before = at > 0 ? terms[at - 1] : "";
    // "union { int i; float f; } u"
    const bool isMembers = IsGroup(term, '{') && IsTypeWord(before, language) && IsCOrCppLanguage(language);
    if (isMembers) continue;
    const bool endsType =
        IsName(before) || HasWord(" * ** & && > >> >>> ? ... ", before) || IsGroup(before, '[') || IsGroup(before, '{');
    const bool endsName = next.empty() || HasWord(" , = : ", next) || IsGroup(next, '{') ||
                          (IsCppLanguage(language) && IsGroup(next) && Contains(",", terms[at + 2]));
    const bool isList =
        at == type + 1 && DeclaresLists(language) && Contains("([{", term.substr(0, 1));  // "const {a, b} = c"
    if ((IsName(term) || isList) && endsType && endsName) return at;
    if (!IsName(term) && !HasWord(" :: . * ** & && < > >> >>> ? ... ", term) && !IsGroup(term, '[')) return 0;
  }
  return 0;
}

// "int x, *p" declares both.
static bool DeclaresSeveral(const StatementTerms& terms, size_t name) {
  for (size_t at = name; at < terms.Count(); ++at) {
    const size_t behind = terms.HasGapBefore(at) ? at : terms.BehindAngles(at);  // "new Map<A, B, C>()"
    if (behind < terms.Count()) at = behind;
    if (terms[at] != ",") continue;
    size_t next = at + 1;
    while (HasWord(" * & ", terms[next])) ++next;
    const std::string_view after = terms[next + 1];
    if (IsName(terms[next]) && (after.empty() || HasWord(" , = ", after) || IsGroup(after, '['))) return true;
  }
  return false;
}

Declared FunctionPointerOf(const StatementTerms& terms) {
  size_t at = 1;
  while (at < terms.Count() && !IsGroup(terms[at])) ++at;
  const GivenValue value = ValueBehind(terms, at);
  if (!IsGroup(terms[at + 1]) || !terms[at].starts_with("(*") || value.begin != at + 2) return {};
  return {Inside(terms[at]).substr(1), nkOut, terms.Until(at) + " (*)" + std::string(terms[at + 1]), value.text};
}

void AddFunctionPointer(const TypedStatement& s) {
  const Declared pointer = FunctionPointerOf(s.terms);
  if (!pointer.name.empty()) s.Add(pointer.name, nkOut, pointer.type + pointer.behind);
}

void AddBehindColon(const TypedStatement& s) {
  const size_t colon = s.terms.Find(" : ");
  const bool isFirst = colon != npos && colon < s.terms.Find(" = lambda ");
  if (!isFirst || HasWord(" class def else finally try ", s.terms[0])) return;
  const GivenValue value = ValueBehind(s.terms, colon);
  s.Add(s.terms.Until(colon), nkOut, std::string(s.terms.Between(colon + 1, value.begin)) + value.text);
}

void AddDeclaration(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  const size_t name = DeclaredName(terms, s.language);
  if (name == 0) return;
  const std::string type = terms.Until(name);
  if (!s.Is(IsPerlLanguage) && DeclaresSeveral(terms, name)) return s.Add(terms.From(name), nkOut, type);
  if (IsGroup(terms[name + 1]))  // "Point p(1, 2)"
    return s.Add({std::string(terms[name]) + " (out) ~", type + "  " + Inside(terms[name + 1])});
  const GivenValue value = ValueBehind(terms, name);
  const std::string behind(terms.Between(name + 1, value.begin));
  if (s.place.isDeclared) AddDeclared(s, {std::string(terms[name]), nkOut, WithoutGap(type) + behind, value.text});
  s.Add(terms[name], nkOut, type + behind + value.text);
  s.Add(terms.Until(value.begin).substr(type.size() + 1), nkOut, type + value.text);
}

void AddArrowMember(const TypedStatement& s) {
  const size_t arrow = s.terms.Find(" => ");
  if (arrow == npos || arrow < 2) return;
  const size_t name = IsGroup(s.terms[arrow - 1]) || IsGroup(s.terms[arrow - 1], '[') ? arrow - 2 : arrow - 1;
  if (name > 0 && s.terms.Find(" = += -= ") > arrow && IsName(s.terms[name]))
    s.Add(s.terms.From(name), nkOut, s.terms.Until(name));
}

void AddField(const TypedStatement& s) {
  if (s.place.isInClass && !s.opensBlock && s.terms.Count() == 1 && IsName(s.terms[0])) s.Add(s.terms[0], nkOut);
}

void AddAssignment(const TypedStatement& s) {
  constexpr std::string_view kCompound =
      " += -= x= *= /= %= &= |= ^= <<= >>= >>>= **= //= &&= ||= \?\?= .= ~= @= := =~ ";
  if (s.terms[0] == "def") return;  // "def twice(x) = x * 2"
  const size_t equals = s.terms.Find(" = "), compound = s.terms.Find(kCompound);
  if (s.terms.Find(" , ") < std::min(equals, compound) && !s.Is(AssignsLists)) return;
  // "next if $x =~ /a/" changes nothing.
  if (compound < equals && compound != s.terms.EndOfCallee() && s.Is(IsPerlLanguage | IsRubyLanguage)) return;
  if (const size_t at = std::min(equals, compound); at != npos && at > 0) {
    const std::string target = s.terms.Until(at);
    at == equals ? s.Add(target, nkOut, "  " + s.terms.From(at + 1)) : s.Add(target, nkInOut, s.terms.From(at));
  } else if (const size_t shift = s.terms.Find(" << >> ");  // "list << x", "std::cout << x"
             shift == s.terms.EndOfCallee() && s.terms.HasGapBefore(shift + 1)) {
    s.Add(s.terms.Until(shift), nkOut, "  " + s.terms.From(shift + 1));
    s.Add(s.terms.Until(shift), nkInOut, s.terms.From(shift));
  }
}

void AddStep(const TypedStatement& s) {
  const size_t last = s.terms.Count() - 1;
  if (last > 0 && HasWord(" ++ -- ", s.terms[last])) s.Add(s.terms.Until(last), nkInOut, s.terms.From(last));
}

// "RED = 5", "HIGH(3)"
StatementRow EnumeratorRow(const StatementTerms& terms) {
  return RowOf(terms[0], nkOut, terms[1] == "=" ? "  " + terms.From(2) : terms.From(1));
}

void AddEnumerator(const TypedStatement& s) {
  if (IsName(s.terms[0]) && s.place.isElement) s.Add(EnumeratorRow(s.terms));
}

void AddItem(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  if (terms[1] == ":") s.Add(terms[0], nkOut, "  " + terms.From(2));
  size_t group = 0;
  while (group < terms.Count() && !IsGroup(terms[group])) ++group;
  if (terms[group + 1] != "{") return s.Add(terms.From(0), nkIn);
  s.Add(terms.Until(group), nkFunc);  // "get size() {"
  for (const std::string& parameter : ItemsOf(Inside(terms[group]), s.language))
    s.rows.back().below.push_back(ArgumentRow(parameter, s.language, true));
}

// "Dim a(3) As Integer", "Const kMax = 5", "Set o = New Foo"
void AddBasicData(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  if (const size_t target = terms.EndOfCallee(); terms[target] == "=") {  // "o.list(i) = 5"
    return s.Add(terms.Until(target), nkOut, "  " + terms.From(target + 1));
  }
  size_t access = 0;
  while (IsModifier(terms[access], s.language)) ++access;
  const std::string kind = LowerCase(terms[access]);
  const size_t first = access + HasWord(" const dim set withevents ", kind);
  if (IsGroup(terms[first])) return;  // "Set(v As Integer)" of a property
  const size_t end = IsGroup(terms[first + 1]) ? first + 2 : first + 1;
  const auto [equals, value] = ValueBehind(terms, end);
  const bool isTyped = EqualsNoCase(terms[end], "as");
  const bool isField = s.place.isDeclared && isTyped;  // "x As Long" in a type
  if ((first == 0 && equals != end && !isField) || (end < equals && !isTyped)) return;
  if (terms.Find(" , ", end) != npos) return;  // "Dim a, b" declares each in a row of its own
  const std::string type = (kind == "withevents" ? std::string(terms[access]) + " " : "") +
                           std::string(isTyped ? terms.Between(end + 1, equals) : "");
  const std::string index(terms.Between(first + 1, end)), gap = index.empty() || (type + value).empty() ? "" : "  ";
  uint32_t signs = TakeSigns(terms.Until(access), s.language).first;
  if (kind == "const") signs |= nsConst;
  if (kind == "set") signs |= nsSync;
  s.Add(terms[first], nkOut, index + gap + type + value, signs);
}
