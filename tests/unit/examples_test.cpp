// The outlines in examples/ are programs and pages: what reads them takes them without a warning, and they do what they
// say.
#include <gtest/gtest.h>

#include "base/paths.h"
#include "document/load.h"
#include "platform/files.h"
#include "platform/process.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"

namespace {

struct Example {
  const char* name;
  const char* source;
  std::vector<std::string> arguments;
  const char* input;
  const char* output;                         // begins with it
  std::vector<std::string> interpreter = {};  // empty: it is compiled
};

void PrintTo(const Example& example, std::ostream* out) { *out << example.name; }

class Examples : public testing::TestWithParam<Example> {};

TEST_P(Examples, Run) {
  const Example& example = GetParam();
  LoadSettings();
  ASSERT_TRUE(LoadDocument(MainDocument(), std::string(QZ_SOURCE_DIR "/examples/") + example.name + ".pat"));
  const std::string source = TemporaryFolder() + "/" + example.source, program = TemporaryFolder() + "/" + example.name;
  ASSERT_TRUE(GenerateSourceFile(MainDocument(), {.fileName = source}).done);

  std::vector<std::string> command = example.interpreter;
  if (command.empty()) {
    const bool isC = HasExtension(source, ".c");
    const ProcessResult compiled =
        RunProcess({{isC ? "gcc" : "g++", isC ? "-std=c17" : "-std=c++20", "-Wall", "-Werror", "-o", program, source}});
    ASSERT_EQ(compiled.status, 0) << compiled.errors << ReadFile(source).value_or("");
    command = {program};
  } else if (!FindProgram(command[0])) {
    GTEST_SKIP() << command[0] << " is not installed";
  } else {
    command.push_back(source);
  }
  command.insert(command.end(), example.arguments.begin(), example.arguments.end());
  const ProcessResult ran = RunProcess({.arguments = command, .input = example.input});
  EXPECT_EQ(ran.status, 0);
  EXPECT_EQ(ran.output.substr(0, std::string_view(example.output).size()), example.output);
}

INSTANTIATE_TEST_SUITE_P(
    All, Examples,
    testing::Values(
        Example{"words", "words.c", {}, "one two\n  three\n", "2 lines, 3 words, 16 characters\n"},
        Example{"guess", "guess.c", {}, "l\nh\ny\n", "50? 75? 62? 3 tries.\n"},
        Example{"shapes", "shapes.cpp", {}, "", "circle: 3.14159\nbox: 6\nall: 9.14159\n"},
        Example{"life", "life.c", {"0"}, "", "          "},
        Example{"letters", "letters.py", {}, "Hello\n", "l ######################################## 2\n", {"python3"}},
        Example{
            "Month", "Month.java", {"2026", "2"}, "", "Mo Tu We Th Fr Sa Su\n                   1\n 2  3", {"java"}},
        Example{"library", "library.sql", {}, "", "Emma\nPersuasion\n", {"sqlite3", "-batch", ":memory:", "-init"}},
        Example{"mixer", "mixer.html", {}, "", "", {"xmllint", "--html", "--noout"}}),
    [](const auto& info) { return std::string(info.param.name); });

}  // namespace
