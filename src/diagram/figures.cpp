// The small figures that tell what a node is.
#include "base/text.h"
#include "diagram/drawing.h"
#include "outline/declarations.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/option.h"
#include "srcgen/data_statements.h"

namespace {

using enum FigureKind;
using enum FigureStyle;

constexpr int h = kHalf;
constexpr Point kRadii[] = {{2, 1}, {3, 2}, {4, 3}};  // by style

struct Pen {
  Drawing& drawing;
  Point at;
  Colour colour;

  void Polygon(std::initializer_list<Point> corners) const {
    drawing.Add(FigureKind::Polygon, Filled, colour, corners);
    Figure& figure = drawing.scene.figures.back();
    for (size_t i = 0; i < corners.size(); ++i) {
      figure.points[i].x += at.x;
      figure.points[i].y += at.y;
    }
  }
  void Box(int left, int top, int width, int height) const {
    drawing.Add(Rectangle, Filled, colour, {{at.x + left, at.y + top}, {width, height}});
  }
  void Oval(Point radii, FigureStyle style = Filled) const { drawing.Add(Ellipse, style, colour, {at, radii}); }

  void TriangleDown() const { Polygon({{h, -h}, {-h, -h}, {0, h}}); }
  void TriangleUp() const { Polygon({{0, -h - 1}, {h, h - 1}, {-h, h - 1}}); }
  void ClassTriangle() const { option::UseSuperDerivedOrder ? Polygon({{h, h}, {-h, h}, {0, -h}}) : TriangleDown(); }
  void Square() const { Box(-h, -h, 2 * h, 2 * h); }
  void LoopBox() const { Box(-h, -h - 1, 2 * h, 2 * h + 2); }
};

bool IsRelationNode(const Node* node) { return IsCompositionNode(node) || IsMapNode(node) || IsAggregationNode(node); }

void DrawClassFigure(const Pen& pen, const Node* node) {
  constexpr int a = 3 * h / 2;
  if (IsPackageNode(node)) return pen.Polygon({{a, -a}, {a, a}, {-a, a}, {-a, -a}});
  if (!IsRelationNode(node)) return pen.ClassTriangle();
  // On a leaf they stand a little higher and are a little smaller.
  const int less = IsInterfaceLeafNode(node);
  const int side = IsCompositionNode(node) ? 2 * h - less : h;
  pen.Polygon({{0, -2 * h}, {side, -less}, {0, 2 * h - 2 * less}, {-side, -less}});
  if (!IsMapNode(node) || IsCompositionNode(node)) return;
  const int bar = 2 * h - less;
  pen.Polygon({{bar, -less}, {bar, h - less}, {-bar, h - less}, {-bar, -less}});
}

Colour ClassFigureColour(const Drawing& drawing, const Node* node, int style, Colour colour) {
  if (!drawing.IsVisible(colour)) return colour;
  const bool applies = IsSuperClassChild(node) ? style == 2 || !IsInterfaceNode(node) || !IsThrowsNode(node) ||
                                                     (style == 1 && HasThrowsOrInterfaceSign(node))
                                               : style == 1;
  return applies ? drawing.colours.classNode : colour;
}

bool IsPatLinkNode(const Node* node) {
  if (!IsFuncNode(node) || (KeywordOf(node) != kwComment && !IsPartNode(node))) return false;
  const std::string head = GetNodeHeadText(node);
  return Contains(head, ".pat") || head.starts_with("anonymous");
}

Colour FigureColour(const Drawing& drawing, Node* node, int style, Colour colour) {
  const DrawingColours& colours = drawing.colours;
  const std::string name = LowerCase(node->rec.name);
  const bool isDelphiProcedure = drawing.language == kDelphi && IsFuncOrVirtualNode(node);
  if (IsConstructorNode(node) || IsDestructorNode(node) || KeywordOf(node) == kwReturn || name == "super") {
    if (drawing.IsVisible(colour)) colour = colours.classNode;
  } else if (isDelphiProcedure && !IsSyncNode(node) && name == "synchronize") {
    colour = colours.bySign.signs[0];
  } else {
    if (isDelphiProcedure && IsSyncNode(node)) {
      colour = GetMemberNameColor(colours, SuperClassNameAround(node));
    }
    if (ThrowsClass(node) && IsClassNode(drawing.PrevCodeSibling(node)) && drawing.IsVisible(colour)) {
      colour = colours.classNode;
    }
  }
  if (IsClassNode(node)) colour = ClassFigureColour(drawing, node, style, colour);
  if (IsPatLinkNode(node)) return colours.link;
  if (IsPatternOrCommentNode(node)) return colours.comment;
  return IsTransFuncNode(node) ? colours.trans : colour;
}

bool IsReadWritePropertyNode(const Node* node) {
  if (!IsPascalLanguage(GetTreeLanguage(node)) || !IsTransNode(node)) return false;
  const std::string head = GetNodeHeadText(node);
  return Contains(head, " read ") && Contains(head, " write ");
}

}  // namespace

Colour DrawNodeFigure(Drawing& drawing, Node* node, Point place, int style, Colour colour) {
  if (IsContinueNode(node) && !node->NextSibling() && node->Level() > 1) return colour;
  const bool isRelation = IsInterfaceLeafNode(node) && IsRelationNode(node);
  if (IsInterfaceLeafNode(node) && !isRelation) return colour;

  const Pen pen{drawing, place, FigureColour(drawing, node, style, colour)};
  if (IsConstructorNode(node) || IsDestructorNode(node) || IsFriendNode(node) || IsTemplateParamNode(node)) {
    pen.Oval(kRadii[style - 1]);
  } else if (IsBreakNode(node)) {
    pen.Square();
  } else if (IsPartOrProgNode(node)) {
    pen.Box(-3 * h / 2, -3 * h / 2, 3 * h, 3 * h);
  } else if (IsClassNode(node) || isRelation) {
    DrawClassFigure(pen, node);
  } else if (IsReturnNode(node) || IsRaiseNode(node)) {
    pen.TriangleDown();
  } else if (IsBranchNode(node) || IsLinkCommentNode(node) || IsImportNode(node)) {
    pen.TriangleUp();
  } else if (IsLoopNode(node)) {
    pen.LoopBox();
  } else if (IsChildFuncNode(node) && node->HasChildren() && !IsKeyword(node->rec.name, drawing.language)) {
    pen.Square();
  } else {
    pen.Oval(kRadii[style - 1], IsInOutNode(node) || IsInOutInterfaceNode(node) ? Outlined : Filled);
  }
  return pen.colour;
}

void DrawStemHead(Drawing& drawing, Node* trunk, Point place, Colour colour) {
  const Pen pen{drawing, place, colour};
  if (IsConstructorNode(trunk) || IsDestructorNode(trunk)) return pen.Oval({h, h});
  if (IsBranchNode(trunk) || IsImportNode(trunk)) return pen.TriangleUp();
  if (IsLoopNode(trunk)) return pen.LoopBox();
  if (!IsClassNode(trunk)) return pen.Square();
  if (IsPackageNode(trunk)) return pen.Polygon({{h, -h}, {h, h}, {-h, h}, {-h, -h}});
  if (!IsRelationNode(trunk)) return pen.ClassTriangle();
  pen.Polygon({{0, -h}, {h, 0}, {0, h}, {-h, 0}});
  if (IsMapNode(trunk) && !IsCompositionNode(trunk)) pen.Polygon({{h, 0}, {h, h}, {-h, h}, {-h, 0}});
}

void DrawStemFoot(Drawing& drawing, Node* trunk, Point place, Colour colour) {
  const Pen pen{drawing, place, colour};
  IsConstructorNode(trunk) || IsDestructorNode(trunk) ? pen.Oval({h, h}) : pen.Square();
}

void DrawLeafFrame(Drawing& drawing, Node* leaf, Point place, bool atLineEnd) {
  if (drawing.options.withoutDataFigures) return;
  const DrawingColours& colours = drawing.colours;
  const Pen pen{drawing, place, GetNodeAttrColor(leaf, GetNodeColor(colours, leaf), colours.bySign)};
  constexpr Point kFrame{kLinkGap, 3};
  if (HasSpareSign(leaf) && leaf->rec.name == "void") {
    if (!atLineEnd) pen.Oval(kFrame, Outlined);
  } else if (atLineEnd) {
    const bool declares = IsDeclaringNode(leaf) || IsHtmlAttributeNode(leaf);
    if (IsInOutNode(leaf) || IsInOutInterfaceNode(leaf)) {
      pen.Square();
    } else if (IsOutNode(leaf) && declares && IsReadWritePropertyNode(leaf)) {
      pen.Oval({h, h}, Outlined);
    }
  } else if (!IsTemplateNode(leaf) || IsInterfaceNode(leaf)) {
    pen.Oval(kFrame, Outlined);
  } else {
    pen.Polygon({{7, 0}, {3, -4}, {-4, -4}, {-8, 0}, {-4, 4}, {-4, 4}, {4, 0}});
    drawing.scene.figures.back().style = Stroked;
  }
}
