#include "entry/parts/typed_item.h"

#include <gtest/gtest.h>

#include "document_fixture.h"
#include "outline/node_setters.h"
#include "outline/node_titles.h"
#include "settings/option.h"

TEST(TypedItem, GetsTheFormOfANode) {
  struct Row {
    int language;
    TNodeKind kind;
    std::string_view typed, text;
    TNodeKind kindAfter;
    bool directive = false;
  };
  for (const Row& row : {
           Row{kDelphi, nkOut, "x: Integer", "x // Integer", nkOut},
           {kC, nkFunc, "while x > 0", "while // x > 0", nkFunc},
           {kC, nkFunc, "if x > 0 // why", "if // x > 0 %% why", nkFunc},
           {kC, nkFunc, "for // x", "for // x", nkFunc},
           {kC, nkFunc, "x = 5", "x //  5", nkOut},
           {kC, nkFunc, "x += 5", "x += 5", nkFunc},
           {kC, nkFunc, "x == 5", "x == 5", nkFunc},
           {kC, nkFunc, "int a = 5", "a // int  5", nkOut},
           {kC, nkOut, "char* s", "s // char*", nkOut},
           {kC, nkOut, "unsigned int a, b", "a, b // unsigned int", nkOut},
           {kJava, nkOut, "boolean ok", "ok // boolean", nkOut},
           {kC, nkOut, "a.b", "a.b", nkOut},
           {kDelphi, nkOut, "p^", "p // ^", nkOut},
           {kC, nkOut, "x // true", "x //  true", nkOut},
           {kC, nkOut, "x //  true", "x //  true", nkOut},
           {kCPP, nkFunc, "operator==", "==", nkFunc},
           {kCPP, nkOut, "cout << x", "cout //  x", nkOut},
           {kC, nkFunc, "{", "_", nkFunc},
           {kC, nkFunc, "___", "_,_,_", nkFunc},
           {kC, nkFunc, " %% word", "_ // word", nkFunc},
           {kC, nkFunc, "name %% word", "name // %% word", nkFunc},
           {kC, nkFunc, "name %%", "name", nkFunc},
           {kC, nkFunc, "%%", "%%", nkFunc},
           {kC, nkFunc, "#include <a.h>", "#include <a.h>", nkFunc, true},
           {kJavaScript2, nkIn, "var a", "a // var", nkIn},
           {kJava, nkFunc, "p = new Point(1)", "p //  new Point(1)", nkOut},
           {kC, nkOut, "p->x = 5", "p // ->x  5", nkOut},
           {kC, nkFunc, "return true", "return // true", nkFunc},
           {kC, nkFunc, "", "", nkFunc},
       }) {
    EntryState choice = EntryState::Of(row.kind);
    const TypedItem item = NormalizeTypedItemText(row.typed, choice, row.language);
    EXPECT_EQ(item.text, row.text) << row.typed;
    EXPECT_EQ(choice.Kind(), row.kindAfter) << row.typed;
    EXPECT_EQ(item.directiveLine, row.directive) << row.typed;
  }
  // With the option only constants leave the title.
  option::DeconstructRValueOnEntering = true;
  EntryState choice;
  EXPECT_EQ(NormalizeTypedItemText("x = y", choice, kC).text, "x = y");
  EXPECT_EQ(NormalizeTypedItemText("x = 'a'", choice, kC).text, "x //  'a'");
  option::DeconstructRValueOnEntering = false;
}

using NodeTitles = DocumentTest;

TEST_F(NodeTitles, AreMerged) {
  EXPECT_EQ(GetItemDlgSignSuffix(0x1FFF), " $ ` # % & ~ / ? ! * ^ | =");
  EXPECT_EQ(MergeNodeTitles("x (out) &", "x (in) $"), "x (out) & $");
  Node* node = CreateNode(Place::LastChild, tree_.Root(), "f ()", " %% ");
  EXPECT_EQ(GetNodeTextAsComment(node), "");
  node->text = "int %% a CRLF b";
  EXPECT_EQ(GetNodeTextAsComment(node), " // int %% a CRLF b");
}
