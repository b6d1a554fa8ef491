// Gives its state away without showing it.
class Editor {
    static class State {
        private final String text;

        private State(String text) {
            this.text = text;
        }
    }

    private String text = "";

    void type(String words) {
        text += words;
    }

    State save() {
        return new State(text);
    }

    void restore(State state) {
        text = state.text;
    }
}
