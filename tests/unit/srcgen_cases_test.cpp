// Outlines and what they are generated to: tests/cases/*.txt. A case begins with "== name | language | options", then
// come the outline's lines as they stand in a file, a line "--", and the source. Behind a line "-- runs" stands what
// the source prints when its interpreter runs it.
#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

#include "base/source_tokens.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/outline_text.h"
#include "outline/title.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/process.h"
#include "settings/option.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"

namespace {

struct Case {
  std::string name, outline, source, output;
  int language = kNone;
  bool runs = false;
  std::vector<std::string> options;
};

std::vector<Case> ReadCases(const std::string& file) {
  std::vector<Case> cases;
  std::string Case::*part = nullptr;
  for (const std::string& line : Lines(ReadFile(std::string(QZ_SOURCE_DIR "/tests/cases/") + file).value_or(""))) {
    if (line.starts_with("== ")) {
      const std::vector<std::string> parts = Split(line.substr(3), " | ");
      cases.push_back({parts.at(0), "root ()\n", "", "", LangCodeFromName(parts.at(1))});
      if (parts.size() > 2) cases.back().options = Split(parts[2], " ");
      part = &Case::outline;
    } else if (line == "--" && part == &Case::outline) {
      part = &Case::source;
    } else if (line == "-- runs") {
      part = &Case::output;
      cases.back().runs = true;
    } else if (part) {
      (cases.back().*part).append(part == &Case::outline ? "\t" : "").append(line).append("\n");
    }
  }
  for (Case& each : cases) {
    std::string& last = each.runs ? each.output : each.source;
    while (last.ends_with("\n\n") || last == "\n") last.pop_back();
  }
  return cases;
}

// Switches options for one case: "IndentAtAssign", "-ConvertLang".
struct ScopedOptions {
  std::vector<std::pair<Option*, bool>> before;
  explicit ScopedOptions(const std::vector<std::string>& names) {
    for (const std::string& name : names) {
      Option* option = FindOption(name.substr(name[0] == '-'));
      if (!option) throw std::runtime_error("no option " + name);
      before.emplace_back(option, option->value);
      *option = name[0] != '-';
    }
  }
  ~ScopedOptions() {
    for (const auto& [option, value] : before) *option = value;
  }
};

std::string Generate(const Case& each) {
  const ScopedOptions options(each.options);
  Script().on = true;
  Document& document = MainDocument();
  document.tree.Clear();
  ParseTreeFile(document.tree, each.outline);
  document.language = each.language;
  document.fileName = TemporaryFolder() + "/demo.pat";
  for (Node* node = document.tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
  const SourceResult result = GenerateSourceFile(document, {.fileName = "demo.c", .target = Target::Clipboard});
  EXPECT_TRUE(result.done);
  return result.text;
}

class GeneratedSource : public testing::TestWithParam<const char*> {};

TEST_P(GeneratedSource, IsAsWritten) {
  const std::vector<Case> cases = ReadCases(GetParam());
  ASSERT_FALSE(cases.empty());
  LoadSettings();
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    EXPECT_EQ(Generate(each), each.source);
  }
}
INSTANTIATE_TEST_SUITE_P(Cases, GeneratedSource,
                         testing::Values("basic.txt", "c.txt", "cpp.txt", "cs_specc.txt", "css.txt", "html.txt",
                                         "java.txt", "javascript.txt", "lsl.txt", "perl.txt", "python.txt", "ruby.txt",
                                         "sql.txt", "text.txt", "vrml.txt", "xml.txt"));

// Without remarks, and with what the program writes in another way beside one: "do |x|" of Ruby for "{|x|", the sign at
// the end of a macro's line.
std::vector<std::string> CodeOf(const Case& each) {
  std::vector<std::string> code = TokensOf(Generate(each), each.language).code;
  std::erase(code, "\\");
  std::ranges::replace(code, "do", "{");
  std::ranges::replace(code, "end", "}");
  return code;
}

class NotedProgram : public testing::TestWithParam<const char*> {};

TEST_P(NotedProgram, DoesTheSame) {
  LoadSettings();
  for (Case each : ReadCases(GetParam())) {
    SCOPED_TRACE(each.name);
    const std::vector<std::string> code = CodeOf(each), rows = Lines(each.outline);
    for (size_t at = 1; at < rows.size(); ++at) {
      const std::string_view row = TrimLeft(rows[at]);
      const bool isText = (row[0] == '_' && !row.starts_with("_ ")) || row.starts_with("<<") ||
                          row.starts_with("format ") || row.ends_with(" // format");
      if (isText || Contains(row, "%%")) continue;  // which is its note, or what it says
      for (const std::string_view note : {" %% a note", " %% a note CRLF of two lines"}) {
        std::vector<std::string> noted = rows;
        noted[at] += note;
        each.outline = Join(noted, "\n") + "\n";
        EXPECT_EQ(CodeOf(each), code) << noted[at];
      }
    }
  }
}
INSTANTIATE_TEST_SUITE_P(Cases, NotedProgram,
                         testing::Values("basic.txt", "c.txt", "cpp.txt", "cs_specc.txt", "css.txt", "java.txt",
                                         "javascript.txt", "lsl.txt", "perl.txt", "python.txt", "ruby.txt", "sql.txt"));

// "| Green (out)": the row stands in an outline of its own that is taken in there, behind two such signs in one that
// this takes in.
std::string WithParts(const std::string& outline, const std::string& name) {
  std::string whole, part;
  size_t level = 0;
  const auto endPart = [&] {
    if (part.empty()) return;
    const std::string file = name + "_" + std::to_string(whole.size()) + ".pat";
    EXPECT_EQ(WriteFile(TemporaryFolder() + "/" + file, WithParts("root ()\n" + part, name + "_")), "");
    whole.append(level, '\t').append("_part () // " + file + "\n");
    part.clear();
  };
  for (const std::string& line : Lines(outline)) {
    const size_t tabs = std::min(line.find_first_not_of('\t'), line.size());
    const bool isTakenIn = line.substr(tabs, 2) == "| ";
    if (!isTakenIn || tabs != level) endPart();
    level = tabs;
    isTakenIn ? part.append("\t").append(line.substr(tabs + 2)).append("\n") : whole.append(line).append("\n");
  }
  endPart();
  return whole;
}

std::string WithoutMarks(const std::string& outline) {
  std::string rows;
  for (std::string line : Lines(outline)) {
    for (size_t at = 0; at < line.size() && (line[at] == '\t' || line.substr(at, 2) == "| ");) {
      line[at] == '\t' ? void(++at) : void(line.erase(at, 2));
    }
    rows.append(line).append("\n");
  }
  return rows;
}

TEST(TakenInRows, AreWrittenLikeThoseThatStandThere) {
  LoadSettings();
  const std::vector<Case> cases = ReadCases("parts.txt");
  ASSERT_FALSE(cases.empty());
  for (Case each : cases) {
    SCOPED_TRACE(each.name);
    const std::string outline = std::exchange(each.outline, WithoutMarks(each.outline));
    const std::string source = Generate(each);
    each.outline = WithParts(outline, "part");
    EXPECT_TRUE(Contains(each.outline, "_part ()"));
    EXPECT_EQ(Generate(each), source);
  }
}

TEST(SourceOfRange, IsDocumentationBelowDoc) {
  LoadSettings();
  Generate({.outline = "root ()\n\t_doc ()\n\t\tName () //  %% what it is\n", .language = kPerl});
  Node* chapter = MainDocument().tree.At(2);
  EXPECT_EQ(GenerateRangeToText(MainDocument(), chapter, chapter), "\n=pod\n\n=head1 Name\n\nwhat it is\n\n=cut\n\n");
}

// What runs the sources of a file of cases; "%" is the source, "%.exe" a file beside it.
struct Runner {
  const char* file;
  std::vector<std::vector<std::string>> commands;
};
void PrintTo(const Runner& runner, std::ostream* out) { *out << runner.commands[0][0]; }

class RunningSource : public testing::TestWithParam<Runner> {};

TEST_P(RunningSource, DoesWhatItSays) {
  const Runner& runner = GetParam();
  for (const auto& command : runner.commands) {
    if (command[0][0] != '%' && !FindProgram(command[0])) GTEST_SKIP() << command[0] << " is not installed";
  }
  LoadSettings();
  int count = 0;
  for (const Case& each : ReadCases(runner.file)) {
    if (!each.runs) continue;
    SCOPED_TRACE(each.name);
    ++count;
    const std::string source = TemporaryFolder() + "/source" + std::string(Languages[each.language].extension);
    ASSERT_EQ(WriteFile(source, Generate(each)), "");
    ProcessResult ran;
    for (std::vector<std::string> command : runner.commands) {
      for (std::string& argument : command) argument = ReplaceAll(argument, "%", source);
      ran = RunProcess({.arguments = command});
      ASSERT_EQ(ran.status, 0) << ran.errors << ran.output;
    }
    const bool remarks = runner.commands[0][0] == std::string_view("java");  // on types that say too little
    EXPECT_EQ((remarks ? "" : ran.errors) + ran.output, each.output);
  }
  EXPECT_GT(count, 0);
}
INSTANTIATE_TEST_SUITE_P(Cases, RunningSource,
                         testing::Values(Runner{"c.txt", {{"gcc", "-o", "%.exe", "%"}, {"%.exe"}}},
                                         Runner{"cpp.txt", {{"g++", "-std=c++20", "-o", "%.exe", "%"}, {"%.exe"}}},
                                         Runner{"perl.txt", {{"perl", "-w", "%"}}},
                                         Runner{"python.txt", {{"python3", "%"}}}, Runner{"ruby.txt", {{"ruby", "%"}}},
                                         Runner{"javascript.txt", {{"node", "%"}}}, Runner{"html.txt", {{"php", "%"}}},
                                         Runner{"xml.txt", {{"xmllint", "--noout", "--nonet", "%"}}},
                                         Runner{"java.txt", {{"java", "%"}}},
                                         Runner{"cs_specc.txt", {{"mcs", "-out:%.exe", "%"}, {"mono", "%.exe"}}},
                                         Runner{"sql.txt", {{"sqlite3", ":memory:", ".read %"}}}),
                         [](const auto& info) {
                           return std::string(info.param.commands[0][0] == "g++" ? "gpp" : info.param.commands[0][0]);
                         });

}  // namespace
