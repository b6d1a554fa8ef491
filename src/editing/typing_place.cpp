#include "editing/typing_place.h"

namespace {

struct TypingPlace {
  Place place = Place::After;
  NodeRef anchor, selected;
  size_t selectCount = 0;
  uint64_t changes = 0;
  bool mayBeBelow = false;
} typing;

}  // namespace

void GoOnTypingAt(LinePlace place, bool mayBeBelow) {
  const Tree& tree = place.anchor->Owner();
  typing = {place.place, place.anchor, tree.Selected(), tree.SelectCount(), tree.Changes(), mayBeBelow};
}

LinePlace PlaceOfTyping(const Tree& tree, bool isBelow) {
  const bool isSame = typing.anchor && &typing.anchor->Owner() == &tree && typing.selected == tree.Selected() &&
                      typing.selectCount == tree.SelectCount() && typing.changes == tree.Changes();
  if (!isSame) return {};
  if (isBelow && typing.mayBeBelow) return {Place::LastChild, typing.selected};
  return {typing.place, typing.anchor};
}
