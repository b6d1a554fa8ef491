// Outlines and what they are generated to: tests/cases/*.txt. A case begins with "== name | language | options", then
// come the outline's lines as they stand in a file, a line "--", and the source.
#include <gtest/gtest.h>

#include "base/text.h"
#include "outline/document.h"
#include "outline/outline_text.h"
#include "outline/title.h"
#include "platform/files.h"
#include "settings/option.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"

namespace {

struct Case {
  std::string name, outline, source;
  int language = kNone;
  std::vector<std::string> options;
};

std::vector<Case> ReadCases(const std::string& file) {
  std::vector<Case> cases;
  bool isSource = false;
  for (const std::string& line : Lines(ReadFile(std::string(QZ_SOURCE_DIR "/tests/cases/") + file).value_or(""))) {
    if (line.starts_with("== ")) {
      const std::vector<std::string> parts = Split(line.substr(3), " | ");
      cases.push_back({parts.at(0), "root ()\n", "", LangCodeFromName(parts.at(1))});
      if (parts.size() > 2) cases.back().options = Split(parts[2], " ");
      isSource = false;
    } else if (line == "--") {
      isSource = true;
    } else if (!cases.empty()) {
      (isSource ? cases.back().source : cases.back().outline).append(isSource ? "" : "\t").append(line).append("\n");
    }
  }
  for (Case& each : cases) {
    while (each.source.ends_with("\n\n")) each.source.pop_back();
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

class GeneratedSource : public testing::TestWithParam<const char*> {};

TEST_P(GeneratedSource, IsAsWritten) {
  const std::vector<Case> cases = ReadCases(GetParam());
  ASSERT_FALSE(cases.empty());
  LoadSettings();
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    const ScopedOptions options(each.options);
    Document& document = MainDocument();
    document.tree.Clear();
    ParseTreeFile(document.tree, each.outline);
    document.language = each.language;
    document.fileName = "/tmp/demo.pat";
    for (Node* node = document.tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
    const SourceResult result = GenerateSourceFile(document, {.fileName = "demo.c", .target = Target::Clipboard});
    EXPECT_TRUE(result.done);
    EXPECT_EQ(result.text, each.source);
  }
}
INSTANTIATE_TEST_SUITE_P(Cases, GeneratedSource,
                         testing::Values("c.txt", "cpp.txt", "cs_specc.txt", "css.txt", "lsl.txt", "text.txt"));

}  // namespace
