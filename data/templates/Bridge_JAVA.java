// What draws can change without the shapes.
interface Canvas {
    void line(int x1, int y1, int x2, int y2);
}

abstract class Shape {
    protected final Canvas canvas;

    Shape(Canvas canvas) {
        this.canvas = canvas;
    }

    abstract void draw();
}

class Cross extends Shape {
    Cross(Canvas canvas) {
        super(canvas);
    }

    void draw() {
        canvas.line(0, 0, 10, 10);
        canvas.line(0, 10, 10, 0);
    }
}
