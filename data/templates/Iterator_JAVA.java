import java.util.Iterator;
import java.util.NoSuchElementException;

// The numbers from the first to the last, for "for (int number : new Range(1, 3))".
class Range implements Iterable<Integer> {
    private final int first, last;

    Range(int first, int last) {
        this.first = first;
        this.last = last;
    }

    public Iterator<Integer> iterator() {
        return new Iterator<Integer>() {
            private int next = first;

            public boolean hasNext() {
                return next <= last;
            }

            public Integer next() {
                if (!hasNext()) throw new NoSuchElementException();
                return next++;
            }
        };
    }
}
