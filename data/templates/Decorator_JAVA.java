interface Text {
    String write();
}

class Plain implements Text {
    private final String words;

    Plain(String words) {
        this.words = words;
    }

    public String write() {
        return words;
    }
}

// Adds to any text without changing it.
class Bold implements Text {
    private final Text text;

    Bold(Text text) {
        this.text = text;
    }

    public String write() {
        return "<b>" + text.write() + "</b>";
    }
}
