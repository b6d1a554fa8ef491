#include <memory>
#include <string>

class Picture {
 public:
  virtual ~Picture() = default;
  virtual void Show() = 0;
};

class LoadedPicture : public Picture {
 public:
  explicit LoadedPicture(const std::string& file) : file_(file) {}
  void Show() override {}

 private:
  std::string file_;
};

// Loads the picture when it is shown for the first time.
class LazyPicture : public Picture {
 public:
  explicit LazyPicture(std::string file) : file_(std::move(file)) {}
  void Show() override {
    if (!picture_) picture_ = std::make_unique<LoadedPicture>(file_);
    picture_->Show();
  }

 private:
  std::string file_;
  std::unique_ptr<LoadedPicture> picture_;
};
