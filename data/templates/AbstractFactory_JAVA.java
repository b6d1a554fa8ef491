interface Button {
    void paint();
}

// Makes the parts of one look, which go together.
interface WidgetFactory {
    Button makeButton();
}

class FlatButton implements Button {
    public void paint() {}
}

class FlatFactory implements WidgetFactory {
    public Button makeButton() {
        return new FlatButton();
    }
}
