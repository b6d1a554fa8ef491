#include <memory>

class Shape {
 public:
  virtual ~Shape() = default;
  virtual std::unique_ptr<Shape> Clone() const = 0;
};

class Circle : public Shape {
 public:
  explicit Circle(int radius) : radius_(radius) {}
  int Radius() const { return radius_; }
  std::unique_ptr<Shape> Clone() const override { return std::make_unique<Circle>(*this); }

 private:
  int radius_;
};
