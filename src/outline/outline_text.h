// The text form of an outline, in files and on the clipboard: one node a line, as many tabs as its level, then the
// title, " // " and the attached text. In memory a line ends with "\n".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/node_text.h"
#include "outline/tree.h"

// Fills a tree that has only its root. Titles stay raw: whoever loads a document parses them afterwards, or knows their
// records already. Every line becomes a node; one that the root's subtree has no place for becomes a last child of it.
void ParseTreeFile(Tree& tree, std::string_view text);

// Inserts the lines as nodes with all their properties and returns the topmost of them: the first one, and each that no
// line before it stands above. A line "root ()" makes no node: what is below it goes to the place itself.
std::vector<Node*> InsertTabbedText(Place place, Node* anchor, std::string_view text);

NodeLine SplitOutlineLine(std::string_view line);  // without its tabs
void AppendNodeLine(std::string& text, const Node* node, int level);
void AppendNodeLine(std::string& text, const NodeLine& line, int level);
std::string WriteTreeText(const Node* top);  // the node and its subtree, indented by their levels in the tree
