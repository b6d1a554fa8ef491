// Whole trees on their way into the two side trees, and back.
#include "document/new_document.h"
#include "document/save.h"
#include "editing/clipboard.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

void CopyTree(const Document& source, Document& target, const std::string& file) {
  const std::string text = WriteTreeText(source.tree.Root());
  const bool modified = source.Modified();
  const uint64_t known = source.savedBytes;
  NewDocument(target, file);
  NoteTextTakenIn(target, text, StrangersIn(source));
  if (file == source.fileName) target.savedBytes = known;
  target.language = source.language;
  {
    const TreeEdit edit(target, Reason::Pasting);
    Node* root = target.tree.Root();
    InsertTabbedText(Place::LastChild, root, text);
    ApplyExpandState(root, true);
  }
  target.SetModified(modified);
  target.copiedChanges = target.tree.Changes();
  if (PaneOf(target).page) ActivatePage(PaneOf(target).page->name);
}

// From the side tree itself it comes back to the main one.
void CopyTreeToWorkTree(Command& command) {
  const Document& source = FocusedDocument();
  Document* target = command.variant == "tree2" ? &WorkDocument() : &LinkDocument();
  if (target == &source) target = &MainDocument();
  if (CanReplaceDocument(*target)) CopyTree(source, *target, source.fileName);
}
const CommandEntry copyTreeToWorkTree{"CopyTreeToWorkTree", CopyTreeToWorkTree};

void CopyMainTreeToWorkTree(Command& command) {
  CopyNodes({MainDocument().tree.Root()});
  CopyTree(MainDocument(), command.variant == "tree2" ? WorkDocument() : LinkDocument(),
           NewFileNameFor(MainDocument()));
}
const CommandEntry copyMainTreeToWorkTree{"CopyMainTreeToWorkTree", CopyMainTreeToWorkTree};

}  // namespace
