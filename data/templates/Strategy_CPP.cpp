#include <functional>
#include <vector>

// How the prices are counted is for the caller to say.
class Bill {
 public:
  using Discount = std::function<double(double)>;
  explicit Bill(Discount discount) : discount_(std::move(discount)) {}
  void Add(double price) { prices_.push_back(price); }
  double Total() const {
    double total = 0;
    for (const double price : prices_) total += discount_(price);
    return total;
  }

 private:
  Discount discount_;
  std::vector<double> prices_;
};
