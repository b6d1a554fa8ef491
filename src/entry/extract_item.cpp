// Members and statements move into a new class or function, which is asked for with the node input dialog.
#include "editing/edit.h"
#include "editing/move.h"
#include "editing/program/derived_class.h"
#include "editing/program/derived_types.h"
#include "editing/program/extracted_method.h"
#include "editing/program/operand.h"
#include "editing/program/refactoring.h"
#include "editing/program/related_class.h"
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
  Node* owner = members.front()->Parent();
  const TreeEdit edit(document, Reason::Moving);
  if (command.variant.empty() && IsClassNode(owner) && NamesBaseInText(document.language)) {
    Node* base = EnterItem(Place::Before, owner, *item);
    MoveToBase(members, owner, base);
    return document.tree.Select(base);
  }
  Node* extracted = EnterItem(Place::Before, owner->FirstChild(), *item);
  MoveNodes(members, Place::LastChild, extracted);
  if (command.variant == "part") MakeRelation(document, extracted, "", true);
  if (command.variant == "member") MakeRelation(document, extracted, " =", true);
  if (!command.variant.empty() && IsClassNode(owner)) UseThroughRelation(members, owner, extracted);
  document.tree.Select(extracted);
}
const CommandEntry extractClass{"ExtractClass", ExtractClass};

// Where the settings want it so, a class stands in the one that is derived from it.
void ExtractSubclass(Command&) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected()->Parent();
  if (!owner || !owner->Parent()) return;
  const std::optional<EnteredItem> item = AskForTrunk(TrunkKind::Class);
  if (!item) return;
  const std::vector<Node*> members = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Moving);
  if (IsClassNode(owner) && NamesBaseInText(document.language)) {
    Node* derived = EnterItem(Place::After, owner, *item);
    MoveToDerived(members, owner, derived);
    return document.tree.Select(derived);
  }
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
  const ExtractedMethod plan = PlanExtraction(statements);
  const TreeEdit edit(document, Reason::Moving);
  Node* method = EnterItem(Place::Before, statements.front(), *item);
  MoveIntoMethod(plan, statements, method);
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
  if (IsClassNode(selected) && NamesBaseInText(document.language)) {
    Node* decorator = EnterItem(Place::After, selected, *item);
    DecorateClass(selected, decorator);
    return document.tree.Select(decorator);
  }
  Node* decorator = EnterItem(Place::Before, selected, *item);
  MoveNodes({selected}, Place::LastChild, decorator);
  MakeRelation(document, selected, " =", false);
  document.tree.Select(decorator);
}
const CommandEntry decorate{"Decorate", Decorate};

}  // namespace
