#include <string>

// Puts a page together step by step.
class PageBuilder {
 public:
  PageBuilder& Title(const std::string& title) {
    page_ += "<h1>" + title + "</h1>";
    return *this;
  }
  PageBuilder& Paragraph(const std::string& text) {
    page_ += "<p>" + text + "</p>";
    return *this;
  }
  std::string Build() const { return page_; }

 private:
  std::string page_;
};
