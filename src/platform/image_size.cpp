#include "platform/image_size.h"

#include <QImageReader>

std::optional<ImageSize> GetImageFileSize(const std::string& file) {
  QImageReader reader(QString::fromStdString(file));
  reader.setDecideFormatFromContent(true);
  QSize size = reader.size();
  if (!size.isValid()) size = reader.read().size();  // some formats don't tell before
  if (size.isEmpty()) return std::nullopt;
  return ImageSize{size.width(), size.height()};
}
