// The elements of HTML, and what each of them is in a page.
#pragma once

#include <string_view>

namespace HtmlTrait {
enum : unsigned {
  Any = 0,
  Empty = 1,      // holds nothing and has no end tag
  Inline = 2,     // stands in a line of text
  Block = 4,      // stands on lines of its own
  OpenEnd = 8,    // the next one of its kind ends it without a word
  Verbatim = 16,  // every blank in it counts
  Active = 32,    // runs or loads something
  Alone = 64,     // its tag says something without attributes and without its other half
  Word = 128,     // an ordinary word, too: whoever names a row so means no element
  Heading = 256,  // the same in a text alone
  Name = 512,     // the same in a program alone
  Shape = 1024,   // stands in a drawing
};
}

// An element with one of the traits; its name in any case.
bool IsHtmlElement(std::string_view name, unsigned traits = HtmlTrait::Any);
