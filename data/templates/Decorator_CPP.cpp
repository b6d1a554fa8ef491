#include <string>

class Text {
 public:
  virtual ~Text() = default;
  virtual std::string Write() const = 0;
};

class Plain : public Text {
 public:
  explicit Plain(std::string words) : words_(std::move(words)) {}
  std::string Write() const override { return words_; }

 private:
  std::string words_;
};

// Adds to any text without changing it.
class Bold : public Text {
 public:
  explicit Bold(const Text& text) : text_(text) {}
  std::string Write() const override { return "<b>" + text_.Write() + "</b>"; }

 private:
  const Text& text_;
};
