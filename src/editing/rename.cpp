#include "editing/rename.h"

#include <cctype>

#include "base/text.h"
#include "editing/program/operand.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_walk.h"
#include "outline/pictures.h"
#include "outline/title.h"

namespace {

struct Range {
  Node* first;
  const Node* end;
};
Range SubtreeOf(Node* top) { return {top, top->NextOutside()}; }

Range RangeOf(Document& document, RenameScope scope) {
  Node* selected = document.tree.Selected();
  if (const Operand marked = TakeOperand(document); marked.shape == Shape::Siblings) {
    return {marked.nodes.front(), marked.nodes.back()->NextOutside()};
  }
  Node* parent = selected->Parent();
  switch (scope) {
    case RenameScope::Function:
      return SubtreeOf(GetEnclosingDeclNode(selected));
    case RenameScope::Class:
    case RenameScope::ClassOnly: {
      Node* around = IsClassNode(selected) ? selected : GetEnclosingClassNode(selected);
      return SubtreeOf(around ? around : document.tree.Root());
    }
    case RenameScope::Following:
      return {selected, parent ? parent->NextOutside() : nullptr};
    case RenameScope::Previous:
      return {parent ? parent->FirstChild() : selected, selected->NextOutside()};
    case RenameScope::All:
      return SubtreeOf(document.tree.Root());
    default:
      return SubtreeOf(selected);
  }
}

bool IsPartOfName(char character) {
  const auto byte = static_cast<unsigned char>(character);
  return std::isalnum(byte) || character == '_' || byte >= 0x80;
}

// "old.size ()" names the object as well; "Old::size ()" is a name of its own.
bool RenameTitle(Node* node, const Rename& rename) {
  const TNodeRec& rec = node->rec;
  const bool isLeaf = rec.kind <= nkInOut;
  if (rec.name == rename.from && isLeaf == rename.isLeaf) {
    SetNodeName(node, rename.to);
    return true;
  }
  if (rec.Unqualified() || rec.Qualifier() != rename.from) return false;
  if (std::string_view(rec.name).substr(rec.qualifierLength).starts_with("::")) return false;
  SetNodeName(node, rename.to + WholeName(node).substr(rec.qualifierLength));
  return true;
}

}  // namespace

std::string ReplaceName(std::string_view text, std::string_view from, std::string_view to) {
  std::string result;
  size_t done = 0;
  for (size_t at = text.find(from); at != text.npos && !from.empty(); at = text.find(from, at + from.size())) {
    const size_t end = at + from.size();
    const bool joinsBefore = at > 0 && IsPartOfName(from.front()) && IsPartOfName(text[at - 1]);
    const bool joinsBehind = end < text.size() && IsPartOfName(from.back()) && IsPartOfName(text[end]);
    if (joinsBefore || joinsBehind) continue;
    result.append(text.substr(done, at - done)).append(to);
    done = end;
  }
  return result.append(text.substr(done));
}

size_t RenameInScope(Document& document, const Rename& rename) {
  size_t changed = 0;
  const Range range = RangeOf(document, rename.scope);
  for (Node* node = range.first; node && node != range.end;) {
    if (rename.scope == RenameScope::ClassOnly && node != range.first && IsClassNode(node)) {
      node = node->NextOutside();
      continue;
    }
    bool isChanged = RenameTitle(node, rename);
    if (rename.inTexts) {
      const std::string text = ReplaceName(node->text, rename.from, rename.to);
      isChanged |= text != node->text;
      SetNodeText(node, text);
    }
    if (isChanged) UpdateNodeImage(node);
    changed += isChanged;
    node = node->Next();
  }
  if (changed > 0) document.SetModified();
  return changed;
}
