#include <string>

// Gives its state away without showing it.
class Editor {
 public:
  class State {
    friend class Editor;
    explicit State(std::string text) : text_(std::move(text)) {}
    std::string text_;
  };

  void Type(const std::string& words) { text_ += words; }
  State Save() const { return State(text_); }
  void Restore(const State& state) { text_ = state.text_; }

 private:
  std::string text_;
};
