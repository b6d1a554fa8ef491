#include "platform/image_size.h"

#include <QBuffer>
#include <QImageReader>

#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/native.h"

std::optional<ImageSize> GetImageFileSize(const std::string& file) {
  QImageReader reader(ToQt(file));
  reader.setDecideFormatFromContent(true);
  QSize size = reader.size();
  if (!size.isValid()) size = reader.read().size();  // some formats don't tell before
  if (size.isEmpty()) return std::nullopt;
  return ImageSize{size.width(), size.height()};
}

bool SaveScaledImage(const std::string& from, const std::string& to, ImageSize size) {
  QImage image = ReadPicture(from);
  if (image.isNull()) return false;
  if (image.size() != QSize(size.width, size.height)) {
    image = image.scaled(size.width, size.height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  }
  QByteArray bytes;
  QBuffer buffer(&bytes);
  buffer.open(QIODevice::WriteOnly);
  constexpr int kBest = 100;
  const std::string extension = LowerCase(ExtensionOf(to));
  const std::string format = extension.substr(extension.empty() ? 0 : 1);
  return image.save(&buffer, format.c_str(), kBest) && WriteFile(to, {bytes.data(), size_t(bytes.size())}).empty();
}
