// A typed statement becomes nodes, and their source is what was typed.
#include <algorithm>
#include <fstream>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "document_fixture.h"
#include "entry/rows/why.h"
#include "entry/typed/import_source.h"
#include "entry/typed/source_line_entry.h"
#include "outline/next_line.h"
#include "outline/node_setters.h"
#include "outline/outline_text.h"
#include "outline/title.h"
#include "settings/option.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"

class RoundTrip : public DocumentTest {
 protected:
  RoundTrip() { LoadSettings(); }
  Node* Enter(Place place, Node* anchor, std::string_view text) { return EnterSourceLine({place, anchor}, text).node; }
  std::string Generate() {
    return GenerateSourceFile(document_, {.fileName = "demo.c", .target = Target::Clipboard}).text;
  }
};

// The cases of one kind, with their language.
struct Case {
  int language;
  std::string text;
};
std::vector<Case> CasesOf(std::string_view kind) {
  std::ifstream file(QZ_SOURCE_DIR "/tests/unit/entry_round_trip.txt");
  std::vector<Case> cases;
  int language = kNone;
  bool isMeant = false, isNew = true;
  for (std::string row; std::getline(file, row);) {
    if (row.starts_with("## ")) {
      const std::vector<std::string> words = Split(row, " ");
      language = LangCodeFromName(words[1]);
      isMeant = words[2] == kind;
      isNew = true;
    } else if (row.empty() || !isMeant) {
      isNew = true;
    } else if (isNew || kind == "statements") {
      cases.push_back({language, row});
      isNew = false;
    } else {
      cases.back().text += "\n" + row;
    }
  }
  EXPECT_FALSE(cases.empty());
  return cases;
}

TEST_F(RoundTrip, GivesBackStatements) {
  for (const auto& [language, typed] : CasesOf("statements")) {
    Open("root ()\n\tmain () // int\n");
    document_.language = language;
    Enter(Place::LastChild, tree_.At(1), typed);
    std::string source = Generate();
    const std::vector<std::string> lines = Lines(source);
    const bool isThere = std::ranges::any_of(lines, [&](const std::string& line) { return Trim(line) == typed; });
    EXPECT_TRUE(isThere) << typed << "\n"
                         << source << "\n"
                         << Shape(tree_) << "\n"
                         << TellWhy([&] { Enter(Place::LastChild, tree_.At(1), typed); });
  }
}

TEST_F(RoundTrip, GivesBackDefinitions) {
  for (const auto& [language, typed] : CasesOf("definitions")) {
    Open("root ()\n");
    document_.language = language;
    Enter(Place::LastChild, tree_.Root(), ReplaceAll(typed, "\n", " "));
    std::string source = Generate();
    source = std::string(Trim(source.substr(source.rfind("*/") == source.npos ? 0 : source.rfind("*/") + 2)));
    EXPECT_EQ(source, typed) << Shape(tree_) << "\n"
                             << TellWhy([&] { Enter(Place::LastChild, tree_.Root(), ReplaceAll(typed, "\n", " ")); });
  }
}

// The ";" that a language sets by itself.
std::vector<std::string> WithoutOwnSigns(std::vector<std::string> code, int language) {
  std::vector<std::string> kept;
  for (size_t at = 0; at < code.size(); ++at) {
    const bool isLast = at + 1 == code.size() || code[at + 1] == "}";
    if (code[at] != ";" || !(IsJavaScriptLanguage(language) || (isLast && IsPerlLanguage(language)))) {
      kept.push_back(code[at]);
    }
  }
  return kept;
}

TEST_F(RoundTrip, GivesBackWhatIsTypedLineByLineOrImported) {
  option::DoNotOutFileCommentToClipboard = true;
  bool hasTold = false;
  const auto check = [&](int language, const std::string& original, const auto& enter) {
    Open("root ()\n");
    document_.language = language;
    enter();
    const std::string source = Generate();
    SourceTokens wanted = TokensOf(original, language), found = TokensOf(source, language);
    wanted.code = WithoutOwnSigns(WithBraces(wanted.code, language), language);
    found.code = WithoutOwnSigns(WithBraces(found.code, language), language);
    EXPECT_EQ(wanted.code, found.code) << original << "\n--- became\n" << source << "\n" << Shape(tree_);
    EXPECT_EQ(wanted.comment, found.comment) << original << "\n--- became\n" << source;
    EXPECT_EQ(Contains(source, "CRLF"), Contains(original, "CRLF")) << original << "\n--- became\n" << source;
    if (!HasFailure() || hasTold) return;
    hasTold = true;  // of the first that failed
    ADD_FAILURE() << TellWhy([&] {
      Open("root ()\n");
      document_.language = language;
      enter();
    });
  };
  for (const auto& [language, text] : CasesOf("lines")) {
    const std::string typed = ReplaceAll(text, "¶", "");
    check(language, typed, [&] {
      LinePlace at{Place::LastChild, tree_.Root()};
      for (const std::string& line : Lines(typed)) at = EnterSourceLine(at, line).Next();
    });
  }
  for (const auto& [language, text] : CasesOf("imports")) {
    const std::string original = ReplaceAll(text, "¶", "");
    check(language, original, [&] {
      tree_.Select(tree_.Root());
      ImportSource(document_, original, language);
    });
  }
}

// As few lines as possible are no nodes, and those keep the layout that they were typed for.
TEST_F(RoundTrip, LaysOutWhatIsTyped) {
  option::DoNotOutFileCommentToClipboard = true;
  for (const auto& [language, text] : CasesOf("layouts")) {
    const TextPair parts = SplitAt(text, "\n-->\n");
    Open("root ()\n");
    document_.language = language;
    const auto enter = [&] {
      LinePlace at{Place::LastChild, tree_.Root()};
      for (const std::string& line : Lines(parts.before)) at = EnterSourceLine(at, line).Next();
    };
    enter();
    EXPECT_EQ(Trim(Generate()), parts.after) << Shape(tree_) << "\n" << TellWhy(enter);
  }
}

// A line can show that those before it need another form. What somebody has changed since stays as it is.
TEST_F(RoundTrip, LeavesChangedNodesAlone) {
  Open("root ()\n\tmain () // int\n\t\tbefore ()\n\t\tbehind ()\n");
  document_.language = kC;
  LinePlace at{Place::After, tree_.At(2)};
  for (const std::string_view line : {"first();", "if (a)", "b();"}) at = EnterSourceLine(at, line).Next();
  SetNodeTitle(tree_.At(3), "changed ()");
  for (const std::string_view line : {"#ifdef X", "else if (c())", "d();", "#else", "else", "e();", "#endif"}) {
    at = EnterSourceLine(at, line).Next();
  }
  const std::string source = Generate();
  for (const std::string_view call : {"before();", "changed();", "b();", "d();", "e();", "behind();"}) {
    EXPECT_TRUE(Contains(source, call)) << call << "\n" << source << Shape(tree_);
  }
  EXPECT_FALSE(Contains(source, "first")) << source;
  EXPECT_EQ(std::ranges::count(source, '{'), std::ranges::count(source, '}')) << source;
}

// A line ends the blocks around its place, whether they were typed or stood there.
TEST_F(RoundTrip, EndsMoreThanWasTyped) {
  Open("root ()\n\tmain () // int\n\t\twhile () // x\n\t\t\tgo ()\n");
  document_.language = kC;
  LinePlace at{Place::After, tree_.At(3)};
  for (const std::string_view line : {"if (a) {", "b();", "} }", "c();", "if (d) { e(); } }", "int f;"})
    at = EnterSourceLine(at, line).Next();
  EXPECT_EQ(tree_.At(6)->rec.name, "c") << Shape(tree_);
  EXPECT_EQ(tree_.At(6)->Parent(), tree_.At(1)) << Shape(tree_);
  EXPECT_EQ(tree_.Root()->LastChild()->rec.name, "f") << Shape(tree_);
}

// The statement goes on, and so do its rows, with the notes that somebody wrote for them meanwhile.
TEST_F(RoundTrip, LeavesNotesInAStatement) {
  for (const std::string_view next : {"b();", "}).then(y => {", "});", "if (c) {"}) {
    Open("root ()\n");
    document_.language = kJavaScript2;
    LinePlace at{Place::LastChild, tree_.Root()};
    for (const std::string_view line : {"load(x => {", "a();", "if (d) {", "e();", "}"})
      at = EnterSourceLine(at, line).Next();
    SetNodeBody(tree_.At(2), "why");
    at = EnterSourceLine(at, next).Next();
    EnterSourceLine(at, "f();");
    const std::string source = Generate();
    EXPECT_TRUE(Contains(source, "// why") && Contains(source, "e();")) << next << "\n" << source << Shape(tree_);
    EXPECT_EQ(tree_.At(2)->rec.name, "a") << next << "\n" << Shape(tree_);
  }
}

// A file of PHP is a program like any other, and begins as one whatever describes it.
TEST_F(RoundTrip, MakesNodesOfFilesOfPhp) {
  const std::string file = "<?php namespace A;\nclass B {\nfunction f($a) {\nreturn $a + 1;\n}\n}\n";
  const auto enter = [&](bool isTyped) {
    Open("root () %% File: a.php\n");
    document_.language = kPHP;
    tree_.Select(tree_.Root());
    LinePlace at{Place::LastChild, tree_.Root()};
    if (!isTyped) ImportSource(document_, file, kPHP);
    for (const std::string& line : Lines(isTyped ? file : "")) at = EnterSourceLine(at, line).Next();
    return at;
  };
  constexpr std::string_view kShape =
      "_verbatim (){ %% <?php} .namespace (){A} .B () + ..f () ...$a (in) & ...return (){  $a + 1}";
  enter(false);
  EXPECT_EQ(Shape(tree_), kShape);
  EXPECT_EQ(PlaceBehind(tree_.At(1)).Parent(), tree_.At(1));  // the next line is code, too
  const LinePlace behind = enter(true);
  EXPECT_EQ(Shape(tree_), kShape);
  const std::string source = Generate();
  EXPECT_TRUE(source.starts_with("<?php\n//\n")) << source;
  EXPECT_FALSE(Contains(source, "?>")) << source;
  EnterSourceLine(EnterSourceLine(behind, "?>").Next(), "<p>a</p>");  // what follows is no program
  EXPECT_TRUE(Generate().starts_with("<?php\n//\n") && Contains(Generate(), "}\n?>\n")) << Generate();
}

// Entered row by row it would take minutes.
TEST_F(RoundTrip, KeepsLongTablesAsTheyStand) {
  std::string table = "static int a[][2] = {\n";
  for (int i = 0; i < 5000; ++i) table += "    { " + std::to_string(i) + ", 1 },  /* row */\n";
  table += "};";
  Open("root ()\n");
  document_.language = kC;
  tree_.Select(tree_.Root());
  ImportSource(document_, "int f() {\n" + table + "\n  return 1;\n}\n", kC);
  const Node* const routine = tree_.Root()->FirstChild();
  ASSERT_EQ(routine->ChildCount(), 2u);
  EXPECT_EQ(DecodeLineBreaks(GetNodeBodyText(routine->FirstChild())), table);
}

// The program describes constructors that have no remark, but not those of somebody's source.
TEST_F(RoundTrip, AddsNoRemarksToConstructorsWhenTheyAreOpenedAgain) {
  Open("root ()\n");
  document_.language = kRuby;
  tree_.Select(tree_.Root());
  ImportSource(document_, "class A\n  def initialize(a)\n    @a = a\n  end\nend\n", kRuby);
  Open(WriteTreeText(tree_.Root()));
  document_.language = kRuby;
  EXPECT_TRUE(Contains(Generate(), "def initialize(a)")) << Generate();
  EXPECT_FALSE(Contains(Generate(), "Constructs")) << Shape(tree_);
}

TEST_F(RoundTrip, GivesWhatAStatementHoldsRowsBelowIt) {
  const std::tuple<int, std::string_view, std::string_view> kCases[] = {
      {kJavaScript2, "open(a, {\n  b: 1,\n  c(d) {\n    e()\n  },\n}, 10)",
       "open (){a, {}, 10} .b (out){  1} .c (){,} ..d (in) & ..e ()"},
      {kJavaScript2, "setTimeout(() => {\n  a();\n}, 10);", "setTimeout (){() => {}, 10} .a ()"},
      {kJavaScript2, "const a = b().map(c => {\n  return 1;\n}).sort(d => {\n  return 2;\n});",
       "a (out){const  b()} ..map(c => { (in) ..return (){  1} ..sort(d => { (in) ..return (){  2}"},
      {kJava, "enum A {\n  B(1),\n  C(2);\n  int d;\n}", "A () +{enum} .B (out){(1)} .C (out){(2)} .d (out){int}"},
      {kC, "void f() {\n  if (a) b();\n  // c\n  else d();\n}", "f (){void} .if (){a} ..b () .else (){ %% c} ..d ()"},
      {kJavaScript2, "class A {\n  #b = 1;\n  c() {\n    if (d) e();\n  }\n}",
       "A () + .#b (out){  1} .c () ..if (){d} ...e ()"},
      {kJava, "class A {\n  record B(int c) { }\n}", "A () + .B () + &{record  (int c)} .._ ()"},
      {kPHP2, "if ($a):\n  b();\nelse:\n  while ($c): d(); endwhile;\nendif;",
       "if (){$a} .b () else () .while (){$c} ..d ()"},
      {kCS, "internal interface A {\n  void B();\n}", "A () + |{internal} .B (){void}"},
  };
  for (const auto& [language, source, rows] : kCases) {
    Open("root ()\n");
    document_.language = language;
    tree_.Select(tree_.Root());
    ImportSource(document_, std::string(source), language);
    EXPECT_EQ(Shape(tree_), rows);
  }
}

TEST_F(RoundTrip, KeepsHereTextsWithTheirStatement) {
  Open("root ()\n");
  document_.language = kPerl;
  tree_.Select(tree_.Root());
  ImportSource(
      document_,
      "print <<END;\na }\nEND\nsub f {\n  return <<\"A\", <<'B';\n  b\nA\nc\nB\n}\n$x = <<END if f();\nd\nEND\n"
      "$y = 1;\n",
      kPerl);
  EXPECT_EQ(Shape(tree_),
            "print (){<<END; CRLF a } CRLF END} f () "
            ".return (){<<\"A\", <<'B'; CRLF   b CRLF A CRLF c CRLF B} "
            "$x (out){  <<END if f(); CRLF d CRLF END} $y (out){  1}");
}

// What a browser shows: no blank between the bracket and the word, and all of them in "pre".
TEST_F(RoundTrip, KeepsTheBlanksOfPages) {
  option::DoNotOutFileCommentToClipboard = true;
  Open("root ()\n");
  document_.language = kHTML;
  tree_.Select(tree_.Root());
  ImportSource(document_, "<div>\n<p>files (<code>a</code>, <b>b</b>).</p>\n<pre>a\n  <i>b</i>\n</pre>\n</div>", kHTML);
  const std::string source = Generate();
  EXPECT_TRUE(Contains(source, "files (<code>a</code>, <b>b</b>).")) << source;
  EXPECT_TRUE(Contains(source, "<pre>a\n  <i>b</i>\n</pre>")) << source;
  // What a word is marked with stays in the text.
  Open("root ()\n");
  tree_.Select(tree_.Root());
  ImportSource(document_, "<div><h1>a</h1>\n<i><b id=\"c\"/>d</i></div>", kHTML);
  EXPECT_EQ(Shape(tree_), "div () .h1 (){ %% a} .i (){ %% <b id=\"c\"/>d}");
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
      ASSERT_TRUE(Enter(place, anchor, line)) << line;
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
    ASSERT_TRUE(Enter(Place::LastChild, tree_.At(1), Repeat(piece, 30000 / piece.size()))) << piece;
  }
}

TEST_F(RoundTrip, GoesOnBehindMoreEndsThanBlocks) {
  for (const int language : {kC, kPerl, kJavaScript, kRuby}) {
    Open("root ()\n");
    document_.language = language;
    LinePlace at{Place::LastChild, tree_.Root()};
    for (const std::string_view line : {"}", "}", "end", "end", "x = 1;"}) at = EnterSourceLine(at, line).Next();
    EXPECT_TRUE(Contains(Generate(), "x")) << language << Shape(tree_);
  }
}

TEST_F(RoundTrip, GivesMethodsTheirNodesWhateverTheirName) {
  Open("root ()\n");
  document_.language = kRuby;
  EnterSourceLine({Place::LastChild, tree_.Root()}, "def download(url, folder = nil)");
  EXPECT_EQ(Shape(tree_), "download () .url (in) & .folder (in) &{  nil}");
}
