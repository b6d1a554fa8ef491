import java.util.ArrayList;
import java.util.List;

interface Item {
    int size();
}

class TextFile implements Item {
    private final int size;

    TextFile(int size) {
        this.size = size;
    }

    public int size() {
        return size;
    }
}

// Used like a single item, and holds many.
class Folder implements Item {
    private final List<Item> items = new ArrayList<>();

    void add(Item item) {
        items.add(item);
    }

    public int size() {
        int size = 0;
        for (Item item : items) size += item.size();
        return size;
    }
}
