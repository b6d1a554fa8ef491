#include "app/document_events.h"

#include "app/main_window.h"
#include "document/dropped_files.h"
#include "document/new_document.h"
#include "document/text_panel.h"
#include "outline/label.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/pictures.h"
#include "outline/title.h"
#include "platform/memo.h"
#include "platform/window.h"
#include "settings/caption.h"
#include "settings/panels.h"

namespace {

void ApplyEditedTitle(TreeContext& context, Node* node, const std::string& label) {
  if (label == DisplayedTitle(node)) return;
  const EditedLabel edited = MergeEditedLabel(label, node);
  SetNodeTitle(node, edited.title);
  SetNodeText(node, edited.text);
  UpdateNodeImage(node);
  context.modified = true;
  if (node == context.tree.Selected()) ShowNodeText(context, node);
  UpdateWindowTitle();
}

void ConnectTree(TreeContext& context) {
  NodeRows& rows = RowsOf(context);
  rows.onSelect = [&context](Node* node) {
    if (&context == &MainTree()) CommitNodeTextEdit();
    ShowNodeText(context, node);
  };
  context.view->onEditing = [](void* row) { return DisplayedTitle(AsNode(row)); };
  context.view->onEdited = [&context](void* row, const std::string& label) {
    ApplyEditedTitle(context, AsNode(row), label);
  };
}

}  // namespace

void ConnectDocuments() {
  for (TreeContext& context : Trees) ConnectTree(context);
  if (Memo* memo = GetMemo(1)) memo->onUserEdit = NoteTextEdit;
  auto& window = *Find<Window>("Viewer");
  window.onMayClose = [] { return ConfirmSaveTree(MainTree(), false); };
  window.onFilesDropped = HandleDroppedFiles;
}
