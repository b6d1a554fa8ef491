#pragma once

#include "platform/control.h"

class StatusBar : public Control {
 public:
  explicit StatusBar(std::string name);
  std::string Text() const override;
  void SetText(std::string_view text) override;
};
