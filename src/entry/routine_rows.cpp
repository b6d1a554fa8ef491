// Routines: what they take stands below them, "int add(int a, int b = 2) {" is "add () // int" with "a (in) & // int"
// and "b (in) & // int  2".
#include <algorithm>

#include "base/modifiers.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/node_titles.h"
#include "entry/row_rules.h"

namespace {

constexpr size_t npos = std::string_view::npos;

std::string Joined(std::string_view left, std::string_view right, std::string_view gap = " ") {
  return std::string(left).append(left.empty() || right.empty() ? "" : gap).append(right);
}

StatementRow Argument(std::string_view name, std::string text = {}, uint32_t signs = 0) {
  return {std::string(name).append(NodeKindSuffixes[nkIn]) + GetItemDlgSignSuffix(signs | nsArgument), std::move(text)};
}

// --- Types before names: the C family and Java

// Where the parameters stand: "static int add(int a) {", "Foo<T>::~Foo() {". 0: it declares none.
size_t ParametersOf(const StatementTerms& terms) {
  AngleDepth angles;
  for (size_t at = 1; at < terms.Count(); ++at) {
    const std::string_view term = terms[at], before = terms[at - 1];
    if (before == "operator") continue;  // "operator<(int a)", "operator()(int a)"
    const bool isAttribute = before.starts_with("__") || HasWord(" alignas decltype ", before);
    if (angles.Behind(term) > 0 || (IsGroup(term) && isAttribute)) continue;
    const bool isOperator = terms.Find(" operator ") < at;
    if (IsGroup(term)) return IsName(before) || before == ">" || isOperator ? at : 0;
    if (before == "extern" && term.starts_with('"')) continue;  // extern "C"
    if (!isOperator && !IsName(term) && !IsGroup(term, '[') && !HasWord(" < > >> * ** & && :: . ~ ? @ ", term))
      return 0;
  }
  return 0;
}

// "const std::string& name = x": signs tell that it is constant and a reference.
StatementRow Parameter(std::string_view parameter, int language, bool hasSigns) {
  std::vector<StatementRow> none;
  const StatementTerms terms(parameter, language);
  const size_t name = DeclaredName({terms, language, {}, false, none});
  const FunctionPointer function = FunctionPointerOf(terms);
  if (!function.name.empty()) return Argument(function.name, function.type);
  if (name == 0 || IsBuiltinTypeName(terms[name], language)) return Argument(parameter);  // "void", "unsigned int"
  const size_t equals = std::min(terms.Find(" = ", name), terms.Count());
  const std::string value = equals < terms.Count() ? "  " + terms.From(equals + 1) : "";
  std::string type = WithoutGap(terms.Until(name)) + std::string(terms.Between(name + 1, equals));
  uint32_t signs = 0;
  if (hasSigns && IsCOrCppLanguage(language) && !IsCSharpLanguage(language)) {
    if (type.starts_with("const ")) signs |= nsConst, type.erase(0, 6);
    if (type.ends_with('&') && !type.ends_with("&&")) signs |= nsFinal, type.pop_back();
  } else if (hasSigns && IsJavaLanguage(language) && type.starts_with("final ")) {
    signs |= nsFinal, type.erase(0, 6);
  }
  return Argument(terms[name], type + value, signs);
}

// Where the name begins that stands before this place: "Get<T>", "Foo::~Foo", "@Test".
size_t BeginOfName(const StatementTerms& terms, size_t end) {
  if (const size_t word = terms.Find(" operator "); word < end) {
    size_t name = word;
    while (name > 1 && terms[name - 1] == "::") name -= 2;
    return name;
  }
  size_t name = end - 1;
  if (terms[name] == ">") {
    for (int angles = 1; name > 0 && angles > 0;) {
      --name;
      angles += (terms[name] == ">") - (terms[name] == "<");
    }
    name -= name > 0;
  }
  while (name > 0 && HasWord(" :: . ~ @ ", terms[name - 1])) {
    const bool isPrefix = HasWord(" ~ @ ", terms[name - 1]) || name == 1;
    name -= isPrefix ? 1 : 2;
  }
  return name;
}

}  // namespace

void AddRoutine(const TypedStatement& s) {
  constexpr std::string_view kStatements = " await case catch delete else goto new return throw using yield ";
  StatementTerms terms = s.terms;
  const std::vector<StatementRow> types = TakeTemplateTypes(terms, s.language);
  const size_t group = ParametersOf(terms);
  if (group == 0 || HasWord(kStatements, terms[0]) || !ControlHeadOf(terms.From(0), s.language).word.empty()) return;
  const size_t name = BeginOfName(terms, group);
  Declared routine{std::string(terms.Between(name, group)), nkFunc, WithoutGap(terms.Until(name))};
  if (terms[name] == "operator") {  // "operator int" gives an int
    const bool isCSharp = s.Is(IsCSharpLanguage);
    routine.name =
        (IsName(terms[name + 1]) && !isCSharp ? "operator_" : "") + std::string(terms.Between(name + 1, group));
    if (isCSharp) routine.type = terms.Until(name + 1);
  }
  bool isCall = name == 0 && !s.opensBlock;  // "static_assert(a)", but not "Shape(int a)"
  bool isPlain = true;                       // "TEST(a, b)"
  for (const std::string& parameter : ItemsOf(Inside(terms[group]), s.language)) {
    routine.below.push_back(Parameter(parameter, s.language, s.place.isDeclared));
    const std::string type = parameter.substr(parameter.find_last_of(" *&>]") + 1);
    const bool isNamed = !routine.below.back().text.empty();  // "f(a, b)" is given them
    if (isNamed) isCall = false;
    if (Contains(parameter, " ") || Contains(parameter, "=") || Contains(parameter, "(")) isPlain = false;
    if (s.place.isDeclared || isNamed || type.empty() || type == "...") continue;
    if (!IsBuiltinTypeName(type, s.language)) return;
  }
  if (name == 0 && !s.opensBlock && !s.place.isDeclared) return;  // "show(a * b)"
  if (isCall && !isPlain) s.Add(routine.name, nkFunc, Inside(terms[group]));
  routine.below.insert(routine.below.end(), types.begin(), types.end());
  std::string behind = terms.From(group + 1);
  if (behind == "const" || behind.starts_with("const ")) {
    routine.signs |= nsConst;
    behind = TrimLeft(std::string_view(behind).substr(5));
  }
  if (s.Is(IsJavaLanguage) && behind.starts_with("throws ")) {
    for (const std::string& thrown : ItemsOf(behind.substr(7), s.language))
      routine.below.push_back({thrown + std::string(NodeKindSuffixes[nkClass]) + GetItemDlgSignSuffix(nsThrows), {}});
    behind.clear();
  }
  const bool isPure = behind == "= 0";
  if (isPure) behind.clear();
  const bool isMade = behind.starts_with(':') && !behind.starts_with("::");  // "Foo(int a) : a(a)"
  if (isMade) behind = TrimLeft(std::string_view(behind).substr(1));
  const bool isApart =
      isMade || behind.starts_with("where ") || behind.starts_with("default ");  // "int size() default 5"
  routine.behind = (isApart ? "  " : "") + behind;
  // The "const" of "const char* name()" belongs to the type.
  const uint32_t leftOut = s.Is(IsCSharpLanguage) ? 0u : uint32_t{nsConst};
  for (const std::string_view word : {"virtual ", "abstract "}) {  // which another kind of row says
    const size_t at = (routine.type + " ").find(word);             // all of it before "~Shape()"
    if (at == npos || (at > 0 && routine.type[at - 1] != ' ')) continue;
    Declared open = routine;
    open.kind = nkVirtual;
    open.type.erase(at, word.size());
    if (isPure || (s.Is(IsCSharpLanguage) && word == "abstract ")) open.signs |= nsInterface;
    AddDeclared(s, open, leftOut);
    open.type = routine.type;
    AddDeclared(s, open, leftOut);
  }
  AddDeclared(s, routine, leftOut);
}

// --- Scripts, where a word tells that a routine is defined

namespace {

// "$a = 5", "?int $b", "a: int", "{ a, b } = {}"
StatementRow ScriptParameter(std::string_view parameter, int language) {
  const StatementTerms terms(parameter, language);
  const size_t equals = std::min(terms.Find(" = "), terms.Count());
  const std::string value = equals < terms.Count() ? "  " + terms.From(equals + 1) : "";
  size_t name = 0;
  if (IsPhpLanguage(language)) {
    while (name + 1 < equals && !terms[name].starts_with('$') && !HasWord(" & ... ", terms[name])) ++name;
  }
  return Argument(terms.Between(name, equals), terms.Until(name) + value);
}

}  // namespace

void AddScriptRoutine(const TypedStatement& s) {
  constexpr std::string_view kDefines = " def function sub ", kAccessors = " get set ";
  StatementTerms terms = s.terms;
  size_t word = 0;
  const auto isBefore = [&](std::string_view each) {
    return IsModifier(each, s.language) || HasWord(kAccessors, each);
  };
  while (isBefore(terms[word]) && !IsGroup(terms[word + 1])) ++word;
  const bool hasWord = HasWord(kDefines, terms[word]);
  const bool isMethod = s.Is(IsJavaScriptLanguage | IsPhpLanguage) && s.place.isInClass && s.opensBlock;
  if (!hasWord && !isMethod) return;
  size_t name = word + hasWord;
  const bool isGenerator = hasWord && terms[name] == "*";
  name += isGenerator;
  size_t group = name;
  while (group < terms.Count() && !IsGroup(terms[group])) ++group;
  const bool isBare = s.Is(IsRubyLanguage) && group > name + 1 && terms.HasGapBefore(name + 1);  // "def f a, b"
  size_t end = isBare ? name + 1 : group;
  if (end == name || (s.Is(IsJavaScriptLanguage) && group == terms.Count())) return;
  Declared routine{std::string(terms.Between(name, end)), nkFunc, terms.Until(word)};
  if (isGenerator || (hasWord && word > 0 && s.Is(IsJavaScriptLanguage) && HasWord(" async ", terms[word - 1])))
    routine.type = terms.Until(name);  // "async function*"
  std::string behind = terms.From(group + 1);
  const std::string given = isBare ? terms.From(end) : group < terms.Count() ? Inside(terms[group]) : "";
  // "($$)" and "($x, $y = 2)" say more than names do.
  if (s.Is(IsPerlLanguage) && !given.empty()) {
    const bool isPrototype = given.find_first_not_of("$@%&*;\\[]_+ ") == npos || Contains(given, "=");
    if (isPrototype) behind = Joined("(" + given + ")", behind);
  }
  if (!s.Is(IsPerlLanguage) || behind.empty()) {
    for (const std::string& parameter : ItemsOf(given, s.language))
      routine.below.push_back(ScriptParameter(parameter, s.language));
  }
  const bool isSign = behind == ": static";  // which would be that of the method
  if (s.Is(IsPhpLanguage) && behind.starts_with(':') && !isSign) behind = TrimLeft(std::string_view(behind).substr(1));
  routine.behind = behind;
  if (s.Is(IsPhpLanguage) && (routine.type + " ").starts_with("abstract ")) {
    routine.type.erase(0, 9);
    routine.kind = nkVirtual;
  }
  AddDeclared(s, routine);
  if (!s.Is(IsPerlLanguage)) return;
  routine.signs = nsStatic;  // in a class it would get an object
  AddDeclared(s, routine);
}

void AddBasicRoutine(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  size_t word = 0;
  while (IsModifier(terms[word], s.language)) ++word;
  const std::string kind = LowerCase(terms[word]);
  if (!HasWord(" function property sub ", kind)) return;
  size_t name = word + 1;
  const std::string accessor = kind == "property" ? LowerCase(terms[name++]) : "";
  if (!IsName(terms[name])) return;
  const size_t group = IsGroup(terms[name + 1]) ? name + 1 : npos;
  const size_t behind = group == npos ? name + 1 : group + 1;
  const bool hasResult = EqualsNoCase(terms[behind], "as");
  Declared routine{std::string(terms[name]), nkFunc, terms.Until(word), hasResult ? terms.From(behind + 1) : ""};
  const bool hasValue = kind == "function" || accessor == "get";  // which scripts give no type
  if (hasValue && !hasResult && s.Is(IsVbScriptLanguage)) routine.behind = "Variant";
  for (const std::string& parameter : ItemsOf(group == npos ? "" : Inside(terms[group]), s.language)) {
    StatementTerms parts(parameter, s.language);
    const bool isArray = EqualsNoCase(parts[0], "paramarray") && IsGroup(parts[2]);
    if (isArray) {
      routine.below.push_back(Argument(parts[1], parts.Count() > 4 ? parts.From(4) : "Variant", nsPrivate));
      continue;
    }
    if (EqualsNoCase(parts[0], "optional")) parts.DropFirst();  // its value says so
    const bool isByValue = EqualsNoCase(parts[0], "byval");
    const size_t equals = std::min(parts.Find(" = "), parts.Count());
    const std::string value = equals < parts.Count() ? "  " + parts.From(equals + 1) : "";
    const bool isTyped = EqualsNoCase(parts[isByValue + 1], "as");
    if (!isTyped && equals > size_t(isByValue) + 1) return;
    routine.below.push_back(Argument(parts[isByValue],
                                     std::string(isTyped ? parts.Between(isByValue + 2, equals) : "") + value,
                                     isByValue ? uint32_t{nsFinal} : 0u));
  }
  if (kind == "property") routine.signs |= nsTrans;
  if (accessor == "set") routine.behind = Joined(routine.behind, "Set");
  AddDeclared(s, routine);
}

void AddAccessors(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  const size_t group = terms.Count() - 1;
  const bool hasList = !s.opensBlock && IsGroup(terms[group], '{');  // "{ get; private set; }"
  size_t name = hasList ? group - 1 : group;
  if (IsGroup(terms[name], '[')) --name;  // "int this[int i] { get; }"
  constexpr std::string_view kOthers = " ( = : => class delegate enum event interface namespace new record struct ";
  if (!s.place.isInClass || (!s.opensBlock && !hasList) || name == 0 || !IsName(terms[name]) ||
      terms.Find(kOthers) != npos)
    return;
  Declared property{std::string(terms.Between(name, hasList ? group : group + 1)), nkFunc, terms.Until(name)};
  for (std::string_view each : Split(hasList ? Inside(terms[group]) : "", ";")) {
    each = Trim(each);
    if (each.empty()) continue;
    if (!HasWord(" get init set ", each)) return;
    property.below.push_back({std::string(each).append(NodeKindSuffixes[nkOut]), {}});
  }
  AddDeclared(s, property);
}
