#include "platform/image_size.h"

#include <QBuffer>
#include <QClipboard>
#include <QImageReader>
#include <QImageWriter>

#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/toolkit/native.h"

namespace {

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

std::optional<ImageSize> GetImageFileSize(const std::string& file) {
  if (ReadPiece(file, 0, 1).empty()) return std::nullopt;  // a pipe would keep the reader waiting
  QImageReader reader(ToQt(file));
  reader.setDecideFormatFromContent(true);
  QSize size = reader.size();
  if (!size.isValid()) size = reader.read().size();  // some formats don't tell before
  if (size.isEmpty()) return std::nullopt;
  return ImageSize{size.width(), size.height()};
}

bool SaveScaledImage(const std::string& from, const std::string& to, ImageSize size, JpegForm form) {
  constexpr int64_t kMost = 200'000'000;  // an outline can ask for any size
  if (int64_t{size.width} * size.height > kMost) return false;
  QImage image = ReadPicture(from);
  if (image.isNull()) return false;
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

bool PastePicture(const std::string& pngFile) {
  const QImage image = QApplication::clipboard()->image();
  return !image.isNull() && WritePicture(image, pngFile, {});
}
