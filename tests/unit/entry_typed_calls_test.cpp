#include "entry/parts/typed_item.h"

#include "document_fixture.h"
#include "entry/retyped/corrected_row.h"
#include "settings/option.h"

class TypedCalls : public DocumentTest {
 protected:
  // What a typed line becomes behind the node "x".
  std::string Enter(int language, std::string_view typed, TNodeKind kind, std::string_view before = "") {
    Open("root ()\n" + std::string(before) + "\tx ()\n");
    document_.language = language;
    Node* x = tree_.Root()->LastChild();
    DeconstructTypedCall({Place::After, x}, {std::string(typed), ""}, EntryState::Of(kind));
    const std::string shape = Shape(tree_);
    return std::string(SplitAt(shape, "x () ").after);
  }
};

TEST_F(TypedCalls, BecomeNodes) {
  EXPECT_EQ(Enter(kC, "p = obj.find(1)", nkOut), "obj (in){.find(1)} p (out)");
  EXPECT_EQ(Enter(kC, "p = a[1]", nkOut), "a (in){[1]} p (out)");
  EXPECT_EQ(Enter(kC, "p = *q", nkOut), "q (in){*} p (out)");
  EXPECT_EQ(Enter(kC, "p = ++q", nkOut), "q (inout) !{++(  )} p (out)");
  EXPECT_EQ(Enter(kC, "f a, b", nkFunc), "f () .a (in) & .b (in) &");
  EXPECT_EQ(Enter(kC, "a, b", nkIn), "a (in) b (in)");
  EXPECT_EQ(Enter(kCPP, "Box Shape, Other", nkClass), "Box () +{  public Shape, public Other}");
  EXPECT_EQ(Enter(kCPP, "Box : public Shape, Other", nkClass), "Box () +{  public Shape, Other}");
  EXPECT_EQ(Enter(kJava, "Box Shape, Drawable", nkClass), "Box () + .Shape () + .Drawable () + |");
  EXPECT_EQ(Enter(kJava, "Box extends Shape implements Drawable", nkClass), "Box () + .Shape () + .Drawable () + |");
  EXPECT_EQ(Enter(kJava, "f a throws E, F", nkFunc), "f () .a (in) & .E () + ~ .F () + ~");
  EXPECT_EQ(Enter(kCPP, "try catch E e", nkFunc), "try () .catch () ..E (in) & ..e (in) &");
  EXPECT_EQ(Enter(kLisp, "f &optional a", nkFunc), "f () .a (in) &{&optional}");
  option::DeconstructMethodInvocationOnEntering = true;
  EXPECT_EQ(Enter(kCPP, "p.move", nkFunc, "\tp (out) // Point\n"), "p (in) Point.move ()");
  EXPECT_EQ(Enter(kCPP, "this->p.move", nkFunc, "\tp (out) // Point\n"), "this (in){->p} Point.move ()");
  EXPECT_EQ(Enter(kCPP, "a[0].move", nkFunc, "\ta (out) // Point[3]\n"), "a (in){[0]} Point.move ()");
  EXPECT_EQ(Enter(kCPP, "v[0].move", nkFunc, "\tv (out) // Points\n"), "v[0].move ()");
  option::DeconstructMethodInvocationOnEntering = false;
}

TEST_F(TypedCalls, MayTakeThePlaceOfTheSelectedNode) {
  Open("root ()\n\tx ()\n");
  Node* x = tree_.Root()->FirstChild();
  TakePlaceOf(x, DeconstructTypedCall({Place::After, x}, {"y", "int"}, EntryState::Of(nkOut, nsStatic)));
  EXPECT_EQ(tree_.Root()->FirstChild(), x);
  EXPECT_EQ(Shape(tree_), "y (out) /{int}");
}
