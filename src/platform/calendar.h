// A month with a selected day.
#pragma once

#include "base/dates.h"
#include "platform/control.h"

class Calendar : public Control {
 public:
  explicit Calendar(std::string name);
  ~Calendar() override;
  DateTime Date() const;
  void SetDate(const DateTime& date);  // runs onChange when it is another one
  std::function<void()> onChange;
  std::function<void()> onChosen;  // by a double click
};
