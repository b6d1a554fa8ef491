// A statement becomes the row that a person would write, and that writes the statement.
#include <fstream>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "document_fixture.h"
#include "entry/statement_rows.h"
#include "settings/settings_store.h"

class StatementRows : public DocumentTest {
 protected:
  StatementRows() { LoadSettings(); }
};

TEST_F(StatementRows, ReadAsAPersonWouldWriteThem) {
  std::ifstream file(QZ_SOURCE_DIR "/tests/unit/statement_rows.txt");
  int language = kNone, cases = 0;
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with("## ")) language = LangCodeFromName(line.substr(3));
    const TextPair parts = SplitAt(line, " --> ");
    if (!parts.found || line.starts_with("# ")) continue;
    ++cases;
    Open("root ()\n\tmain ()\n\t\tbegin ()\n");
    document_.language = language;
    const SourceTokens typed = TokensOf(parts.before, language);
    Node* const owner = language == kSQL ? tree_.Root() : tree_.At(1);
    const Node* const row = CreateStatementRow({Place::LastChild, owner}, parts.before, typed, language);
    const std::string shown = !row ? "nothing" : row->title + (row->text.empty() ? "" : " // " + row->text);
    EXPECT_EQ(shown, TrimLeft(parts.after)) << parts.before;
  }
  EXPECT_GT(cases, 0);
}
