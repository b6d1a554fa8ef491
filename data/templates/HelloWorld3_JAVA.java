class HelloWorld3 {
    private final String name;

    HelloWorld3(String name) {
        this.name = name;
    }

    void greet() {
        System.out.println("Hello, " + name);
    }

    public static void main(String[] args) {
        new HelloWorld3("world").greet();
    }
}
