// Where a typed source line splits: its comment, its first separator, its member operators.
#pragma once

#include <string_view>

#include "outline/text_scan.h"

// Where a remark begins, or the text of a row: at the first "//" behind a blank, a sign of code or the kind of a row.
// That of an address is none, "see ftp://server", nor that within a word, "a//b".
size_t FindLineCommentPos(std::string_view line);

enum class SeparatorKind { Assignment = 0, Comma = 5, Blank = 6, None = 7 };
struct Separator {
  SeparatorKind kind = SeparatorKind::None;
  size_t position = std::string_view::npos;
};
// Whether the comma there stands between two items. In a text those of "3,50" and "3,-" are parts of numbers.
bool PartsItems(std::string_view text, size_t comma, int language);
// The first separator outside quotes and brackets. Commas count where the node input dialog says so.
Separator FindAssignmentSeparator(std::string_view line, int language, bool commaSeparates, bool hasBalancedBrackets);
inline Separator FindAssignmentSeparator(std::string_view line, int language, bool commaSeparates = true) {
  return FindAssignmentSeparator(line, language, commaSeparates, HasBalancedBrackets(line));
}

enum class MemberOperator { None, Dot, Scope, Arrow, StarArrow, CaretDot };
struct MemberAccess {
  std::string_view object, member;
  MemberOperator operation = MemberOperator::None;
  explicit operator bool() const { return operation != MemberOperator::None; }
};
// The first member operator outside quotes and brackets; "::" is none here. Without one both parts are empty.
MemberAccess SplitMemberAccess(std::string_view text, int language);
// The object before the first member operator, "::" included, in programming languages. Unless indexing is allowed,
// a "[" ends the search; in Perl what stands before a "{" is then the object, without an operator.
MemberAccess ExtractMemberAccessObject(std::string_view expression, bool allowIndexing, int language);
