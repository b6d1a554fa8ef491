// Where a line of source text splits. All functions take any text: unbalanced brackets and open quotes only mean that
// less is found. A position is npos when there is none. What nodes hold is scanned by outline/text_scan.h.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace scan {

inline constexpr size_t npos = std::string_view::npos;

// The first place of the token outside quotes and brackets, "<" and ">" included.
size_t FindTopLevel(std::string_view token, std::string_view text);
// The same without "<" and ">", which compare two numbers as well: where statements and blocks end.
size_t FindStatementMark(std::string_view token, std::string_view text);

// The items of a list without the blanks around them, the last one first: what is recorded last is offered first.
std::vector<std::string_view> ItemsFromEnd(std::string_view list, std::string_view separator);

// The blank before the name in "unsigned int x = 5", or the ":" behind that in "x: Integer".
size_t FindTypeNameSplit(std::string_view text, char sign = ' ');

std::string StripInitializer(std::string_view text);                   // "int x = 5" gives "int x"
std::string RemoveWord(std::string_view word, std::string_view text);  // with the blanks around it
std::string ParenthesizeCondition(std::string_view text);              // "a" gives "(a)"
std::string UnwrapCondition(std::string_view text);                    // "(a) {" gives "a"
std::string Head(std::string_view text, size_t end);                   // without the blanks at its end
std::string Tail(std::string_view text, size_t start);                 // without the blanks at its start
bool DropEnd(std::string& text, std::string_view end);                 // with the blanks before it; false for another
std::string Inside(std::string_view text, size_t open);                // the bracket that opens there; "" for npos

// "(int) x" gives "(int)" and "x". Without a whole group everything is the rest.
struct Group {
  std::string group, rest;
  bool isWhole = false;  // nothing follows the group
};
Group SplitGroup(std::string_view text);

std::string_view TrailingIndex(std::string_view text);  // "[i][j]" of "a[i][j]"
std::string_view LeadingMarks(std::string_view text);   // "**" of "**p"

bool IsIdentifier(std::string_view text);  // "a.b$c" too
bool IsMacroName(std::string_view text);   // "Q_OBJECT", "PyObject_HEAD"

}  // namespace scan
