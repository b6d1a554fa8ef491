#include <gtest/gtest.h>

#include <sys/stat.h>

#include "base/text.h"
#include "base/vocabulary.h"
#include "entry/typed/item_templates.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/pictures.h"
#include "outline/sign_captions.h"
#include "outline/title.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "settings/option.h"
#include "settings/settings_store.h"
#include "srcgen/debug_prints.h"
#include "srcgen/driver.h"
#include "srcgen/generator.h"
#include "srcgen/name_lookup.h"
#include "srcgen/operands.h"
#include "srcgen/part_files.h"
#include "srcgen/program_nodes.h"
#include "srcgen/tag_attributes.h"
#include "srcgen/whole_statement.h"

namespace {

// A document in the main tree; its lines stand below the root.
struct SourceDocument : testing::Test {
  Document& document = MainDocument();
  std::string folder = TemporaryFolder() + "/source";

  void SetUp() override {
    LoadSettings();
    MakeFolders(folder);
    Script().on = true;
    Script().log.clear();
  }
  void Open(int language, std::string_view lines) {
    document.tree.Clear();
    document.language = language;
    document.fileName = folder + "/demo.pat";
    std::string text = "root ()\n";
    for (const std::string& line : Lines(lines)) text += "\t" + line + "\n";
    ParseTreeFile(document.tree, text);
    for (Node* node = document.tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
  }
  Node* Find(std::string_view name) {
    Node* node = document.tree.Root();
    while (node && node->rec.name != name) node = node->Next();
    return node;
  }
  std::string Outline() { return WriteTreeText(document.tree.Root()); }
};

}  // namespace

TEST(Expressions, FindTheirOperandsPlace) {
  struct Row {
    int language;
    const char *text, *operand, *result;
  };
  for (const Row& row : {
           Row{kC, "+ 1", "a", "a + 1"},
           {kC, "", "a", "a"},
           {kC, " x ", "", "x"},
           {kC, "++", "a", "a++"},
           {kC, "[2]", "a", "a[2]"},
           {kC, "!", "a", "!a"},
           {kDelphi, "!", "a", "not a"},
           {kDelphi, "&& b", "a", "a and b"},
           {kC, "f(  )", "a", "f(a)"},
           {kC, "  += 1", "a", "a += 1"},
           {kC, "(char*)", "a", "(char*)a"},
           {kC, "b &&", "a", "b && a"},
           {kC, "*->x", "a", "a->x"},
           {kC, ", b", "a", "a, b"},
           {kC, "\"x  y\" +", "a", "\"x  y\" + a"},
           {kPerl, "<  >", "F", "<F>"},
           {kLisp, "+ 1", "a", "a + 1"},
       }) {
    EXPECT_EQ(PlaceOperand(row.text, row.operand, row.language), row.result) << row.text;
  }
}

TEST(SourceText, AHeadOfAnUnderscoreStandsForTheBody) {
  Tree tree;
  tree.Root()->text = "_ %% x";
  EXPECT_EQ(SourceHead(tree.Root()), "x");
  EXPECT_EQ(SourceBody(tree.Root()), "");
  tree.Root()->text = "  _ %% x";
  EXPECT_EQ(SourceHead(tree.Root()), "  x");
  tree.Root()->text = "_";
  EXPECT_EQ(SourceHead(tree.Root()), "_");
}

TEST(Vocabulary, AnswersByLanguage) {
  EXPECT_TRUE(IsBuiltinType("Unsigned Char", kC));
  EXPECT_FALSE(IsBuiltinType("String", kC));
  EXPECT_TRUE(IsBuiltinType("String", kCS));
  EXPECT_EQ(VocabularyOf(kC).builtinTypes.size(), 13u);
  EXPECT_EQ(VocabularyOf(kBasic).typeTemplates[4], "&Range");
  const std::vector<MenuChoice> offered = ItemTemplatesOf(kCPP);
  EXPECT_EQ(offered.size(), 26u);
  EXPECT_EQ(offered[24].caption, "&using // namespace std");
  for (int language = 0; language < kLanguageCount; ++language) {
    EXPECT_TRUE(VocabularyOf(language).statements.empty() || ItemTemplatesOf(language).size() > 1) << language;
  }
}

TEST_F(SourceDocument, NamesTheSignsOfItsNodes) {
  Open(kCPP, "Point () +\n\tx (out)\n\treturn ()\n\tf ()\n\tr (out) |\n");
  const auto caption = [&](int sign, const char* name) { return GetAttributeCaption(sign, Find(name), kCPP); };
  EXPECT_EQ(caption(5, "Point"), "");
  EXPECT_EQ(caption(8, "Point"), "Map ");
  EXPECT_EQ(caption(4, "x"), "static ");
  EXPECT_EQ(caption(4, "return"), "");
  EXPECT_EQ(caption(10, "f"), "abstract ");
  EXPECT_EQ(caption(7, "r"), "Derived ");
  EXPECT_EQ(GetAttributeCaption(0, nullptr, kNQC), "task(&Y) ");
  EXPECT_EQ(GetDialogAttributeCaption(0, nkFunc, false, kNQC), "task(&Y) ");
}

TEST_F(SourceDocument, KnowsTheLinesOfItsNodes) {
  Open(kC, "f () // int %% Two CRLF lines.\n\tg ()\n\tx (in) & // int\n\treturn () // 0\n_note ()\n\th ()\n");
  ASSERT_TRUE(GenerateSourceFile(document, {.fileName = folder + "/demo.c"}).done);
  const auto lines = [&](const char* name) {
    const TNodeRec& rec = Find(name)->rec;
    return std::pair(rec.srcFirstLine, rec.srcLastLine);
  };
  EXPECT_EQ(lines("f"), std::pair(1, 8));
  EXPECT_EQ(lines("g"), std::pair(6, 6));
  EXPECT_EQ(lines("return"), std::pair(7, 7));
  EXPECT_EQ(lines("x"), std::pair(-1, -1));
  EXPECT_EQ(lines("h"), std::pair(-1, -1));
  EXPECT_EQ(document.tree.Root()->rec.srcLastLine, 8);
  // A copy of a part leaves them alone.
  EXPECT_EQ(GenerateRangeToText(document, Find("return"), Find("return")), "    return 0;\n");
  EXPECT_EQ(lines("return"), std::pair(7, 7));
}

// Interpreters read the first lines of a file themselves, and PHP sends what stands before its code.
TEST_F(SourceDocument, BeginsWithWhatHasToStandFirst) {
  struct Row {
    int language;
    const char *outline, *source;
  };
  for (const Row& row : {
           Row{kPython, "_comment () %% What\n_comment () %% -*- coding: shift_jis -*-\nprint () // 1\n",
               "# -*- coding: shift_jis -*-\n# File: demo\n# What\nprint(1)\n"},
           {kRuby, "#!/usr/bin/ruby ()\n_text () %% # encoding: utf-8 CRLF # encoding: none\nputs () // 1\n",
            "#!/usr/bin/ruby\n# encoding: utf-8\n# File: demo\n# encoding: none\nputs(1)\n"},
           {kPHP, "_comment () %% What ?> it\n?php () %% Answers\n\techo () // 1\n\texit ()\nhr ()\n",
            "<?php\n//\n// File: demo\n//\n// What ? > it\n// Answers\necho(1);\nexit();\n?>\n<hr />\n"},
           {kPHP, "#!/usr/bin/php ()\n?php ()\n\techo () // 1\n",
            "#!/usr/bin/php\n<?php\n//\n// File: demo\n//\necho(1) ?>\n"},
           {kPHP, "?php () // echo 1;\nhr ()\n", "<?php\n//\n// File: demo\n//\necho 1; ?>\n<hr />\n"},
           {kPHP, "_verbatim () %% <?php\n_verbatim () %% echo 1;\n", "<?php\n//\n// File: demo\n//\necho 1;\n"},
           {kPHP, "hr ()\n?php () // echo 1\n", "<!--\n  File: demo\n-->\n<hr />\n<?php echo 1 ?>\n"},
       }) {
    SCOPED_TRACE(row.outline);
    Open(row.language, row.outline);
    document.tree.Root()->text = " %% File: demo";
    const std::string source = GenerateSourceFile(document, {.fileName = "demo", .target = Target::Text}).text;
    EXPECT_EQ(source, row.source);
    const std::vector<std::string> lines = Lines(source);
    for (const char* name : {"print", "puts", "echo", "exit", "hr"}) {
      if (const Node* node = Find(name)) {
        EXPECT_TRUE(Contains(lines.at(static_cast<size_t>(node->rec.srcFirstLine) - 1), name)) << name;
      }
    }
  }
}

// Such functions are written, shown and watched as those whose names mean nothing anywhere.
TEST_F(SourceDocument, CallsItsFunctionsByWordsOfOtherLanguages) {
  struct Row {
    int language;
    const char *type, *names;
  };
  for (const Row& row : {
           Row{kC, "int", "exit uses count log print import repeat begin except program friend implementation"},
           Row{kCPP, "int", "exit uses count log print import repeat unless throws initialization"},
           Row{kCS, "int", "exit uses count log print import repeat union friend typedef"},
           Row{kJava, "int", "exit uses count log print repeat use until option"},
           Row{kBasic, "Integer", "uses count log import repeat except package implementation"},
           Row{kLSL, "integer", "exit uses count log print import repeat friend"},
           Row{kJavaScript2, "", "exit uses count log print repeat begin synchronized"},
           Row{kPHP2, "", "uses count log import repeat confirm package"},
           Row{kPerl, "", "uses count repeat end exports inherited"},
           Row{kPython, "", "exit uses count log repeat begin implementation"},
           Row{kRuby, "", "uses count log repeat implementation"},
       }) {
    const auto written = [&](const std::string& name) {
      const std::string head = name + " () // " + row.type + "  %% What it does.\n";
      Open(row.language, head + "\tn (in) & // " + row.type + "\n\ttotal (out) //   n + 1\n\tshow () // total\n" +
                             "other () // " + row.type + "\n\tn (out) //   2\n\t" + name + " () // n\n");
      const std::string picture = std::to_string(static_cast<int>(ChoosePicture(Find(name))));
      InsertDebugPrints({Find("total")});
      return picture + GenerateRangeToText(document, document.tree.At(1), document.tree.Root()->LastDescendant());
    };
    for (const std::string& name : Split(row.names, " ")) {
      const std::string plain = "q" + Repeat("x", name.size() - 1);
      EXPECT_EQ(written(name), ReplaceAll(written(plain), plain, name)) << row.language;
    }
  }
}

TEST_F(SourceDocument, FindsTheLinesOfNodesThatShareOne) {
  Open(
      kCPP,
      "Point () + // struct\n\tx (out) // int\norigin (out)\nf () // int\n\tn (in) & // int\n\ta (in)\n\tb (out) // int"
      "  + 1\n\tif () // b\n\t\tg ()\n\telse ()\n\t\th ()\n"
      "\tnow (out) // struct tm\n\tlast (out) // int\n");
  ASSERT_TRUE(GenerateSourceFile(document, {.fileName = folder + "/demo.cpp"}).done);
  for (const auto& [name, holder] : std::vector<std::pair<const char*, const char*>>{
           {"origin", "Point"}, {"last", "last"}, {"n", "f"}, {"a", "b"}, {"if", "if"}, {"x", "x"}, {"root", "root"}}) {
    EXPECT_EQ(ResolveStatementNode(Find(name)), Find(holder)) << name;
  }
}

TEST_F(SourceDocument, IsWrittenWholeOrNotAtAll) {
  const std::string file = folder + "/kept.c";
  const auto fails = [&](std::string_view message) {
    Script().log.clear();
    EXPECT_FALSE(GenerateSourceFile(document, {.fileName = file, .askOverwrite = true}).done);
    EXPECT_EQ(Script().log.size(), message.empty() ? 0u : 1u);
    for (const std::string& shown : Script().log) EXPECT_TRUE(Contains(shown, message)) << shown;
    EXPECT_EQ(ReadFile(file), "old");
  };
  WriteFile(file, "old");
  Open(kLisp, "f ()\n");
  fails("No source can be generated in Lisp");
  EXPECT_EQ(document.language, kLisp);

  Open(kC, "f () // int\n");
  Script().answers = {"no"};
  fails("Overwrite to");

  chmod(file.c_str(), 0444);
  fails("is a read only file");
  chmod(file.c_str(), 0644);

  Script().log.clear();
  EXPECT_FALSE(GenerateSourceFile(document, {.fileName = folder + "/missing/x.c"}).done);
  EXPECT_EQ(Script().log.size(), 1u);
  EXPECT_FALSE(GenerateSourceFile(document, {.fileName = folder + "/demo.pat"}).done);
  EXPECT_EQ(document.language, kC);

  Script().log.clear();
  Script().answers = {"no", "yes"};
  EXPECT_FALSE(GenerateSourceFile(document, {.fileName = file}).done) << "somebody else wrote that";
  EXPECT_EQ(ReadFile(file), "old");
  ASSERT_TRUE(GenerateSourceFile(document, {.fileName = file}).done);
  EXPECT_EQ(ReadFile(file), "int f();\r\n");
  Script().log.clear();
  Open(kC, "g () // int\n");
  ASSERT_TRUE(GenerateSourceFile(document, {.fileName = file}).done);
  EXPECT_TRUE(Script().log.empty()) << "the program's own file needs no question";

  Open(kPerl, "print () // <DATA>\n__DATA__ (in) //  %% x\n");
  ASSERT_TRUE(GenerateSourceFile(document, {.fileName = folder + "/demo.pl"}).done);
  EXPECT_EQ(ReadFile(folder + "/demo.pl"), "print <DATA>;\n__DATA__\nx\n") << "the script reads these lines itself";
}

TEST_F(SourceDocument, OfTextsIsThoseTexts) {
  Open(kC, "_text () // one %% a CRLF b\n_text () //  %% c\n_glossary ()\n");
  const SourceResult result = GenerateSourceFile(document, {.fileName = "x.c", .target = Target::Clipboard});
  EXPECT_EQ(result.text, "/* one */\na\nb\n\nc\n");
}

TEST_F(SourceDocument, WritesItsPartsInTheirLanguage) {
  Open(kCPP, "_part () // util.c\n\tf () // int\n\t\treturn () // 1\nmain () // int\n\treturn () // 0\n");
  EXPECT_EQ(GeneratePartFile(document, folder + "/parts/util.c", Find("_part")), folder + "/parts/util.c");
  EXPECT_EQ(ReadFile(folder + "/parts/util.c"), "int f() {\r\n    return 1;\r\n}\r\n");
  EXPECT_EQ(document.language, kCPP);
  EXPECT_EQ(GenerateSourceFile(document, {.fileName = "x.cpp", .target = Target::Clipboard}).text,
            "int main() {\n    return 0;\n}\n");

  Open(kC, "_part () // own.pat\n\tf () // int\n\t\treturn () // 1\n");
  const SourceRequest request = {.fileName = "x.c", .target = Target::Clipboard};
  const std::string source = GenerateSourceFile(document, request).text;
  EXPECT_EQ(GeneratePartFile(document, folder + "/own.pat", Find("_part")), folder + "/own.c");
  EXPECT_EQ(GenerateSourceFile(document, request).text, source);  // the part's file is there now

  Open(kCPP, "_part () // box.h\n\tBox () +\n\t\twidth (out) // int\n");
  GeneratePartFile(document, folder + "/box.h", Find("_part"));
  EXPECT_EQ(ReadFile(folder + "/box.h"), "class Box {\r\n    int width;\r\n};\r\n");
}

// Each takes the next one in twice.
TEST_F(SourceDocument, TakesInPartsUpToABound) {
  constexpr int kLevels = 60;
  for (int i = 1; i < kLevels; ++i) {
    const std::string next = "\t_part () // level" + std::to_string(i + 1) + ".pat\n";
    WriteFile(folder + "/level" + std::to_string(i) + ".pat", "root ()\n" + next + next);
  }
  WriteFile(folder + "/level" + std::to_string(kLevels) + ".pat", "root ()\n\tf () // int\n");
  Open(kC, "_part () // level1.pat\nmain () // int\n");
  const std::string text = GenerateSourceFile(document, {.fileName = "x.c", .target = Target::Text}).text;
  EXPECT_TRUE(Contains(text, "int f();") && Contains(text, "int main();"));
  ASSERT_EQ(Script().log.size(), 1U);
  EXPECT_TRUE(Contains(Script().log.front(), ".pat is left out: the parts take in too much"));
}

TEST_F(SourceDocument, GetsTheLibrariesItUses) {
  Open(kC, "main ()\n\tprintf () // \"\"\n\tstrcpy () // a, b\n");
  const Generator* c = GetTreeGenerator(document);
  EXPECT_TRUE(c->WriteIncludes(document));
  EXPECT_EQ(Outline().substr(0, 61), "root ()\n\t#include () // <stdio.h>\n\t#include () // <string.h>\n");
  EXPECT_FALSE(c->WriteIncludes(document));

  // Behind what says to whom the document belongs, and each once.
  Open(kJava, "_comment () // whole.pat\npackage () // demo\nMain () +\n\tv (out) // Vector\n\tf (out) // Frame\n");
  EXPECT_TRUE(GetTreeGenerator(document)->WriteIncludes(document));
  EXPECT_TRUE(
      Outline().starts_with("root ()\n\t_comment () // whole.pat\n\tpackage () // demo\n\timport () // java.awt.*\n"
                            "\timport () // java.util.*\n\tMain () +\n"))
      << Outline();
  EXPECT_FALSE(GetTreeGenerator(document)->WriteIncludes(document));

  Open(kCPP, "#include () // <new>\nf ()\n\tcout (out) //   1\n");
  EXPECT_TRUE(GetTreeGenerator(document)->WriteIncludes(document));
  EXPECT_TRUE(Outline().starts_with(
      "root ()\n\t#include () // <iostream>\n\t#include () // <new>\n\tusing () // namespace std\n"))
      << Outline();
  InsertMainNode(Place::LastChild, document.tree.Root());
  EXPECT_TRUE(Outline().ends_with("\tmain () // int\n\t\targc (in) & // int\n\t\targv (in) & // char**\n"))
      << Outline();
}

TEST_F(SourceDocument, CanBeWatched) {
  Open(kC, "f ()\n\ta (in) &\n\tb (in)\n\tc (out)\n\tg ()\n");
  Node* last = InsertDebugPrints({Find("b"), Find("c"), Find("g")});
  EXPECT_EQ(last->text, "\"b = \" + b");
  InsertEntryTrace(Find("c"));
  EXPECT_EQ(
      Outline(),
      "root ()\n\tf ()\n\t\ta (in) &\n\t\tTrace () // \"entered f(a)\"\n\t\tDebugPrint () // \"b = \" + b\n\t\tb (in)\n"
      "\t\tc (out)\n\t\tDebugPrint () // \"c = \" + c\n\t\tg ()\n\t\tDebugPrint () // \"\"\n");
}

// A Perl module has to end with a true value, and that before its data.
TEST_F(SourceDocument, CanBeAModule) {
  const auto generate = [&](std::string_view lines) {
    Open(kPerl, lines);
    return GenerateSourceFile(document, {.fileName = "a.pm", .target = Target::Clipboard}).text;
  };
  EXPECT_EQ(generate("f ()\n"), "f();\n1;\n");
  EXPECT_EQ(generate("f ()\n__DATA__ (in) //  %% x\n"), "f();\n1;\n__DATA__\nx\n");
}

TEST_F(SourceDocument, IsWatchedInTheWordsOfItsLanguage) {
  struct Row {
    int language;
    const char *print, *trace;
  };
  for (const Row& row : {
           Row{kPerl, "\"c = $c\"", "\"enter f(a = \" . $a . \", b = \" . $b . \")\""},
           Row{kRuby, "\"$c = #{$c}\"", "\"enter f(#{$a}, #{$b})\""},
           Row{kPython, "\"$c = %s\" % ($c,)", "\"enter f(%s, %s)\" % ($a, $b)"},
           Row{kJavaScript2, "\"c = \" + $c", "\"entered f($a, $b)\""},
       }) {
    SCOPED_TRACE(row.language);
    Open(row.language, "f ()\n\t$a (in) &\n\t$b (in) &\n\t$c (out)\n");
    EXPECT_EQ(InsertDebugPrints({Find("$c")})->text, row.print);
    EXPECT_EQ(InsertEntryTrace(Find("f"))->text, row.trace);
  }
  // What stands alone among the arguments of Python names none, and a case begins with its print.
  Open(kPython, "f ()\n\ta (in) &\n\t/ (in) &\n\t* (in) &\n\tmatch a: ()\n\t\tcase () // 1\n\t\t\tg ()\n");
  EXPECT_EQ(InsertEntryTrace(Find("f"))->text, "\"enter f(%s)\" % (a,)");
  EXPECT_EQ(InsertDebugPrints({Find("case")})->Parent(), Find("case"));
  // Perl's calls tell what is worth a print.
  Open(kPerl, "f ()\n\tpush () // @a, 1\n\tif () // $x > 1\n\treturn () // $y\n\tg () // $z\n\th () // 1\n");
  InsertDebugPrints({Find("push"), Find("if"), Find("return"), Find("g"), Find("h")});
  EXPECT_EQ(Outline(),
            "root ()\n\tf ()\n\t\tpush () // @a, 1\n\t\tDebugPrint () // \"@a = @a\"\n"
            "\t\tDebugPrint () // \"x = $x\"\n\t\tif () // $x > 1\n\t\tDebugPrint () // \"returned \" . ($y)\n"
            "\t\treturn () // $y\n\t\tg () // $z\n\t\tDebugPrint () // \"z = $z\"\n\t\th () // 1\n");
  // Names are written as the source has them, and "if" is no function that is entered.
  Open(kPerl, "f ()\n\tx (in) &\n\tif ()\n\t\ty (out)\n");
  option::GenVarRef = true;
  EXPECT_EQ(InsertEntryTrace(Find("y"))->text, "\"enter f(x = \" . $x . \")\"");
  option::GenVarRef = false;
  // A call is none either, whatever stands around it.
  Open(kC, "#ifdef () // X\n\tf ()\n\t\tif () // x\n\t\t\tputs () // \"y\"\n");
  EXPECT_EQ(InsertEntryTrace(Find("puts"))->Parent(), Find("f"));
  // What is printed is a variable, and keeps the string whole.
  Open(kPerl, "foreach () // my $v (@a)\n\tputs ()\nif () // !$h{\"a\"}\n$x (in)\nreturn ()\nputs () // $x, 1\n");
  EXPECT_EQ(InsertDebugPrints({Find("foreach")})->text, "\"v = $v\"");
  EXPECT_EQ(InsertDebugPrints({Find("if")})->text, "\"h{'a'} = $h{'a'}\"");
  EXPECT_FALSE(SaysWhatToPrint(Find("return")));
  EXPECT_EQ(InsertEntryTrace(document.tree.Root()->LastChild()), nullptr);
}

TEST_F(SourceDocument, KnowsTheTypesOfItsNames) {
  Open(
      kCPP,
      "Base () +\n\thidden (out) ` // Secret\n\tseen (out) // Open\nPoint () +\n\tother (out) // Shape*  0\n\tmove ()\n"
      "\t\ta (out) //   = new Box(1)\n\t\there ()\n\t\tlate (out) // Line\n");
  Node* here = Find("here");
  const LookupPlace place{here, here->Parent()};
  for (const auto& [name, type] : std::vector<std::pair<std::string_view, std::string>>{
           {"this", "Point"}, {"other", "Shape*"}, {"a", "Box"}, {"late", ""}, {"Base", "Base"}, {"nobody", ""}}) {
    EXPECT_EQ(GetTypeOfName(place, name, false), type) << name;
  }
  EXPECT_EQ(LookupMemberType(Find("Base"), "hidden"), "");
  EXPECT_EQ(LookupMemberType(Find("Base"), "seen"), "Open");
}

TEST_F(SourceDocument, GivesElementsTheirAttributes) {
  Open(kHTML, "a ()\n\thref (out) // .html\n\ttarget (out) // main\n\tup (out) // \"x\"\n\ttext ()\n");
  GenerationRun run(document);
  run.generator = GetSrcGenerator(kC);
  const TagAttributes found = MakeTagAttributes(run, Find("a"));
  EXPECT_EQ(found.text, "href=\"demo.html\" target=\"main\" up=\"x\"");
  EXPECT_EQ(found.next, Find("text"));
}

// Whatever stands in an outline, generating it ends, and the nodes stay as they were.
TEST_F(SourceDocument, MayHoldAnything) {
  const char* const names[] = {
      "x",      "f",     "_",       "if",          "else", "case 1", "do",         "return", "_comment", "_text",
      "_part",  "_note", "public:", "a.b",         "A::b", "p->q",   "#if",        "#else",  "#define",  "#include",
      "new",    "~A",    "A",       "+",           "",     "()",     "_continued", "for",    "catch",    "_bug",
      "script", "a[]",   "asm",     "operator_==", "\"",   "_cnote", "cout",       "again:", "try",      "_ccomment"};
  const char* const kinds[] = {" ()", " (in)", " (out)", " (inout)", " () +", " () -", ""};
  const char* const signs[] = {"",   "",   "",   " &", " !", " *", " /", " =",
                               " ?", " ^", " |", " %", " ~", " $", " #", " ! $"};
  const char* const heads[] = {"",
                               "int",
                               "int  5",
                               "  = 3",
                               "[]",
                               "[i]",
                               "()",
                               "(a, b)",
                               "+ 1",
                               "++",
                               "*->",
                               "= ",
                               "#define",
                               "struct",
                               "typedef struct",
                               "enum",
                               "namespace",
                               "extern",
                               "int (*)(int)",
                               ":3",
                               "*",
                               "\"a  b",
                               "x.pat",
                               "_",
                               "  _ %% y",
                               " %% a CRLF b",
                               "= %% =1+1",
                               "int[]"};
  uint32_t state = 1;
  const auto pick = [&](const auto& list) {
    state = state * 1664525 + 1013904223;
    return list[(state >> 8) % std::size(list)];
  };
  const int levels[] = {0, 0, 1, 1, 2, 3};
  option::AutoGenXMLHeader = false;  // it inserts nodes
  for (const int language :
       {kC,    kCKR,  kNQC,  kCPP,    kCPPH,        kCS,  kSpecC, kLSL,  kJava, kBasic, kSQL, kStyleSheet,
        kText, kPerl, kRuby, kPython, kJavaScript2, kPHP, kPHP2,  kHTML, kXML,  kXSL,   kDTD, kVRML}) {
    for (int round = 0; round < 40; ++round) {
      std::string text;
      int level = 0;
      for (int i = 0; i < 60; ++i) {
        level = std::min(level + 1, pick(levels) + (round % 3 ? 0 : level / 2));
        text += std::string(static_cast<size_t>(level), '\t') + pick(names) + pick(kinds) + pick(signs) + " // " +
                pick(heads) + "\n";
      }
      Open(language, text);
      const std::string before = Outline();
      option::TreatChildAsSuperClass = round % 2;
      EXPECT_TRUE(GenerateSourceFile(document, {.fileName = "x.c", .target = Target::Clipboard}).done);
      for (Node* node = document.tree.Root()->Next(); node; node = node->Next()) {
        GenerateRangeToText(document, node, node->LastDescendant());
      }
      ASSERT_EQ(Outline(), before);
    }
  }
  // A row without an end, and a very deep one.
  std::string row = "f ()\n", deep;
  for (int i = 0; i < 20000; ++i) row += "\tx (in) // =\n";
  for (int i = 0; i < 1000; ++i) deep += std::string(static_cast<size_t>(i), '\t') + (i % 2 ? "if ()\n" : "A () +\n");
  for (const std::string& text : {row, deep}) {
    Open(kCPP, text);
    EXPECT_TRUE(GenerateSourceFile(document, {.fileName = "x.c", .target = Target::Clipboard}).done);
  }
}
