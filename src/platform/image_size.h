// Picture files of any format that the toolkit reads.
#pragma once

#include <optional>
#include <string>

#include "platform/control.h"

struct ImageSize {
  int width = 0, height = 0;
};
// With which it is seen, turned as the camera was held. Nothing for a file that is no picture.
std::optional<ImageSize> GetImageFileSize(const std::string& file);

struct JpegForm {
  int quality = 100;  // percent
  bool progressive = false;
};
// Writes the picture in this size, in the format that the new name asks for. False, with no file touched, when the
// picture can't be read or written so.
bool SaveScaledImage(const std::string& from, const std::string& to, ImageSize size, JpegForm form = {});

std::optional<Colour> FirstPixelOf(const std::string& file);
bool CopyPicture(const std::string& file);   // to the clipboard
bool PastePicture(const std::string& file);  // from there; false when it holds none, or none that can be written so
