// Takes a request, or hands it on to the next one.
abstract class Handler {
    private final Handler next;

    Handler(Handler next) {
        this.next = next;
    }

    boolean handle(String request) {
        return takes(request) || (next != null && next.handle(request));
    }

    protected abstract boolean takes(String request);
}

class HelpHandler extends Handler {
    HelpHandler(Handler next) {
        super(next);
    }

    protected boolean takes(String request) {
        return request.equals("help");
    }
}
