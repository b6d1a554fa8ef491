#include "platform/canvas.h"

#include <QClipboard>
#include <QFontMetrics>
#include <QPainter>
#include <QPainterPath>
#include <QScrollArea>
#include <QScrollBar>
#include <cmath>

#include "platform/toolkit/native.h"

struct Painter::Impl {
  QPainter& painter;
  QColor background;
};

namespace {

constexpr int kPoints = 9;

QFont FontOf(LabelFont label) {
  QFont font = QApplication::font();
  font.setPointSizeF(label == LabelFont::SmallItalic ? kPoints * 0.8 : kPoints);
  font.setItalic(label == LabelFont::Italic || label == LabelFont::SmallItalic);
  font.setBold(label == LabelFont::Bold);
  return font;
}

QColor ColourOf(Colour colour) { return QColor(QRgb(colour)); }
// Whole numbers are the middle of a pixel here, so that upright and level lines are sharp.
QPointF At(Point point) { return {point.x + 0.5, point.y + 0.5}; }

class Sheet : public QWidget {
 public:
  int drawnWidth = 0, drawnHeight = 0;
  QColor background = Qt::black;
  std::function<void(QPainter&)> draw;

  // A small drawing is enlarged and stands in the middle.
  void FitInto(const QSize& area) {
    const double fits =
        std::min(double(area.width()) / std::max(1, drawnWidth), double(area.height()) / std::max(1, drawnHeight));
    scale_ = std::clamp(fits, 1.0, 2.0);
    resize(area.expandedTo({drawnWidth, drawnHeight}));
    update();
  }
  void Paint(QPainter& painter) {
    painter.fillRect(rect(), background);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(std::max(0.0, (width() - drawnWidth * scale_) / 2), 0);
    painter.scale(scale_, scale_);
    if (draw) draw(painter);
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    Paint(painter);
  }

 private:
  double scale_ = 1;
};

class Area : public QScrollArea {
 public:
  explicit Area(Canvas& owner) : owner_(owner) {
    setFrameShape(NoFrame);
    setWidget(sheet = new Sheet);
  }
  Sheet* sheet;

  // A bar takes room from the other direction: only what is too large for the rest needs a second one.
  void FitSheet() {
    QSize room = size();
    const bool isHigh = sheet->drawnHeight > room.height();
    if (isHigh) room.rwidth() -= verticalScrollBar()->sizeHint().width();
    if (sheet->drawnWidth > room.width()) {
      room.rheight() -= horizontalScrollBar()->sizeHint().height();
      if (!isHigh && sheet->drawnHeight > room.height()) room.rwidth() -= verticalScrollBar()->sizeHint().width();
    }
    sheet->FitInto(room);
  }

 protected:
  void resizeEvent(QResizeEvent* event) override {
    QScrollArea::resizeEvent(event);
    FitSheet();
    if (owner_.onResize) owner_.onResize();
  }

 private:
  Canvas& owner_;
};

}  // namespace

void Painter::Line(Point from, Point to, Colour colour, bool arrow) {
  QPainter& painter = impl_.painter;
  painter.setPen(QPen(ColourOf(colour), 1.2, Qt::SolidLine, Qt::RoundCap));
  QPointF end = At(to);
  if (arrow) {
    constexpr double kLength = 6, kHalfWidth = 2.6;
    const double angle = std::atan2(to.y - from.y, to.x - from.x);
    const QPointF along(std::cos(angle), std::sin(angle)), across(-along.y(), along.x());
    const QPointF base = end - along * kLength;
    QPainterPath head(end);
    head.lineTo(base + across * kHalfWidth);
    head.lineTo(base - across * kHalfWidth);
    head.closeSubpath();
    painter.fillPath(head, ColourOf(colour));
    end = base;
  }
  painter.drawLine(At(from), end);
}

void Painter::Corner(Point from, Point bend, Point to, Colour colour) {
  QPainterPath path(At(from));
  path.quadTo(At(bend), At(to));
  impl_.painter.strokePath(path, QPen(ColourOf(colour), 1.2));
}

void Painter::Ellipse(Point centre, Point radii, Colour colour, bool filled) {
  impl_.painter.setPen(filled ? Qt::NoPen : QPen(ColourOf(colour), 1.2));
  impl_.painter.setBrush(filled ? QBrush(ColourOf(colour)) : Qt::NoBrush);
  impl_.painter.drawEllipse(At(centre), radii.x, radii.y);
}

void Painter::Polygon(std::span<const Point> corners, Colour colour, bool filled) {
  QPolygonF polygon;
  for (const Point& corner : corners) polygon << At(corner);
  impl_.painter.setPen(filled ? Qt::NoPen : QPen(ColourOf(colour), 1.2));
  impl_.painter.setBrush(filled ? QBrush(ColourOf(colour)) : Qt::NoBrush);
  impl_.painter.drawPolygon(polygon);
}

void Painter::Text(Point start, std::string_view text, Colour colour, LabelFont font) {
  QPainterPath path;
  path.addText(At(start), FontOf(font), ToQt(text));
  impl_.painter.strokePath(path, QPen(impl_.background, 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  impl_.painter.setPen(ColourOf(colour));
  impl_.painter.setFont(FontOf(font));
  impl_.painter.drawText(At(start), ToQt(text));
}

Canvas::Canvas(std::string name) : Control(std::move(name)) {
  auto* area = new Area(*this);
  NativeControl::Attach(*this, area, area->sheet);
}

void Canvas::Show(int width, int height, Colour background, std::function<void(Painter&)> paint) {
  auto* area = WidgetOf<Area>(*this);
  Sheet& sheet = *area->sheet;
  sheet.drawnWidth = width;
  sheet.drawnHeight = height;
  sheet.background = ColourOf(background);
  sheet.draw = [&sheet, paint = std::move(paint)](QPainter& target) {
    Painter::Impl impl{target, sheet.background};
    Painter painter(impl);
    paint(painter);
  };
  area->FitSheet();
}

void Canvas::ScrollTo(Point place) {
  constexpr int kMargin = 60;
  WidgetOf<Area>(*this)->ensureVisible(place.x, place.y, kMargin, kMargin);
}

int Canvas::TextWidth(std::string_view text, LabelFont font) const {
  StartToolkit();
  return QFontMetrics(FontOf(font)).horizontalAdvance(ToQt(text));
}

int Canvas::VisibleWidth() const { return WidgetOf<Area>(*this)->width(); }
int Canvas::VisibleHeight() const { return WidgetOf<Area>(*this)->height(); }

void Canvas::CopyToClipboard(int divisor) {
  Sheet* sheet = WidgetOf<Area>(*this)->sheet;
  QImage picture(sheet->size(), QImage::Format_RGB32);
  {
    QPainter painter(&picture);
    sheet->Paint(painter);
  }
  if (divisor > 1) {
    picture = picture.scaled(picture.width() / divisor, picture.height() / divisor, Qt::IgnoreAspectRatio,
                             Qt::SmoothTransformation);
  }
  QApplication::clipboard()->setImage(picture);
}
