#include "entry/retyped/typed_over.h"

#include <algorithm>
#include <string>
#include <vector>

#include "editing/edit.h"
#include "entry/retyped/read_again.h"
#include "entry/rows/written_rows.h"
#include "outline/declarations.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "outline/shown_rows.h"
#include "outline/title.h"
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

namespace {

constexpr size_t kMost = 30, kMostRows = 1000, kLongest = 100'000;  // that are kept, and the rows and bytes of one

// With one blank for several, of which a file can hold another number.
std::string Said(const std::vector<Node*>& rows) {
  std::string text = rows.empty() ? "" : TextOfNodes(rows);
  const auto more = std::ranges::unique(text, [](char one, char next) { return one == ' ' && next == ' '; });
  text.erase(more.begin(), more.end());
  return text;
}
std::vector<Node*> BlockOf(Node* row) { return SiblingsFrom(FirstLineOf(row)); }
std::string WithoutBlock(std::string said, std::string_view block) {
  return said.erase(said.find(block), block.size());
}

// What the line made, if that is still there.
std::vector<Node*> RowsMade(const FormerRows& former) {
  Node *first = former.row, *last = former.row;
  for (uint32_t above = former.above; above > 0 && first; --above) first = first->PrevSibling();
  for (uint32_t below = former.below; below > 0 && last; --below) last = last->NextSibling();
  if (!first || !last) return {};
  std::vector<Node*> rows = SiblingsBetween(first, last);
  std::string now = Said(rows);
  if (former.keepsBlock) now = WithoutBlock(std::move(now), Said(BlockOf(former.row)));
  return now == former.made ? rows : std::vector<Node*>();
}

// Nobody waits for a copy of 100,000 rows.
bool IsLong(const Node* first, const Node* last) {
  const Node* const end = last->NextOutside();
  size_t rows = 0;
  while (first != end && rows <= kMostRows) first = first->Next(), ++rows;
  return rows > kMostRows;
}

// The marks and remarks above a row are read with it.
Node* FirstAbove(Node* row) {
  Node* first = BesideValue({Place::Before, row}).anchor;
  const auto belongsBelow = [](const Node* each) { return IsDecorator(each) || IsCommentLikeNode(each); };
  while (first->PrevSibling() && belongsBelow(first->PrevSibling())) first = first->PrevSibling();
  return first;
}

}  // namespace

bool IsSlip(std::string_view line, std::string_view meant) {
  const auto same = std::ranges::mismatch(line, meant).in1 - line.begin();
  line.remove_prefix(size_t(same)), meant.remove_prefix(size_t(same));
  while (!line.empty() && !meant.empty() && line.back() == meant.back()) line.remove_suffix(1), meant.remove_suffix(1);
  return std::max(line.size(), meant.size()) <= 2;
}

bool TakeBackSlip(Node* row, std::string_view line) {
  std::vector<FormerRows>& all = DocumentOf(row).typedOver;
  std::vector<Node*> slip;
  const auto found = std::ranges::find_if(all, [&](const FormerRows& each) {
    slip = each.row == row && IsSlip(each.line, line) ? RowsMade(each) : std::vector<Node*>();
    return !slip.empty();
  });
  if (found == all.end()) return false;
  const FormerRows former = *found;
  TakeBackLine(row, former.line);
  all.erase(found);
  const TreeEdit edit(DocumentOf(row), Reason::Replacing);
  const KeptElsewhere kept;  // the line says again what the slip said
  const std::vector<Node*> again = InsertTabbedText(Place::Before, slip.front(), former.text);
  if (former.index >= again.size()) return EraseNodes(again), false;
  auto state = former.states.begin();
  for (Node* each = again.front(); each != slip.front() && state != former.states.end(); each = each->Next(), ++state) {
    each->awaits = Awaits(*state / 2 % (int(Awaits::Ended) + 1));
    SetExpanded(each, *state % 2);
  }
  Node* const was = again[former.index];
  const bool isExpanded = row->expanded || was->expanded;
  if (former.keepsBlock) {
    EraseNodes(BlockOf(was));
    MoveNodes(BlockOf(former.row), Place::LastChild, was);
  }
  EraseNodes(SiblingsFrom(row->FirstChild()));
  MoveNodes(SiblingsFrom(was->FirstChild()), Place::LastChild, row);
  SetNodeTitle(row, was->title);
  SetNodeText(row, was->text);
  row->awaits = was->awaits;
  SetExpanded(row, isExpanded);
  MoveNodes({row}, Place::After, was);
  std::ranges::replace(slip, row, was);
  for (Node* const each : again) {  // what the slip left as it was stays, as it is folded since
    const auto same = std::ranges::find_if(slip, [&](Node* now) { return now != was && Said({now}) == Said({each}); });
    if (each == was || same == slip.end()) continue;
    MoveNodes({*same}, Place::After, each);
    slip.erase(same);
    EraseNode(each);
  }
  EraseNodes(slip);
  return true;
}

TypedOver::TypedOver(Node* row, std::string_view line) : TypedOver(row, line, FirstAbove(row), LastBranchOf(row)) {}

TypedOver::TypedOver(Node* row, std::string_view line, Node* first, Node* last)
    : before_(first->PrevSibling()), behind_(last->NextSibling()), neighbours_(bool(before_) + bool(behind_)) {
  if (!HasSource(GetNodeLanguage(row)) || IsLong(first, last)) return;
  const std::vector<Node*> rows = SiblingsBetween(first, last);
  former_ = {.row = row, .line = std::string(line), .text = TextOfNodes(rows)};
  block_ = Said(BlockOf(row));
  former_.index = uint32_t(std::ranges::find(rows, row) - rows.begin());
  for (const Node* each = rows.front(); each != rows.back()->NextOutside(); each = each->Next())
    former_.states += char(2 * int(each->awaits) + each->expanded);
}

TypedOver::~TypedOver() {
  Node* const row = former_.row;
  if (!row || KnowsLineOver(row) || neighbours_ != bool(before_) + bool(behind_)) return;
  std::vector<FormerRows>& all = DocumentOf(row).typedOver;
  std::erase_if(all, [&](const FormerRows& each) { return !each.row || each.row == row; });
  Node *first = row, *last = row;
  for (; first->PrevSibling() != before_; first = first->PrevSibling(), ++former_.above)
    if (!first->PrevSibling()) return;
  for (; last->NextSibling() != behind_; last = last->NextSibling(), ++former_.below)
    if (!last->NextSibling()) return;
  const std::vector<Node*> rows = SiblingsBetween(first, last);
  std::string said = Said(rows);
  const bool isSame = Said(BlockOf(row)) == block_;
  former_.keepsBlock = isSame && !block_.empty();
  former_.made = former_.keepsBlock ? WithoutBlock(std::move(said), block_) : std::move(said);
  if (former_.made.size() + former_.text.size() > kLongest) return;
  if (all.size() == kMost) all.erase(all.begin());
  all.push_back(std::move(former_));
}
