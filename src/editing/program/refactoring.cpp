// Changing the classes of a program: members into classes and interfaces of their own, relations, accessors.
#include <algorithm>

#include "base/text.h"
#include "editing/edit.h"
#include "editing/fold.h"
#include "editing/program/operand.h"
#include "outline/create_node.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/surroundings.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/prompts.h"
#include "srcgen/data_statements.h"

namespace {

// --- Members that a class gets

Node* AddAccessor(Node* field, bool isGetter) {
  Node* owner = field->Parent();
  const std::string &name = field->rec.name, type = GetNodeHeadText(field);
  Node* accessor = CreateNode(Place::LastChild, owner, (isGetter ? "get" : "set") + WithFirst(name, UpperCase) + " ()",
                              isGetter ? type : "");
  if (isGetter) {
    CreateNode(Place::LastChild, accessor, name + " (in)");
    CreateNode(Place::LastChild, accessor, "return ()");
  } else {
    CreateNode(Place::LastChild, accessor, "_" + name + " (in) &", type);
    CreateNode(Place::LastChild, accessor, "_" + name + " (in)");
    CreateNode(Place::LastChild, accessor, name + " (out)");
  }
  FoldSubtree(accessor, true);
  return accessor;
}

struct AccessorItem {
  std::string_view variant;
  bool getter, setter;
};
constexpr AccessorItem kAccessorItems[] = {{"getter", true, false}, {"setter", false, true}, {"both", true, true}};

void GenerateAccessors(Command& command) {
  Document& document = MainDocument();
  const auto* row = RowOf(kAccessorItems, command);
  if (!row) return;
  TreeEdit edit(document, Reason::Inserting);
  edit.changed = false;
  for (Node* field : TakeOperand(document).nodes) {
    if (!IsLeafNode(field)) continue;
    if (row->getter) AddAccessor(field, true);
    if (row->setter) AddAccessor(field, false);
    edit.changed = true;
  }
}
const CommandEntry menuGenGetXClick{"MenuGenGetXClick", GenerateAccessors};
const CommandEntry menuGenSetXClick{"MenuGenSetXClick", GenerateAccessors};
const CommandEntry encapsulateFieldClick{"EncapsulateFieldClick", GenerateAccessors};

// With a parameter for each variable of the class, which takes it.
void GenerateConstructor(Command&) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected();
  if (!IsClassNode(owner)) return;
  std::vector<Node*> members;
  for (Node* child = owner->FirstChild(); child; child = child->NextSibling()) {
    if (IsDeclaringNode(child, false)) members.push_back(child);
  }
  const TreeEdit edit(document, Reason::Inserting);
  Node* constructor = CreateNode(Place::LastChild, owner, owner->rec.name + " ()");
  for (const Node* member : members) {
    CreateNode(Place::LastChild, constructor, "_" + member->rec.name + " (in) &", GetNodeHeadText(member));
  }
  const std::string_view kind = IsCppFamilyLanguage(document.language) ? " (out) *" : " (out)";
  for (const Node* member : members) {
    CreateNode(Place::LastChild, constructor, "_" + member->rec.name + " (in)");
    CreateNode(Place::LastChild, constructor, member->rec.name + std::string(kind));
  }
  ApplyExpandState(owner);
}
const CommandEntry menuGenConstructorClick{"MenuGenConstructorClick", GenerateConstructor};

void GenerateDestructor(Command&) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected();
  if (!IsClassNode(owner)) return;
  const TreeEdit edit(document, Reason::Inserting);
  CreateNode(Place::LastChild, owner, "~" + owner->rec.name + " ()");
  ApplyExpandState(owner);
}
const CommandEntry menuGenDestructorClick{"MenuGenDestructorClick", GenerateDestructor};

// --- Relations

// The class leaves the one that holds it, which refers to it from now on.
void MakeRelation(Document& document, Node* node, std::string_view mark, bool fromParent) {
  const std::string name = node->rec.name;
  if (fromParent) {
    const Node* owner = node->Parent();
    mark = IsCompositionNode(owner) ? " =" : IsMapNode(owner) ? " ?" : IsAggregationNode(owner) ? " %" : mark;
  }
  CreateNode(Place::Before, node, name + " (out) |" + std::string(mark), MakeInstanceName(name));
  CreateNode(Place::FirstChild, node, name + " (in) |");
  while (fromParent && node->Level() > 1) document.tree.Move(node, Place::After, node->Parent());
}

void TurnIntoRelation(Command&) {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  if (!node->Parent()) return;
  const TreeEdit edit(document, Reason::Moving);
  MakeRelation(document, node, "", true);
}
const CommandEntry toRelationClick{"ToRelationClick", TurnIntoRelation};
const CommandEntry replaceInheritanceClick{"ReplaceInheritanceWithDelegationClick", TurnIntoRelation};

// --- Nodes that take others over

// Empty too when the node that it is about is no longer selected.
std::string AskForName(std::string_view japanese, std::string_view english) {
  const Tree& tree = FocusedDocument().tree;
  const NodeRef selected = tree.Selected();
  const auto name = AskForText(Say(japanese, english));
  return name && selected == tree.Selected() ? std::string(Trim(*name)) : std::string();
}
std::string AskForClass() { return AskForName("ｸﾗｽ名", "Class name"); }

void ExtractClass(Command& command) {
  Document& document = FocusedDocument();
  if (!document.tree.Selected()->Parent()) return;
  const std::string name = AskForClass();
  if (name.empty()) return;
  const std::vector<Node*> members = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Moving);
  Node* extracted = CreateNode(Place::FirstChild, members.front()->Parent(), name + " () +");
  MoveNodes(members, Place::LastChild, extracted);
  if (command.variant == "part") MakeRelation(document, extracted, "", true);
  if (command.variant == "member") MakeRelation(document, extracted, " =", true);
  document.tree.Select(extracted);
}
const CommandEntry extractClassClick{"ExtractClassClick", ExtractClass};

// A class derived from the one that holds the members stands below it.
void ExtractSubclass(Command&) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected()->Parent();
  if (!owner || !owner->Parent()) return;
  const std::string name = AskForClass();
  if (name.empty()) return;
  const std::vector<Node*> members = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Moving);
  Node* derived = CreateNode(Place::LastChild, owner, name + " () +");
  MoveNodes(members, Place::LastChild, derived);
  document.tree.Select(derived);
}
const CommandEntry extractSubclassClick{"ExtractSubclassClick", ExtractSubclass};

void ExtractMethod(Command&) {
  Document& document = FocusedDocument();
  if (!document.tree.Selected()->Parent()) return;
  const std::string name = AskForName("関数名", "Function name");
  if (name.empty()) return;
  const std::vector<Node*> statements = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Moving);
  Node* method = CreateNode(Place::Before, statements.front(), name + " ()");
  MoveNodes(statements, Place::LastChild, method);
  while (method->Level() > 1 && !IsClassNode(method->Parent())) {
    document.tree.Move(method, Place::After, method->Parent());
  }
  document.tree.Select(method);
}
const CommandEntry extractMethodClick{"ExtractMethodClick", ExtractMethod};

// The new class belongs to the one above it.
void Decorate(Command&) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  if (!selected->Parent()) return;
  const std::string name = AskForClass();
  if (name.empty()) return;
  const TreeEdit edit(document, Reason::Moving);
  Node* decorated = CreateNode(Place::LastChild, selected, name + " () +");
  MakeRelation(document, decorated, " =", false);
  document.tree.Select(decorated);
}
const CommandEntry decorateClick{"DecorateClick", Decorate};

void ExtractInterface(Command&) {
  Document& document = MainDocument();
  Node* selected = document.tree.Selected();
  if (!selected->Parent()) return;
  Node* owner = IsClassNode(selected) ? selected : selected->Parent();
  const std::string members = owner == selected ? "" : TextOfNodes(TakeOperand(document).nodes);
  const TreeEdit edit(document, Reason::Inserting);
  Node* interface = CreateNode(Place::FirstChild, owner, "I" + owner->rec.name + " () +", "interface");
  if (!members.empty()) InsertTabbedText(Place::LastChild, interface, members);
}
const CommandEntry extractInterfaceClick{"ExtractInterfaceClick", ExtractInterface};

}  // namespace
