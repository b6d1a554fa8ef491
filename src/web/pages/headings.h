// Headings of pages, and what stands around the entries of a diary: its days are nodes named by their dates.
#pragma once

#include <string>
#include <string_view>

#include "web/pages/page.h"

// The line of a node: numbered, in the tag of its level, with its anchor. Empty for a blank title.
std::string MakeHeading(Page& page, Node* node, std::string_view title);

// A heading that leads to the address in the node's body.
std::string MakeHeadingLink(Page& page, const Node* node);

// The time below the entry's text becomes a link to the entry.
std::string AddPermalink(Page& page, const Node* node, const std::string& text);

int HeadingLevel(const Page& page, const Node* node);
std::string NumberedTitle(Page& page, const Node* node, std::string_view title);
