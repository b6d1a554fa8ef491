// Taking out leaves that repeat what an earlier one says.
#include <unordered_set>

#include "editing/edit.h"
#include "editing/program/operand.h"
#include "editing/search/tree_search.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "settings/command.h"

namespace {

// Leaves that say the same as an earlier one; those without a text say nothing and stay. Of the program's own rows only
// texts can say something twice.
void RemoveDuplicateLeaves(Document& document, Node* first, const Node* end, bool byText) {
  std::unordered_set<std::string> seen;
  std::vector<Node*> repeated;
  for (Node* node = first; node != end; node = NextSearched(node, {.styleSheets = true})) {
    if (node->HasChildren() || (IsOwnRow(node) && !(byText && IsTextBlockNode(node)))) continue;
    const std::string key = byText ? GetNodeBodyText(node) : node->rec.name;
    if (!key.empty() && !seen.insert(key).second) repeated.push_back(node);
  }
  for (Node* node : repeated) document.tree.Delete(node);
}

void UniqueChildren(Command& command) {
  Document& document = FocusedDocument();
  const Operand operand = TakeOperand(document);
  const TreeEdit edit(document, Reason::Deleting);
  Node* first = operand.nodes.front();
  if (operand.shape == Shape::One) first = NextSearched(first, {.styleSheets = true});
  const Node* end = operand.nodes.back()->NextOutside();
  if (first != end) RemoveDuplicateLeaves(document, first, end, command.variant == "text");
}
const CommandEntry uniqueChildren{"UniqueChildren", UniqueChildren};

}  // namespace
