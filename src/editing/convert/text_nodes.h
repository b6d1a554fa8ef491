// Nodes made from plain text.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/next_line.h"
#include "outline/tree.h"
#include "platform/toolkit.h"

struct TabPage;

// What can't stand in a title stays in the text. Words that are no markup name no element that a browser knows.
Node* CreateTitledNode(Place place, Node* anchor, std::string_view title, std::string_view body = {},
                       bool areWords = false);
bool TextSaysTitle(const Node* node);  // for it can't stand whole in the row

// What the text of a panel comes from, for trust.h: the outline that shows it there, its file, or nobody knows.
TextOrigins OriginsOf(const TabPage& slot);

// The panel shows the row of a plain text. Other rows have no mark for it: its text as these say the same.
bool ShowsPlainText(const TabPage& slot);
std::string WordsFor(const Node* row, std::string_view text);
std::string TitleOfWords(const Node* row, std::string_view words);

// A "_text" node.
Node* CreateTextNode(Place place, Node* anchor, std::string_view text, std::string_view head = {});

// Cells of a spreadsheet that come into a table or one of its rows. Of any other text nothing is made.
bool AreCells(LinePlace at, std::string_view text);
std::vector<Node*> AddCells(Place place, Node* anchor, std::string_view text);
