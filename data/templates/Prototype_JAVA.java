interface Shape {
    Shape copy();
}

class Circle implements Shape {
    private final int radius;

    Circle(int radius) {
        this.radius = radius;
    }

    int radius() {
        return radius;
    }

    public Shape copy() {
        return new Circle(radius);
    }
}
