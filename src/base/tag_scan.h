// Where the parts of a tag end. A page can hold templates, "<?= $a ?>", "<% b %>", "{% if c %}" and "{{ d }}", also
// within its tags and their values: nothing in one of them ends what stands around it.
#pragma once

#include <cstddef>
#include <string_view>

// A text that is looked through tag by tag. Code that has no end takes all behind it, which nobody looks for again: a
// text can hold tens of thousands of "<?".
class TagText {
 public:
  template <class Text>
  TagText(const Text& text) : text_(text) {}
  operator std::string_view() const { return text_; }

 private:
  friend size_t BehindTemplate(const TagText& page, size_t at);
  std::string_view text_;
  mutable size_t openCode_ = std::string_view::npos;
};

// What stands in a script, without the lines that hide it from browsers that know none, "<!--" above
// it and "//-->" below.
std::string_view CodeOfScript(std::string_view content);
size_t BehindTemplate(const TagText& page, size_t at);  // the same place where none begins
// The end tag of an element, behind those of elements with the same name in it; the end of the page without one.
size_t FindEndTag(std::string_view page, std::string_view name, size_t from);
bool BeginsElement(std::string_view text);  // with its tag, and no comment or code
bool HoldsLayout(std::string_view text);    // lines in which every blank is shown: those of "<pre>"
bool IsListing(std::string_view element);   // of a data file: lines as a page would show them
// A text of a data file that somebody laid out, a listing: each blank in it counts, and every reader gets it.
bool IsLaidOut(std::string_view element, std::string_view text);
bool HoldsTemplate(std::string_view text);
// Behind the value that a quote opens there; npos: it has no end.
size_t BehindQuoted(const TagText& page, size_t quote);
// The first of these characters outside of values and templates; the end of the text when there is none.
size_t FindInTag(const TagText& tag, std::string_view characters, size_t from);
