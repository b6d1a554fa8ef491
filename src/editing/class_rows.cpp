#include "editing/class_rows.h"

#include <utility>
#include <vector>

#include "base/languages.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/busy.h"

namespace {

std::vector<NodeRef> emptied;

bool MayLead(const Node* node) { return IsClassNode(node) || IsPatternOrCommentNode(node); }

bool NamesBase(const Node* node) {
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
Gap GapAt(const RowTarget& target) {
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

std::optional<RowTarget> TargetAmongBases(const Node* moved, RowTarget target) {
  const Gap gap = GapAt(target);
  const bool isBelowMember = gap.owner == moved->Parent() && gap.before && !MayLead(gap.before);
  if (NamesBase(moved) && isBelowMember) return std::nullopt;
  for (Node* next = gap.behind; next && !IsClassNode(moved) && MayLead(next); next = next->NextSibling()) {
    if (NamesBase(next)) target = {Place::After, next};
  }
  return target;
}

// In C and C++ a routine without statements is only declared. One without a type may be a row of any outline.
static bool IsEmptiedRoutine(const Node* owner) {
  const bool isRoutine = IsCOrCppLanguage(GetNodeLanguage(owner)) && !IsCSharpLanguage(GetNodeLanguage(owner)) &&
                         IsFuncNode(owner) && KeywordOf(owner) == kNoKeyword && owner->Parent() &&
                         !GetNodeHeadText(owner).empty();
  return isRoutine && (!owner->Parent()->Parent() || IsScopeNode(owner->Parent())) &&
         !FindChild(owner, [](const Node* child) { return !HasArgumentOrTemplateSign(child); });
}

void NoteRowGone(Node* owner, bool wasParameter) {
  constexpr LanguageSet kAlways =
      IsCLanguage | IsJavaScriptLanguage | IsPhpLanguage | IsPythonLanguage | IsRubyLanguage;
  const bool isCommand = Busy::With(Reason::Deleting) || Busy::With(Reason::Moving);  // and no entry, which adds more
  if (!isCommand || Busy::With(Reason::Inserting)) return;
  if (!wasParameter && IsEmptiedRoutine(owner)) return void(emptied.emplace_back(owner));
  if (!IsClassNode(owner) || owner->HasChildren()) return;
  const int language = GetNodeLanguage(owner);
  if (kAlways(language) || (IsClassLanguage(language) && IsClassNode(owner->Parent()))) emptied.emplace_back(owner);
}

void FillEmptiedBlocks() {
  for (const NodeRef& owner : std::exchange(emptied, {})) {
    if (!owner || (IsClassNode(owner) ? owner->HasChildren() || DeclaresEmptyClass(owner) : !IsEmptiedRoutine(owner)))
      continue;
    CreateNode(Place::LastChild, owner, IsPythonLanguage(GetNodeLanguage(owner)) ? "pass ()" : "_ ()");
  }
}
