// Members and items of a list that stands over several lines, as rows below it: "a: 1," is "a (out) //   1", "f(x) {"
// is "f ()" with "x (in) &" below. The list sets their commas, but for one behind the last of them.
#pragma once

#include <string>
#include <string_view>

#include "base/source_tokens.h"
#include "entry/line_place.h"
#include "entry/lines/source_lines.h"

constexpr LanguageSet kHasListRows = IsJavaScriptLanguage | LanguageSet::Of(kJava);

// "t = {" around a line that is typed into an object, an enumeration, a table: alone, "a: 1," would be a statement.
// Nothing around others.
std::string ListAround(const Node* owner, std::string_view line, int language);

std::string WithoutListComma(const SourceLine& element, int language);
// Null where none writes the element.
Node* CreateListRow(LinePlace at, const SourceLine& element, int language);
// The last method of a list, with a comma behind it: "f(x) {}, (out)". False: it is none.
bool EndsMethodWithComma(Node* row, const SourceLine& head, int language);
