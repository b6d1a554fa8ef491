// There is one of it, made when it is first asked for.
final class Singleton {
    private static class Holder {
        static final Singleton INSTANCE = new Singleton();
    }

    private Singleton() {}

    static Singleton instance() {
        return Holder.INSTANCE;
    }
}
