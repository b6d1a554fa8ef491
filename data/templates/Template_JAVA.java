// The steps are fixed; what each of them does is not.
abstract class Report {
    final String write() {
        return head() + body() + foot();
    }

    protected String head() {
        return "";
    }

    protected abstract String body();

    protected String foot() {
        return "\n";
    }
}
