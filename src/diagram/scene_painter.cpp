#include "diagram/scene_painter.h"

namespace {

void Paint(Painter& painter, const Figure& figure) {
  const auto& at = figure.points;
  const bool filled = figure.style == FigureStyle::Filled;
  switch (figure.kind) {
    case FigureKind::Line:
    case FigureKind::Arrow:
      return painter.Line(at[0], at[1], figure.colour, figure.kind == FigureKind::Arrow);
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

void PaintScene(Painter& painter, const Scene& scene) {
  // Texts last: they are legible above everything.
  for (const bool texts : {false, true}) {
    for (const Figure& figure : scene.figures) {
      if ((figure.kind == FigureKind::Text) == texts) Paint(painter, figure);
    }
  }
}
