// An area that the program draws on: what it holds is painted anew each time, sharp at any size of the screen.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "platform/control.h"

enum class LabelFont : uint8_t { Normal, Italic, Bold, SmallItalic };

class Painter {
 public:
  void Line(Point from, Point to, Colour colour, bool arrow = false);
  void Corner(Point from, Point bend, Point to, Colour colour);
  void Ellipse(Point centre, Point radii, Colour colour, bool filled);
  void Polygon(std::span<const Point> corners, Colour colour, bool filled);
  void Text(Point start, std::string_view text, Colour colour, LabelFont font);  // legible above lines

 private:
  friend class Canvas;
  struct Impl;
  explicit Painter(Impl& impl) : impl_(impl) {}
  Impl& impl_;
};

class Canvas : public Control {
 public:
  explicit Canvas(std::string name);
  ~Canvas() override;

  // Scrolls where the drawing is larger than the area; a small one is shown in the middle, at up to double size.
  void Show(int width, int height, Colour background, std::function<void(Painter&)> paint);
  void ScrollTo(Point place);
  int TextWidth(std::string_view text, LabelFont font) const;
  int VisibleWidth() const;
  int VisibleHeight() const;
  void CopyToClipboard(int divisor);  // as a picture, each side divided

  std::function<void()> onResize;
};
