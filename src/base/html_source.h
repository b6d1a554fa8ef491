// The source of a page as a list of its elements, each with its places in the text: read by the rules of browsers, so
// that pages can also be changed where they stand.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/page_source.h"

struct TextRange {
  size_t start = 0, end = 0;
  bool IsEmpty() const { return end <= start; }
};

struct HtmlAttribute {
  std::string name, value;    // the name in lower case, the value without quotes and entities
  TextRange whole, inQuotes;  // in the source; the second with its quotes
};

struct HtmlElement {
  std::string name;
  int parent = -1;  // its index
  std::vector<HtmlAttribute> attributes;
  TextRange open, close;  // the tags; empty for one that the source leaves out
  std::string text;       // of everything inside, as a reader sees it: for the page, its links, cells and headings

  const HtmlAttribute* Find(std::string_view name) const;
  std::string Value(std::string_view name) const;  // empty without the attribute
};

// In the order of the source.
std::vector<HtmlElement> ReadElements(std::string_view source);

// What a whole page shows: all that stands in its body. A piece of a page is that already.
std::string ContentOfPage(std::string_view source);

// Pictures, fonts and other sheets that a style sheet names.
std::vector<std::string> LinksOfStyles(std::string_view sheet);
std::string StylesOf(const HtmlElement& element);  // its own, and the sheet that it holds
// Those that it can show in place of its own, in another size or format or before a film.
std::vector<std::string> OtherPicturesOf(const HtmlElement& element);

// Replaces stretches of a text that don't overlap, in any order.
struct TextEdit {
  TextRange range;
  std::string text;
};
std::string ApplyEdits(std::string_view source, std::vector<TextEdit> edits);
