// Data below its trunk. A name that occurs once has a line of its own; one that occurs more often joins its places, so
// that a datum can be followed from function to function.
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "base/text.h"
#include "base/words.h"
#include "diagram/drawing.h"
#include "outline/node_kinds.h"
#include "outline/node_walk.h"
#include "outline/source_scan.h"

namespace {

struct Occurrence {
  Node* node;
  Point place;
};
using Occurrences = std::vector<Occurrence>;

// The lines come in the order of a table of 50 rows, which existing pictures have.
unsigned TableRow(std::string_view name) {
  unsigned row = 0;
  for (const char byte : name) row = (2 * row + static_cast<unsigned char>(byte)) % 50;
  return row;
}

std::vector<Occurrences> FindSharedNames(const Drawing& drawing) {
  std::vector<Occurrences> names;
  std::unordered_map<std::string_view, size_t> known;
  for (const DrawnNode& drawn : drawing.nodes) {
    Node* node = drawn.node;
    if (drawn.column != 0 || drawn.hidden || !drawing.IsDrawnTrunk(node->Parent())) continue;
    for (const std::string_view name : drawing.DataOf(node)) {
      const auto [entry, isNew] = known.try_emplace(name, names.size());
      if (isNew) names.emplace_back();
      names[entry->second].push_back({node, drawing.SlotOf(drawing.PlaceOf(node->Parent()), drawn.slot)});
    }
  }
  std::erase_if(names, [](const Occurrences& places) { return places.size() < 2; });
  std::ranges::stable_sort(names, {}, [](const Occurrences& places) { return TableRow(places[0].node->rec.name); });
  return names;
}

enum class Head { None, AtNext, AtCurrent };

// An arrow shows where the value goes.
Head ArrowBetween(const Node* current, const Node* next) {
  if (IsInOrInOutNode(current) && IsOutNode(next)) return Head::AtNext;
  if (IsOutNode(current) && IsInOrInOutNode(next)) return Head::AtCurrent;
  if (IsInNode(current) && IsInOutNode(next)) return Head::AtNext;
  return IsInOutNode(current) && IsInNode(next) ? Head::AtCurrent : Head::None;
}

void DrawLeafLinks(Drawing& drawing, Node* leaf, Point place);

void DrawSharedName(Drawing& drawing, const Occurrences& places) {
  Occurrence current = places[0];
  if (drawing.options.withoutDataFigures && (IsTemplateLeafNode(current.node) || IsPrivateNode(current.node))) return;
  const Occurrence* alone = IsTemplateLeafNode(current.node) ? nullptr : &places[0];
  bool joined = false;
  for (size_t i = 1; i < places.size(); ++i) {
    const Occurrence& next = places[i];
    if (IsTemplateLeafNode(next.node)) continue;
    alone = &next;
    if (!IsTemplateLeafNode(current.node)) {
      const Head head = ArrowBetween(current.node, next.node);
      const Head reversed = IsTextLanguage(drawing.language) ? Head::AtNext : Head::AtCurrent;
      DrawLink(drawing, {.from = current.place,
                         .to = next.place,
                         .start = current.node,
                         .target = next.node,
                         .arrow = head != Head::None,
                         .reversed = head == reversed,
                         .first = !joined,
                         .labelled = true});
      joined = true;
    }
    current = next;
  }
  if (joined) {
    DrawLabel(drawing, current.node, current.place, false);
  } else if (alone) {
    DrawLeafLinks(drawing, alone->node, alone->place);
  }
}

// What needs no line, since its name says all.
bool StandsAlone(const Drawing& drawing, const Node* leaf) {
  const std::string name = LowerCase(leaf->rec.name);
  if (IsLiteralText(name, drawing.language)) return true;
  if (name == "nil" || name == "null" || name == "self" || name == "super" || name == "this") return true;
  const Node* parent = leaf->Parent();
  if (IsArgumentNode(leaf) && parent && (KeywordOf(parent) == kwFor || KeywordOf(parent) == kwForEach)) return true;
  if (drawing.language != kDelphi) return false;
  // There the function's own name holds its result.
  const Node* function = GetParentDeclNode(leaf);
  if (!function) return false;
  const std::string& whole = function->rec.name;
  return EqualsNoCase(name, function->rec.Unqualified() ? whole : SplitMemberAccess(whole, drawing.language).member);
}

// From the direction in which the trunk itself hangs.
Point SlantedStart(const Drawing& drawing, const Node* trunk, Point place) {
  double dx = 20, dy = 10;
  if (drawing.IsDrawnTrunk(trunk->Parent())) {
    const Point from = drawing.PlaceOf(trunk->Parent()), to = drawing.PlaceOf(trunk);
    dx = from.x == to.x ? 1 : from.x - to.x;
    dy = from.y - to.y;
  }
  const double angle = std::atan(dy / dx);
  return {place.x - static_cast<int>(std::lrint(std::cos(angle) * kSlant)),
          place.y - static_cast<int>(std::lrint(std::sin(angle) * kSlant)) - 1};
}

bool ComesFromRight(const Drawing& drawing, const Node* leaf) {
  if (drawing.language == kDelphi && IsTransNode(leaf)) return false;
  return IsDataFlowDocument(leaf) ? IsInNode(leaf) : IsOutNode(leaf);
}

void DrawLeafLinks(Drawing& drawing, Node* leaf, Point place) {
  if (IsArgumentNode(leaf) && leaf->rec.name == "void") return;  // "f(void)" in older outlines
  const bool namesVisible = drawing.IsVisible(drawing.colours.leafName);
  const bool isText = IsTextLanguage(drawing.language);
  if (!StandsAlone(drawing, leaf)) {
    Link link{.from = place, .to = place, .start = leaf, .target = leaf->Parent(), .arrow = true, .first = isText};
    if (HasTemplateOrSpareSign(leaf) && leaf->Parent()) {
      if (leaf->rec.name == "void") return;
      if (!IsTemplateNode(leaf)) {
        Link slanted = link;
        slanted.from = SlantedStart(drawing, leaf->Parent(), place);
        slanted.labelled = true;
        slanted.labelBehind = false;
        DrawLink(drawing, slanted);
      }
      if (!isText && namesVisible) return DrawLabel(drawing, leaf, place, true);
    }
    const bool fromRight = ComesFromRight(drawing, leaf);
    DrawLeafFrame(drawing, leaf, {place.x + (fromRight ? kSlant : -kSlant), place.y}, true);
    if (fromRight) {
      link.to.x += kLinkGap + kSlant;
    } else {
      link.from.x -= kLinkGap + kSlant;
    }
    DrawLink(drawing, link);
  }
  if (namesVisible) DrawLabel(drawing, leaf, place, true);
}

}  // namespace

void DrawSharedNames(Drawing& drawing) {
  for (const Occurrences& places : FindSharedNames(drawing)) DrawSharedName(drawing, places);
}

void DrawLeaf(Drawing& drawing, Node* leaf, Point place) {
  if (drawing.options.withoutDataFigures && (HasTemplateOrSpareSign(leaf) || IsPrivateNode(leaf))) return;
  DrawLeafFrame(drawing, leaf, place, false);
  if (HasTemplateOrSpareSign(leaf) || drawing.IsUnique(leaf)) DrawLeafLinks(drawing, leaf, place);
}
