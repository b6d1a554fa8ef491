#include "diagram/scene_painter.h"

#include <cstdlib>

namespace {

Colour Faint(const Figure& line, Colour background) {
  constexpr int kNear = 160;
  if (std::abs(line.points[0].x - line.points[1].x) < kNear) return line.colour;
  const auto mixed = [&](int shift) {
    return ((line.colour >> shift & 255) + (background >> shift & 255)) / 2 << shift;
  };
  return mixed(16) | mixed(8) | mixed(0);
}

void Paint(Painter& painter, const Figure& figure, Colour lineColour) {
  const auto& at = figure.points;
  const bool filled = figure.style == FigureStyle::Filled;
  switch (figure.kind) {
    case FigureKind::Line:
    case FigureKind::Arrow:
      return painter.Line(at[0], at[1], lineColour, figure.kind == FigureKind::Arrow);
    case FigureKind::Ellipse:
      return painter.Ellipse(at[0], at[1], figure.colour, filled);
    case FigureKind::Rectangle: {
      const Point end{at[0].x + at[1].x, at[0].y + at[1].y};
      const Point corners[] = {at[0], {end.x, at[0].y}, end, {at[0].x, end.y}};
      return painter.Polygon(corners, figure.colour, filled);
    }
    case FigureKind::Polygon:
      return painter.Polygon({at.data(), figure.pointCount}, figure.colour, filled);
    case FigureKind::Corner:
      return painter.Corner(at[0], at[1], at[2], figure.colour);
    case FigureKind::Text:
      return painter.Text(at[0], figure.text, figure.colour, figure.font);
  }
}

}  // namespace

void PaintScene(Painter& painter, const Scene& scene, Colour background, bool crowded) {
  // Texts last: they are legible above everything.
  for (const bool texts : {false, true}) {
    for (const Figure& figure : scene.figures) {
      if ((figure.kind == FigureKind::Text) != texts) continue;
      Paint(painter, figure, crowded ? Faint(figure, background) : figure.colour);
    }
  }
}
