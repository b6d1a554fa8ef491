import java.util.ArrayList;
import java.util.List;
import java.util.function.IntConsumer;

// Tells everybody who asked for it when its value changes.
class Value {
    private final List<IntConsumer> observers = new ArrayList<>();
    private int value;

    void observe(IntConsumer observer) {
        observers.add(observer);
    }

    void set(int value) {
        this.value = value;
        for (IntConsumer observer : observers) observer.accept(value);
    }
}
