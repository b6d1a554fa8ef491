// What a statement can say, in groups of rules. Each adds the rows that it knows for it, the most natural first;
// whoever asks takes the first that writes the statement (statement_rows.cpp).
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/languages.h"
#include "base/statement_terms.h"
#include "entry/lines/source_lines.h"
#include "entry/rows/statement_rows.h"
#include "outline/node_titles.h"

// A row of this kind: "id (out)", with its signs behind that.
inline StatementRow RowOf(std::string_view name, TNodeKind kind, std::string text = {}, uint32_t signs = 0) {
  return {TitleOf(name, kind, signs), std::move(text)};
}

struct TypedStatement {
  const StatementTerms& terms;  // without the "{" behind it
  int language;
  RowPlace place;
  bool opensBlock;
  std::vector<StatementRow>& rows;
  std::string_view rule = {};  // that adds some now

  bool Is(LanguageSet languages) const { return languages(language); }
  TypedStatement By(std::string_view other) const { return {terms, language, place, opensBlock, rows, other}; }
  void Add(StatementRow row) const {
    row.rule = rule;
    rows.push_back(std::move(row));
  }
  void Add(std::string_view name, TNodeKind kind, std::string text = {}, uint32_t signs = 0) const {
    Add(RowOf(name, kind, std::move(text), signs));
  }
  // "puts x if y": the sign says that what is given stands without brackets.
  void AddBareCall(std::string name, std::string given) const {
    if (Is(IsPerlLanguage | IsRubyLanguage)) Add({std::move(name.append(" () =")), std::move(given)});
  }
};

// data_rows.cpp: what holds a value
void AddDeclaration(const TypedStatement& s);      // "int n = 5", "my $x", "const {a, b} = c"
void AddFunctionPointer(const TypedStatement& s);  // "int (*show)(int) = f"
void AddBehindColon(const TypedStatement& s);      // "count: int = 5", "color: red"
void AddArrowMember(const TypedStatement& s);      // "int Twice(int x) => x * 2"
void AddBasicData(const TypedStatement& s);        // "Dim a(3) As Integer"
void AddEnumerator(const TypedStatement& s);       // "RED = 5,"
StatementRow EnumeratorRow(const StatementTerms& terms);
void AddItem(const TypedStatement& s);                          // "a: 1" and "f(x) {" in an object
void AddField(const TypedStatement& s);                         // "count;" and "#count;" in a class
void AddAssignment(const TypedStatement& s);                    // "a[i] = 3", "total += x", "list << x"
void AddStep(const TypedStatement& s);                          // "i++"
size_t BehindNotes(const StatementTerms& terms, int language);  // "@Big(5) int i", "[In] int i": where "int" stands
// Where the name stands that a declaration gives a type, "unsigned char *name[8]"; 0: it is none.
size_t DeclaredName(const StatementTerms& terms, int language);

// routine_rows.cpp: what it takes stands below it
void AddRoutine(const TypedStatement& s);        // "static int add(int a) {"
void AddScriptRoutine(const TypedStatement& s);  // "function f(a) {", "def f(a)", "sub f {"
void AddBasicRoutine(const TypedStatement& s);   // "Private Function f(ByVal a As Long) As Long"
void AddAccessors(const TypedStatement& s);      // "public int Size { get; set; }"

// type_rows.cpp
void AddType(const TypedStatement& s);         // "class Shape : public Base {", "struct point {"
void AddEnumeration(const TypedStatement& s);  // "enum color { RED, GREEN }"
void AddClass(const TypedStatement& s);        // "class B(A)", "final class A extends B", "Type Point"

// query_rows.cpp: "insert into t values (1)" is "insert into t values () // (1)"
std::vector<StatementRow> QueryRows(std::string_view statement);

// declared_rows.cpp: what declarations have in common
struct Declared {
  std::string name;
  TNodeKind kind = nkOut;
  std::string type;    // with the words before it: "public static int"
  std::string behind;  // a value, what it is made of: "  5", "  base(x)", "override"
  uint32_t signs = 0;
  std::vector<StatementRow> below = {};
};
Declared FunctionPointerOf(const StatementTerms& terms);  // "int (*show)(int) = f"; without a name for others
// Signs take the place of the words that have one in the language. Behind that the row with all its words, which says
// more than signs can. C# has further ones: there a member is public where nothing says otherwise.
void AddDeclared(const TypedStatement& s, const Declared& member);
// The signs of the words in front, and what stands behind these.
std::pair<uint32_t, std::string> TakeSigns(std::string_view words, int language, uint32_t leftOut = 0);
std::string WithoutGap(std::string_view type);  // "char *" as "char*"
// "= 5" behind a name: where it begins, and "  5", as the text of a row has it. Without a value the end, and nothing.
struct GivenValue {
  size_t begin;
  std::string text;
};
GivenValue ValueBehind(const StatementTerms& terms, size_t name = 0);
// Takes "template <class K, class V>" off the statement: rows for K and V, which stand below that of the routine or
// type.
std::vector<StatementRow> TakeTemplateTypes(StatementTerms& terms, int language);
