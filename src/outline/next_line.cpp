#include "outline/next_line.h"

#include "base/languages.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_walk.h"
#include "outline/surroundings.h"

LinePlace BeforeGlossary(LinePlace at) {
  if (!at.anchor->Parent() && at.place != Place::FirstChild) at.place = Place::LastChild;  // beside it is no place
  Node* const before = at.place == Place::Before ? nullptr : at.Before();
  return IsGlossaryNode(before) && before->Level() == 1 ? LinePlace{Place::Before, before} : at;
}

Node* FirstLineOf(const Node* block) {
  const int language = GetNodeLanguage(block, true);
  const bool isElement = IsMarkupLanguage(language);
  const auto isBase = [&](const Node* child) {  // "class Shape(Base):" has a row for the base
    return IsSuperClassChild(child) || (IsPythonLanguage(language) && IsClassNode(block) && IsEmptyClassNode(child));
  };
  return FindChild(block, [&](const Node* child) {
    return isElement ? !IsLeafNode(child)
                     : !HasArgumentOrTemplateSign(child) && !IsThrowsClassNode(child) && !isBase(child);
  });
}

bool AwaitsLines(const Node* row) { return row->awaits == Awaits::Lines || row->awaits == Awaits::Statement; }

LinePlace PlaceBehind(Node* row) {
  const Node* const first = FirstLineOf(row);
  const bool isOpen = AwaitsLines(row) && (!first || IsEmptyPlaceholderNode(first));
  const bool isEmptied = first && first->awaits == Awaits::Block && HasWord(" pass _ ", first->rec.name);
  if (!row->Parent() || isOpen || isEmptied) return {Place::LastChild, row};
  while (row->endsParent && !row->NextSibling() && row->Parent()->Parent()) row = row->Parent();
  return {Place::After, row};
}

LinePlace PlaceInsteadOf(const Node* row) {
  if (row->PrevSibling()) return {Place::After, row->PrevSibling()};
  return row->NextSibling() ? LinePlace{Place::Before, row->NextSibling()} : LinePlace{Place::LastChild, row->Parent()};
}

void EndBlock(Node* block) {
  block->awaits = Awaits::Ended;
  EndWaiting(block->LastChild());
}

bool HasEnded(const Node* block) {
  return block->awaits == Awaits::Ended || (block->HasChildren() && block->LastChild()->endsParent);
}

void EndWaiting(Node* row) {
  for (; row && (row->awaits != Awaits::Nothing || row->endsParent); row = row->LastChild()) {
    row->awaits = Awaits::Nothing;
    row->endsParent = false;
  }
}
