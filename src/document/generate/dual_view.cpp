// The other view of a program: an outline of its variables, and below each the functions that use it.
#include "document/data_file.h"
#include "document/generate/generate_command.h"
#include "document/lists/recent_documents.h"
#include "document/save.h"
#include "outline/file_names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/settings_store.h"

namespace {

// The nearest data node of this name before the node or one of its ancestors that tells a type.
const Node* DeclarationOf(const Node* node) {
  for (const Node* level = node; level; level = level->Parent()) {
    for (const Node* each = level; each; each = each->PrevSibling()) {
      if (each != node && IsLeafNode(each) && each->rec.name == node->rec.name && !each->text.empty()) return each;
    }
  }
  return nullptr;
}

bool IsLoopVariable(const Node* node) {
  return node && IsArgumentNode(node) && node->Parent() && node->Parent()->rec.name == "for";
}

bool IsUse(const Node* node) {
  const std::string& name = node->rec.name;
  if (!IsLeafNode(node) || name == "Result" || name == "Self" || name == "super" || name == "this") return false;
  const Node* declaration = DeclarationOf(node);
  if (!HasTemplateOrSpareSign(node) && declaration && HasTemplateOrSpareSign(declaration)) return false;
  return !IsLoopVariable(node) && !IsLoopVariable(declaration);
}

Node* FindOrAddChild(Node* parent, const std::string& title) {
  Node* found = FindChild(parent, [&](const Node* child) { return child->title == title; });
  return found ? found : CreateNode(Place::LastChild, parent, title);
}

Node* EntryOf(Tree& view, const Node* node) {
  const TNodeRec& rec = node->rec;
  if (rec.Unqualified() || !IsDataFlowDocument()) return FindOrAddChild(view.Root(), rec.name + " ()");
  Node* owner = FindOrAddChild(view.Root(), std::string(rec.Qualifier()) + " () +");
  return FindOrAddChild(owner, std::string(rec.Member()) + " ()");
}

// The function that uses the node, with the class around it.
std::string UserOf(const Node* node) {
  const int language = GetTreeLanguage(node);
  const Node* user = node->Parent();
  while (user->Parent() && IsKeywordName(user->rec.name, language)) user = user->Parent();
  const Node* owner = GetEnclosingClassNode(user);
  return owner && owner != user ? owner->rec.name + "." + user->rec.name : user->rec.name;
}

// Writes it as an outline. False after a message.
bool WriteDataFlowOutline(const Document& document, const std::string& file) {
  Tree view(document.tree.OwnDocument());
  const Node* visited = nullptr;
  for (const Node* node = document.tree.At(1); node; node = node->Next()) {
    if (node == visited || !IsUse(node)) continue;
    const std::string kind(NodeKindSuffixes[node->rec.kind]);
    Node* entry = CreateNode(Place::LastChild, EntryOf(view, node), UserOf(node) + kind, node->text);
    const Node* next = node->NextSibling();
    if (!IsPlainInNode(node) || !IsFuncNode(next)) continue;
    CreateNode(Place::After, entry, next->rec.name + std::string(NodeKindSuffixes[next->rec.kind]));
    visited = next;
  }
  if (!MayWrite(document, file) || !WriteStringToFile(file, WriteTreeText(view.Root()))) return false;
  PassTrust(document, file);
  DeleteFile(GetDataFileName(file));
  return true;
}

}  // namespace

void GenerateDualView(Document& document) {
  const std::string file = ChangeExtension(document.sourceFile, IsDataFlowDocument() ? ".pat" : ".dfl");
  if (!ConfirmOverwrite(file)) return SayRefused(Deed::Write, file);
  if (!WriteDataFlowOutline(document, file)) return;
  AddToPrevFiles(document, file);
  OpenInOtherCopy({"/C", file});
}
