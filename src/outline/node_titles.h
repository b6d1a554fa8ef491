// Titles of new nodes, put together from what was typed and what was there.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "outline/label.h"
#include "outline/tree.h"

// " $ &": the signs in the order in which the node input dialog shows them.
std::string GetItemDlgSignSuffix(uint32_t signs);
std::string TitleOf(std::string_view name, TNodeKind kind, uint32_t signs);  // "x (out) *"

// Name and kind of the first title with the signs of both.
std::string MergeNodeTitles(std::string_view first, std::string_view second);

std::string GetNodeTextAsComment(const Node* node);  // " // " and the attached text

// The text of a row whose title had words behind its signs, "area () * do this".
std::string TextWithWords(const std::string& words, const std::string& text);

// A title that was typed over that of the node where all of its text was shown: a note that isn't typed stays, and so
// does the blank line at the end of a text, in which Python closes it.
struct RetypedTitle {
  TitleParts title;  // without a text; its kind can be left out
  std::string text;
};
RetypedTitle ReadRetypedTitle(std::string_view typed, const Node* node);
