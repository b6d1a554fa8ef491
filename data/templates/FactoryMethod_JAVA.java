interface Document {
    void open();
}

// Its subclasses decide which documents it works with.
abstract class Application {
    private Document document;

    void makeNew() {
        document = makeDocument();
        document.open();
    }

    protected abstract Document makeDocument();
}
