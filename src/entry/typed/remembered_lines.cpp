#include "entry/typed/remembered_lines.h"

#include <utility>
#include <vector>

#include "base/text.h"
#include "outline/parts.h"

// How far out of where typing goes on behind the row a place is; -2: it is another one.
static int LevelsOut(Node* last, LinePlace at) {
  const LinePlace next = PlaceBehind(last);
  if (next.Parent() == at.Parent() && next.Before() == at.Before()) return 0;
  if (at.Parent() == last && at.Before() == last->LastChild()) return -1;
  int out = 1;
  for (const Node* block = next.Parent(); block->Parent(); block = block->Parent(), ++out) {
    if (at.Before() == block) return out;
  }
  return -2;
}

// Nobody mends that many by typing over them.
constexpr size_t kMost = 3000;

void TypedAt::RememberAll(const std::string& lines, Node* last, bool isWhole) {
  std::vector<LineAsTyped> typed;
  for (const std::string& line : Lines(Trim(lines).empty() ? "" : TrimRight(lines)))
    typed.push_back({.text = line, .isPart = isWhole && !typed.empty()});
  if (!typed.empty() && typed.size() <= kMost) Remember(std::move(typed), last);
}

TypedLines TypedFrom(LinePlace at) {
  TypedLines begun{.block = at.Parent(), .before = at.Before()};
  begun.awaited = char('0' + (begun.before ? int(begun.before->awaits) : 0));
  for (const Node* block = at.Parent(); block->Parent(); block = block->Parent())
    begun.awaited += char('0' + int(block->awaits));
  return begun;
}

TypedAt::TypedAt(LinePlace at) : document_(DocumentOf(at.anchor)), begun_(TypedFrom(at)), hasBefore_(at.Before()) {
  const std::vector<TypedLines>& all = document_.typed;
  for (known_ = all.size(); known_-- > 0;) {
    out_ = all[known_].next ? LevelsOut(all[known_].next, at) : -2;
    if (out_ >= -1) break;
  }
  begun_.goesOn = known_ < all.size();
  for (size_t each = 0; each < all.size() && hasBefore_; ++each)
    for (size_t line = 0; line < all[each].lines.size(); ++line) {
      const LineAsTyped& typed = all[each].lines[line];
      const bool isHeld = !typed.over.empty() && !Contains(typed.over, "\n") && typed.row == at.Before();
      if (isHeld) heldIn_ = each, held_ = line;
    }
}

void TypedAt::Remember(std::vector<LineAsTyped> typed, Node* last) {
  std::vector<TypedLines>& all = document_.typed;
  if (heldIn_ < all.size() && !HoldsSourceLines(all[heldIn_].lines[held_].row)) {  // it is right with this one
    std::vector<LineAsTyped>& lines = all[heldIn_].lines;
    lines[held_].former.push_back(std::exchange(lines[held_].text, std::exchange(lines[held_].over, "")));
    lines.insert(lines.begin() + ptrdiff_t(held_) + 1, typed.begin(), typed.end());
    return;
  }
  const bool isKnown = known_ < all.size();
  Node* const block = begun_.block;
  const Node* row = last;
  while (row && row->Parent() != block) row = row->Parent();
  const bool isBeside = begun_.before ? begun_.before->Parent() == block : !hasBefore_;  // a remark can go along
  const bool isNew = block && row && row != begun_.before && isBeside;
  const bool isWithin =
      isKnown && all[known_].block && block && block != all[known_].block && block->IsInside(all[known_].block);
  if (isKnown && (isWithin || !isNew)) {
    typed[0].out = out_;
    all[known_].lines.insert(all[known_].lines.end(), typed.begin(), typed.end());
    all[known_].next = last;
    return;
  }
  if (!isNew) return;
  begun_.lines = std::move(typed);
  begun_.next = last;
  all.insert(isKnown ? all.begin() + ptrdiff_t(known_) + 1 : all.end(), std::move(begun_));
}
