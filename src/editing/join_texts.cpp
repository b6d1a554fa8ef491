// Joining the texts of nodes.
#include <utility>

#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/operand.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/option.h"

namespace {

std::string Between(const Node* node, bool& separator) {
  if (NodeNamed{"p"}(node)) return "\n\n";
  if (std::exchange(separator, false)) return "\n\n-----\n\n";
  return option::ConcatWithSpaceLine ? "\n\n" : "\n";
}

// What a node says when it becomes part of another one's text.
std::string TextOf(const Node* node, const Node* previous, bool alone) {
  const std::string body = DecodeLineBreaks(GetNodeBodyText(node));
  if (alone) return body.empty() ? node->rec.name : body;
  if (IsTextBlockNode(node) || node->rec.name == previous->rec.name) return body;
  return node->rec.name + (body.empty() ? "" : "\n" + body);
}

void AppendTextToPrevNode(Command& command) {
  Document& document = MainDocument();
  if (!document.tree.Selected()->Parent()) return;
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  Node* target = nodes.front()->Prev();
  const bool alone = nodes.size() == 1;
  bool separator = command.variant == "ruler";
  std::string text = DecodeLineBreaks(GetNodeBodyText(target));
  if (alone && text.empty() && GetNodeBodyText(nodes.front()).empty()) return;

  const Node* previous = target;
  const Node* end = alone ? nodes.front()->Next() : nodes.back()->NextOutside();
  for (const Node* node = nodes.front(); node != end; previous = node, node = node->Next()) {
    const std::string piece = TextOf(node, previous, alone && !text.empty());
    if (piece.empty()) continue;
    if (!text.empty()) text += Between(node, separator);
    text += piece;
  }
  const TreeEdit edit(document, Reason::Replacing);
  SetNodeBodyWithPreview(target, text);
  target->rec.memoCaret = static_cast<uint32_t>(text.size());
  document.tree.Select(target);
  if (alone) LiftChildren(nodes.front());  // they have texts of their own
  EraseNodes(nodes);
}
const CommandEntry appendTextToPrevNode{"AppendTextToPrevNode", AppendTextToPrevNode};

}  // namespace
