// Puts a page together step by step.
class PageBuilder {
    private final StringBuilder page = new StringBuilder();

    PageBuilder title(String title) {
        page.append("<h1>").append(title).append("</h1>");
        return this;
    }

    PageBuilder paragraph(String text) {
        page.append("<p>").append(text).append("</p>");
        return this;
    }

    String build() {
        return page.toString();
    }
}
