// Changing the classes of a program: members into classes and interfaces of their own, relations, accessors.
#include "editing/program/refactoring.h"

#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/operand.h"
#include "outline/create_node.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/surroundings.h"
#include "settings/command.h"
#include "srcgen/data_statements.h"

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
const CommandEntry generateAccessors{"GenerateAccessors", GenerateAccessors};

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
const CommandEntry generateConstructor{"GenerateConstructor", GenerateConstructor};

void GenerateDestructor(Command&) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected();
  if (!IsClassNode(owner)) return;
  const TreeEdit edit(document, Reason::Inserting);
  CreateNode(Place::LastChild, owner, "~" + owner->rec.name + " ()");
  ApplyExpandState(owner);
}
const CommandEntry generateDestructor{"GenerateDestructor", GenerateDestructor};

// --- Relations

void TurnIntoRelation(Command&) {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  if (!node->Parent()) return;
  const TreeEdit edit(document, Reason::Moving);
  MakeRelation(document, node, "", true);
}
const CommandEntry turnIntoRelation{"TurnIntoRelation", TurnIntoRelation};

// --- Interfaces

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
const CommandEntry extractInterface{"ExtractInterface", ExtractInterface};

}  // namespace
