// A statement becomes the row that a person would write, and that writes the statement.
#include <fstream>

#include "base/languages.h"
#include "document_fixture.h"
#include "entry/rows/statement_rows.h"
#include "entry/rows/why.h"
#include "settings/settings_store.h"

class StatementRows : public DocumentTest {
 protected:
  StatementRows() { LoadSettings(); }
};

// With what stands below it.
static std::string Shown(const Node* row) {
  std::string text = row->title + (row->text.empty() ? "" : " // " + row->text);
  for (const Node* each = row->FirstChild(); each; each = each->NextSibling()) text += " | " + Shown(each);
  return text;
}

TEST_F(StatementRows, ReadAsAPersonWouldWriteThem) {
  std::ifstream file(QZ_SOURCE_DIR "/tests/unit/statement_rows.txt");
  int language = kNone, cases = 0;
  std::string place;
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with("## ")) {
      const TextPair head = SplitAt(std::string_view(line).substr(3), " ");
      language = LangCodeFromName(head.before);
      place = head.after;
    }
    const TextPair parts = SplitAt(line, " --> ");
    if (!parts.found || line.starts_with("# ")) continue;
    ++cases;
    const bool isInClass = place == "class", isDeclared = !place.empty();
    Open(isInClass ? "root ()\n\tShape () +\n\t\tx (out)\n" : "root ()\n\tmain ()\n\t\tbegin ()\n");
    document_.language = language;
    Node* const owner = language == kSQL || place == "top" ? tree_.Root() : tree_.At(1);
    const auto create = [&] {
      const RowPlace around{.isDeclared = isDeclared, .isInClass = isInClass};
      return CreateFirstRow({Place::LastChild, owner}, ::StatementRows(parts.before, language, around), parts.before,
                            language);
    };
    const Node* const row = create();
    EXPECT_EQ(row ? Shown(row) : "nothing", TrimLeft(parts.after)) << parts.before << "\n" << TellWhy(create);
  }
  EXPECT_GT(cases, 0);
}
