#include "outline/label.h"

#include <gtest/gtest.h>

#include "base/text.h"
#include "outline/item_numbers.h"
#include "outline/outline_text.h"

TEST(EditedLabel, MergedIntoTheText) {
  const std::string x50 = Repeat("x", 50);
  const std::string longLine = x50 + " and the rest";
  struct Case {
    std::string label, preview, body, title, text;
  };
  const Case cases[] = {
      {"f () %% hello", "hi", "hi", "f ()", " %% hello"},
      {"f () // int a %% x", "", "", "f ()", "int a %% x"},
      {"f () //  note  %%  x ", "x", "x", "f ()", "  note %% x "},
      {"f () //   a  ", "", "", "f ()", "  a  "},
      {"see http://x.y %% z", "", "", "see http://x.y", " %% z"},
      {"f () %%  ", "hi", "hi", "f ()", ""},
      {"f ()", "hi", "hi", "f ()", ""},
      {"%%", "hi", "hi", "%%", ""},
      {"f () %%    G  C", "   G", "   G", "f ()", " %%    G  C"},
      // The mark " ...": more lines follow.
      {"f () %% a ...", "a ...", "  a CRLF b", "f ()", " %%   a CRLF b"},
      {"f () %% c ...", "a ...", "a CRLF b CRLF a", "f ()", " %% c CRLF b CRLF a"},
      {"f () %% c", "a ...", "a CRLF b", "f ()", " %% c CRLF b"},
      // The mark " .....": the line was cut.
      {"f () %% " + x50 + " .....", x50 + " .....", longLine, "f ()", " %% " + longLine},
      {"f () %% y .....", x50 + " .....", longLine, "f ()", " %% y and the rest"},
      {"f () %% y .....", x50 + " .....", longLine + " CRLF b", "f ()", " %% y and the rest CRLF b"},
      {"f () %% y ..... z", x50 + " .....", longLine, "f ()", " %% y z and the rest"},
      {"f () %% y", x50 + " .....", longLine, "f ()", " %% y and the rest"},
      {"f () %% a ... ", "a ...", "a CRLF b", "f ()", " %% a CRLF b"},
      {"f ()", "a ...", "a CRLF b", "f ()", " %% b"},
      // "... " in front: the text begins with lines that were not shown.
      {"f () // int b %% ... y = 1;", "... x = 1;", "// note CRLF x = 1;", "f ()", "int b %% // note CRLF x = 1;"},
      {"f () %% why", "... x = 1;", "// note CRLF x = 1;", "f ()", " %% why CRLF // note CRLF x = 1;"},
      {"f () %% why ... x = 1;", "... x = 1;", "// note CRLF x = 1;", "f ()", " %% why CRLF // note CRLF x = 1;"},
      // Texts that hold such marks themselves.
      {"f () %% wait then .....", "wait .....", "wait .....", "f ()", " %% wait then ....."},
      {"f () %% ... no", "... yes", "... yes", "f ()", " %% ... no"},
  };
  for (const Case& each : cases) {
    const EditedLabel edited = MergeEditedLabel(each.label, each.preview, each.body);
    EXPECT_EQ(edited.title, each.title) << each.label;
    EXPECT_EQ(edited.text, each.text) << each.label;
  }
}

TEST(EditedLabel, ParsedAsPeopleTypeIt) {
  struct Case {
    std::string before, typed, title, text;
  };
  const Case cases[] = {
      // The kind can stand behind the comment, and blanks before it don't count.
      {"a ()", "a // note (in)", "a (in)", "note"},
      {"a ()", "a   (in)", "a (in)", ""},
      {"a ()", "a // note () +", "a () +", "note"},
      {"a ()", "x (out) b (in)", "x (out) b (in)", ""},
      // Words behind the signs are a comment.
      {"a ()", "a () * do this", "a () *", "do this"},
      {"a ()", "a () *b & c", "a ()", "*b & c"},
      {"a ()", "a () +", "a () +", ""},
      {"a ()", "a (out) * int %% why", "a (out) *", "int %% why"},
      // But those that touch the kind go on with the name.
      {"a () *", "a ()b * // x", "ab () *", "x"},
      // A name that stays can hold what divides others.
      {"AC//DC (out)", "AC//DC // a band", "AC//DC (out)", "a band"},
      // Without a kind the node keeps its own.
      {"a () +", "() // remark", "_text () +", "remark"},
      {"a (out)", "a // x", "a (out)", "x"},
      {"a (out)", "b %% text", "b (out)", " %% text"},
      {"a ()", "a //  note", "a ()", "  note"},
      {"a ()", "a // int b", "a ()", "int b"},
      {"a (in) // int %% body", "a", "a (in)", ""},
      // A kind that the comment or the text speaks of is not that of the node.
      {"f () // x", "f () // see g (in)", "f ()", "see g (in)"},
      {"f (out) // x", "f (out) // x %% calls g (in)", "f (out)", "x %% calls g (in)"},
      {"f (out)", "f %% calls g (in)", "f (out)", " %% calls g (in)"},
      // Lines that were not shown are never lost by accident.
      {"f () // int %% a CRLF b", "f () // int %% c ...", "f ()", "int %% c CRLF b"},
      {"f () // int %% a CRLF b", "g () a ...", "g ()", "int %% a CRLF b"},
      {"f () // int %% a CRLF b", "g ...", "g ()", "int %% a CRLF b"},
      {"f ()", "see http://x.y/z", "see http://x.y/z ()", ""},
      // A name alone leaves a text that begins with a remark, a ruler or a blank line.
      {"f () // int %% // a CRLF b CRLF c", "g", "g ()", " %% // a CRLF b CRLF c"},
      {"f () %% ----- CRLF b", "g", "g ()", " %% ----- CRLF b"},
      {"f () %% ===== CRLF b", "g", "g ()", " %% ===== CRLF b"},
      {"f () // int %% ===== CRLF b", "g // int", "g ()", "int %% ===== CRLF b"},
      {"f () %%  CRLF b", "g", "g ()", " %%  CRLF b"},
      {"f () %%   a CRLF b", "g", "g ()", " %%   a CRLF b"},
      {"f () %% # a CRLF # b", "g", "g ()", " %% # a CRLF # b"},
      {"f () %% a CRLF b", "g", "g ()", " %% b"},
  };
  for (const Case& each : cases) {
    Tree tree;
    const Node* node = InsertTabbedText(Place::LastChild, tree.Root(), each.before).front();
    const EditedLabel edited = ParseEditedTitle(each.typed, node);
    EXPECT_EQ(edited.title, each.title) << each.typed;
    EXPECT_EQ(edited.text, each.text) << each.typed;
  }
}

TEST(ItemNumbers, GoOnBehindTheLastLetter) {
  const std::pair<int, std::string_view> cases[] = {{1, "a)"}, {26, "z)"}, {27, "aa)"}, {53, "ba)"}, {703, "aaa)"}};
  for (const auto& [number, text] : cases) EXPECT_EQ(FormatNumberByTemplate(number, "a)"), text);
}
