// Lines of pages and worlds as users type them, and the nodes that they become.
#include <gtest/gtest.h>

#include "base/text.h"
#include "srcgen/generator.h"

namespace {

struct Row {
  int language;
  const char* line;
  TypedPlace place;
  const char* text;
  const char* entries = "";  // with bars between them
};

void Expect(const Row& row, const TypedLine& typed) {
  SCOPED_TRACE(row.line);
  EXPECT_EQ(typed.text, row.text);
  EXPECT_EQ(Join(typed.entries, "|"), row.entries);
}

}  // namespace

TEST(TypedLines, BecomeElementsAndAttributes) {
  constexpr TypedPlace kTrunk, kLeaf{.isLeaf = true}, kAttList{.isLeaf = true, .inAttList = true};
  for (const Row& row : {
           Row{kHTML, "<p>", kTrunk, "p"},
           Row{kHTML, "<p>Hello <b>you</b></p>", kTrunk, "p", "Hello <b>you</b>"},
           Row{kHTML, "<a href=\"x>y.html\" target=main>go</a>", kTrunk, "a", "go|href=\"x>y.html\" target=main"},
           Row{kXML, "<item id=\"1\" />", kTrunk, "item/", "id=\"1\""},
           Row{kXML, "<br/>", kTrunk, "br/"},
           Row{kHTML, "<!DOCTYPE html>", kTrunk, "!DOCTYPE // html"},
           Row{kXML, "<!ATTLIST book id ID #REQUIRED>", kTrunk, "!ATTLIST // book", "id ID #REQUIRED"},
           Row{kXML, "<!DOCTYPE book [", kTrunk, "!DOCTYPE // book"},
           Row{kHTML, "plain words", kTrunk, "_text %% plain words"},
           Row{kHTML, "_text %% x", kTrunk, "_text %% x"},
           Row{kHTML, "", kTrunk, ""},
           Row{kHTML, "href = \"a=b\"", kLeaf, "href //  \"a=b\""},
           Row{kHTML, "checked", kLeaf, "checked"},
           Row{kXML, "<!ELEMENT title (#PCDATA)>", kLeaf, "title // (#PCDATA)"},
           Row{kXML, "id ID #REQUIRED", kAttList, "id // ID #REQUIRED"},
       }) {
    Expect(row, GetSrcGenerator(row.language)->ConvertLineToNodeText(row.line, row.place));
  }
}

TEST(TypedLines, BecomeNodesOfAWorld) {
  constexpr TypedPlace kTrunk, kLeaf{.isLeaf = true}, kPrototype{.isLeaf = true, .parentHead = "PROTO"};
  for (const Row& row : {
           Row{kVRML, "DEF T1 Transform {", kTrunk, "Transform // DEF T1"},
           Row{kVRML, "geometry DEF b1 Box {", kTrunk, "Box // geometry DEF b1"},
           Row{kVRML, "geometry Box { size 1 2 3 }", kTrunk, "Box // geometry", "size 1 2 3"},
           Row{kVRML, "children [", kTrunk, "children"},
           Row{kVRML, "url \"javascript:", kTrunk, "script"},
           Row{kVRML, "url \"a.wrl\"", kTrunk, "url // \"a.wrl\""},
           Row{kVRML, "USE b1", kTrunk, "USE // b1"},
           Row{kVRML, "ROUTE A.x TO B.y", kTrunk, "B.y = A.x"},
           Row{kVRML, "Box", kTrunk, "Box"},
           Row{kVRML, "translation  0  2 0", kLeaf, "translation //  0 2 0"},
           Row{kVRML, "field SFColor c 1 0 0", kLeaf, "c // field SFColor  1 0 0"},
           Row{kVRML, "eventIn SFBool on", kLeaf, "on // eventIn SFBool"},
           Row{kVRML, "color IS c", kLeaf, "color = c"},
           Row{kVRML, "appearance Appearance", kLeaf, "Appearance // appearance"},
           Row{kVRML, "0 1 2,", {.parentName = "point"}, "_note // 0 1 2,"},
           Row{kVRML, "color 1 0 0", {.isLeaf = true, .parentName = "Color"}, "color //  1 0 0"},
       }) {
    Expect(row, GetSrcGenerator(row.language)->ConvertLineToNodeText(row.line, row.place));
  }
  const Generator& vrml = *GetSrcGenerator(kVRML);
  EXPECT_TRUE(vrml.ConvertLineToNodeText("DEF T1 Transform {", kTrunk).opensBlock);
  EXPECT_EQ(vrml.ConvertLineToNodeText("ROUTE A.x TO B.y", kTrunk).kind, nkOut);
  EXPECT_TRUE(vrml.ConvertLineToNodeText("field SFBool on", kPrototype).isArgument);
}
