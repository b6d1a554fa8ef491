// Whole trees on their way into the two side trees, and back.
#include "document/new_document.h"
#include "editing/clipboard.h"
#include "editing/edit.h"
#include "outline/outline_text.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

void CopyTree(const TreeContext& source, TreeContext& target, const std::string& file) {
  const std::string text = WriteTreeText(source.tree.Root());
  const bool modified = source.modified;
  NewDocument(target, file);
  target.language = source.language;
  {
    const TreeEdit edit(target, Reason::Pasting);
    Node* root = target.tree.Root();
    InsertTabbedText(Place::LastChild, root, text);
    ApplyExpandState(root, true);
  }
  target.modified = modified;
  if (target.pageName) ActivatePage(target.pageName);
}

// From the side tree itself it comes back to the main one.
void CopyTreeToWorkTree(Command& command) {
  const TreeContext& source = FindFocusedTree();
  TreeContext* target = command.variant == "tree2" ? &WorkTree() : &LinkTree();
  if (target == &source) target = &MainTree();
  if (CanReplaceDocument(*target)) CopyTree(source, *target, source.fileName);
}
const CommandEntry copyTreeToWorkTree{"CopyTreeToWorkTree", CopyTreeToWorkTree};

void CopyMainTreeToWorkTree(Command& command) {
  CopyNodes({MainTree().tree.Root()});
  CopyTree(MainTree(), command.variant == "tree2" ? WorkTree() : LinkTree(), "");
}
const CommandEntry copyMainTreeToWorkTree{"CopyMainTreeToWorkTree", CopyMainTreeToWorkTree};

}  // namespace
