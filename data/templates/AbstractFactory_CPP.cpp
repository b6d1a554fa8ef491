#include <memory>

class Button {
 public:
  virtual ~Button() = default;
  virtual void Paint() = 0;
};

// Makes the parts of one look, which go together.
class WidgetFactory {
 public:
  virtual ~WidgetFactory() = default;
  virtual std::unique_ptr<Button> MakeButton() = 0;
};

class FlatButton : public Button {
 public:
  void Paint() override {}
};

class FlatFactory : public WidgetFactory {
 public:
  std::unique_ptr<Button> MakeButton() override { return std::make_unique<FlatButton>(); }
};
