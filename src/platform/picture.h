// A picture from a file, made smaller where it doesn't fit.
#pragma once

#include "platform/control.h"

class Picture : public Control {
 public:
  explicit Picture(std::string name);
  bool Show(const std::string& file);  // false for a file that is no picture; the old one stays
};
