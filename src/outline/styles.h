// Named styles that the user keeps in outlines of the templates folder: colour schemes, item numbers, level names.
// A document chooses among them by its setting nodes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/document.h"

// One of the topmost nodes of such an outline.
struct Style {
  std::string name;
  std::string suffix;              // " %% " and what follows it
  std::string line;                // without its tab
  std::vector<std::string> lines;  // of the nodes below, with all their tabs but one
};
std::vector<Style> ReadStyles(std::string_view fileName);  // in the templates folder; empty for a missing one
std::vector<Style> ReadStylesOfFile(const std::string& path);

// Takes the scheme that the document names. One that names none gets the default as its "_color" node.
void ReadColorScheme(Document& document, std::string_view missing);
void LoadColours(Document& document, std::string_view missing);  // the same without touching the tree
// "mainfont", as schemes call it; null for other words.
const std::string* FindColour(const PageColours& colours, std::string_view name);

struct ItemNumberLevel {
  std::string prefix;     // the numbering pattern
  std::string underline;  // below the title
  std::string titlePrefix, bodyPrefix;
};
constexpr size_t kMaxLevels = 30;
// By level, from the style that the document names; it gets a default in the same way, unless it is only being sent.
std::vector<ItemNumberLevel> ReadItemNumberSetting(Document& document, bool addNode = true);
std::vector<std::string> ReadLevelNames(std::string_view style);
