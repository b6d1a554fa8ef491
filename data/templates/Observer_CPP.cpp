#include <functional>
#include <vector>

// Tells everybody who asked for it when its value changes.
class Value {
 public:
  void Observe(std::function<void(int)> observer) { observers_.push_back(std::move(observer)); }
  void Set(int value) {
    value_ = value;
    for (const auto& observer : observers_) observer(value_);
  }

 private:
  int value_ = 0;
  std::vector<std::function<void(int)>> observers_;
};
