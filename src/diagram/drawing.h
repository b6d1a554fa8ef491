// A diagram while it is drawn: where its nodes stand, and the figures so far. Each file of this folder adds its part.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "diagram/diagram.h"

inline constexpr int kUnit = 20;    // between two rows and between two levels, where there is room
inline constexpr int kHalf = 2;     // half the side of a small figure
inline constexpr int kLinkGap = 6;  // between a column and a line that comes from another one
inline constexpr int kSlant = 30;   // how long the line of a lone leaf is
inline constexpr int kTextMargin = 15;
inline constexpr int kTextGap = 2;

struct DrawnNode {
  Node* node = nullptr;
  int column = 0;         // counted from 1 for a trunk with children, -1 for one without, 0 for a leaf
  int numberOnLevel = 0;  // of such a trunk, from 1
  int slot = 0;           // among its siblings, from 0
  bool hidden = false;    // in a note
};

// A connector that stands in one column and gets a lane beside it. The entries of a column are drawn together.
struct Lane {
  struct Target {
    int y;
    Node* node;
  };
  Node* start;
  int y;
  bool withName;
  std::vector<Target> targets;
};
struct LaneColumn {
  int x;
  std::vector<Lane> lanes;
};

struct Drawing {
  Drawing(const DiagramRange& range, const DiagramOptions& options);

  const DiagramRange range;
  const DiagramOptions& options;
  const DrawingColours& colours;
  const int language;
  const size_t firstIndex;
  Scene scene;
  std::vector<DrawnNode> nodes;  // of the range, in its order
  int trunkCount = 0;
  int topLevel = 0;
  int rowHeight = kUnit, levelHeight = kUnit;
  std::map<std::string_view, int> leafCounts;  // how often leaves are about these data
  std::vector<LaneColumn> lanes;
  std::vector<std::string_view> writtenQualifiers;  // of members whose object was named before

  const DrawnNode* Find(const Node* node) const;  // null outside the range and in what is left out
  bool IsDrawnTrunk(const Node* node) const;
  Point PlaceOf(const Node* node) const;  // of a drawn trunk
  Point SlotOf(Point trunk, int slot) const { return {trunk.x, trunk.y + (slot + 1) * rowHeight}; }
  int SlotNumber(const Node* node) const;
  int ChildCount(const Node* node) const;
  Node* FirstChild(const Node* node) const;
  Node* PrevCodeSibling(const Node* node) const;
  // What a leaf is about: "sum", of "marks[i]" the list, of "i = 0, *p" both variables.
  std::vector<std::string_view> DataOf(const Node* leaf) const;
  bool IsUnique(const Node* leaf) const;

  void Line(Point from, Point to, Colour colour, bool arrow = false, const Node* node = nullptr);
  void Add(FigureKind kind, FigureStyle style, Colour colour, std::initializer_list<Point> points);
  // A text that belongs to a column and begins somewhere near it.
  void Text(int column, Point start, std::string text, Colour colour, LabelFont font = LabelFont::Normal);
  int Width(std::string_view text, LabelFont font = LabelFont::Normal) const { return options.textWidth(text, font); }
  bool IsVisible(Colour colour) const { return colour != colours.canvas; }
  // "figure.draw"; in a text a dot is a dot.
  bool IsMember(const Node* node) const { return !node->rec.Unqualified() && !IsTextLanguage(language); }
};

// figures.cpp: returns the colour it chose.
Colour DrawNodeFigure(Drawing& drawing, Node* node, Point place, int style, Colour colour);
void DrawStemHead(Drawing& drawing, Node* trunk, Point place, Colour colour);
void DrawStemFoot(Drawing& drawing, Node* trunk, Point place, Colour colour);
void DrawLeafFrame(Drawing& drawing, Node* leaf, Point place, bool atLineEnd);

// trunks.cpp: the lines and figures of a trunk, without texts.
void DrawTrunk(Drawing& drawing, Node* trunk);

// leaves.cpp
void DrawSharedNames(Drawing& drawing);
void DrawLeaf(Drawing& drawing, Node* leaf, Point place);

// connectors.cpp: straight between two columns; within one it waits until DrawLanes.
struct Link {
  Point from, to;
  Node* start;
  Node* target;
  bool arrow = false;
  bool reversed = false;
  bool first = false;
  bool labelled = false;
  bool labelBehind = true;
};
void DrawLink(Drawing& drawing, const Link& link);
void DrawLanes(Drawing& drawing);

// labels.cpp
void DrawTrunkName(Drawing& drawing, Node* trunk);
void DrawNameBeside(Drawing& drawing, Node* node);  // of a childless one that is no data
void DrawLabel(Drawing& drawing, Node* node, Point place, bool withName);
