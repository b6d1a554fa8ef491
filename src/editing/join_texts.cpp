// Joining the texts of nodes.
#include <utility>

#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/operand.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/option.h"

namespace {

std::string LineBetween() { return option::ConcatWithSpaceLine ? "\n\n" : "\n"; }

std::string Between(const Node* node, bool& separator) {
  if (NodeNamed{"p"}(node)) return "\n\n";
  return std::exchange(separator, false) ? "\n\n-----\n\n" : LineBetween();
}

// The texts of a range in one. Where another name begins it stands above its text.
std::string JoinTexts(const std::vector<Node*>& nodes, bool separator) {
  std::string joined;
  const Node* previous = nodes.front()->Prev();
  const Node* end = nodes.back()->NextOutside();
  for (const Node* node = nodes.front(); node != end; previous = node, node = node->Next()) {
    std::string piece = DecodeLineBreaks(GetNodeBodyText(node));
    const bool isNamed = !IsTextBlockNode(node) && node->rec.name != previous->rec.name;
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
  std::string added = alone ? DecodeLineBreaks(GetNodeBodyText(nodes.front())) : JoinTexts(nodes, separator);
  if (text.empty() && added.empty()) return;
  if (alone && added.empty()) added = nodes.front()->rec.name;
  if (!text.empty()) text += alone ? Between(nodes.front(), separator) : LineBetween();
  text += added;
  const TreeEdit edit(document, Reason::Replacing);
  NoteLoss(document.tree);
  SetNodeBodyWithPreview(target, text);
  target->rec.memoCaret = static_cast<uint32_t>(text.size());
  document.tree.Select(target);
  if (alone) LiftChildren(nodes.front());  // they have texts of their own
  EraseNodes(nodes);
}
const CommandEntry appendTextToPrevNode{"AppendTextToPrevNode", AppendTextToPrevNode};

}  // namespace
