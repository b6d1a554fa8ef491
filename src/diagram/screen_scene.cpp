#include "diagram/screen_scene.h"

#include <algorithm>

#include "base/text.h"
#include "outline/node_kinds.h"

namespace {

constexpr int kGap = 14;
constexpr int kEdge = 16;       // texts keep away from the picture's edges
constexpr int kFewColumns = 8;  // these have room for whole texts
constexpr int kFar = 100000;    // no text reaches from column to column here

struct Reach {
  int before = 20, behind = 30;
};

int CountColumns(const DiagramRange& range) {
  int count = 0;
  const Node* const end = range.last->Next();
  for (const Node* node = range.first; node != end; node = node->Next())
    count += IsTrunkNode(node) && node->HasChildren();
  return count;
}

template <class Function>
void ForEachText(Scene& scene, const std::vector<int>& columns, const Function& function) {
  for (Figure& figure : scene.figures) {
    if (figure.kind != FigureKind::Text) continue;
    const auto column = std::ranges::lower_bound(columns, figure.column);
    if (column != columns.end() && *column == figure.column) function(figure, size_t(column - columns.begin()));
  }
}

std::string Shortened(const DiagramOptions& options, std::string text, LabelFont font, int room) {
  if (options.textWidth(text, font) <= room) return text;
  const int mark = options.textWidth("…", font);
  while (!text.empty() && options.textWidth(text, font) + mark > room) text.resize(PreviousChar(text, text.size()));
  return text + "…";
}

}  // namespace

ScreenScene DrawForScreen(const DiagramRange& range, DiagramOptions options) {
  const int count = CountColumns(range);
  std::vector<int>& columns = options.columns;
  for (int i = 0; i <= count; ++i) columns.push_back(i * kFar);
  options.width = (count + 1) * kFar;

  Scene spread = DrawDiagram(range, options);
  const Reach longest = count <= kFewColumns ? Reach{220, 300} : Reach{90, 130};
  std::vector<Reach> reach(columns.size());
  ForEachText(spread, columns, [&](const Figure& text, size_t column) {
    const int start = text.points[0].x - text.column;
    Reach& most = reach[column];
    most.before = std::max(most.before, std::min(-start, longest.before));
    most.behind = std::max(most.behind, std::min(start + options.textWidth(text.text, text.font), longest.behind));
  });

  int x = kEdge;
  for (size_t i = 1; i < columns.size(); ++i) {
    columns[i] = x + reach[i].before;
    x = columns[i] + reach[i].behind + kGap;
  }
  options.width = x - kGap + kEdge;

  ScreenScene scene{DrawDiagram(range, options), options.width};
  ForEachText(scene, columns, [&](Figure& text, size_t column) {
    const int left = columns[column] - reach[column].before;
    const int right = columns[column] + reach[column].behind;
    int& start = text.points[0].x;
    start = std::max(start, left);
    text.text = Shortened(options, std::move(text.text), text.font, right - start);
  });
  return scene;
}
