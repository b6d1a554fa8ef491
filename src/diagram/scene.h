// A diagram as the figures that make it up, in the order in which they are drawn. Points are pixels, y grows downwards.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/canvas.h"

enum class FigureKind : uint8_t { Line, Arrow, Ellipse, Rectangle, Polygon, Corner, Text };
enum class FigureStyle : uint8_t { Filled, Outlined, Stroked };  // stroked: a polygon that keeps its own filling

struct Figure {
  FigureKind kind;
  FigureStyle style = FigureStyle::Filled;
  LabelFont font = LabelFont::Normal;
  uint8_t pointCount = 0;
  bool breaksLine = false;  // in a file, the text stands below its tag
  Colour colour = 0;
  int column = 0;  // the x of the trunk that a text belongs to
  // Of an ellipse the centre and its two radii, of a rectangle a corner and its size, of a corner the point where it is
  // bent between the two ends, of a text where its base line begins.
  std::array<Point, 7> points = {};
  std::string text;
};

struct Scene {
  std::vector<Figure> figures;
  int trunkCount = 0;  // without any there is nothing to see
  int shift = 0;       // a file moves its picture up by this much
  // What the lines cover; nothing yet while the left edge is beyond the right one.
  int minX = 9999, maxX = 0, minY = 9999, maxY = 0;
  int width = 0, height = 0;  // the diagram wants this much room; no width: it keeps to the one that it was given
  bool labelSide = true;      // on which side of its line the next label stands
  std::vector<Point> places;  // of the nodes, from the first one of the range on; a negative x: it is not drawn
};
