import java.util.ArrayDeque;
import java.util.Deque;

interface Command {
    void run();

    void undo();
}

class Append implements Command {
    private final StringBuilder text;
    private final String word;

    Append(StringBuilder text, String word) {
        this.text = text;
        this.word = word;
    }

    public void run() {
        text.append(word);
    }

    public void undo() {
        text.setLength(text.length() - word.length());
    }
}

class History {
    private final Deque<Command> done = new ArrayDeque<>();

    void run(Command command) {
        command.run();
        done.push(command);
    }

    void undo() {
        if (!done.isEmpty()) done.pop().undo();
    }
}
