#include <gtest/gtest.h>

#include "outline/description.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/linked_files.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/part_lines.h"
#include "outline/setting_nodes.h"
#include "outline/tool_messages.h"
#include "outline_fixture.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/own_files.h"

namespace {

void WriteTemplate(std::string_view name, std::string_view text) {
  MakeFolders(TemplatesFolder());
  ASSERT_EQ(WriteFile(TemplatePath(name), text), "");
}

TEST(FileText, IsToldByTheBeginningAndForTextsByTheRest) {
  using namespace std::string_literals;
  std::string wide = "\xFF\xFE";
  while (wide.size() < kBeginning - 2) wide += "a\0"s;
  const std::string log(kBeginning, 'a');
  // In the second one a character stands on both sides of the border.
  const std::tuple<std::string, bool, bool> cases[] = {
      {"", true, true},
      {wide + "\x3D\xD8\x00\xDE"s, true, true},
      {log + "\0"s, true, false},
      {"\177ELF\0"s + log, false, false},
      {"%PDF-1.4\n", false, false},
  };
  const std::string file = TemporaryFile("text", ".x");
  for (const auto& [bytes, begins, isText] : cases) {
    ASSERT_EQ(WriteFile(file, bytes), "");
    EXPECT_EQ(BeginsAsText(ReadPiece(file, 0, kBeginning)), begins) << bytes.substr(0, 5);
    EXPECT_EQ(IsTextFile(file), isText) << bytes.substr(0, 5);
  }
}

TEST(FileNames, TellKindsOfFiles) {
  EXPECT_TRUE(IsImageFileName(".PNG") && IsImageFileName("a/b.JPG") && !IsImageFileName("x.jpe"));
  EXPECT_TRUE(IsBrowsableLanguage(kHTML) && IsBrowsableLanguage(kVRML) && !IsBrowsableLanguage(kC));
  EXPECT_TRUE(IsScriptTemplateFileName("/t/Loop_Perl.pat") && !IsScriptTemplateFileName("/t/Completions_Perl.pat"));
  EXPECT_EQ(FindDatedPatName("C:\\x\\20260307.pat"), 4u);
  EXPECT_EQ(FindDatedPatName("/x/20260307b.pat"), std::nullopt);
  EXPECT_EQ(ValidFileNamePart("日本語|表"), "日本語");
  EXPECT_EQ(ValidFileNamePart("表 1"), "表 1");
  const NumberedFileName numbered = SplitNumberedFileName("C:\\d2\\img012x.jpg");
  EXPECT_EQ(numbered.prefix, "C:\\d2\\img");
  EXPECT_EQ(numbered.suffix, "x.jpg");
  EXPECT_EQ(numbered.number, 12);
  EXPECT_EQ(numbered.digits, 3u);
  EXPECT_EQ(SplitNumberedFileName("/a1/b").number, -1);
}

TEST(FileNames, NameTheGeneratedFile) {
  struct Case {
    int language;
    std::string_view outline, role, file, testFile;
  };
  const Case cases[] = {
      {kCPP, "a ()\n", "", "/work/Doc.cpp", "/work/testDoc.cpp"},
      {kCPP, "a ()\n_to () // .hpp\n", "", "/work/Doc.hpp", "/work/Doc.hpp"},
      {kC, "a ()\n", ".inc", "/work/Doc.inc", "/work/testDoc.inc"},
      {kC, "_to () // ./../../x\n", "", "/work/Doc.c", "/work/testDoc.c"},
      {kNone, "a ()\n", "", "/work/Doc", "/work/testDoc"},
  };
  for (const Case& each : cases) {
    const TestOutline tree(each.language, each.outline);
    MainDocument().role.extension = each.role;
    EXPECT_EQ(GetSrcFileName(MainDocument()), each.file);
    EXPECT_EQ(GetSrcFileName(MainDocument(), true), each.testFile);
  }
}

TEST(DocumentRole, IsReadFromTheLeadingComment) {
  App().documentRoleName = "Caller.pat";
  struct Case {
    std::string_view head;
    bool isPart;
    std::string_view parent;
    int index;
    bool isFunction;
  };
  const Case cases[] = {
      {"Main.pat 12", true, "Main.pat", 12, false},
      {"Main.pat 12 func", true, "Main.pat", 12, true},
      {"Main.pat twelve", true, "Main.pat", 0, false},
      {"Main.pat 012", true, "Main.pat", 0, false},
      {"anonymous func", true, "Caller.pat", 0, true},
      {"a func b func", false, "", 0, false},
      {".inc", false, "", 0, false},
  };
  for (const Case& each : cases) {
    const DocumentRole role = ParseDocumentRole(each.head);
    EXPECT_EQ(role.isPart, each.isPart) << each.head;
    EXPECT_EQ(role.parentFile, each.parent) << each.head;
    EXPECT_EQ(role.parentIndex, each.index) << each.head;
    EXPECT_EQ(role.isFunction, each.isFunction) << each.head;
  }
  App().documentRoleName.clear();
  const TestOutline tree(kC, "_note ()\n_comment () // .inc\nf ()\n");
  EXPECT_FALSE(ReadDocumentRole(MainDocument()));
  EXPECT_EQ(MainDocument().role.extension, ".inc");
}

TEST(NodeLanguage, OfFilesAndTitles) {
  const std::pair<std::string_view, int> files[] = {
      {"a.HTM", kHTML}, {"a", kText}, {"a.vbs", kWSH3}, {"a.unknown", kText}};
  for (const auto& [file, language] : files) EXPECT_EQ(GetFileLanguage(file), language) << file;

  WriteTemplate("Colors.pat", "root ()\n\tBlue ()\n\t\tdeep ()\n\tRed ()\n");
  const std::tuple<std::string_view, int, PageStyle> titles[] = {
      {"File: prog.h (K&R) CRLF x", kCKRH, PageStyle::Html}, {"File: prog.c (K&R)", kCKR, PageStyle::Html},
      {"File: prog.c (C++)", kCPP, PageStyle::Html},         {"File: x.h (C++)", kCPPH, PageStyle::Html},
      {"File: x.pas (Rascal)", kRascal, PageStyle::Html},    {"File: x.js (JavaScript)", kJavaScript, PageStyle::Html},
      {"File: doc.pat (Slide)", kText, PageStyle::Slide},    {"File: d.html", kHTML, PageStyle::Html},
  };
  for (const auto& [text, language, style] : titles) {
    const TitleKind kind = KindFromTitle(text);
    EXPECT_EQ(kind.language, language) << text;
    EXPECT_EQ(kind.pageStyle.value_or(PageStyle::Html), style) << text;
  }
  EXPECT_EQ(KindFromTitle("File: d.txt (HTML) (Red)").colourScheme, "Red");
  EXPECT_EQ(KindFromTitle("File: a.html (Slide)").language, kText);
  SetNodeText(MainDocument().tree.Root(), "%% File: d.txt (Slide) (Decimal) (Sea green)");
  DetectDocumentLanguage(MainDocument());
  EXPECT_EQ(GetTextDocStyleLabel(MainDocument()), " (Slide) (Decimal) (Sea green)");
  EXPECT_FALSE(MainDocument().generatesSource);
  EXPECT_EQ(GetCharsetIndex("SHIFT_JIS"), 1);
  EXPECT_EQ(GetCharsetIndex("x"), 3);
}

TEST(NodeLanguage, OfNodesInPartsAndScripts) {
  const TestOutline tree(kHTML,
                         "body ()\n\tscript ()\n\t\tlanguage (out) // \"VBScript\"\n\t\tf ()\n\tstyle ()\n\t\tp ()\n"
                         "\t?php ()\n\t\techo ()\n_part () // lib.py\n\tdef ()\n");
  struct Case {
    const char* node;
    int language, asPart;
  };
  const Case cases[] = {{"body", kHTML, kHTML},          {"script", kHTML, kVBScript}, {"f", kVBScript, kVBScript},
                        {"p", kStyleSheet, kStyleSheet}, {"echo", kPHP2, kPHP2},       {"def", kPython, kPython},
                        {"_part", kHTML, kPython}};
  for (const Case& each : cases) {
    EXPECT_EQ(GetNodeLanguage(tree(each.node)), each.language) << each.node;
    EXPECT_EQ(LanguageBelow(tree(each.node)), each.asPart) << each.node;
  }
}

TEST(LinkedFiles, AreFoundBesideTheDocument) {
  const std::string folder = TemporaryFolder() + "/linked";
  MakeFolders(folder);
  for (const char* name : {"x.html", "Part.cpp", "Part.pat", "lib.h", "Doc.h", "a b.js"})
    WriteFile(folder + "/" + name, "x");
  const TestOutline tree(
      kCPP,
      "a () // href=\"x.html\"\n#include () // \"lib.h\"\n#include () // \"DOC.h\"\n_part () // PART.PAT\n"
      "_part () // Part\nscript () // type=1 src = \"a b.js\"\n_text () // x.html\nb () // nothing\n",
      folder + "/Doc.pat");
  const std::tuple<const char*, int, std::string> cases[] = {
      {"a", 1, "x.html"},       {"#include", 1, "lib.h"}, {"#include", 2, ""}, {"_part", 1, "Part.cpp"},
      {"_part", 2, "Part.cpp"}, {"_text", 1, ""},         {"b", 1, ""},
  };
  for (const auto& [name, number, file] : cases) {
    const LinkedFile linked = GetNodeLinkedFile(tree(name, number));
    EXPECT_EQ(linked ? linked.file : "", file.empty() ? "" : folder + "/" + file) << name << number;
  }
  EXPECT_EQ(GetReferencedPartFile(tree("script")), "");
  EXPECT_EQ(GetReferencedPartFile(tree("script"), false), folder + "/a b.pat");
}

TEST(ToolMessages, NameASourceLine) {
  struct Case {
    int language;
    std::vector<std::string> lines;
    size_t caret;
    std::optional<int> line;
  };
  const Case cases[] = {
      {kJava, {"Foo.java:27: cannot find symbol", "  x"}, 1, 27},
      {kPerl, {"syntax error at x.pl line 8, near \"}\""}, 0, 8},
      {kPerl, {"died at x.pl line 9."}, 0, 9},
      {kPHP, {"PHP Fatal error: no such function in x.php on line 11"}, 0, 11},
      {kPython, {"  File \"x.py\", line 12, in <module>"}, 0, 12},
      {kPython, {"SyntaxError (x.py, line 7)"}, 0, 7},
      {kRuby, {"C:/w/x.rb:5: undefined method"}, 0, 5},
      {kRuby, {"x.rb:6:in `f': undefined method"}, 0, 6},
      {kLex, {"17: syntax error"}, 0, 17},
      {kNone, {"a", "error found at 41 of x"}, 0, 41},
      {kC, {"警告 x.c 30: unused"}, 0, 30},
      {kC, {"x.c: In function 'main':", "x.c:30:5: error: 'a' undeclared"}, 0, 30},
      {kC, {"calc.y:3.7: error: symbol 'b' is used"}, 0, 3},
      {kCS, {"Calc.cs(30,5): error CS1525"}, 0, 30},
      {kWSH3, {"a.vbs(4, 1) error"}, 0, 4},
      {kBasic, {"x.bas:3: no"}, 0, std::nullopt},
      {kC, {}, 0, std::nullopt},
  };
  for (const Case& each : cases) {
    const auto place = ParseErrorLine(each.lines, each.caret, each.language);
    EXPECT_EQ(place ? std::optional(place->line) : std::nullopt, each.line) << Languages[each.language].name;
  }
}

TEST(PartLines, HoldListsOfTheProgram) {
  WriteTemplate(
      "PlugIns.pat",
      "root ()\n\t.csv () // Table_Perl in %% Read_Perl -x\n\t.htm(HTML page) () // Page_Python %% Web_Filter\n"
      "\t_note () // commented out\n\t\t.x () // A_Perl\n\tother ()\n");
  WriteTemplate("Table_Perl.pl", "");
  const PlugIn plugIn = FindPlugInForFile("/a/B.CSV", PlugInUse::OpensFile);
  EXPECT_EQ(plugIn.tool, TemplatePath("Table_Perl.pl"));
  EXPECT_EQ(plugIn.arguments, "in");
  EXPECT_EQ(FindPlugInForFile("/a/b.x", PlugInUse::OpensFile).tool, "");
  EXPECT_EQ(GetSourceLanguageFilter(PlugInUse::FiltersDialog), "*.csv|*.csv|*.htm(HTML page)|*.htm");

  const std::string list = TemporaryFile("list", ".txt");
  WriteFile(list, "nothing: here\r\nx C:\\a\\B.PAT and D:\\c.txt\r\n");
  EXPECT_EQ(FindPathInFile(list, ".pat"), "C:\\a\\B.PAT");
  EXPECT_EQ(FindPathInFile(list, ".exe"), "");
}

TEST(OwnFiles, HaveNames) {
  SetJapaneseUI(false);
  const std::tuple<std::string, int, std::string> cases[] = {
      {TemplatePath("LOG.PAT"), kNone, "Log"},      {"/x/Log.pat", kNone, ""},
      {"/x/Notes_Perl.pat", kPerl, "Notes [Perl]"}, {"/x/Notes_Perl.pat", kC, ""},
      {"/x/My_Filter.pat", kNone, "My Filter"},     {"/x/Completions_All.pat", kNone, "Completions for All"},
  };
  for (const auto& [path, language, name] : cases) EXPECT_EQ(GetOwnFileDisplayName(path, language).name, name) << path;
  App().copy = 2;
  EXPECT_EQ(AutoBackupPath(), TemplatePath("AutoBackup2.pat"));
  EXPECT_EQ(AutoBackupPath(1), TemplatePath("AutoBackup.pat"));
  App().copy = 1;
}

}  // namespace
