import java.util.ArrayList;
import java.util.List;
import java.util.function.DoubleUnaryOperator;

// How the prices are counted is for the caller to say.
class Bill {
    private final DoubleUnaryOperator discount;
    private final List<Double> prices = new ArrayList<>();

    Bill(DoubleUnaryOperator discount) {
        this.discount = discount;
    }

    void add(double price) {
        prices.add(price);
    }

    double total() {
        double total = 0;
        for (double price : prices) total += discount.applyAsDouble(price);
        return total;
    }
}
