// Joining the texts of nodes.
#include <utility>

#include "editing/edit.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "settings/command.h"
#include "settings/option.h"

namespace {

std::string LineBetween() { return option::ConcatWithSpaceLine ? "\n\n" : "\n"; }

std::string Between(const Node* node, bool& separator) {
  if (NodeNamed{"p"}(node)) return "\n\n";
  return std::exchange(separator, false) ? "\n\n-----\n\n" : LineBetween();
}

// The texts up to the end in one. Where another name begins it stands above its text.
std::string JoinTexts(const Node* first, const Node* end, bool& separator) {
  std::string joined;
  const Node* previous = first->Prev();
  for (const Node* node = first; node != end; previous = node, node = node->Next()) {
    std::string piece = DecodeLineBreaks(GetNodeBodyText(node));
    const bool isParagraph = NodeNamed{"p"}(node) && first->Next() == end;
    const bool isNamed = !IsTextBlockNode(node) && !isParagraph && node->rec.name != previous->rec.name;
    if (isNamed) piece = node->rec.name + (piece.empty() ? "" : "\n" + piece);
    if (piece.empty()) continue;
    if (!joined.empty()) joined += isNamed ? LineBetween() : Between(node, separator);
    joined += piece;
  }
  return joined;
}

void AppendTextToPrevNode(Command& command) {
  Document& document = FocusedDocument();
  if (!document.tree.Selected()->Parent()) return;
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  Node* target = nodes.front()->Prev();
  const bool alone = nodes.size() == 1;
  bool separator = command.variant == "ruler";
  std::string text = DecodeLineBreaks(GetNodeBodyText(target));
  if (alone && text.empty() && GetNodeBodyText(nodes.front()).empty()) return;
  const Node* const end = alone ? nodes.front()->Next() : nodes.back()->NextOutside();
  std::string added = JoinTexts(nodes.front(), end, separator);
  if (alone && added.empty()) added = nodes.front()->rec.name;
  if (!text.empty()) text += alone ? Between(nodes.front(), separator) : LineBetween();
  text += added;
  const TreeEdit edit(document, Reason::Replacing);
  SetNodeBodyWithPreview(target, text);
  target->rec.memoCaret = static_cast<uint32_t>(text.size());
  document.tree.Select(target);
  if (alone) LiftChildren(nodes.front());  // they have texts of their own
  EraseNodes(nodes);
}
const CommandEntry appendTextToPrevNode{"AppendTextToPrevNode", AppendTextToPrevNode};

}  // namespace
