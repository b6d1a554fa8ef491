#include "editing/title_completion.h"

#include "base/text.h"
#include "document/openers.h"
#include "editing/edit.h"
#include "editing/fold.h"
#include "editing/page_link.h"
#include "editing/program/completion_entries.h"
#include "editing/title_editor.h"
#include "outline/completion.h"
#include "outline/create_node.h"
#include "outline/node_setters.h"
#include "outline/node_walk.h"
#include "platform/tree_view.h"

namespace {

Completion Complete(const TreeContext& context, std::string_view line, bool expands) {
  const CompletionRequest request{
      .language = context.language, .line = line, .node = context.tree.Selected(), .expands = expands};
  return CompleteLastWordInText(request, Openers().findCompletion);
}

}  // namespace

void CompleteTreeTitle(TreeContext& context, bool shift) {
  Node* node = context.tree.Selected();
  if (!node->Parent() || !context.view || &context != &MainTree()) return;
  TreeView& view = *context.view;
  if (!view.IsEditing()) {
    if (ExpandCompletionEntry(context, node)) return;
    const Completion completion = Complete(context, node->rec.name, true);
    EditTitle(context, node);
    if (completion.found) SetTitleEditorText(context, "", completion.text);
    return;
  }

  const std::string line = view.EditText();
  const size_t start = view.EditSelectionStart(), length = view.EditSelectionLength();
  const std::string before = line.substr(0, start), selected = line.substr(start, length);
  const std::string after = line.substr(start + length);
  const LinkedPage link = LinkToCurrentPage(context.fileName, selected.size() < line.size() ? selected : "");
  const std::string linkText = shift ? link.NodeLine() : link.Anchor();
  if (line.empty() || line == " ()" || selected == line) {
    if (link) SetTitleEditorText(context, linkText + (line.empty() ? "" : shift ? " " : " () "), "");
  } else if (length > 0) {
    if (link) SetTitleEditorText(context, before + link.Anchor() + after + " ", "");
  } else if (before.ends_with(' ')) {
    if (link) SetTitleEditorText(context, before, link.Anchor(), after);
  } else if (const Completion completion = Complete(context, before, shift); completion.found) {
    if (!shift) return SetTitleEditorText(context, "", completion.text, after);
    view.EndEdit(false);
    ApplyEditedTitle(context, node, completion.text + after);
  }
}

void NameAfterPage(TreeContext& context) {
  const LinkedPage link = LinkToCurrentPage(context.fileName);
  Node* node = context.tree.Selected();
  if (!link || !node->Parent()) return;
  context.view->EndEdit(false);
  const TreeEdit edit(context, Reason::Inserting);
  SetNodeName(node, link.title);
  CreateNode(Place::LastChild, node, link.url + " () /");
  FoldSubtree(node, true);
}
