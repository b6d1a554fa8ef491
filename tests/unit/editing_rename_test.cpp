#include "editing/rename.h"

#include "document_fixture.h"

using RenameTest = DocumentTest;

TEST_F(RenameTest, ChangesNamesQualifiersAndTexts) {
  Open("root ()\n\tf ()\n\t\ti (out) // int\n\t\tfor () // i = 0; i < size; ++i\n\t\ti.size ()\n\tg ()\n\t\ti (in)\n");
  tree_.Select(tree_.At(2));
  EXPECT_EQ(RenameInScope(document_, {.from = "i", .to = "at", .isLeaf = true, .scope = RenameScope::Function}), 3u);
  EXPECT_EQ(Shape(tree_), "f () .at (out){int} .for (){at = 0; at < size; ++at} .at.size () g () .i (in)");
  EXPECT_EQ(RenameInScope(document_, {.from = "i", .to = "x", .isLeaf = false, .scope = RenameScope::All}), 0u);
}

TEST_F(RenameTest, LeavesClassesInsideAloneWhenAsked) {
  Open("root ()\n\tA () +\n\t\tn (out)\n\t\tB () +\n\t\t\tn (out)\n\t\tn (in)\n");
  tree_.Select(tree_.At(2));
  RenameInScope(document_, {.from = "n", .to = "m", .isLeaf = true, .scope = RenameScope::ClassOnly});
  EXPECT_EQ(Shape(tree_), "A () + .m (out) .B () + ..n (out) .m (in)");
}
