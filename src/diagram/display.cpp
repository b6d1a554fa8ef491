#include "diagram/display.h"

#include <limits>
#include <memory>

#include "diagram/diagram_file.h"
#include "diagram/scene_painter.h"
#include "diagram/spread.h"
#include "outline/document.h"
#include "platform/canvas.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/option.h"

namespace {

constexpr int kFixedWidth = 1274, kFixedHeight = 971;
constexpr Colour kInk = 0x333333;

bool drawsSoon = false;

// Dark lines and black names on white.
DrawingColours ForPrint(DrawingColours colours) {
  const DrawingColours before = colours;
  colours = {};
  colours.canvas = 0xFFFFFF;
  colours.trunk = colours.trunkSecond = colours.relation = colours.link = colours.comment = kInk;
  colours.focus = before.focus;
  return colours;
}

// A small arrowhead that points at the node.
void PaintMarker(Painter& painter, Point place, Colour colour) {
  const Point corners[] = {{place.x - 15, place.y}, {place.x - 19, place.y - 2}, {place.x - 19, place.y + 2}};
  painter.Polygon(corners, colour, true);
}

void Draw(Canvas& canvas) {
  Node* selected = MainDocument().tree.Selected();
  Node* shown = selected->HasChildren() || !selected->Parent() ? selected : selected->Parent();
  const DiagramRange range = RangeAroundSelection(shown);
  DrawingColours colours = CurrentColours(false);
  if (option::DisplayForPrint) colours = ForPrint(colours);

  const int width = canvas.VisibleWidth(), height = canvas.VisibleHeight();
  if (!FitsDiagram(range)) {
    return canvas.Show(width, height, colours.canvas, [colours](Painter& painter) {
      painter.Text({20, 30}, Say("ノード数が最大値を超えました", "Too many nodes for a diagram"), colours.font,
                   LabelFont::Normal);
    });
  }
  const DiagramDisplay& display = Display();
  DiagramOptions options{
      .colours = colours,
      .width = width,
      .height = std::numeric_limits<int>::max(),
      .textWidth = [&](std::string_view text, LabelFont font) { return canvas.TextWidth(text, font); },
      .selected = selected,
      .trunksOnly = display.trunksOnly,
      .withoutDataFigures = display.withoutDataFigures};
  if (option::PopDisp1280) {
    options.width = kFixedWidth;
    options.height = kFixedHeight;
  } else if (display.fitsWindow) {
    options.height = height;
  }
  const bool squeezed = option::PopDisp1280 || display.fitsWindow;
  const auto scene = std::make_shared<const Scene>(squeezed ? DrawDiagram(range, options) : DrawSpread(range, options));
  const auto placeOf = [&](const Node* node) {
    const size_t first = node->Owner().IndexOf(range.first), index = node->Owner().IndexOf(node);
    return index >= first && index - first < scene->places.size() ? scene->places[index - first] : Point{-1, -1};
  };
  const Node* marked = MainDocument().marked;
  const Point marker = marked ? placeOf(marked) : placeOf(selected);
  canvas.Show(squeezed ? options.width : scene->width, scene->height, colours.canvas, [=](Painter& painter) {
    PaintScene(painter, *scene);
    if (marker.x >= 0) PaintMarker(painter, marker, colours.focus);
  });
  if (const Point place = placeOf(selected); place.x >= 0) canvas.ScrollTo(place);
}

}  // namespace

DiagramDisplay& Display() {
  static DiagramDisplay display;
  return display;
}

void RedrawDiagram() {
  const Control* canvas = FindControl("ScrollBox1");
  if (drawsSoon || !canvas || !canvas->Visible() || !Display().redraws || option::DrawOnRequest) return;
  drawsSoon = true;
  ui::Post([] {
    drawsSoon = false;
    const Control* shown = FindControl("ScrollBox1");
    if (shown && shown->Visible()) DrawDiagramNow();
  });
}

void DrawDiagramNow() {
  if (auto* canvas = Find<Canvas>("ScrollBox1")) Draw(*canvas);
}
