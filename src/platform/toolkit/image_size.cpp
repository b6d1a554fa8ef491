#include "platform/image_size.h"

#include <QBuffer>
#include <QClipboard>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>

#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/toolkit/native.h"

namespace {

constexpr int64_t kMostPixels = 200'000'000;  // an outline or a file can claim any size

// Turned as the camera was held, whatever its name says of its format.
class PictureReader : public QImageReader {
 public:
  explicit PictureReader(const std::string& file) {
    if (ReadPiece(file, 0, 1).empty()) return;  // a pipe would keep the reader waiting
    constexpr int kBytes = 4, kMegabyte = 1 << 20;
    setAllocationLimit(int(kMostPixels * kBytes / kMegabyte));  // the toolkit's own one is below that of cameras
    setFileName(ToQt(file));
    setDecideFormatFromContent(true);
    setAutoTransform(true);
  }
};

// Paper is white.
QImage WithoutTransparency(const QImage& picture) {
  if (!picture.hasAlphaChannel()) return picture;
  QImage paper(picture.size(), QImage::Format_RGB32);
  paper.fill(Qt::white);
  QPainter(&paper).drawImage(0, 0, picture);
  return paper;
}

bool WritePicture(const QImage& picture, const std::string& file, JpegForm form) {
  const std::string extension = LowerCase(ExtensionOf(file));
  QByteArray bytes;
  QBuffer buffer(&bytes);
  buffer.open(QIODevice::WriteOnly);
  QImageWriter writer(&buffer, extension.substr(extension.empty() ? 0 : 1).c_str());
  if (extension == ".jpg" || extension == ".jpeg") {
    writer.setQuality(form.quality);
    writer.setProgressiveScanWrite(form.progressive);
  }
  return writer.write(picture) && WriteFile(file, {bytes.data(), size_t(bytes.size())}).empty();
}

}  // namespace

QImage ReadPicture(const std::string& file) { return PictureReader(file).read(); }

std::optional<ImageSize> GetImageFileSize(const std::string& file) {
  PictureReader reader(file);
  QSize size = reader.size();
  if (!size.isValid()) {
    size = reader.read().size();  // some formats don't tell before
  } else if (reader.transformation() & QImageIOHandler::TransformationRotate90) {
    size.transpose();
  }
  if (size.isEmpty()) return std::nullopt;
  return ImageSize{size.width(), size.height()};
}

bool SaveScaledImage(const std::string& from, const std::string& to, ImageSize size, JpegForm form) {
  if (int64_t{size.width} * size.height > kMostPixels) return false;
  QImage image = ReadPicture(from);
  if (image.isNull()) return false;
  if (!HasExtension(to, ".png")) image = WithoutTransparency(image);
  if (image.size() != QSize(size.width, size.height)) {
    image = image.scaled(size.width, size.height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  }
  return WritePicture(image, to, form);
}

std::optional<Colour> FirstPixelOf(const std::string& file) {
  const QImage image = ReadPicture(file);
  if (image.isNull()) return std::nullopt;
  return image.pixel(0, 0) & 0xFFFFFF;
}

bool CopyPicture(const std::string& file) {
  const QImage image = ReadPicture(file);
  if (!image.isNull()) QApplication::clipboard()->setImage(image);
  return !image.isNull();
}

bool PastePicture(const std::string& file) {
  const QImage image = QApplication::clipboard()->image();
  return !image.isNull() && WritePicture(HasExtension(file, ".png") ? image : WithoutTransparency(image), file, {});
}
