// A title that was edited as it is displayed: the user saw the head and the visible start of the text behind it.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

struct EditedLabel {
  std::string title;  // kind and signs included, no text
  std::string text;   // the whole attached text, as it is stored
};
// What the edited line means for a node with this preview (GetNodeTextPreview) and body. Of a text that the line only
// showed in part, the rest stays.
EditedLabel MergeEditedLabel(std::string_view label, std::string_view preview, std::string_view body);
EditedLabel MergeEditedLabel(std::string_view label, const Node* node);

// A single "%" behind some words of Japanese was meant to be the mark of a text.
std::string WithTextMark(std::string_view line);

// The same for a line as people type it: its kind can stand anywhere before the text or be left out, words behind the
// signs are a comment; but in a text all of them are words. A line without kind and text takes the node's text away.
EditedLabel ParseEditedTitle(std::string_view line, const Node* before);

// In the row of a table stand cells: "12,50" that is typed there is what one of them says, and no heading.
bool IsTextOfCell(std::string_view typed, const Node* parent);

// In a text the words that somebody types behind the shown kind of a row go on with its name: "one () more". Those that
// are typed over a cell are its text.
std::string WithKindAtEnd(std::string_view typed, const Node* before);

// A typed title without its text: "area () * do this" gives "area () *" and "do this".
struct TitleParts {
  std::string title, words;  // the words behind the signs are its text
  bool hasKind = false;

  std::string Name() const;
};
TitleParts SplitTypedTitle(std::string_view title, int language);
// Of a line whose name can hold whatever divides another one: that of the node, or one with a kind behind it. 0 for any
// other.
size_t LengthOfTypedName(std::string_view line, const Node* before);

std::string GetNodeBodyFirstLine(const Node* node);
// Whether a typed title is the first line of the text, which needn't say it again then. That of a paragraph may lack
// its last sign: "By the lake" for "By the lake."
bool SaysFirstLine(std::string_view typed, const Node* before);
