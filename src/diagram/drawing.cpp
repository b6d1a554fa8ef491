#include "diagram/drawing.h"

#include <algorithm>

#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/markup.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "settings/settings.h"

namespace {

// What the lines of the tree below the node need, before anything is squeezed. From the last node up to the first: deep
// outlines are no danger to the stack.
int SubtreeHeight(const Drawing& drawing, Node* top) {
  const Tree& tree = top->Owner();
  const size_t first = tree.IndexOf(top);
  std::vector<int> heights(tree.IndexOf(top->LastDescendant()) - first + 1);
  for (size_t i = heights.size(); i-- > 0;) {
    const Node* node = tree.At(first + i);
    if (node->HasChildren()) heights[i] = std::max(heights[i], (drawing.ChildCount(node) + 1) * kUnit) + kUnit;
    if (i == 0 || node == drawing.range.leftOut) continue;
    int needed = heights[i];
    if (Settings.treatCondDisp && IsCompoundStatementNode(node)) needed += drawing.SlotNumber(node) * kUnit + kUnit;
    int& parent = heights[tree.IndexOf(node->Parent()) - first];
    parent = std::max(parent, needed);
  }
  return heights[0];
}

void NumberNodes(Drawing& drawing) {
  const DiagramRange& range = drawing.range;
  const Tree& tree = range.first->Owner();
  drawing.nodes.reserve(tree.IndexOf(range.last) - tree.IndexOf(range.first) + 1);
  const Node* note = FindNoteOrDocNode(range.first);
  const Node* noteEnd = note ? note->NextOutside() : nullptr;
  const Node* const end = range.last->Next();
  std::vector<int> trunksOnLevel;
  drawing.topLevel = range.first->Level();

  for (Node* node = range.first; node != end; node = node->Next()) {
    if (note && node == noteEnd) note = nullptr;
    const bool isOfPage = IsCssPartNode(node) && node != range.first;
    if (!note && (IsNoteOrDocNode(node) || isOfPage || node == range.leftOut)) {
      note = node;
      noteEnd = node->NextOutside();
    }
    DrawnNode drawn{node};
    const DrawnNode* before = node->PrevSibling() ? drawing.Find(node->PrevSibling()) : nullptr;
    drawn.slot = before ? before->slot + 1 : static_cast<int>(node->SiblingIndex()) - (node == range.leftOut);
    drawn.hidden = note != nullptr;
    if (!drawn.hidden && IsDataNode(node)) {
      for (const std::string_view name : drawing.DataOf(node)) ++drawing.leafCounts[name];
    } else if (!drawn.hidden && !node->HasChildren()) {
      drawn.column = -1;
    } else if (!drawn.hidden) {
      const auto level = static_cast<size_t>(node->Level());
      if (level >= trunksOnLevel.size()) trunksOnLevel.resize(level + 1);
      drawn.numberOnLevel = ++trunksOnLevel[level];
      drawn.column = ++drawing.trunkCount;
      drawing.topLevel = std::min(drawing.topLevel, node->Level());
    }
    drawing.nodes.push_back(drawn);
  }
}

int LowestRow(const Drawing& drawing) {
  int lowest = 0;
  for (const DrawnNode& drawn : drawing.nodes) {
    if (drawn.column <= 0) continue;
    lowest = std::max(lowest, drawing.SlotOf(drawing.PlaceOf(drawn.node), drawing.ChildCount(drawn.node)).y);
  }
  return lowest;
}

void FitHeight(Drawing& drawing) {
  const int area = drawing.options.height;
  // Deep levels stand lower than their number says, and a range can hold more than what is below its first node.
  const int needed = std::max(SubtreeHeight(drawing, drawing.range.first) + 2 * kUnit, LowestRow(drawing) + kUnit);
  drawing.scene.height = std::min(needed, area);
  if (needed <= area) return;
  drawing.rowHeight = std::max(1, kUnit * area / needed);
  drawing.levelHeight = std::max(1, kUnit * area / needed);
}

void NotePlaces(Drawing& drawing) {
  for (const DrawnNode& drawn : drawing.nodes) {
    Point place{-1, -1};
    if (drawn.column > 0) {
      place = drawing.PlaceOf(drawn.node);
    } else if (!drawn.hidden && drawing.IsDrawnTrunk(drawn.node->Parent())) {
      place = drawing.SlotOf(drawing.PlaceOf(drawn.node->Parent()), drawn.slot);
    }
    drawing.scene.places.push_back(place);
  }
}

bool HasNameBeside(const Drawing& drawing, const DrawnNode& drawn) {
  const Node* node = drawn.node;
  if (drawn.hidden || IsDataNode(node) || IsImagePartNode(node)) return false;
  if (node->HasChildren() && !(IsTextLanguage(drawing.language) && IsFolderNode(node))) return false;
  if (!drawing.IsDrawnTrunk(node->Parent())) return false;
  return node->Level() > 1 || !(IsTextLanguage(drawing.language) || IsMarkupLanguage(drawing.language));
}

void DrawTrunkTexts(Drawing& drawing, Node* trunk) {
  DrawTrunkName(drawing, trunk);
  if (drawing.options.trunksOnly) return;
  const Point place = drawing.PlaceOf(trunk);
  for (Node* child = drawing.FirstChild(trunk); child; child = child->NextSibling()) {
    const DrawnNode* drawn = drawing.Find(child);
    if (!drawn) break;
    if (IsDataNode(child) && !drawn->hidden) DrawLeaf(drawing, child, drawing.SlotOf(place, drawn->slot));
  }
}

}  // namespace

Drawing::Drawing(const DiagramRange& drawnRange, const DiagramOptions& drawingOptions)
    : range(drawnRange),
      options(drawingOptions),
      colours(drawingOptions.colours),
      language(GetTreeLanguage(drawnRange.first)),
      firstIndex(drawnRange.first->Owner().IndexOf(drawnRange.first)) {
  scene.labelSide = options.labelSide;
  NumberNodes(*this);
  if (trunkCount > 0) FitHeight(*this);
}

const DrawnNode* Drawing::Find(const Node* node) const {
  if (!node) return nullptr;
  const size_t index = node->Owner().IndexOf(node);
  return index >= firstIndex && index - firstIndex < nodes.size() ? &nodes[index - firstIndex] : nullptr;
}

bool Drawing::IsDrawnTrunk(const Node* node) const {
  const DrawnNode* drawn = Find(node);
  return drawn && drawn->column > 0;
}

Point Drawing::PlaceOf(const Node* node) const {
  const DrawnNode& drawn = *Find(node);
  const int level = node->Level();
  int y = level * levelHeight / 4;
  if (!options.forFile) y = level * levelHeight / 3;
  y -= (drawn.numberOnLevel + 1) % 2 * levelHeight / (options.forFile ? 4 : 3);
  // A compound statement can stand where its row is, seen from the statement around it.
  while (Settings.treatCondDisp && IsCompoundStatementNode(node) && node->Parent()) {
    y += (SlotNumber(node) - 1) * rowHeight + levelHeight;
    node = node->Parent();
  }
  y += (node->Level() - topLevel + 1) * levelHeight;
  const size_t column = static_cast<size_t>(drawn.column);
  const int evenly = drawn.column * (options.width / (trunkCount + 1));
  return {column < options.columns.size() ? options.columns[column] : evenly, y};
}

int Drawing::SlotNumber(const Node* node) const {
  const DrawnNode* drawn = Find(node);
  return drawn ? drawn->slot : static_cast<int>(node->SiblingIndex());
}

int Drawing::ChildCount(const Node* node) const {
  return static_cast<int>(node->ChildCount()) - (range.leftOut && node == range.leftOut->Parent());
}

Node* Drawing::FirstChild(const Node* node) const {
  Node* child = node->FirstChild();
  return child && child == range.leftOut ? child->NextSibling() : child;
}

Node* Drawing::PrevCodeSibling(const Node* node) const {
  Node* before = GetPrevCodeSibling(node);
  return before == range.leftOut ? nullptr : before;
}

std::vector<std::string_view> Drawing::DataOf(const Node* leaf) const {
  const std::string_view title = leaf->rec.name;
  if (!IsProgrammingLanguage(language) || title.find_first_of("*&[,") == title.npos) return {title};
  std::vector<std::string_view> data;
  const auto add = [&](std::string_view variable) {  // "int *p = q"
    variable = TrimRight(variable.substr(0, variable.find_first_of("=[")));
    variable.remove_prefix(std::min(variable.find_last_of(" *&") + 1, variable.size()));
    data.push_back(variable);
  };
  size_t start = 0;
  for (TopLevelScan scan(title, language); scan.Next();) {
    if (*scan == ',') add(title.substr(start, scan.At() - start)), start = scan.At() + 1;
  }
  add(title.substr(start));
  const auto isName = [](std::string_view name) {
    return !name.empty() && std::ranges::all_of(name, [](char c) {
      return IsPartOfName(c) || Contains("$@.", {&c, 1});
    });
  };
  return std::ranges::all_of(data, isName) ? data : std::vector{title};
}

bool Drawing::IsUnique(const Node* leaf) const {
  return std::ranges::all_of(DataOf(leaf), [&](std::string_view name) {
    const auto count = leafCounts.find(name);
    return name.empty() || count == leafCounts.end() || count->second == 1;
  });
}

void Drawing::Add(FigureKind kind, FigureStyle style, Colour colour, std::initializer_list<Point> points) {
  Figure& figure = scene.figures.emplace_back(Figure{kind, style});
  figure.colour = colour;
  figure.pointCount = static_cast<uint8_t>(points.size());
  std::ranges::copy(points, figure.points.begin());
}

void Drawing::Line(Point from, Point to, Colour colour, bool arrow, const Node* node) {
  scene.minX = std::min({scene.minX, from.x, to.x});
  scene.maxX = std::max({scene.maxX, from.x, to.x});
  scene.minY = std::min({scene.minY, from.y, to.y});
  scene.maxY = std::max({scene.maxY, from.y, to.y});
  if (from.x == to.x && IsDataNode(node)) {
    from.y += 4;
    to.y -= 4;
  }
  Add(arrow ? FigureKind::Arrow : FigureKind::Line, FigureStyle::Outlined, colour, {from, to});
}

void Drawing::Text(int column, Point start, std::string text, Colour colour, LabelFont font) {
  Add(FigureKind::Text, FigureStyle::Filled, colour, {start});
  Figure& figure = scene.figures.back();
  figure.font = font;
  figure.column = column;
  figure.text = std::move(text);
}

bool FitsDiagram(const DiagramRange& range) {
  const Tree& tree = range.first->Owner();
  size_t count = tree.IndexOf(range.last) - tree.IndexOf(range.first) + 1;
  if (range.leftOut) count -= tree.IndexOf(range.leftOut->LastDescendant()) - tree.IndexOf(range.leftOut) + 1;
  return count <= kMaxDiagramNodes;
}

Scene DrawDiagram(const DiagramRange& range, const DiagramOptions& options) {
  Drawing drawing(range, options);
  if (drawing.trunkCount == 0) return std::move(drawing.scene);
  std::vector<Node*> trunks;
  for (const DrawnNode& drawn : drawing.nodes) {
    if (drawn.column > 0) trunks.push_back(drawn.node);
  }
  drawing.scene.trunkCount = drawing.trunkCount;
  const auto top = std::ranges::find(trunks, drawing.topLevel, &Node::Level);
  drawing.scene.shift = drawing.PlaceOf(top == trunks.end() ? trunks.front() : *top).y - kUnit;

  for (Node* trunk : trunks) DrawTrunk(drawing, trunk);
  if (!options.trunksOnly) {
    DrawSharedNames(drawing);
    DrawLanes(drawing);
  }
  for (const DrawnNode& drawn : drawing.nodes) {
    if (HasNameBeside(drawing, drawn)) DrawNameBeside(drawing, drawn.node);
  }
  for (Node* trunk : trunks) DrawTrunkTexts(drawing, trunk);
  NotePlaces(drawing);
  return std::move(drawing.scene);
}

int FileTextWidth(std::string_view text, LabelFont font) {
  const int width = static_cast<int>(TextWidth(text)) * 6;
  return font == LabelFont::SmallItalic ? width * 6 / 8 : width;
}
