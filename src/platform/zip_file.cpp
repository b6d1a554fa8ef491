#include "platform/zip_file.h"

#include <zip.h>

#include "platform/clock.h"
#include "platform/files.h"

std::optional<std::string> ZipOf(const std::string& entry, std::string_view bytes) {
  // The library writes files alone.
  const std::string file = TemporaryFile("zip", ".zip");
  const zipFile archive = zipOpen(file.c_str(), APPEND_STATUS_CREATE);
  if (!archive) return std::nullopt;
  const DateTime now = Now();
  zip_fileinfo info{};
  info.dosDate = static_cast<uLong>((now.year - 1980) << 25 | now.month << 21 | now.day << 16 | now.hour << 11 |
                                    now.minute << 5 | now.second / 2);
  constexpr unsigned long kUtf8Names = 1 << 11;
  bool written = zipOpenNewFileInZip4(archive, entry.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                                      Z_DEFAULT_COMPRESSION, 0, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr,
                                      0, 0, kUtf8Names) == ZIP_OK;
  written = written && zipWriteInFileInZip(archive, bytes.data(), static_cast<unsigned>(bytes.size())) == ZIP_OK;
  written = written && zipCloseFileInZip(archive) == ZIP_OK;
  written = zipClose(archive, nullptr) == ZIP_OK && written;
  const auto packed = ReadFile(file);
  DeleteFile(file);
  return written ? packed : std::nullopt;
}
