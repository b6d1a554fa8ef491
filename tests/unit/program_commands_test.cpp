// What a command makes of a program is one that runs: tests/cases/program_commands.txt. A case begins with
// "== name | language | command: answer; answer | command", and "command=entry" for one of a list; "select TEXT" and
// "rename in function: NAME" stand among the commands. Then comes the outline with two columns in front of each line,
// ">" selected and "*" marked, a line "--", and what the program prints. The programs of a language are compiled
// together.
#include <algorithm>

#include "base/languages.h"
#include "base/paths.h"
#include "document_fixture.h"
#include "editing/rename.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/outline_text.h"
#include "outline/title.h"
#include "platform/process.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"

namespace {

struct Case {
  std::string name;
  int language = kNone;
  std::vector<std::string> steps;
  std::string outline, output, source = {};
};

std::vector<Case> ReadCases() {
  std::vector<Case> cases;
  std::string Case::*part = nullptr;
  for (const std::string& line : Lines(ReadFile(QZ_SOURCE_DIR "/tests/cases/program_commands.txt").value_or(""))) {
    if (line.starts_with("== ")) {
      std::vector<std::string> fields = Split(line.substr(3), " | ");
      const int language = LangCodeFromName(fields.at(1));
      cases.push_back({fields[0], language, {fields.begin() + 2, fields.end()}, "  root ()\n", ""});
      part = &Case::outline;
    } else if (line == "--") {
      part = &Case::output;
    } else if (part && !line.empty()) {
      (cases.back().*part).append(line).append("\n");
    }
  }
  return cases;
}

// How the programs of a language run. "%" is the folder, "@" the name of the case.
struct Toolchain {
  LanguageSet languages;
  const char *file, *open, *close;  // the source, and what stands around it
  std::vector<std::vector<std::string>> commands;
  // Of the one program that runs all cases; without a file each runs by itself.
  const char *runner = "", *head = "", *unit = "", *main = "", *call = "", *end = "";
};
const Toolchain kToolchains[] = {
    {IsCLanguage, "@.c", "", "", {{"gcc", "-w", "-o", "%/@", "%/@.c"}, {"%/@"}}},
    {IsPythonLanguage,
     "@.py",
     "",
     "",
     {{"python3", "%/all.py"}},
     "all.py",
     "import runpy, sys\n",
     "",
     "",
     "print('== @')\nrunpy.run_path(sys.path[0] + '/@.py', run_name='__main__')\n"},
    {IsRubyLanguage, "@.rb", "", "", {{"ruby", "%/@.rb"}}},
    {IsPerlLanguage, "@.pl", "", "", {{"perl", "%/@.pl"}}},
    {IsPhpLanguage, "@.php", "", "", {{"php", "%/@.php"}}},
    {IsJavaScriptLanguage,
     "@.js",
     "",
     "",
     {{"node", "%/all.js"}},
     "all.js",
     "(async () => {\n",
     "",
     "",
     "console.log('== @'); require('./@.js'); await new Promise(setImmediate);\n",  // for what waits there
     "})();\n"},
    {IsCppLanguage,
     "@.cpp",
     "namespace @ {\n",
     "}\n",
     {{"g++", "-o", "%/all", "%/all.cpp"}, {"%/all"}},
     "all.cpp",
     "#include <algorithm>\n#include <cstdio>\n#include <functional>\n#include <iostream>\n#include <memory>\n#include "
     "<string>\n#include <vector>\n",
     "#include \"@.cpp\"\n",
     "void Run(int (*program)()) { program(); }\n"
     "void Run(int (*program)(int, char**)) { char* none = nullptr; program(0, &none); }\n"
     "int main() {\n",
     "std::cout << \"== @\\n\", Run(@::main), std::cout.flush();\n",
     "}\n"},
    {IsJavaLanguage,
     "@/Main.java",
     "package @;\n",
     "",
     {{"javac", "-nowarn", "-d", "%", "-sourcepath", "%", "%/All.java"}, {"java", "-cp", "%", "All"}},
     "All.java",
     "",
     "",
     "class All {\npublic static void main(String[] none) throws Exception {\n",
     "System.out.println(\"== @\"); @.Main.main(none);\n",
     "}\n}\n"},
    {LanguageSet::Of(kCS),
     "@.cs",
     "namespace @ {\n",
     "}\n",
     {{"mcs", "-nowarn:0-9999", "-out:%/all.exe", "-main:All", "-recurse:%/Case*.cs", "%/all.cs"},
      {"mono", "%/all.exe"}},
     "all.cs",
     "",
     "",
     "class All {\nstatic void Main() {\n",
     "System.Console.WriteLine(\"== @\"); @.Program.Main();\n",
     "}\n}\n"},
};

void PrintTo(const Toolchain& tools, std::ostream* out) { *out << tools.file; }

class ProgramCommands : public DocumentTest {
 protected:
  void Run(Case& each) {
    SCOPED_TRACE(each.name);
    NewDocument(document_, Path("Main.pat"));
    document_.language = each.language;
    Build(each.outline);
    for (const std::string& step : each.steps) {
      if (step.starts_with("select ")) {
        Select(step.substr(7));
        continue;
      }
      const TextPair parts = SplitAt(step, ": ");
      if (step.starts_with("rename in ")) {
        const Node* node = tree_.Selected();
        const RenameScope scope = parts.before.ends_with("function") ? RenameScope::Function
                                  : parts.before.ends_with("class")  ? RenameScope::Class
                                                                     : RenameScope::All;
        RenameInScope(document_, {node->rec.name, std::string(parts.after), IsLeafNode(node), true, scope});
        continue;
      }
      AnswerWith({});
      for (const std::string& answer : Split(parts.after, "; ")) {
        if (!answer.empty()) Script().answers.push_back(ReplaceAll(answer, "@folder", folder_));
      }
      const TextPair entry = SplitAt(parts.before, "=");
      const MenuItem* item = FindItem(entry.before);
      ASSERT_TRUE(item) << step;
      EXPECT_TRUE(RunItem(*item, false, false, entry.after, entry.found ? 1 : 0)) << step;
    }
    each.source = GenerateSourceFile(document_, {.fileName = "Main", .target = Target::Clipboard}).text;
  }
  void Write(const std::string& file, const std::string& text) const {
    MakeFolders(std::string(FolderOf(Path(file))));
    Put(file, text);
  }
  // What the commands print; what the first one that fails says.
  std::string RunAll(const Toolchain& tools, std::string_view name) const {
    ProcessResult ran;
    for (std::vector<std::string> command : tools.commands) {
      for (std::string& argument : command) argument = ReplaceAll(ReplaceAll(argument, "%", folder_), "@", name);
      ran = RunProcess({.arguments = command});
      if (ran.status != 0) return "failed: " + ran.errors + ran.output;
    }
    return ReplaceAll(ran.output, "\r", "");
  }

 private:
  void Build(const std::string& outline) {
    std::string text;
    for (const std::string& line : Lines(outline)) text += line.substr(std::min<size_t>(2, line.size())) + "\n";
    ParseTreeFile(tree_, text);
    for (Node* node = tree_.Root(); node; node = node->Next()) ParseNodeTitle(node);
    size_t index = 0;
    for (const std::string& line : Lines(outline)) {
      Node* node = tree_.At(index++);
      if (line[0] == '>') tree_.Select(node);
      if (line[0] == '*') SetMark(document_, node);
    }
  }
  void Select(const std::string& title) {
    Node* node = tree_.Root();
    while (node && !DisplayedTitle(node).starts_with(title)) node = node->Next();
    ASSERT_TRUE(node) << title;
    tree_.Select(node);
  }
};

class WrittenWith : public ProgramCommands, public testing::WithParamInterface<Toolchain> {};

TEST_P(WrittenWith, RunAfterwards) {
  const Toolchain& tools = GetParam();
  if (!FindProgram(tools.commands[0][0])) GTEST_SKIP() << tools.commands[0][0] << " is not installed";
  LoadSettings();
  std::string units, calls, expected, sources;
  int count = 0;
  for (Case& each : ReadCases()) {
    if (!tools.languages(each.language)) continue;
    Run(each);
    const std::string name = "Case" + std::to_string(++count);
    const auto named = [&](const char* text) { return ReplaceAll(text, "@", name); };
    Write(named(tools.file), named(tools.open) + each.source + named(tools.close));
    if (*tools.runner) {
      units += named(tools.unit);
      calls += named(tools.call);
      expected += "== " + name + "\n" + each.output;
      sources += "\n" + name + ": " + each.name + "\n" + each.source;
    } else {
      const std::string output = RunAll(tools, name);
      EXPECT_TRUE(output == each.output) << each.name << "\n" << output << each.source;
    }
  }
  if (!*tools.runner) return;
  Write(tools.runner, std::string(tools.head) + units + tools.main + calls + tools.end);
  const std::string output = RunAll(tools, "");
  EXPECT_TRUE(output == expected) << output << sources;
}
INSTANTIATE_TEST_SUITE_P(Programs, WrittenWith, testing::ValuesIn(kToolchains), [](const auto& info) {
  return std::string(info.param.commands[0][0] == "g++" ? "gpp" : info.param.commands[0][0]);
});

}  // namespace
