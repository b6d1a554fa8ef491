// A typed statement becomes nodes, and their source is what was typed.
#include <algorithm>

#include "base/languages.h"
#include "document_fixture.h"
#include "entry/source_line_entry.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"

class RoundTrip : public DocumentTest {
 protected:
  RoundTrip() { LoadSettings(); }
  Node* Enter(Place place, Node* anchor, std::string_view text, const EntryState& state) {
    const LinePlace at{place, anchor};
    return EnterSourceLine(at, ReadSourceLine(at, text, state)).node;
  }
  std::string Generate() {
    return GenerateSourceFile(document_, {.fileName = "demo.c", .target = Target::Clipboard}).text;
  }
};

struct Statements {
  int language;
  std::vector<std::string_view> lines;
};

TEST_F(RoundTrip, GivesBackStatements) {
  const std::vector<std::string_view> common = {"x = 5;",
                                                "x = y;",
                                                "x = y + 1;",
                                                "x = f(y);",
                                                "x = f(y) + 1;",
                                                "x = a * 2;",
                                                "x = -y;",
                                                "x = a[i];",
                                                "x = y ? 1 : 2;",
                                                "x += 1;",
                                                "x += y;",
                                                "x += y * 2;",
                                                "a[i] = 5;",
                                                "a[i] = x;",
                                                "foo();",
                                                "foo(x);",
                                                "foo(a, b);",
                                                "foo(a, b + 1, c);",
                                                "foo(1, a);",
                                                "foo(a[i]);",
                                                "foo(bar(x));",
                                                "foo(bar(x), 2);",
                                                "return;",
                                                "return 0;",
                                                "return x;",
                                                "return a + b;",
                                                "return f(x);",
                                                "return -1;",
                                                "i++;",
                                                "--i;",
                                                "++i;",
                                                "int x;",
                                                "int x = 5;",
                                                "int n = m;",
                                                "int n = m + 1;",
                                                "x = (a + b) * c;",
                                                "x = 2 * f(a, b);",
                                                "x = a && b;",
                                                "x = !done;",
                                                "foo(\":)\");",
                                                "foo(a - 1);",
                                                "foo(-1, a);",
                                                "foo(!a);",

                                                "foo(f(a), g(b));",
                                                "x = f(a) + g(b);",
                                                "x = 'c';",
                                                "x = a.b;",
                                                "x |= 1;",
                                                "x <<= 2;",
                                                "x = y == 3;",
                                                "x = y != 3;",
                                                "x = y >= 3;",
                                                "x = y << 2;"};
  const Statements kStatements[] = {
      {kC, common},
      {kCPP, common},
      {kC,
       {"p->next = 0;",
        "p->next = q;",
        "*p = 5;",
        "printf(\"%d\\n\", x);",
        "printf(\"hi\\n\");",
        "int v[10];",
        "int v[n];",
        "char* s;",
        "char* s = \"a\";",
        "int a[] = {1, 2};",
        "Point p;",
        "break;",
        "continue;",
        "a.run(x);",
        "a.b().c(x);",
        "x = a.b();",
        "unsigned int n = f(x);",
        "goto end;",
        "struct Point p;",
        "const char* s = t;",
        "p = malloc(sizeof(int));",
        "p->f(x);",
        "x = (int)y;",
        "x = *p;",
        "x = &y;",
        "static int n = 0;",
        "printf(\"%d %s\\n\", n, s);",
        "scanf(\"%d\", &x);",
        "size_t n = strlen(s);",
        "x = p->next;",
        "x = p->next->prev;",
        "p->next->prev = x;",
        "int (*cmp)(int, int);",
        "x = a ? b : c;",
        "memset(a, 0, sizeof(a));",
        "return *p;",
        "x = *p++;",
        "*p++ = x;",
        "while ((c = getchar()) != EOF) {",
        "x <<= y;",
        "a[i][j] = b[i];",
        "f(g(h(x)));",
        "s.x = s.y;",
        "x = a[f(y)];",
        "assert(x == 1);",
        "if (f(x) && g(y)) {",
        "return f(x) + 1;",
        "switch (f(x)) {",
        "for (p = head; p; p = p->next) {",
        "if (!p) {",
        "} else {",
        "f(x)->y = 3;",
        "x = (a + b) * c;",
        "x *= 2;",
        "flags &= ~FLAG;",
        "(*p)++;",
        "(void)x;",
        "if (strcmp(a, b) == 0) {"}},
      {kCPP,
       {"cout << x;",
        "cout << \"hi\" << endl;",
        "std::cout << x << std::endl;",
        "cout << f(x) << endl;",
        "return 2 * x * y;",
        "cin >> x;",
        "delete p;",
        "delete[] p;",
        "std::string s = \"a\";",
        "std::vector<int> v;",
        "v.push_back(x);",
        "p = new Foo(a);",
        "p = new Foo();",
        "new Foo(a);",
        "x = new int[n];",
        "x = new int[10];",
        "throw E(x);",
        "return new Foo(a);",
        "auto x = f(y);",
        "using namespace std;",
        "Point p(1, 2);",
        "bool done = false;",
        "std::map<int, int> m;",
        "m[k] = v;",
        "x = v.size();",
        "int& r = x;",
        "Point p{1, 2};",
        "if constexpr (x) {",
        "auto g = [&](int a) -> int { return a; };"}},
      {kCS,
       {"Console.WriteLine(\"a {0}\", x);", "string s = \"a\";", "int[] a = new int[10];", "x = new Foo(a);",
        "foreach (var x in list) {", "return x;", "using System;", "Foo f = new Foo(a);", "x = s.Length;",
        "list.Add(x);", "throw new Exception(\"x\");", "foreach (KeyValuePair<string, int> p in d) {",
        "return $\"a {b}\";", "return new Foo { B = a };", "} catch (E e) when (e.x > 1) {",
        "await foreach (var x in y) {"}},
      {kPHP2,
       {"$x = 5;", "$x = f($y);", "echo(\"a\");", "$x = $y + 1;", "return $x;", "foo($x, 1);", "$s .= \"a\";",
        "echo $x, \"b\";", "global $x;", "$a[] = $x;"}},
      {kPerl,
       {"$x = 5;",
        "$x = $y;",
        "$x = $y + 1;",
        "$x = f($y);",
        "my $x = 5;",
        "my @a = (1, 2);",
        "my %h = (a => 1);",
        "push @a, $x;",
        "print \"a $x\\n\";",
        "$x += 1;",
        "$x++;",
        "return $x;",
        "$x = shift;",
        "$x =~ s/a/b/;",
        "$h{$k} = $v;",
        "foo($x, 1);",
        "next;",
        "$self->run($x);",
        "$s .= \"a\";",
        "print join(\",\", @a), \"\\n\";",
        "print \"a\" if $x;",
        "open (F, \"a\") or die \"no\";",
        "$x = $y->run(1, 2);",
        "foreach my $k (sort keys %h) {",
        "if (defined $x) {",
        "if ($s !~ /a/i) {",
        "my ($x, $y);",
        "$x //= 5;",
        "print {$fh} \"a\";"}},
      {kPython,
       {"x = 5",
        "x = y",
        "x = y + 1",
        "x = f(y)",
        "x += 1",
        "self.x = x",
        "return a + b",
        "foo(x)",
        "foo(x, 1)",
        "return x",
        "break",
        "x = [1, 2]",
        "x = a[i]",
        "import os",
        "raise ValueError(\"x\")",
        "x = \"a\" % y",
        "x, y = y, x",
        "self.x += 1",
        "return [a * 2 for a in x]",
        "assert x == 3, \"no\"",
        "x = 7 // 2",
        "x //= 2",
        "print(f\"{x} and {y}\")"}},
      {kRuby, {"x = 5",        "x = y + 1",       "x = f(y)",         "puts(\"a\", x)",
               "puts(\"hi\")", "x = Foo.new(a)",  "return x",         "@x = x",
               "x += 1",       "foo(x, 1)",       "a.push(x)",        "require \"a\"",
               "x << 3",       "puts x if y",     "puts(\"a #{x}\")", "a = b.map { |v| v * 2 }",
               "x, y = y, x",  "@x += 1",         "@@x += 1",         "a + b",
               "if x.nil?",    "if a.include?(x)"}},
      {kJavaScript2,
       {"x = 5;", "var x = 5;", "x = y + 1;", "x = f(y);", "alert(\"hi\");", "console.log(x);", "return x;", "x++;",
        "x = document.getElementById(\"a\");", "let y = x;", "x = new Foo(a);", "const g = (a) => a + 1;", "let x;",
        "const { x, y } = point;", "const {a} = f(b);", "delete(p.x);", "for await (const x of xs) {",
        "({ a, b } = c);", "catch {"}},
      {kJava,
       {"String s = name();", "int[] a = new int[10];", "System.out.println(\"x = \" + x);", "x += y;",
        "list.add(x * 2);", "throw new Error(\"x\");", "final double d = 1.5;", "x = f(y);"}},
      {kBasic,
       {"Dim x As Integer", "x = Left(s, 3) & \"b\"", "Set f = New Form1", "f.Caption = \"a\"", "MsgBox \"big \" & x",
        "v(i) = i * 2", "On Error Resume Next", "Exit Sub", "If Not x Then", "Do While Not f.EOF",
        "Open \"a\" For Input As #1"}},
      {kLSL,
       {"integer x = 5;", "llSay(0, \"hi\");", "x = y + 1;", "list l = [1, \"a\"];", "llOwnerSay((string)count);"}},
  };
  for (const Statements& statements : kStatements) {
    for (const std::string_view typed : statements.lines) {
      Open("root ()\n\tmain () // int\n");
      document_.language = statements.language;
      Enter(Place::LastChild, tree_.At(1), typed, {.isCall = true});
      std::string source = Generate();
      const std::vector<std::string> lines = Lines(source);
      const bool isThere = std::ranges::any_of(lines, [&](const std::string& line) { return Trim(line) == typed; });
      EXPECT_TRUE(isThere) << typed << "\n" << source << "\n" << Shape(tree_);
    }
  }
}

TEST_F(RoundTrip, GivesBackDefinitions) {
  const Statements kDefinitions[] = {
      {kC,
       {"int add(int a, int b) {\n    return a + b;\n}", "void run(void) {\n    foo();\n}",
        "int main(int argc, char* argv[]) {\n    return 0;\n}", "static int count = 0;", "#define MAX 10",
        "#include <stdio.h>", "enum Color {\n    RED,\n    GREEN\n};", "struct Point {\n    int x;\n    int y;\n};",
        "typedef struct Node {\n    struct Node* next;\n} Node;", "const char* names[] = {\"a\", \"b\"};",
        "extern int errno;", "int add(int a, int b);", "typedef int Count;",
        "enum Color {\n    RED,\n    GREEN = 5,\n    BLUE\n};", "int call(int (*f)(int), int x);",
        "char* a = \"x\";\nchar* b;"}},
      {kCPP,
       {"class Foo : public Bar {\n    int x;\n};", "class Foo {\npublic:\n    int x;\nprivate:\n    int y;\n};",
        "enum class Foo : char {\n    A,\n    B\n};", "struct Foo : public Bar, private Baz {\n    int x;\n};",
        "template <class T>\nclass Box {\n    T value;\n};",
        "template <class T>\nT largest(T a, T b) {\n    return a;\n}",
        "void Foo::run(const std::string& s) const {\n    foo();\n}", "namespace foo {\n    int x;\n}",
        "using namespace std;", "int x = 5;\nint y = 6;", "x = f(y);", "enum class Color {\n    Red\n};",
        "bool operator==(int a, int b) {\n    return a;\n}", "A::A(P* a) : x(a->b) {\n    f();\n}",
        "template class Box<int>;", "template <>\nint largest<int>(int a) {\n    return a;\n}",
        "template <>\nstruct Box<int> {\n    int value;\n};", "auto f(int a) -> int {\n    return a;\n}",
        "template <class T>\nauto f(T a) -> decltype(a) {\n    return a;\n}"}},
      {kCS,
       {"abstract public class A<T> : B<T> where T : new() {\n    int b;\n};",
        "public class A {\n    int b;\n    public void C() {\n        b = 1;\n    }\n};"}},
      {kPerl, {"sub max($$) {\n    return 1;\n}", "sub f($x, $y = 2) {\n    return $x;\n}"}},
      {kJavaScript2,
       {"function f({ a, b } = {}) {\n    g(a);\n}", "function f({ a, b = 2 }, [c, d] = [], e) {\n    g(a);\n}"}},
      {kBasic, {"Private WithEvents t As Timer", "Public Event Changed(x As Long)"}},
  };
  for (const Statements& definitions : kDefinitions) {
    for (const std::string_view typed : definitions.lines) {
      Open("root ()\n");
      document_.language = definitions.language;
      Enter(Place::LastChild, tree_.Root(), ReplaceAll(typed, "\n", " "), {});
      std::string source = Generate();
      source = std::string(Trim(source.substr(source.rfind("*/") == source.npos ? 0 : source.rfind("*/") + 2)));
      EXPECT_EQ(source, typed) << Shape(tree_);
    }
  }
}

TEST_F(RoundTrip, TakesAnyLine) {
  constexpr std::string_view kPieces[] = {
      "(",       ")",       "{",         "}",         "[",      "]",      "<",     ">",       "\"",       "'",
      "=",       ":=",      ":",         "::",        ";",      ",",      " ",     "  ",      "//",       "/*",
      "*/",      "*",       "&",         "->",        ".",      "++",     "x",     "foo",     "int ",     "class ",
      "new ",    "if ",     "for ",      "do ",       " as ",   "else ",  "case ", "return ", "virtual ", "template",
      "extern ", "struct ", "function ", "property ", " = 0",   "\\",     "日本",  "|",       "_",        "#",
      "$",       "@",       "%",         "1",         " then ", "throw ", " in ",  "static ", "!",        "%%"};
  uint32_t seed = 11;
  const auto next = [&](uint32_t limit) { return (seed = seed * 1664525 + 1013904223) / 65536 % limit; };
  for (int round = 0; round < 60; ++round) {
    Open("root ()\n\tmain () // int\n\tFoo () +\n\t\tx (out) // int\n");
    document_.language = int(next(kNone));
    for (int lines = 0; lines < 30; ++lines) {
      std::string line;
      for (uint32_t pieces = next(10); pieces > 0; --pieces) line += kPieces[next(std::size(kPieces))];
      Node* anchor = tree_.At(1 + next(uint32_t(tree_.Count() - 1)));
      const Place place = std::array{Place::Before, Place::After, Place::LastChild}[next(3)];
      EntryState state;
      state.leaf = next(3) == 0;
      state.isCall = next(2);
      ASSERT_TRUE(Enter(place, anchor, line, state)) << line;
    }
    Generate();
  }
}

TEST_F(RoundTrip, TakesLongLines) {
  const std::pair<int, std::string_view> kPieces[] = {{kC, "if (a) "},        {kC, "a, "},         {kC, "int a, "},
                                                      {kStyleSheet, "a: b;"}, {kPython, "if a: "}, {kJava, "x -> "}};
  for (const auto& [language, piece] : kPieces) {
    Open("root ()\n\tmain () // int\n");
    document_.language = language;
    const EntryState state{.leaf = language == kStyleSheet, .isCall = true};
    ASSERT_TRUE(Enter(Place::LastChild, tree_.At(1), Repeat(piece, 30000 / piece.size()), state)) << piece;
  }
}
