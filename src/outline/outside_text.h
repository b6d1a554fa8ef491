// Texts from pages, mails and folders on their way into nodes: they can name something there, and nothing else.
#pragma once

#include <string>
#include <string_view>

struct Document;

// In one line, without what would give the node another kind or text when its document is read again, or make it one
// that steers the program. The other name stands in for an empty one.
std::string OutsideTitle(std::string_view name, std::string_view missing);

// The title of a new row in this document. Where rows are elements it is one that no browser knows, without attributes;
// the page of a text has elements, too, and none of these is a script.
std::string OutsideTitleIn(const Document& document, std::string_view name, std::string_view missing);

// As the user wrote it. What would end the title, and so lose the rest of the name, stands apart in it.
std::string NameInTitle(std::string_view name);

// For the head or the body, with line breaks as nodes have them. A page that is made of the row takes its elements and
// links for the user's own.
std::string OutsideText(std::string_view text);
// For the head alone, such as the name of a file: nothing ends it and goes on as attributes of an element.
std::string OutsideHead(std::string_view text);
// What somebody wrote: it reads the same in such a page, and is no element and no link there.
std::string OutsideWords(std::string_view text);
// Of a title that becomes a text, which could hold more elements.
std::string TitleAsText(std::string_view title);
// Those of an element. Empty when one of them runs something or is none.
std::string OutsideAttributes(std::string_view attributes);
// Where a row leads to. Empty for a file whose name would be markup in a page.
std::string OutsideAddress(std::string_view address);
