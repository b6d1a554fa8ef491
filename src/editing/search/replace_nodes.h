// Replacing in one node: its name, the head and the body of its text, or its line as the tree shows it.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/regex.h"
#include "outline/tree.h"

enum class ReplaceIn { All, Names, Texts, Types, Title };
struct Replacement {
  Regex pattern;
  std::string by;
  ReplaceIn where = ReplaceIn::All;
  bool isAddress = false;  // it finds "https://"; any other leaves that as it is
};
bool ReplaceInNode(Node* node, const Replacement& replacement);  // true when it changed

// A head or a text with other words. The files that it shows or leads to keep their names, unless the pattern finds all
// of such a name.
using TextChange = std::function<std::string(const std::string& text)>;
std::string ChangeWords(const Node* node, const std::string& text, const TextChange& change,
                        const Regex* pattern = nullptr);

// From where a replacement counts its range: marked siblings, else the selected row. One that follows another without a
// selection between them has the rows of that one, which has selected what it changed last.
struct RowsToReplace {
  NodeRef first, lastMarked;
};
RowsToReplace TakeRowsToReplace(Document& document);
void SelectReplaced(const RowsToReplace& rows, Node* changedLast);

// Asks what to replace, in the selected row with all below it, or "following" or "to-end" as well.
void ReplaceInRows(std::string_view range);
