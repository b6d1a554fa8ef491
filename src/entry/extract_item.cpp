// Members and statements move into a new class or function, which is asked for with the node input dialog.
#include "editing/edit.h"
#include "editing/move.h"
#include "editing/program/operand.h"
#include "editing/program/refactoring.h"
#include "entry/add_item.h"
#include "outline/node_kinds.h"
#include "outline/panes.h"
#include "settings/command.h"

namespace {

// Nothing too when the node that it is about is no longer selected.
std::optional<EnteredItem> AskForTrunk(TrunkKind kind) {
  const Tree& tree = FocusedDocument().tree;
  const NodeRef selected = tree.Selected();
  if (!selected->Parent()) return {};
  EntryRequest request = RequestFor(selected, EntryMode::AddParent, false);
  request.state.MakeTrunk(kind);
  if (kind == TrunkKind::Class) request.state.isCall = false;
  const std::optional<EntryAnswer> answer = AskForItem(request);
  if (!answer || answer->closesBlock || answer->text.empty() || selected != tree.Selected()) return {};
  return ItemOf(*answer);
}

void ExtractClass(Command& command) {
  Document& document = FocusedDocument();
  const std::optional<EnteredItem> item = AskForTrunk(TrunkKind::Class);
  if (!item) return;
  const std::vector<Node*> members = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Moving);
  Node* extracted = EnterItem(Place::Before, members.front()->Parent()->FirstChild(), *item);
  MoveNodes(members, Place::LastChild, extracted);
  if (command.variant == "part") MakeRelation(document, extracted, "", true);
  if (command.variant == "member") MakeRelation(document, extracted, " =", true);
  document.tree.Select(extracted);
}
const CommandEntry extractClass{"ExtractClass", ExtractClass};

// A class stands in the one that is derived from it.
void ExtractSubclass(Command&) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected()->Parent();
  if (!owner || !owner->Parent()) return;
  const std::optional<EnteredItem> item = AskForTrunk(TrunkKind::Class);
  if (!item) return;
  const std::vector<Node*> members = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Moving);
  Node* derived = EnterItem(Place::Before, owner, *item);
  MoveNodes({owner}, Place::LastChild, derived);
  MoveNodes(members, Place::LastChild, derived);
  document.tree.Select(derived);
}
const CommandEntry extractSubclass{"ExtractSubclass", ExtractSubclass};

void ExtractMethod(Command&) {
  Document& document = FocusedDocument();
  const std::optional<EnteredItem> item = AskForTrunk(TrunkKind::Func);
  if (!item) return;
  const std::vector<Node*> statements = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Moving);
  Node* method = EnterItem(Place::Before, statements.front(), *item);
  MoveNodes(statements, Place::LastChild, method);
  while (method->Level() > 1 && !IsClassNode(method->Parent())) {
    document.tree.Move(method, Place::After, method->Parent());
  }
  document.tree.Select(method);
}
const CommandEntry extractMethod{"ExtractMethod", ExtractMethod};

// The new class is derived from the selected one and also refers to it.
void Decorate(Command&) {
  Document& document = FocusedDocument();
  const std::optional<EnteredItem> item = AskForTrunk(TrunkKind::Class);
  if (!item) return;
  Node* selected = document.tree.Selected();
  const TreeEdit edit(document, Reason::Moving);
  Node* decorator = EnterItem(Place::Before, selected, *item);
  MoveNodes({selected}, Place::LastChild, decorator);
  MakeRelation(document, selected, " =", false);
  document.tree.Select(decorator);
}
const CommandEntry decorate{"Decorate", Decorate};

}  // namespace
