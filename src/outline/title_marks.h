// Where a typed text is divided in the outline's own way: "x // int %% why".
#pragma once

#include <string>
#include <string_view>

class Node;

// Where "//" or "%%" can divide a title: not within a quoted text, a pattern or a remark. npos for none.
size_t FindTitleMark(std::string_view mark, std::string_view text, int language);

// Whether the text of a title begins where that of a row does: not with the "//" of "puts("x (in) // mm")".
bool MayBeTitle(std::string_view text, int language);

// "x//int" as the outline writes it, typed at the row or over it. In a text that is a word.
std::string WithMarkApart(std::string title, const Node* row, int language);

bool HoldsAddress(std::string_view text);  // "see http://a.b"
