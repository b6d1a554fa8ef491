// Lines between the places where one datum is used. Within a column they would run over its figures, so each gets a
// lane beside it.
#include <algorithm>
#include <cstdlib>

#include "diagram/drawing.h"
#include "outline/node_colour.h"
#include "outline/node_kinds.h"

namespace {

Colour LinkColour(const DrawingColours& colours, Node* start) {
  return GetNodeAttrColor(start, GetNodeColor(colours, start), colours.bySign);
}

void DeferLink(Drawing& drawing, const Link& link) {
  auto column = std::ranges::find(drawing.lanes, link.from.x, &LaneColumn::x);
  if (column == drawing.lanes.end()) column = drawing.lanes.insert(column, LaneColumn{link.from.x, {}});
  std::vector<Lane>& lanes = column->lanes;
  const Lane::Target target{link.to.y, link.target};
  const auto same =
      std::ranges::find(lanes, link.start->rec.name, [](const Lane& lane) { return lane.start->rec.name; });
  if (same != lanes.end()) return same->targets.push_back(target);
  // Behind the last one that begins higher.
  const auto higher =
      std::find_if(lanes.rbegin(), lanes.rend(), [&](const Lane& lane) { return lane.y < link.from.y; });
  lanes.insert(higher.base(), Lane{link.start, link.from.y, link.first, {target}});
}

// In a text document the labels of neighbouring lines stand on either side of their middle, unless columns have room
// for them.
Point LabelPlace(Drawing& drawing, const Link& link) {
  const int length = (link.to.x - kLinkGap) - (link.from.x + kLinkGap);
  const int along = std::abs(length) / 8 * (drawing.scene.labelSide ? -1 : 1);
  drawing.scene.labelSide = !drawing.scene.labelSide;
  const Point middle{(link.from.x + link.to.x) / 2, (link.from.y + link.to.y) / 2};
  if (length == 0) return middle;
  return {middle.x + along, middle.y + along * (link.to.y - link.from.y) / length};
}

// One side of a lane: where it meets a row it bends, and from the second lane on a line leads there.
struct LaneSide {
  Drawing& drawing;
  int number;  // negative to the left of the column
  int x;
  Colour colour;

  void Bend(int y, int vertical) const {
    const int side = number > 0 ? -4 : 4;
    const Point ends[] = {{x, y + vertical}, {x + side, y}};
    const bool sidewaysFirst = number < 0 && vertical > 0;
    drawing.Add(FigureKind::Corner, FigureStyle::Outlined, colour, {ends[sidewaysFirst], {x, y}, ends[!sidewaysFirst]});
    if (std::abs(number) > 1) drawing.Line({x - 4 * number, y}, {x + side, y}, colour);
  }
  // A row of 0 has no bend.
  void Bends(int from, int to) const {
    if (from != 0) Bend(from, 4);
    if (to != 0) Bend(to, -4);
  }
};

void DrawLane(Drawing& drawing, const Lane& lane, int column, int number) {
  const std::vector<Lane::Target>& targets = lane.targets;
  const Colour colour = LinkColour(drawing.colours, lane.start);
  if (drawing.IsVisible(drawing.colours.leafName)) DrawLabel(drawing, lane.start, {column, lane.y}, lane.withName);

  if (IsInOrInOutNode(targets.back().node)) number = -number;
  const int distance = std::abs(number) * (drawing.options.forFile ? 3 : 4) + kLinkGap;
  const LaneSide side{drawing, number, number < 0 ? column - distance : column + distance, colour};
  if (targets.size() == 1) {
    side.Bends(lane.y, targets[0].y);
  } else {
    side.Bends(lane.y, IsOutNode(targets[0].node) ? 0 : targets[0].y);
  }
  for (size_t i = 1; i < targets.size(); ++i) {
    const bool isLast = i + 1 == targets.size();
    const int from = IsInNode(targets[i - 1].node) ? 0 : targets[i - 1].y;
    side.Bends(from, !isLast && IsOutNode(targets[i].node) ? 0 : targets[i].y);
  }
  drawing.Line({side.x, lane.y}, {side.x, targets.back().y}, colour, false, targets.back().node);
}

}  // namespace

void DrawLink(Drawing& drawing, const Link& link) {
  if (link.from.x == link.to.x) {
    DeferLink(drawing, link);
    if (link.labelled && !link.first) DrawLabel(drawing, link.start, link.from, false);
    return;
  }
  const Point from{link.from.x + kLinkGap, link.from.y}, to{link.to.x - kLinkGap, link.to.y};
  drawing.Line(link.reversed ? to : from, link.reversed ? from : to, LinkColour(drawing.colours, link.start),
               link.arrow, link.start);
  if (!link.labelled) return;
  const bool namesVisible = drawing.IsVisible(drawing.colours.leafName);
  if (IsTextLanguage(drawing.language) && drawing.options.columns.empty()) {
    const Point place = LabelPlace(drawing, link);
    if (namesVisible) DrawLabel(drawing, link.start, place, link.first);
  } else if (link.labelBehind && namesVisible) {
    const bool atEnd = IsInInterfaceNode(link.start) && IsOutInterfaceNode(link.target);
    DrawLabel(drawing, atEnd ? link.target : link.start, atEnd ? link.to : link.from, true);
  }
}

void DrawLanes(Drawing& drawing) {
  for (const LaneColumn& column : drawing.lanes) {
    int number = 0;
    for (const Lane& lane : column.lanes) DrawLane(drawing, lane, column.x, ++number);
  }
}
