#include "platform/picture.h"

#include <QImageReader>
#include <QPainter>

#include "platform/files.h"
#include "platform/toolkit/native.h"

namespace {

class PictureWidget : public QWidget {
 public:
  QImage image;

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::white);
    QSize shown = image.size();
    if (shown.width() > width() || shown.height() > height()) shown.scale(size(), Qt::KeepAspectRatio);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(QRect(QPoint(0, 0), shown), image);
  }
};

}  // namespace

QImage ReadPicture(const std::string& file) {
  if (ReadPiece(file, 0, 1).empty()) return {};  // a pipe would keep the reader waiting
  QImageReader reader(ToQt(file));
  reader.setDecideFormatFromContent(true);
  reader.setAutoTransform(true);
  return reader.read();
}

Picture::Picture(std::string name) : Control(std::move(name)) { NativeControl::Attach(*this, new PictureWidget); }

bool Picture::Show(const std::string& file, bool fewColours) {
  QImage image = ReadPicture(file);
  if (image.isNull()) return false;
  if (fewColours) image.convertTo(QImage::Format_Indexed8);
  auto* widget = WidgetOf<PictureWidget>(*this);
  widget->image = image;
  widget->update();
  return true;
}
