// A picture from a file, made smaller where it doesn't fit.
#pragma once

#include "platform/control.h"

class Picture : public Control {
 public:
  explicit Picture(std::string name);
  ~Picture() override;
  // False for a file that is no picture; the old one stays. Few colours: 256 at most.
  bool Show(const std::string& file, bool fewColours = false);
};
