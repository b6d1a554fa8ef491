#include "base/japanese.h"
#include "editing/edit.h"
#include "editing/program/operand.h"
#include "editing/search/tree_search.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/title.h"
#include "settings/command.h"

namespace {

// Names and texts; the heads stay.
void ConvertTreeWidth(Command& command) {
  const auto convert = command.variant == "full" ? ToFullWidth : ToHalfWidth;
  Document& document = FocusedDocument();
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Replacing);
  NoteLoss(document.tree);
  for (Node *node = nodes.front(), *end = nodes.back()->NextOutside(); node != end;
       node = NextSearched(node, {.styleSheets = true})) {
    const std::string name = node->rec.name, newName = convert(name);
    const std::string body = GetNodeBodyText(node), newBody = convert(body);
    if (newName != name && node->Parent() && !IsOwnRow(node)) SetNodeName(node, newName);
    if (newBody != body) SetNodeBody(node, newBody);
  }
}
const CommandEntry convertTreeWidth{"ConvertTreeWidth", ConvertTreeWidth};

}  // namespace
