// The records of the main document, each with the fields that the outline of the second tree lists, as a new document
// in the third one.
#include "document/new_document.h"
#include "editing/edit.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "settings/command.h"

namespace {

// By the field's name, or the one that its head gives as another.
std::string ValueOf(const Node* record, const Node* field) {
  const std::string alias = GetNodeHeadText(field);
  const Node* found = FindChild(record, [&](const Node* child) {
    return child->rec.name == field->rec.name || (!alias.empty() && child->rec.name == alias);
  });
  const Node* const value = found ? found : field;
  return HoldsWords(field) ? GetNodeBodyText(value) : BodyElsewhere(value);
}

// No attribute of the list, comment, declaration or setting, nor what is commented out.
bool IsElement(const Node* node) {
  const bool isDeclaration = node->rec.name.starts_with('?') || node->rec.name.starts_with('!');
  return !IsLeafNode(node) && !isDeclaration && (!IsOwnRow(node) || IsItemNode(node));
}
const Node* FirstElement(const Node* node) {
  while (node && !IsElement(node)) node = node->NextSibling();
  return node;
}

void FillFormWithRecords(Command&) {
  const Node* data = MainDocument().tree.Root()->FirstChild();
  const Node* form = WorkDocument().tree.Root()->FirstChild();
  if (!data || !form) return;
  Document& target = LinkDocument();
  NewDocument(target, NewFileNameFor(target));
  const TreeEdit edit(target, Reason::Inserting);
  Node* root = target.tree.Root();
  const auto* const declaration = form->rec.name == "?xml" ? form : data->rec.name == "?xml" ? data : nullptr;
  if (declaration) InsertTabbedText(Place::LastChild, root, WriteTreeText(declaration));
  data = FirstElement(data);
  form = FirstElement(form);
  if (!data || !form) return;

  Node* top = CreateNode(Place::LastChild, root, form->rec.name + " ()");
  const Node* recordForm = FirstElement(form->FirstChild());
  for (const Node* each = data->FirstChild(); each && recordForm; each = each->NextSibling()) {
    if (!IsElement(each)) continue;
    Node* record = CreateNode(Place::LastChild, top, recordForm->rec.name + " ()");
    for (const Node* field = recordForm->FirstChild(); field; field = field->NextSibling()) {
      if (IsNoteNode(field) || IsCommentNode(field)) continue;
      const std::string value = ValueOf(each, field);
      CreateNode(Place::LastChild, record, field->rec.name + " ()",
                 value.empty() ? "" : std::string(kHeadBodySeparator) + value);
    }
  }
  target.tree.ExpandAll(root);
}
const CommandEntry fillFormWithRecords{"FillFormWithRecords", FillFormWithRecords};

}  // namespace
