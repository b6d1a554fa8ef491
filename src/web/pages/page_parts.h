// Parts within a page: pictures, films, drawings, programs and the pages of other documents.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "web/pages/page.h"

// The chapters that have outlines of their own are numbered with the others.
void NumberTitles(PageSite& site, std::vector<ItemNumberLevel> levels);

struct PartHtml {
  std::string text = {};
  std::string file = {};             // of a page whose content stands in its place
  size_t taken = std::string::npos;  // how many of the rows below it that says; the others stand behind it
};
PartHtml RenderPart(Page& page, Node* node);

std::string CaptionOf(const Node* part);  // the words in the note of a picture, film or drawing

// That page as the rows of its outline say it now. Nothing where somebody wrote it, or has no outline of it.
std::optional<std::string> PageOfOutline(Page& page, const Node* part, const std::string& file);

// Writes the page of an outline that a folder leads to, and those below it.
bool WritePagesOfOutline(PageSite& site, const Node* folder);

// The same for a part within a line: the page of another document comes as its text.
std::string RenderInlinePart(Page& page, Node* node);

// The chapter of a help book that has an outline of its own: its topics, contents and index, unless somebody wrote
// them.
bool WriteBookOfOutline(PageSite& site, const Node* part);
