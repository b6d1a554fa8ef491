// What draws can change without the shapes.
class Canvas {
 public:
  virtual ~Canvas() = default;
  virtual void Line(int x1, int y1, int x2, int y2) = 0;
};

class Shape {
 public:
  explicit Shape(Canvas& canvas) : canvas_(canvas) {}
  virtual ~Shape() = default;
  virtual void Draw() = 0;

 protected:
  Canvas& canvas_;
};

class Cross : public Shape {
 public:
  using Shape::Shape;
  void Draw() override {
    canvas_.Line(0, 0, 10, 10);
    canvas_.Line(0, 10, 10, 0);
  }
};
