#include "editing/class_rows.h"

#include <utility>
#include <vector>

#include "base/language_facts.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/busy.h"
#include "srcgen/written_source.h"

namespace {

bool MayLead(const Node* node) { return IsClassNode(node) || IsPatternOrCommentNode(node); }

bool IsNamedBase(const Node* node) {
  if (!IsObjectLanguage(GetNodeLanguage(node))) return false;  // elsewhere it is a row as any other
  if (!IsClassNode(node) || !IsClassNode(node->Parent()) || node->HasChildren()) return false;
  if (IsInnerTypeNode(node) || DeclaresEmptyClass(node)) return false;
  while (node && MayLead(node)) node = node->PrevSibling();
  return !node;
}

// The rows between which the target lies.
struct Gap {
  const Node* owner;
  Node *before, *behind;
};
Gap GapAt(const LinePlace& target) {
  Node* const anchor = target.anchor;
  switch (target.place) {
    case Place::Before:
      return {anchor->Parent(), anchor->PrevSibling(), anchor};
    case Place::After:
      return {anchor->Parent(), anchor, anchor->NextSibling()};
    case Place::FirstChild:
      return {anchor, nullptr, anchor->FirstChild()};
    default:
      return {anchor, anchor->LastChild(), nullptr};
  }
}

}  // namespace

std::optional<LinePlace> TargetAmongBases(const Node* moved, LinePlace target) {
  const Gap gap = GapAt(target);
  const bool isBelowMember = gap.owner == moved->Parent() && gap.before && !MayLead(gap.before);
  if (IsNamedBase(moved) && isBelowMember) return std::nullopt;
  for (Node* next = gap.behind; next && !MayLead(moved) && MayLead(next); next = next->NextSibling()) {
    if (IsNamedBase(next)) target = {Place::After, next};
  }
  return target;
}

namespace {

bool MayHoldStatements(const Node* owner) {
  if (!owner->Parent() || !IsProgrammingLanguage(GetNodeLanguage(owner))) return false;
  if (KeywordSet{kwReturn, kwThrow}(KeywordOf(owner))) return false;
  // In C a name without a type may be a row of any outline.
  const bool isBare = KeywordOf(owner) == kNoKeyword && GetNodeHeadText(owner).empty() && !HoldsSourceLines(owner);
  if (isBare && IsCOrCppLanguage(GetNodeLanguage(owner)) && !IsClassNode(owner->Parent())) return false;
  return IsFuncOrVirtualNode(owner) || OpensFunctionValue(owner->text);
}

bool IsClassThatNeedsRows(const Node* owner) {
  const int language = GetNodeLanguage(owner);
  return IsClassNode(owner) &&
         (NeedsRowsInClass(language) || (IsClassLanguage(language) && IsClassNode(owner->Parent())));
}

// Parameters that are commented out are no statements either.
bool IsParameter(const Node* row) {
  const auto isOther = [](const Node* child) { return !IsParameter(child); };
  return HasArgumentOrTemplateSign(row) || (IsNoteNode(row) && row->HasChildren() && !FindChild(row, isOther));
}

bool IsBare(const Node* owner) {
  if (IsClassNode(owner)) return !owner->HasChildren() && !DeclaresEmptyClass(owner);
  return !FindChild(owner, [](const Node* child) { return !IsParameter(child); });
}
// What a call is given is none. Who deletes the empty row of a routine wants it to be declared.
bool HoldsCode(const Node* owner) {
  if (IsClassNode(owner)) return !IsBare(owner);
  return FindChild(owner, [](const Node* child) {
    return !IsParameter(child) && !IsPlainInNode(child) && !IsEmptyPlaceholderNode(child);
  });
}

// "#if A", which has its "#endif" from the rows that it holds.
bool IsCondition(const Node* owner) {
  return owner->rec.name.starts_with('#') && IsCOrCppLanguage(GetNodeLanguage(owner));
}

// What the block of a row is without any statement: "while (a) {}" is still one, but "function main() {" became a call
// and "void stop() {" a declaration.
enum class Emptied { NoBlock, Block, OtherStatement };
Emptied WhatIsLeftOf(Node* owner) {
  const std::optional<Frame> filled = FrameOf(owner);
  if (!filled)  // C++ writes its lines elsewhere, "void Box::show() {"
    return IsClassNode(owner->Parent()) ? Emptied::OtherStatement : Emptied::NoBlock;
  const std::string_view opening = TrimRight(filled->head);
  if (opening.ends_with(';')) return Emptied::NoBlock;
  if (IsCondition(owner)) return Emptied::OtherStatement;
  return Contains(WrittenBy(owner, owner), opening) ? Emptied::Block : Emptied::OtherStatement;
}

std::string_view EmptyRowOf(const Node* owner) { return IsPythonLanguage(GetNodeLanguage(owner)) ? "pass ()" : "_ ()"; }

struct Block {
  NodeRef owner;
  bool wasBare, heldCode;
  bool mayBeFilled;  // an entry adds more by itself
};
std::vector<Block> touched;      // by the command that runs
std::vector<NodeRef> opened;     // were bare before rows came into them, and are so again without them
std::vector<NodeRef> emptyRows;  // that took the place of the last ones

bool WasOpened(const Node* owner) {
  std::erase(opened, nullptr);
  return std::erase(opened, owner) > 0;
}

// Those beside which others have come.
void DropEmptyRows() {
  const KeptElsewhere kept;  // they say nothing
  for (const NodeRef& row : emptyRows) {
    const Node* owner = row ? row->Parent() : nullptr;
    const bool isEmpty = owner && row->title == EmptyRowOf(owner) && row->text.empty() && !row->HasChildren();
    const auto isOther = [&](const Node* child) { return child != row && !IsParameter(child); };
    if (isEmpty && FindChild(owner, isOther)) row->Owner().Delete(row);
  }
  std::erase(emptyRows, nullptr);
}

}  // namespace

void NoteRowsChange(Node* owner) {
  if (!owner || !(MayHoldStatements(owner) || IsClassThatNeedsRows(owner))) return;
  if (!touched.empty() && touched.back().owner == owner) return;
  const bool isCommand = Busy::With(Reason::Deleting) || Busy::With(Reason::Moving);
  touched.push_back({owner, IsBare(owner), HoldsCode(owner), isCommand && !Busy::With(Reason::Inserting)});
}

void FillEmptiedBlocks() {
  for (const Block& block : std::exchange(touched, {})) {
    if (!block.owner) continue;
    if (!IsBare(block.owner)) {
      if (block.wasBare) opened.push_back(block.owner);
    } else if (block.heldCode && (!WasOpened(block.owner) || IsCondition(block.owner)) && block.mayBeFilled) {
      const Emptied left = IsClassNode(block.owner) ? Emptied::OtherStatement : WhatIsLeftOf(block.owner);
      if (left == Emptied::Block && block.owner->awaits != Awaits::Statement) block.owner->awaits = Awaits::Lines;
      if (left != Emptied::OtherStatement) continue;
      Node* const row = CreateNode(Place::LastChild, block.owner, EmptyRowOf(block.owner));
      row->awaits = Awaits::Block;  // the next line stands there
      emptyRows.emplace_back(row);
    }
  }
  DropEmptyRows();
}
