#include "diagram/svg_text.h"

#include <initializer_list>
#include <utility>

#include "base/html_text.h"
#include "base/text.h"

namespace {

constexpr std::string_view kHeader =
    R"svg(<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE svg PUBLIC "-//W3C//DTD SVG 20000303 Stylable//EN" "http://www.w3.org/TR/2000/03/WD-SVG-20000303/DTD/svg-20000303-stylable.dtd">
<svg xmlns="http://www.w3.org/2000/svg")svg";
constexpr std::string_view kMarker = R"svg(<defs>
<marker id="Triangle" viewBox="0 0 10 10" refX="13" refY="5" markerUnits="strokeWidth" markerWidth="8" markerHeight="4" style="fill:rgb(51,153,0)" orient="auto">
<path d="M 0 0 L 15 5 L 0 10 z" />
</marker>
<style>text{font-family:Arial,Helvetica,sans-serif;paint-order:stroke;stroke:white;stroke-width:3px}</style>
</defs>
)svg";

std::string Pair(Point point) { return std::to_string(point.x) + "," + std::to_string(point.y); }

std::string SvgColour(Colour colour) {
  if (colour == 0x99FF99 || colour == 0x00FF00) return "green";
  return "rgb(" + std::to_string(colour >> 16 & 255) + "," + std::to_string(colour >> 8 & 255) + "," +
         std::to_string(colour & 255) + ")";
}

std::string Paint(const Figure& figure) {
  constexpr std::string_view kWords[] = {"fill:", "fill:none;stroke:", "stroke:"};
  return std::string(kWords[static_cast<int>(figure.style)]) + SvgColour(figure.colour);
}

using Attribute = std::pair<std::string_view, std::string>;
std::string Attributes(std::initializer_list<Attribute> attributes) {
  std::string text;
  for (const auto& [name, value] : attributes) text.append(" ").append(name).append("=\"").append(value).append("\"");
  return text;
}

std::string Element(const Figure& figure) {
  const auto& at = figure.points;
  const auto number = [](int value) { return std::to_string(value); };
  const auto places = [&](std::string_view x, std::string_view y, std::string_view x2, std::string_view y2) {
    return Attributes({{x, number(at[0].x)}, {y, number(at[0].y)}, {x2, number(at[1].x)}, {y2, number(at[1].y)}});
  };
  switch (figure.kind) {
    case FigureKind::Line:
    case FigureKind::Arrow:
      return "<line" + places("x1", "y1", "x2", "y2") + Attributes({{"style", "stroke:" + SvgColour(figure.colour)}}) +
             (figure.kind == FigureKind::Arrow ? " marker-end=\"url(#Triangle)\"/>" : "/>");
    case FigureKind::Ellipse:
      return "<ellipse" + places("cx", "cy", "rx", "ry") + Attributes({{"style", Paint(figure)}}) + "/>";
    case FigureKind::Rectangle:
      return "<rect" + places("x", "y", "width", "height") + Attributes({{"style", Paint(figure)}}) + "/>";
    case FigureKind::Polygon: {
      std::string points;
      for (int i = 0; i < figure.pointCount; ++i) points += (i ? " " : "") + Pair(at[i]);
      return "<polygon" + Attributes({{"points", points}, {"style", Paint(figure)}}) + "/>";
    }
    case FigureKind::Corner:
      return "<path" +
             Attributes({{"class", "SamplePath"},
                         {"d", "M" + Pair(at[0]) + " S" + Pair(at[1]) + " " + Pair(at[2])},
                         {"style", Paint(figure)}}) +
             "/>";
    case FigureKind::Text:
      return "<text" + Attributes({{"x", number(at[0].x)}, {"y", number(at[0].y)}, {"style", "font-size:9pt"}}) +
             (figure.breaksLine ? ">\n" : ">") + NodeTextToXhtml(WithoutControls(figure.text)) + "</text>";
  }
  return {};
}

}  // namespace

std::string SvgText(const Scene& scene) {
  std::string text(kHeader);
  if (scene.width > 0) {
    text +=
        Attributes({{"width", std::to_string(scene.width)}, {"height", std::to_string(scene.height - scene.shift)}});
  }
  text.append(">\n").append(kMarker);
  if (scene.trunkCount > 0) {
    text += "<g transform=\"translate(0," +
            (scene.shift < 0 ? std::to_string(-scene.shift) : "-" + std::to_string(scene.shift)) + ")\">\n";
    for (const Figure& figure : scene.figures) text += Element(figure) + "\n";
    text += "</g>\n";
  }
  return text + "</svg>\n";
}
