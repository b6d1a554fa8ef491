// Types: "class Shape : public Base {" is "Shape () + //   public Base". What they hold stands below them.

#include "base/modifiers.h"
#include "base/text.h"
#include "entry/rows/row_rules.h"

// A class in another one has a sign that tells it from the base of that.
static void AddInner(const TypedStatement& s, const Declared& type) {
  Declared inner = type;
  inner.signs |= nsArgument;
  if (s.place.isInClass) AddDeclared(s, inner);
  AddDeclared(s, type);
}

void AddType(const TypedStatement& s) {
  StatementTerms terms = s.terms;
  const std::vector<StatementRow> types = TakeTemplateTypes(terms, s.language);
  size_t word = 0;
  while (word < terms.Count() && !IsTypeWord(terms[word], s.language)) ++word;
  if (word == terms.Count() || !s.opensBlock) return;
  const std::string_view kind = terms[word];
  const bool isData = HasWord(" enum struct union ", kind) && s.Is(IsCOrCppLanguage);
  size_t name = word + 1;
  const size_t first = name;
  const auto isName = [&](size_t at) {
    return IsName(terms[at]) && !HasWord(" extends final implements permits where ", terms[at]);
  };
  while (isName(name + 1) || (IsGroup(terms[name + 1]) && isName(name + 2))) ++name;  // "__declspec(dllexport)"
  const bool isMark = isData && terms[name].starts_with("__") && IsGroup(terms[name + 1]);
  if (isMark) name += 2;  // "struct __attribute__((packed)) {" has no name
  const bool isNamed = isName(name);
  size_t end = isNamed ? name + 1 : name;
  while (s.Is(IsCppLanguage) && terms[end] == "::" && isName(end + 1)) end += 2;  // "struct List::Item {"
  if (terms[end] == "<" && !terms.HasGapBefore(end)) end = terms.BehindAngles(end);
  const std::string title(isNamed ? terms.Between(name, end) : "_");
  const bool isInterface = kind == "interface" && s.place.isDeclared;
  std::string text = Joined(terms.Until(kind == "class" || isInterface ? word : first), terms.Between(first, name));
  if (terms[end] == "final") text = Joined(text, terms[end++]);
  std::string bases = terms.From(end);
  const bool isKept = kind == "struct" && !s.Is(IsCSharpLanguage);  // "struct  : Base"
  if (kind == "enum" && isData) {
    text = Joined(text, bases);
    bases.clear();
  } else if (bases.starts_with(':') && !isKept) {
    bases = TrimLeft(std::string_view(bases).substr(1));
  }
  if (!bases.empty()) bases.insert(0, "  ");
  const Declared type{title, nkClass, text, bases, isInterface ? uint32_t{nsInterface} : 0u, types};
  isData ? AddDeclared(s, type) : AddInner(s, type);
}

void AddEnumeration(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  const size_t word = terms.Find(" enum "), last = terms.Count() - 1;
  if (s.opensBlock || word >= last || !IsGroup(terms[last], '{')) return;
  const size_t name = word + 1 + HasWord(" class struct ", terms[word + 1]);
  const bool isNamed = IsName(terms[name]);
  const std::string text = Joined(terms.Until(name), terms.Between(name + isNamed, last));  // ": char"
  Declared type{isNamed ? std::string(terms[name]) : "_", nkClass, text};
  for (const std::string& item : ItemsOf(Inside(terms[last]), s.language))
    type.below.push_back(EnumeratorRow(StatementTerms(item, s.language)));
  AddDeclared(s, type);
}

void AddClass(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  size_t word = 0;
  while (IsModifier(terms[word], s.language)) ++word;
  if (s.Is(IsPythonLanguage)) word = terms.Find(" class ");  // "@dataclass" stands before it
  if (!IsTypeWord(terms[word], s.language) || (!IsName(terms[word + 1]) && terms[word + 1] != "<<")) return;
  size_t end = word + 2;
  while (s.Is(IsRubyLanguage) && terms[end] == "::") end += 2;
  const std::string_view name = terms.Between(word + 1, end);
  const bool isSaid = EqualsNoCase(terms[word], "class") || s.Is(IsRubyLanguage);  // by the kind of the row
  const std::string text = terms.Until(isSaid ? word : word + 1);
  std::string behind = terms.From(end);
  Declared type{std::string(name), nkClass, text};
  if (s.Is(IsBasicLanguage)) {
    if (behind.empty()) AddDeclared(s, type);
    return;
  }
  if (s.Is(IsPythonLanguage)) {
    const std::string bases = IsGroup(behind) ? Inside(behind) : "";
    if (Contains(bases, "=")) {  // "metaclass=M"
      type.behind = "  " + bases;
    } else {
      for (const std::string& base : ItemsOf(bases, s.language)) type.below.push_back(RowOf(base, nkClass));
    }
    return AddInner(s, type);
  }
  if (s.Is(IsRubyLanguage)) {
    if (behind.starts_with('<')) behind = TrimLeft(std::string_view(behind).substr(1));
    if (!behind.empty()) type.behind = "  " + behind;
    if (terms[word] == "class") return AddInner(s, type);
    type.signs = nsConst;
    return AddDeclared(s, type);
  }
  constexpr std::string_view kExtends = "extends ";
  const bool hasBaseAlone = behind.starts_with(kExtends) && !Contains(behind, " implements ");
  if (hasBaseAlone && terms[word] == "class") {
    const std::string base = behind.substr(kExtends.size());
    s.Add(name, nkClass, text.empty() ? base : text + "  " + base);
  }
  if (terms[word] == "interface" && behind.empty()) s.Add(name, nkClass, {}, nsInterface);
  s.Add(name, nkClass, behind.starts_with(':') ? text + behind : Joined(text, behind));
}
