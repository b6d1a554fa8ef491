#include "diagram/spread.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <span>

#include "base/text.h"

namespace {

constexpr int kGap = 14;        // between what belongs to two columns
constexpr int kEdge = 16;       // texts keep away from the picture's edges
constexpr int kClosest = 60;    // two columns
constexpr int kFewColumns = 8;  // these have room for whole texts
constexpr int kFar = 100000;    // nothing reaches from column to column here
constexpr int kAscent = 9, kDescent = 3;
constexpr int kBetweenTexts = 4;

struct Reach {
  int before, behind;
};
Reach LongestTexts(const DiagramOptions& options, int columns) {
  if (options.forFile) return {kFar / 2, kFar / 2};
  return columns <= kFewColumns ? Reach{220, 300} : Reach{90, 130};
}

bool SameRow(const Figure& text, const Figure& other) {
  return std::abs(text.points[0].y - other.points[0].y) < kAscent + kDescent;
}

std::string Shortened(const DiagramOptions& options, std::string text, LabelFont font, int room) {
  if (options.textWidth(text, font) <= room) return text;
  const int mark = options.textWidth("…", font);
  if (mark > room) return {};
  while (!text.empty() && options.textWidth(text, font) + mark > room) text.resize(PreviousChar(text, text.size()));
  return text + "…";
}

// The texts of a row of one column stand side by side, and none reaches too far.
void ArrangeTexts(Scene& scene, const std::vector<int>& columns, const DiagramOptions& options) {
  std::vector<Figure*> texts;
  for (Figure& figure : scene.figures) {
    if (figure.kind == FigureKind::Text && std::ranges::binary_search(columns, figure.column)) texts.push_back(&figure);
  }
  std::ranges::stable_sort(texts, {}, [](const Figure* text) { return std::pair(text->column, text->points[0].y); });
  const Reach longest = LongestTexts(options, scene.trunkCount);
  for (auto start = texts.begin(); start != texts.end();) {
    const auto end = std::find_if(start, texts.end(), [&](const Figure* text) {
      return text->column != (*start)->column || !SameRow(*text, **start);
    });
    std::stable_sort(start, end, [](const Figure* a, const Figure* b) { return a->points[0].x < b->points[0].x; });
    int left = (*start)->column - longest.before;
    const int right = (*start)->column + longest.behind;
    for (Figure* each : std::span(start, end)) {
      Figure& label = *each;
      left = label.points[0].x = std::max(label.points[0].x, left);
      label.text = Shortened(options, std::move(label.text), label.font, right - left);
      left += options.textWidth(label.text, label.font) + kBetweenTexts;
    }
    start = end;
  }
}

// A file is drawn as if all letters had one width. Capitals, which plans are full of, need more.
int WidthSeen(const Figure& label, const DiagramOptions& options) {
  const int width = options.textWidth(label.text, label.font);
  if (!options.forFile) return width;
  return width + 3 * static_cast<int>(std::ranges::count_if(label.text, [](char c) { return c >= 'A' && c <= 'Z'; }));
}

struct Box {
  int left, top, right, bottom;
};
Box BoxOf(const Figure& figure, const DiagramOptions& options) {
  const auto [x, y] = figure.points[0];
  switch (figure.kind) {
    case FigureKind::Text:
      return {x, y - kAscent, x + WidthSeen(figure, options), y + kDescent};
    case FigureKind::Ellipse:
    case FigureKind::Rectangle:
      return {x - figure.points[1].x, y - figure.points[1].y, x + figure.points[1].x, y + figure.points[1].y};
    default: {
      Box box{x, y, x, y};
      for (const Point& point : std::span(figure.points).first(figure.pointCount)) {
        box = {std::min(box.left, point.x), std::min(box.top, point.y), std::max(box.right, point.x),
               std::max(box.bottom, point.y)};
      }
      return box;
    }
  }
}

// Where the columns of a diagram with much room between them can stand, each as far left as what belongs to it finds
// room beside what belongs to those before it. Returns the corner behind all of it.
Point MoveTogether(const Scene& far, std::vector<int>& columns, const DiagramOptions& options) {
  std::vector<std::vector<Box>> boxes(columns.size());
  for (const Figure& figure : far.figures) {
    Box box = BoxOf(figure, options);
    const int column = (box.left + box.right + kFar) / 2 / kFar;
    const auto at = static_cast<size_t>(column);
    if (box.right - box.left >= kFar / 2 || at >= columns.size()) continue;  // leads from one to another
    box.left -= column * kFar;
    box.right -= column * kFar;
    boxes[at].push_back(box);
  }

  std::vector<int> ends;  // how far each row of pixels is taken
  int width = 0;
  for (size_t i = 1; i < columns.size(); ++i) {
    int x = i == 1 ? 0 : columns[i - 1] + kClosest;
    for (const Box& box : boxes[i]) {
      const auto bottom = static_cast<size_t>(std::max(0, box.bottom + 1));
      if (ends.size() < bottom) ends.resize(bottom, kEdge - kGap);
      for (int y = std::max(0, box.top); y <= box.bottom; ++y) x = std::max(x, ends[size_t(y)] + kGap - box.left);
    }
    for (const Box& box : boxes[i]) {
      for (int y = std::max(0, box.top); y <= box.bottom; ++y) {
        ends[size_t(y)] = std::max(ends[size_t(y)], x + box.right);
      }
      width = std::max(width, x + box.right);
    }
    columns[i] = x;
  }
  return {width + kEdge, static_cast<int>(ends.size()) + kEdge};
}

}  // namespace

Scene DrawSpread(const DiagramRange& range, DiagramOptions options) {
  std::vector<int>& columns = options.columns;
  for (size_t i = 0; i <= kMaxDiagramNodes; ++i) columns.push_back(static_cast<int>(i) * kFar);
  options.width = std::numeric_limits<int>::max();  // no text has to give way to the right edge

  Scene far = DrawDiagram(range, options);
  columns.resize(static_cast<size_t>(far.trunkCount) + 1);
  ArrangeTexts(far, columns, options);
  const Point corner = MoveTogether(far, columns, options);

  Scene scene = DrawDiagram(range, options);
  ArrangeTexts(scene, columns, options);
  scene.width = corner.x;
  scene.height = corner.y;
  return scene;
}

bool TextsHaveRoom(const Scene& scene, const DiagramOptions& options) {
  const int width = scene.width > 0 ? scene.width : options.width;
  std::vector<const Figure*> texts;
  for (const Figure& figure : scene.figures) {
    if (figure.kind == FigureKind::Text && !figure.text.empty()) texts.push_back(&figure);
  }
  std::ranges::sort(texts, {}, [](const Figure* text) { return text->points[0].y; });
  for (auto text = texts.begin(); text != texts.end(); ++text) {
    const Box box = BoxOf(**text, options);
    if (box.left < 0 || box.right > width) return false;
    for (auto other = text + 1; other != texts.end() && SameRow(**text, **other); ++other) {
      const Box next = BoxOf(**other, options);
      if (box.left < next.right && next.left < box.right) return false;
    }
  }
  return true;
}

Scene DrawForFile(const DiagramRange& range, const DiagramOptions& options) {
  Scene scene = DrawDiagram(range, options);
  if (!TextsHaveRoom(scene, options)) {
    DiagramOptions grown = options;
    grown.height = std::numeric_limits<int>::max();
    scene = DrawSpread(range, std::move(grown));
    // Above all lines, as on the screen.
    std::ranges::stable_partition(scene.figures, [](const Figure& figure) { return figure.kind != FigureKind::Text; });
  }
  int right = scene.width > 0 ? scene.width : options.width;
  for (const Figure& figure : scene.figures) {  // the letters of some machines are wider by a fifth
    if (figure.kind != FigureKind::Text) continue;
    const int end = figure.points[0].x + WidthSeen(figure, options) * 5 / 4;
    if (end > right) scene.width = right = end;
  }
  return scene;
}
