// Texts of nodes as paragraphs, lists and links.
#pragma once

#include <string>
#include <string_view>

#include "web/pages/page.h"

void WriteText(Page& page, Node* node, std::string_view text);

// "[[title!address]]" becomes a link, "[[name]]" that name.
std::string BracketLinksToAnchors(std::string_view text, std::string_view targetAttribute);

// "&" and "<" where they begin neither a character nor a tag, as the options ask.
std::string EscapePlainText(std::string_view text);
std::string EscapeTitle(std::string_view title);
std::string EscapeCode(std::string_view text);   // all of them, by the same options
std::string EscapeWords(std::string_view text);  // always, and what would be a link

// "|" in the wrapper is where the text goes; without one it stands behind the text.
std::string WrapItemText(std::string_view wrapper, std::string_view text);

// The way to a page: "Home > Docs > Install".
// From the document's page, or the one above it, down to the folder that the node is or stands in. Without any folder
// the title stands at the end.
std::string MakePathLine(const Page& page, Node* node, std::string_view title);
