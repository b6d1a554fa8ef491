// The pictures before the titles. Functions are blue squares, classes violet, statements orange, data green arrows,
// text and files pages and folders: the family shows before the sign is read.

#include <QPainter>
#include <QPainterPath>

#include "platform/toolkit/native.h"

namespace {

enum class Shape { None, Square, Frame, Diamond, Disc, Page, Folder };

constexpr QRgb kBlue = 0xFF2F6FD0, kViolet = 0xFF7B4FC4, kOrange = 0xFFD9771A, kRed = 0xFFCC3B3B, kGreen = 0xFF2E8B57,
               kGrey = 0xFF77808C, kSand = 0xFFDDA73A, kTeal = 0xFF178A94;

// The sign is white on a filled shape, else in the picture's colour.
struct Picture {
  Shape shape;
  QRgb colour;
  const char* sign;
  const char* filled = "";
};

constexpr char kParentheses[] = "M5.5 3.5 Q3 7 5.5 10.5 M8.5 3.5 Q11 7 8.5 10.5";
constexpr char kIn[] = "M1.5 7 L8 7 M5 3.5 L8.5 7 L5 10.5 M12 2 L12 12";
constexpr char kOut[] = "M2 2 L2 12 M5 7 L12 7 M9 3.5 L12.5 7 L9 10.5";
constexpr char kCheck[] = "M3.5 7 L6 9.7 L10.5 4.3";

constexpr Picture kPictures[36] = {
    {Shape::Square, kBlue, kParentheses},                                                          // function
    {Shape::Square, kViolet, "M3.5 4.5 L10.5 4.5 M3.5 7.5 L10.5 7.5 M3.5 10 L8 10"},               // class
    {Shape::None, kGreen, kIn},                                                                    // data in
    {Shape::None, kGreen, kOut},                                                                   // data out
    {Shape::None, kGreen, "M1.5 7 L12.5 7 M4.5 3.5 L1.5 7 L4.5 10.5 M9.5 3.5 L12.5 7 L9.5 10.5"},  // in and out
    {Shape::Square, kTeal, "M7 3.5 L7 10.5 M3.5 7 L10.5 7"},                       // constructor, changed function
    {Shape::Page, kBlue, "M4.5 6.5 L9.5 6.5 M4.5 9.5 L9.5 9.5"},                   // part, program
    {Shape::Square, kOrange, "M10.5 3.5 L10.5 7.5 L4 7.5 M6.5 5 L4 7.5 L6.5 10"},  // return
    {Shape::None, kGreen, "O7 7 3.5"},                                             // argument
    {Shape::None, kGreen, "M5 3 L1.5 7 L5 11 M9 3 L12.5 7 L9 11"},                 // template
    {Shape::Diamond, kOrange, "M7 4.5 L7 7.5 M7 9.3 L7 9.5"},                      // if
    {Shape::Frame, kBlue, kParentheses},                                           // virtual function
    {Shape::Square, kOrange,
     "M10 5 Q8 2.8 5.5 4 Q3 5.8 4 8.3 Q5.6 11 8.5 10.2 Q10.3 9.4 10.5 7.5 M10.5 2.8 L10.2 5.4 L7.6 5.2"},
    {Shape::None, kViolet, kIn},                                                  // interface in
    {Shape::None, kViolet, kOut},                                                 // interface out
    {Shape::None, kViolet, "M1 7 L4.5 3.5 L8 7 L4.5 10.5 L1 7 M8 7 L13 7"},       // aggregation
    {Shape::None, kViolet, "M8 7 L13 7", "M1 7 L4.5 3.5 L8 7 L4.5 10.5"},         // composition
    {Shape::Frame, kViolet, "M1 5 L13 5 M6.5 1 L6.5 13"},                         // map
    {Shape::Folder, kSand, ""},                                                   // package, folder
    {Shape::Frame, kTeal, "O9.5 4.7 0.8 M2 10.5 L5 6.5 L7.5 9.5 L9 8 L12 10.5"},  // picture
    {Shape::Page, kSand, "M4.5 6.5 L9.5 6.5 M4.5 9.5 L8 9.5"},                    // note
    {Shape::Page, kTeal, "M4.5 8 L9 8 M7 5.8 L9.3 8 L7 10.2"},                    // reference
    {Shape::Square, kGrey, "M6.3 3.5 L3.8 10.5 M10.3 3.5 L7.8 10.5"},             // label, directive, comment
    {Shape::Square, kGreen, kCheck},                                              // done
    {Shape::Frame, kGreen, ""},                                                   // open
    {Shape::Disc, kOrange, "M4 7 L10 7"},                                         // break, continue
    {Shape::Square, kGreen, "M3.8 5.5 L10.2 5.5 M3.8 8.5 L10.2 8.5"},             // value
    {Shape::Diamond, kOrange, "M4.8 7 L9.2 7"},                                   // else
    {Shape::Diamond, kOrange, "M4.8 5.8 L9.2 5.8 M4.8 8.2 L9.2 8.2"},             // else if
    {Shape::Square, kRed, "M10.5 3.5 L10.5 7.5 L4 7.5 M6.5 5 L4 7.5 L6.5 10"},    // return with a value
    {Shape::Square, kGreen, "M3.5 7 L10 7 M7.5 4.3 L10.2 7 L7.5 9.7"},            // argument taken from the list
    {Shape::Disc, kRed, "M4.6 4.6 L9.4 9.4 M9.4 4.6 L4.6 9.4"},                   // exit
    {Shape::Square, kTeal, kCheck},                                               // done, changed
    {Shape::Frame, kTeal, ""},                                                    // open, changed
    {Shape::None, kTeal, kIn},                                                    // data in, changed
    {Shape::None, kTeal, kOut},                                                   // data out, changed
};

QPainterPath Outline(Shape shape) {
  QPainterPath path;
  switch (shape) {
    case Shape::None:
      break;
    case Shape::Square:
      path.addRoundedRect(0.5, 0.5, 13, 13, 3, 3);
      break;
    case Shape::Frame:
      path.addRoundedRect(1.2, 1.2, 11.6, 11.6, 2.2, 2.2);
      break;
    case Shape::Disc:
      path.addEllipse(0.5, 0.5, 13, 13);
      break;
    case Shape::Diamond:
      path.addPolygon(QPolygonF({{7, 0}, {14, 7}, {7, 14}, {0, 7}, {7, 0}}));
      break;
    case Shape::Page:
      path.addPolygon(QPolygonF({{2, 0.5}, {8.5, 0.5}, {12, 4}, {12, 13.5}, {2, 13.5}, {2, 0.5}}));
      break;
    case Shape::Folder:
      path.addPolygon(QPolygonF({{0.5, 2}, {5.5, 2}, {7, 4}, {13.5, 4}, {13.5, 12.5}, {0.5, 12.5}, {0.5, 2}}));
      break;
  }
  return path;
}

}  // namespace

QPainterPath ReadSign(std::string_view sign) {
  QPainterPath path;
  const QStringList words = ToQt(sign).split(' ', Qt::SkipEmptyParts);
  int next = 0;
  const auto number = [&] { return words[next++].toDouble(); };
  while (next < words.size()) {
    QString word = words[next];
    const char command = word[0].toLatin1();
    const double x = word.mid(1).toDouble();
    ++next;
    const double y = number();
    if (command == 'M') path.moveTo(x, y);
    if (command == 'L') path.lineTo(x, y);
    if (command == 'O') {
      const double radius = number();
      path.addEllipse(QPointF(x, y), radius, radius);
    }
    if (command == 'Q') {
      const double endX = number(), endY = number();
      path.quadTo(x, y, endX, endY);
    }
  }
  return path;
}

void DrawNodePicture(QPainter& painter, const QRectF& place, int picture) {
  const Picture& shown = kPictures[std::clamp(picture / 2, 0, 35)];
  const QColor colour(shown.colour);
  const bool solid = shown.shape != Shape::None && shown.shape != Shape::Frame;
  const auto pen = [](const QColor& ink) { return QPen(ink, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin); };
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(place.topLeft());
  painter.scale(place.width() / 14, place.height() / 14);
  if (solid) painter.fillPath(Outline(shown.shape), colour);
  if (shown.shape == Shape::Frame) {
    painter.fillPath(Outline(shown.shape), Qt::white);
    painter.strokePath(Outline(shown.shape), pen(colour));
  }
  painter.fillPath(ReadSign(shown.filled), colour);
  painter.strokePath(ReadSign(shown.filled), pen(colour));
  painter.strokePath(ReadSign(shown.sign), pen(solid ? QColor(Qt::white) : colour));
  painter.restore();
}

// In a narrow strip beside the picture: a bar for a marked node, an arrow for where a drag would put its rows.
void DrawStateMark(QPainter& painter, const QRectF& place, StateMark mark) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(place.center());
  const QColor colour(kRed);
  if (mark == StateMark::Marked) {
    painter.fillRect(QRectF(-2.5, -place.height() / 2, 5, place.height()), colour);
  } else {
    constexpr int kTurns[] = {-90, 90, 180, 0, 45};  // before, behind, left, right, child
    painter.rotate(kTurns[static_cast<int>(mark) - static_cast<int>(StateMark::DropBefore)]);
    painter.setPen(QPen(colour, 2.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygonF({{-1.5, -3.5}, {2, 0}, {-1.5, 3.5}}));
  }
  painter.restore();
}
