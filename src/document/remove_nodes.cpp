// Commands that take out what repeats, and what only ties a document to its parts and links.
#include <unordered_set>

#include "base/paths.h"
#include "document/load.h"
#include "document/save_as.h"
#include "document/tree/edit.h"
#include "document/tree/operand.h"
#include "outline/markup_tests.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/part_tests.h"
#include "platform/clock.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/lists.h"

namespace {

// Leaves that say the same as an earlier one; those without a text say nothing and stay.
void RemoveDuplicateLeaves(TreeContext& context, Node* first, const Node* end, bool byText) {
  std::unordered_set<std::string> seen;
  std::vector<Node*> repeated;
  for (Node* node = first; node != end; node = node->Next()) {
    if (node->HasChildren()) continue;
    const std::string key = byText ? GetNodeBodyText(node) : node->rec.name;
    if (!key.empty() && !seen.insert(key).second) repeated.push_back(node);
  }
  for (Node* node : repeated) context.tree.Delete(node);
}

void UniqueChildren(Command& command) {
  TreeContext& context = FindFocusedTree();
  const Operand operand = TakeOperand(context);
  const TreeEdit edit(context, Reason::Deleting);
  Node* first = operand.shape == Shape::One ? operand.nodes.front()->FirstChild() : operand.nodes.front();
  const Node* end = operand.nodes.back()->NextOutside();
  if (first) RemoveDuplicateLeaves(context, first, end, command.Is("UniqueChildrenByText"));
}
const CommandEntry uniqueChildren{"UniqueChildren", UniqueChildren};

void DeleteChildren(Node* node) {
  while (node->HasChildren()) node->Owner().Delete(node->LastChild());
}

}  // namespace

void PrepareTreeForUpdateSave(TreeContext& context) {
  const Busy busy(Reason::Deleting);
  const TreeUpdate update(context);
  for (Node* node = context.tree.Root()->FirstChild(); node;) {
    Node* behind = node->NextOutside();
    if (IsLastUpdateNode(node)) {
      SetNodeHead(node,
                  FormatDate(Now(), Lists.dateFormatToMemo2s.Current() + " " + Lists.timeFormatToMemo2s.Current()));
      node = behind;
      continue;
    }
    if (IsNoteNode(node) || IsCopyNode(node)) {
      context.tree.Delete(node);
      node = behind;
      continue;
    }
    if (IsProtectedNode(node) && node->HasChildren()) {
      std::string head = GetNodeHeadText(node);
      if (IsFolderNode(node)) {
        DeleteChildren(node);
      } else if (IsPartNode(node) && (HasExtension(head, ".pat") || HasExtension(head, ".css"))) {
        if (head.starts_with('.')) head.insert(0, BaseNameOf(context.fileName));
        DeleteChildren(node);
        SetNodeHead(node, head);
      }
    }
    node = node->Next();
  }
}
