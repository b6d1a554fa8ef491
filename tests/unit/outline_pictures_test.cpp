#include "outline/pictures.h"

#include <gtest/gtest.h>

#include "outline/document.h"
#include "outline/node_setters.h"
#include "settings/option.h"

namespace {

Picture PictureOf(int language, std::string_view title, std::string_view text, std::string_view parent = {}) {
  MainDocument().language = language;
  Node* anchor = MainDocument().tree.Root();
  if (!parent.empty()) anchor = CreateNode(Place::LastChild, anchor, parent);
  const auto picture = static_cast<Picture>(CreateNode(Place::LastChild, anchor, title, text)->picture);
  MainDocument().tree.Clear();
  return picture;
}

}  // namespace

TEST(Pictures, OneNodeForEachRule) {
  struct Case {
    int language;
    std::string_view title, text;
    Picture picture;
    std::string_view parent = {};
  };
  const Case cases[] = {
      {kC, "x (in) |", "", Picture::InRelation},
      {kC, "x (inout) &", "", Picture::InRelation},
      {kC, "x (out) |", "", Picture::OutRelation},
      {kJava, "C () + %", "", Picture::Aggregation},
      {kJava, "x (in) | =", "", Picture::InRelation},
      {kJava, "C () + =", "", Picture::Composition},
      {kJava, "C () + ?", "", Picture::Map},
      {kJava, "C () + ^", "", Picture::Package},
      {kC, "C () + ^", "", Picture::Class},
      {kC, "x (out)", "", Picture::OutData},
      {kC, "x (out)", "  note", Picture::OutData},
      {kC, "x (out)", ".y", Picture::OutData},
      {kC, "x (out)", "->y", Picture::OutData},
      {kC, "x (out)", "int", Picture::Declaration},
      {kPerl, "x (out)", "shift", Picture::While},
      {kPerl, "x (out)", "  shift", Picture::ArgumentVector},
      {kPerl, "x (out)", "", Picture::OutData},
      {kText, "x (out) !", "", Picture::TransOutData},
      {kText, "x (out)", "int", Picture::OutData},
      {kText, "x (inout) !", "", Picture::ElseIf},
      {kC, "x (inout) !", "", Picture::InOutData},
      {kLisp, "x (inout)", "", Picture::InData},
      {kC, "x (in) =", "", Picture::Template},
      {kPerl, "<<EOT (in)", "", Picture::ReturnValue},
      {kText, "x (in) !", "", Picture::TransInData},
      {kC, "x (in)", "", Picture::InData},
      {kText, "C () +", "", Picture::Checked},
      {kText, "C () + !", "", Picture::TransChecked},
      {kText, "v () -", "", Picture::NotChecked},
      {kText, "v () - !", "", Picture::TransNotChecked},
      {kC, "v () - !", "", Picture::VirtualFunc},
      {kC, "if () !", "", Picture::TransFunc},
      {kC, "img1 ()", "", Picture::ImagePart},
      {kC, "_part ()", "a.gif", Picture::TransFunc},
      {kC, "_part () /", "a.pat", Picture::Package},
      {kText, "docs () /", "docs", Picture::Package},
      {kText, "docs () /", "a.mp3", Picture::TransFunc},
      {kC, "_prog ()", "", Picture::Part},
      {kC, "break ()", "", Picture::Break},
      {kC, "continue ()", "", Picture::Break},
      {kPerl, "die ()", "", Picture::Exit},
      {kC, "exit ()", "", Picture::Exit},
      {kRuby, "raise ()", "", Picture::Exit},
      {kC, "return ()", "", Picture::Return},
      {kC, "return ()", "0", Picture::ReturnValue},
      {kC, "case ()", "1", Picture::ElseIf},
      {kC, "elsif ()", "x", Picture::ElseIf},
      {kC, "else ()", "", Picture::Else},
      {kC, "default ()", "", Picture::Else},
      {kC, "if ()", "x", Picture::If},
      {kC, "#include ()", "<a.h>", Picture::If},
      {kCPP, "Foo ()", "", Picture::TransFunc, "Foo () +"},
      {kCPP, "~Foo ()", "", Picture::TransFunc, "Foo () +"},
      {kPython, "__getitem__ ()", "", Picture::TransFunc, "Foo () +"},
      {kC, "while ()", "x", Picture::While},
      {kJava, "super ()", "", Picture::While},
      {kC, "_note ()", "", Picture::InlinePart},
      {kText, "_commentout ()", "", Picture::Func},
      {kText, "A ()", "", Picture::InOutData},
      {kC, "Trace ()", "", Picture::Package},
      {kHTML, "Form ()", "", Picture::Package},
      {kVRML, "TouchSensor ()", "", Picture::Package},
      {kC, "_comment ()", "", Picture::InlineFunc},
      {kText, "_charset ()", "utf-8", Picture::InlineFunc},
      {kC, "again: ()", "", Picture::InlineFunc},
      {kText, "again: ()", "", Picture::Func},
      {kText, "table ()", "border=1", Picture::InlineFunc},
      {kC, "table ()", "", Picture::Func},
      {kVRML, "group ()", "", Picture::InlineFunc},
      {kC, "main ()", "", Picture::Func},
  };
  for (const Case& each : cases) {
    EXPECT_EQ(static_cast<int>(PictureOf(each.language, each.title, each.text, each.parent)),
              static_cast<int>(each.picture))
        << each.title << " // " << each.text << " in " << each.language;
  }
}

TEST(Pictures, OptionsChooseWhatTheyTell) {
  Node* root = MainDocument().tree.Root();
  UpdateNodeImage(root);
  EXPECT_EQ(root->picture, static_cast<int>(Picture::Part));
  option::ShowNodeKindSimple = true;
  EXPECT_EQ(PictureOf(kC, "if ()", "x"), Picture::Func);
  EXPECT_EQ(PictureOf(kC, "x (out)", "int"), Picture::OutData);
  UpdateNodeImage(root);
  EXPECT_EQ(root->picture, static_cast<int>(Picture::Part));
  option::ShowNodeKindSimple = false;

  option::ShowNodeKindNone = true;
  Node* node = CreateNode(Place::LastChild, root, "while ()");
  EXPECT_EQ(node->rec.keywordCode, kNotClassified);
  EXPECT_EQ(node->picture, 0);
  option::ShowNodeKindNone = false;
  MainDocument().tree.Clear();
}
