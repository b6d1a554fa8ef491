// The line below the main window.
#pragma once

#include "platform/simple_controls.h"

class StatusBar : public Label {
 public:
  explicit StatusBar(std::string name);
  ~StatusBar() override;
};
