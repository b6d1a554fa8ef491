// Whatever bytes a title or a text holds: nothing crashes, hangs or gets lost.
#include <gtest/gtest.h>

#include <random>

#include "base/text.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/label.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/source_scan.h"
#include "outline/title.h"
#include "platform/dialogs.h"

namespace {

class Generator {
 public:
  std::string Text(size_t most) {
    static constexpr std::string_view pieces[] = {
        " %% ",  "%%", "%",     " // ",  "//", "//  ", "http://", " CRLF ", "... ",     " ...", " .....",
        " ()",   "()", " (in)", " () +", " *", " !",   " & ",     " ",      "  ",       "\t",   "_",
        "_part", "if", "::",    "->",    ".",  "\"",   "'",       "<<",     "ファイル", "ｶﾅ",   "\xF0\x9F\x8C\xB1",
        "# ",    "{",  "}",     "=",     "a",  "b1",
    };
    std::string text;
    for (size_t count = random_() % most; count > 0; --count) {
      const size_t choice = random_() % (std::size(pieces) + 4);
      text += choice < std::size(pieces) ? std::string(pieces[choice]) : std::string(1, static_cast<char>(random_()));
    }
    return text;
  }
  size_t Below(size_t limit) { return random_() % limit; }

 private:
  std::mt19937 random_{20260307};
};

// Blanks and separators may be set anew, what somebody wrote may not.
std::string Content(std::string_view text) {
  std::string result;
  for (char c : text) {
    if (static_cast<unsigned char>(c) > ' ' && c != '%' && c != '/') result += c;
  }
  return result;
}

}  // namespace

TEST(AnyText, TitlesKeepTheirCharacters) {
  Generator generator;
  for (int i = 0; i < 20000; ++i) {
    const std::string title = generator.Text(12) + "z";
    const ParsedTitle parsed = ParseTitle(title);
    const ParsedTitle again = ParseTitle(parsed.title);
    EXPECT_EQ(again.title, parsed.title);
    EXPECT_EQ(again.rec.name, parsed.rec.name);
    EXPECT_EQ(again.rec.signs, parsed.rec.signs);

    Tree tree;
    SetNodeTitle(tree.Root(), title);
    std::string kept = Content(tree.Root()->title + tree.Root()->text);
    for (char c : Content(title)) {
      const size_t at = kept.find(c);
      ASSERT_NE(at, std::string::npos) << testing::PrintToString(title);
      kept.erase(at, 1);
    }
  }
}

TEST(AnyText, OutlinesComeBackAsTheyWereWritten) {
  Generator generator;
  Script().on = true;
  for (int language : {kC, kPerl, kText, kHTML, kVRML, kLisp}) {
    const ScopedReading speaks(MainDocument().tree, language);
    Tree& tree = MainDocument().tree;
    tree.Clear();
    for (int i = 0; i < 500; ++i) {
      const NodeLine line = SplitNodeLine(EncodeLineBreaks(generator.Text(20)));
      if (FindLineCommentPos(line.title) != std::string::npos) continue;  // only files from elsewhere have such titles
      CreateNode(generator.Below(3) ? Place::LastChild : Place::After, tree.At(generator.Below(tree.Count())),
                 line.title, line.text);
    }
    Tree read;
    ParseTreeFile(read, WriteTreeText(tree.Root()));
    ASSERT_EQ(read.Count(), tree.Count());
    for (size_t i = 1; i < tree.Count(); ++i) {
      ParseNodeTitle(read.At(i));
      ASSERT_EQ(read.At(i)->Level(), tree.At(i)->Level());
      const bool isBlank = tree.At(i)->title.empty() && read.At(i)->text.empty();
      ASSERT_EQ(read.At(i)->title, isBlank ? " ()" : tree.At(i)->title);
      if (Trim(tree.At(i)->text) == "%%") continue;
      ASSERT_EQ(read.At(i)->text, tree.At(i)->text) << tree.At(i)->title;
    }

    // Every question has an answer for every node.
    for (const Node* node = tree.Root()->Next(); node; node = node->Next()) {
      IsDeclarationNode(node);
      IsAssignmentTargetNode(node);
      IsScopeNode(node);
      IsBeyondDefinitionSection(node);
      IsConstructorNode(node);
      HasContinuationSibling(node);
      IsInnerClassNode(node);
      FindPart(node, true);
      DisplayedTitle(node);
    }
    tree.Clear();
  }
}

TEST(AnyText, AnUnchangedLabelKeepsTheText) {
  Generator generator;
  Tree tree;
  Node* node = tree.Root();
  SetNodeTitle(node, "f () *");
  for (int i = 0; i < 20000; ++i) {
    node->text = SplitNodeLine("f () // " + generator.Text(14)).text;
    const EditedLabel edited = MergeEditedLabel(DisplayedTitle(node), node);
    EXPECT_EQ(edited.title, node->title);
    EXPECT_EQ(Content(edited.text), Content(node->text)) << testing::PrintToString(node->text);
  }
}

TEST(AnyText, HugeTextsAndDeepTrees) {
  Tree& tree = MainDocument().tree;
  tree.Clear();
  const ScopedReading speaks(MainDocument().tree, kC);
  const std::string line(10 << 20, 'x');
  Node* node = CreateNode(Place::LastChild, tree.Root(), "f", line);
  for (std::string text : {line, " %% " + line, "// " + line, " %% // a CRLF " + line, Repeat("# CRLF ", 1 << 20)}) {
    node->text = text;
    UpdateNodeImage(node);
    EXPECT_EQ(MergeEditedLabel(DisplayedTitle(node), node).title, "f ()");
  }
  Tree read;
  ParseTreeFile(read, WriteTreeText(tree.Root()));
  EXPECT_TRUE(node->text.starts_with(read.At(1)->text) && read.At(1)->text.size() + 6 == node->text.size());
  node->text.clear();

  for (int level = 0; level < 1000; ++level) node = CreateNode(Place::LastChild, node, "if ()", "x %% y");
  EXPECT_EQ(node->Level(), 1001);
  EXPECT_FALSE(IsInPart(node, true) || IsInNoteNode(node));
  Tree deep;
  ParseTreeFile(deep, WriteTreeText(tree.Root()));
  EXPECT_TRUE(WriteTreeText(deep.Root()) == WriteTreeText(tree.Root()));
  tree.Clear();
}
