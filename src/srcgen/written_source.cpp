#include "srcgen/written_source.h"

#include "base/languages.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/next_line.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "settings/busy.h"
#include "srcgen/data_statements.h"
#include "srcgen/driver.h"
#include "srcgen/whole_statement.h"

namespace {

// Takes off the "public:" that a sign of C++ sets above the row: it is no line of that.
void DropAccess(std::string& text, const Node* row) {
  const size_t end = text.find('\n', text.find_first_not_of('\n'));
  const bool isOwn = row->rec.name.ends_with(':') || end == text.npos || !IsCppLanguage(GetNodeLanguage(row));
  if (!isOwn && IsAccessLabel(Trim(std::string_view(text).substr(0, end)))) text.erase(0, end + 1);
}

}  // namespace

std::string WrittenBy(Node* first, Node* last, bool completes) {
  const Busy reading(Reason::Reading);
  std::string text = GenerateInPlace(DocumentOf(first), first, last->LastDescendant(), true, completes);
  DropAccess(text, first);
  // A clause of SQL that stands behind them has their ";".
  const bool isQuery = GetNodeLanguage(last) == kSQL && !HoldsSourceLines(last);
  const Node* const clause = isQuery ? GetNextCodeSibling(last) : nullptr;
  if (clause && IsBranchOf(clause, last)) text.replace(TrimRight(text).size(), text.npos, ";");
  return text;
}

static bool IsValueOfNext(Node* row) {
  const int language = row ? GetNodeLanguage(row) : int{kNone};
  const bool isCode = IsProgrammingLanguage(language) && !IsMarkupLanguage(language);
  const bool isOfHead =
                 row && (IsArgumentNode(row) || IsTemplateParamNode(row) || NamesBase(row) || IsThrowsClassNode(row)),
             mayBeValue =
                 isCode && !isOfHead && !IsSettingNode(row) && (IsTransNode(row) || KeywordOf(row) == kNoKeyword);
  return mayBeValue && ConsumedByFollower(row) && Trim(WrittenBy(row, row)).empty();
}

LinePlace BesideValue(LinePlace at) {
  while (at.place == Place::After && IsValueOfNext(at.anchor)) at.anchor = GetNextCodeSibling(at.anchor);
  while (at.place == Place::Before && IsValueOfNext(GetPrevCodeSibling(at.anchor)))
    at.anchor = GetPrevCodeSibling(at.anchor);
  return at;
}

// The place of the lines is found by a mark that stands among them for a moment, and "write" says what is written then.
template <typename Write>
static std::optional<Frame> WrittenAround(LinePlace lines, Write write) {
  const Busy reading(Reason::Reading);
  constexpr std::string_view kMark = "qz_lines_of_block";
  const bool isCall = !lines.IsBelow() && GoesOnWithCall(lines.anchor),
             isList = isCall || AwaitsList(lines.Parent()) ||
                      (IsJavaScriptLanguage(GetNodeLanguage(lines.Parent())) && HoldsList(lines.Parent()));
  const std::string element = isCall ? "." + std::string(kMark) + "()" : std::string(kMark);
  const std::string title = isList ? element + std::string(NodeKindSuffixes[nkIn]) : std::string(kVerbatimTitle);
  Node* const mark =
      CreateNode(lines.place, lines.anchor, title, isList ? "" : std::string(kHeadBodySeparator).append(kMark));
  const std::string text = write(mark);
  mark->Owner().Delete(mark);
  const size_t at = text.find(kMark);
  if (at == text.npos) return std::nullopt;  // the block writes nothing that stands in it
  return Frame{text.substr(0, at - isCall), text.substr(at + kMark.size())};
}

std::optional<Frame> FrameOf(Node* first, Node* last, LinePlace lines) {
  return WrittenAround(lines, [&](Node*) { return WrittenBy(first, last); });
}

std::string HeadOf(Node* block, Node* call) {
  if (HoldsSourceLines(block)) return DecodeLineBreaks(GetNodeBodyText(block));
  Node* const line = call ? call : FirstLineOf(block);
  const LinePlace lines = line ? LinePlace{Place::Before, line} : LinePlace{Place::LastChild, block};
  const auto frame = WrittenAround(lines, [&](Node* mark) { return WrittenBy(block, mark, true); });
  return std::string(Trim(frame ? frame->head : WrittenBy(block, block, true)));
}
