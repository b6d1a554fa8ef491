// A source splits into the lines that become rows.
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <string>

#include "base/languages.h"
#include "base/text.h"
#include "document_fixture.h"
#include "entry/lines/source_lines.h"
#include "entry/rows/why.h"
#include "entry/typed/import_source.h"
#include "settings/settings_store.h"

namespace {

// ">" opens a block, "<" ends one, "," is an element, ";" has none, "!" is kept as it stands, "^" stands outside.
std::string Shown(const std::vector<SourceLine>& lines) {
  std::string shown;
  for (const SourceLine& line : lines) {
    std::string marks;
    if (line.endsBlock) marks += '<';
    if (line.opensBlock) marks += '>';
    if (line.isElement) marks += ',';
    if (line.lacksEndSign) marks += ';';
    if (line.isKept) marks += '!';
    if (line.level < 0) marks += '^';
    marks.resize(4, ' ');
    shown += marks + Repeat("  ", size_t(std::max(line.level, 0))) + ReplaceAll(line.text, "\n", "¶") + "\n";
  }
  return shown;
}

struct Case {
  int language = kNone;
  bool isTyped = false;
  std::string source, lines;
};
std::vector<Case> ReadCases() {
  std::ifstream file(QZ_SOURCE_DIR "/tests/unit/source_lines.txt");
  std::vector<Case> cases;
  Case next;
  bool isSource = true;
  const auto finish = [&] {
    if (!next.lines.empty()) cases.push_back(next);
    next.source.clear(), next.lines.clear();
    isSource = true;
  };
  for (std::string row; std::getline(file, row);) {
    if (row.starts_with("## ")) {
      finish();
      next.isTyped = row.ends_with(" typed");
      next.language = LangCodeFromName(SplitAt(std::string_view(row).substr(3), " ").before);
    } else if (row.empty()) {
      finish();
    } else if (row == "-->") {
      isSource = false;
    } else if (isSource) {
      next.source += (next.source.empty() ? "" : "\n") + ReplaceAll(row, "¶", "");
    } else {
      next.lines += row + "\n";
    }
  }
  finish();
  return cases;
}

}  // namespace

class SourceLines : public DocumentTest {
 protected:
  // What becomes of the lines as a file.
  std::string RowsOf(const Case& each) {
    LoadSettings();
    Open("root ()\n");
    document_.language = each.language;
    tree_.Select(tree_.Root());
    return TellWhy([&] { ImportSource(document_, each.source, each.language); });
  }
};

TEST_F(SourceLines, AreOneStatementEach) {
  const std::vector<Case> cases = ReadCases();
  EXPECT_FALSE(cases.empty());
  for (const Case& each : cases) {
    EXPECT_EQ(Shown(SplitIntoLines(each.source, each.language, each.isTyped)), each.lines) << each.source << "\n"
                                                                                           << RowsOf(each);
  }
}
