// Routines: what they take stands below them, "int add(int a, int b = 2) {" is "add () // int" with "a (in) & // int"
// and "b (in) & // int  2".
#include <algorithm>
#include <optional>

#include "base/modifiers.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/rows/row_rules.h"
#include "outline/declarations.h"

namespace {

StatementRow Argument(std::string_view name, std::string text = {}, uint32_t signs = 0) {
  return RowOf(name, nkIn, std::move(text), signs | nsArgument);
}

// --- Types before names: the C family and Java

// Where the parameters stand: "static int add(int a) {", "Foo<T>::~Foo() {". 0: it declares none.
size_t ParametersOf(const StatementTerms& terms, int language) {
  AngleDepth angles;
  for (size_t at = BehindNotes(terms, language) + 1; at < terms.Count(); ++at) {
    const std::string_view term = terms[at], before = terms[at - 1];
    if (before == "operator") continue;  // "operator<(int a)", "operator()(int a)"
    const bool isAttribute = before.starts_with("__") || HasWord(" alignas decltype ", before);
    if (angles.Behind(term) > 0 || (IsGroup(term) && isAttribute)) continue;
    const bool isOperator = terms.Find(" operator ") < at;
    if (IsGroup(term)) return IsName(before) || before == ">" || isOperator ? at : 0;
    if (before == "extern" && term.starts_with('"')) continue;  // extern "C"
    if (!isOperator && !IsName(term) && !IsGroup(term, '[') && !HasWord(" < > >> >>> * ** & && :: . ~ ? @ ", term))
      return 0;
  }
  return 0;
}

// "const std::string& name = x": signs tell that it is constant and a reference.
StatementRow Parameter(std::string_view parameter, int language) {
  const StatementTerms terms(parameter, language);
  const size_t name = DeclaredName(terms, language);
  const Declared function = FunctionPointerOf(terms);
  if (!function.name.empty()) return Argument(function.name, function.type);
  if (name == 0 || IsBuiltinTypeName(terms[name], language)) return Argument(parameter);  // "void", "unsigned int"
  const GivenValue value = ValueBehind(terms, name);
  std::string type = WithoutGap(terms.Until(name)) + std::string(terms.Between(name + 1, value.begin));
  uint32_t signs = 0;
  if (IsCOrCppLanguage(language) && !IsCSharpLanguage(language)) {
    if (type.starts_with("const ")) signs |= nsConst, type.erase(0, 6);
    if (type.ends_with('&') && !type.ends_with("&&")) signs |= nsFinal, type.pop_back();
  } else if (IsJavaLanguage(language) && type.starts_with("final ")) {
    signs |= nsFinal, type.erase(0, 6);
  }
  return Argument(terms[name], type + value.text, signs);
}

// Where the name begins that ends before this place: "Get<T>", "Foo::~Foo", "@Test".
size_t BeginOfName(const StatementTerms& terms, size_t end) {
  if (const size_t word = terms.Find(" operator "); word < end) {
    size_t name = word;
    while (name > 1 && terms[name - 1] == "::") name -= 2;
    return name;
  }
  size_t name = end - 1;
  if (terms[name] == ">") {
    for (AngleDepth angles; angles.Behind(terms[name]) < 0 && name > 0;) --name;  // from behind
    name -= name > 0;
  }
  while (name > 0 && HasWord(" :: . ~ @ ", terms[name - 1])) {
    const bool isPrefix = HasWord(" ~ @ ", terms[name - 1]) || name == 1;
    name -= isPrefix ? 1 : 2;
  }
  return name;
}

// The routine without its parameters. "operator int" gives an int.
Declared RoutineOf(const StatementTerms& terms, size_t group, int language) {
  const size_t name = BeginOfName(terms, group);
  if (terms[name] != "operator")
    return {std::string(terms.Between(name, group)), nkFunc, WithoutGap(terms.Until(name))};
  const std::string symbol(terms.Between(name + 1, group));
  if (IsCSharpLanguage(language)) return {symbol, nkFunc, terms.Until(name + 1)};
  return {(IsName(symbol) ? "operator_" : "") + symbol, nkFunc, WithoutGap(terms.Until(name))};
}

// Whether a parameter is a type without a name: "int", "unsigned int *", "...".
bool IsTypeAlone(std::string_view parameter, int language) {
  const std::string_view last = parameter.substr(parameter.find_last_of(" *&>]") + 1);
  return last.empty() || last == "..." || IsBuiltinTypeName(last, language);
}

// What stands behind the parameters: "const", "throws E", ": a(a)" of a constructor, "where T : A", "default 5".
void TakeEnding(Declared& routine, std::string_view ending, int language) {
  if (ending == "const" || ending.starts_with("const ")) {
    routine.signs |= nsConst;
    ending = TrimLeft(ending.substr(5));
  }
  if (IsJavaLanguage(language) && ending.starts_with("throws ")) {
    for (const std::string& thrown : ItemsOf(ending.substr(7), language))
      routine.below.push_back(RowOf(thrown, nkClass, {}, nsThrows));
    return;
  }
  const bool isMade = ending.starts_with(':') && !ending.starts_with("::");
  if (isMade) ending = TrimLeft(ending.substr(1));
  const bool isApart = isMade || ending.starts_with("where ") || ending.starts_with("default ");
  routine.behind = std::string(isApart ? "  " : "").append(ending);
}

// "virtual" and "abstract" are said by another kind of row, and by a sign that nothing is done here.
void AddVirtual(const TypedStatement& s, const Declared& routine, bool isPure) {
  for (const std::string_view word : {"virtual ", "abstract "}) {
    const size_t at = (routine.type + " ").find(word);  // all of it before "~Shape()"
    if (at == npos) continue;
    Declared open = routine;
    open.kind = nkVirtual;
    open.type.erase(at, word.size());
    if (isPure || (s.Is(IsCSharpLanguage) && word == "abstract ")) open.signs |= nsInterface;
    AddDeclared(s, open);
    open.type = routine.type;
    AddDeclared(s, open);
  }
}

}  // namespace

void AddRoutine(const TypedStatement& s) {
  constexpr std::string_view kStatements = " await case catch delete else goto new return throw using yield ";
  StatementTerms terms = s.terms;
  const std::vector<StatementRow> types = TakeTemplateTypes(terms, s.language);
  const size_t group = ParametersOf(terms, s.language);
  const bool isHiding = terms[0] == "new" && s.place.isInClass;  // "new void Hide()" of C#
  if (group == 0 || (HasWord(kStatements, terms[0]) && !isHiding) ||
      !ControlHeadOf(terms.From(0), s.language).word.empty())
    return;
  if (!s.place.isDeclared && !s.opensBlock && DeclaredName(terms, s.language) > 0) return;  // "Point p(1, 2)"
  Declared routine = RoutineOf(terms, group, s.language);
  const bool takesNothing = Trim(Inside(terms[group])) == "void" && s.place.isDeclared && s.Is(IsCOrCppLanguage);
  const std::vector<std::string> parameters =
      takesNothing ? std::vector<std::string>() : ItemsOf(Inside(terms[group]), s.language);
  for (const std::string& parameter : parameters) {
    routine.below.push_back(Parameter(parameter, s.language));
    const bool isNamed = !routine.below.back().text.empty();
    if (!s.place.isDeclared && !isNamed && !IsTypeAlone(parameter, s.language)) return;  // "f(a, b)" is given them
  }
  const bool hasNames = std::ranges::any_of(routine.below, [](const auto& row) { return !row.text.empty(); });
  const bool mayBeCall = BeginOfName(terms, group) == 0 && !s.opensBlock;
  if (mayBeCall && !s.place.isDeclared) return;  // "show(a * b)"
  const auto isValue = [](std::string_view parameter) { return parameter.find_first_of(" =(") != npos; };
  if (mayBeCall && !hasNames && std::ranges::any_of(parameters, isValue))  // "static_assert(a > 1)"
    s.Add(routine.name, nkFunc, Inside(terms[group]));
  routine.below.insert(routine.below.end(), types.begin(), types.end());
  const std::string ending = terms.From(group + 1);
  const bool isPure = ending == "= 0" || ending == "const = 0";
  TakeEnding(routine, std::string_view(ending).substr(0, ending.size() - (isPure ? 3 : 0)), s.language);
  if (takesNothing) routine.behind.append("  ").append(kTakesNothing);
  AddVirtual(s, routine, isPure);
  AddDeclared(s, routine);
}

// --- Scripts, where a word tells that a routine is defined

// "$a = 5", "?int $b", "a: int", "{ a, b } = {}"
static StatementRow ScriptParameter(std::string_view parameter, int language) {
  const std::string_view plain = IsJavaScriptLanguage(language) ? BehindHint(parameter) : parameter;
  std::string hint(parameter.substr(0, parameter.size() - plain.size()));
  const StatementTerms terms(plain, language);
  const GivenValue value = ValueBehind(terms);
  size_t name = 0;
  if (IsPhpLanguage(language)) {
    while (name + 1 < value.begin && !terms[name].starts_with('$') && !HasWord(" & ... ", terms[name])) ++name;
  }
  return Argument(hint.append(terms.Between(name, value.begin)), terms.Until(name) + value.text);
}

// Where a remark tells the type of a name, it stays before that: "/** @type {Box} */ box".
static std::vector<StatementRow> ScriptParameters(std::string_view given, int language) {
  std::vector<StatementRow> rows;
  for (const std::string& parameter : ItemsOf(given, language)) {
    const size_t end = given.find(parameter) + parameter.size();
    const std::string_view hinted = TrimLeft(given.substr(0, end));
    rows.push_back(ScriptParameter(IsJavaScriptLanguage(language) ? hinted : parameter, language));
    given = SplitAt(given.substr(end), ",").after;
  }
  return rows;
}

// "async function* load(a) {", "def f a, b", and the method "get size() {"
void AddScriptRoutine(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  const auto isBefore = [&](std::string_view each) {
    return IsModifier(each, s.language) || IsAccessorWord(each, s.language);
  };
  size_t word = 0;
  while (isBefore(terms[word]) && !IsGroup(terms[word + 1])) ++word;
  if (s.Is(IsPythonLanguage)) word = terms.Find(" def ");  // "@cached" and "async" stand before it
  const bool hasWord = HasWord(" def function sub ", terms[word]);
  const bool isMethod = s.Is(IsWebScriptLanguage) && s.place.isInClass && s.opensBlock;
  if (!hasWord && !isMethod) return;
  const bool givesSeveral = hasWord && terms[word + 1] == "*";
  const size_t name = word + hasWord + givesSeveral;
  size_t group = name;
  while (group < terms.Count() && !IsGroup(terms[group])) ++group;
  const bool isBare = s.Is(IsRubyLanguage) && group > name + 1 && terms.HasGapBefore(name + 1);
  const size_t end = isBare ? name + 1 : group;
  if (end == name || (s.Is(IsJavaScriptLanguage) && group == terms.Count())) return;
  const std::string given = isBare ? terms.From(end) : group < terms.Count() ? Inside(terms[group]) : "";
  // "($$)" and "($x, $y = 2)" of Perl say more than names do.
  const bool hasPrototype = s.Is(IsPerlLanguage) && !given.empty() &&
                            (given.find_first_not_of("$@%&*;\\[]_+ ") == npos || Contains(given, "="));
  const bool isAsync = word > 0 && terms[word - 1] == "async" && s.Is(IsJavaScriptLanguage);
  const bool keepsWord = hasWord && (isAsync || givesSeveral);
  Declared routine{std::string(terms.Between(name, end)), nkFunc, terms.Until(keepsWord ? name : word),
                   terms.From(group + 1)};
  if (hasPrototype) routine.behind = Joined("(" + given + ")", routine.behind);
  if (!s.Is(IsPerlLanguage) || routine.behind.empty()) routine.below = ScriptParameters(given, s.language);
  if (s.Is(IsPhpLanguage)) {
    const bool hasType = routine.behind.starts_with(':') && routine.behind != ": static";  // which would be a modifier
    if (hasType) routine.behind = TrimLeft(std::string_view(routine.behind).substr(1));
    if ((routine.type + " ").starts_with("abstract ")) routine.type.erase(0, 9), routine.kind = nkVirtual;
  }
  AddDeclared(s, routine);
  if (!s.Is(IsPerlLanguage)) return;
  routine.signs = nsStatic;  // in a class it would get an object
  AddDeclared(s, routine);
}

// --- Basic

// "Optional ByVal a As Long = 5", "ParamArray a()". Nothing for what stands otherwise.
static std::optional<StatementRow> BasicParameter(std::string_view parameter, int language) {
  StatementTerms terms(parameter, language);
  if (EqualsNoCase(terms[0], "paramarray") && IsGroup(terms[2]))
    return Argument(terms[1], terms.Count() > 4 ? terms.From(4) : "Variant", nsPrivate);
  if (EqualsNoCase(terms[0], "optional")) terms.DropFirst();  // its value says so
  const size_t name = EqualsNoCase(terms[0], "byval") ? 1 : 0;
  const GivenValue value = ValueBehind(terms);
  const bool isTyped = EqualsNoCase(terms[name + 1], "as");
  if (!isTyped && value.begin > name + 1) return std::nullopt;
  const std::string type(isTyped ? terms.Between(name + 2, value.begin) : "");
  return Argument(terms[name], type + value.text, name == 1 ? uint32_t{nsFinal} : 0u);
}

void AddBasicRoutine(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  size_t word = 0;
  while (IsModifier(terms[word], s.language)) ++word;
  const std::string kind = LowerCase(terms[word]);
  if (!HasWord(" function property sub ", kind)) return;
  size_t name = word + 1;
  const std::string accessor = kind == "property" ? LowerCase(terms[name++]) : "";
  const bool hasGroup = IsGroup(terms[name + 1]);
  const size_t behind = name + 1 + hasGroup;
  const bool hasResult = EqualsNoCase(terms[behind], "as");
  Declared routine{std::string(terms[name]), nkFunc, terms.Until(word), hasResult ? terms.From(behind + 1) : ""};
  const bool hasValue = kind == "function" || accessor == "get";  // which scripts give no type
  if (hasValue && !hasResult && s.Is(IsVbScriptLanguage)) routine.behind = "Variant";
  for (const std::string& parameter : ItemsOf(hasGroup ? Inside(terms[name + 1]) : "", s.language)) {
    const std::optional<StatementRow> row = BasicParameter(parameter, s.language);
    if (!row) return;
    routine.below.push_back(*row);
  }
  if (kind == "property") routine.signs |= nsTrans;
  if (accessor == "set") routine.behind = Joined(routine.behind, "Set");
  AddDeclared(s, routine);
}

StatementRow ArgumentRow(std::string_view typed, int language, bool isDeclared) {
  if (IsVrmlLanguage(language)) {  // "field SFBool on TRUE" of a prototype
    const StatementRow field = StatementRows(typed, language).front();
    return {ReplaceAll(field.title, "(out)", "(in) &"), field.text};
  }
  if (!isDeclared || ItemsOf(typed, language).size() != 1) return Argument(typed);
  if (IsBasicLanguage(language)) return BasicParameter(typed, language).value_or(Argument(typed));
  return IsScriptLanguage(language) ? ScriptParameter(typed, language) : Parameter(typed, language);
}

void AddAccessors(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  const size_t group = terms.Count() - 1;  // "{ get; private set; }"
  size_t name = group - 1;
  if (IsGroup(terms[name], '[')) --name;  // "int this[int i] { get; }"
  constexpr std::string_view kOthers = " ( = : => class delegate enum interface namespace record struct ";
  if (!s.place.isInClass || name == 0 || !IsGroup(terms[group], '{') || !IsName(terms[name]) ||
      terms.Find(kOthers) != npos)
    return;
  Declared property{std::string(terms.Between(name, group)), nkFunc, terms.Until(name)};
  for (std::string_view each : Split(Inside(terms[group]), ";")) {
    if (!Trim(each).empty()) property.below.push_back(RowOf(Trim(each), nkOut));
  }
  AddDeclared(s, property);
}
