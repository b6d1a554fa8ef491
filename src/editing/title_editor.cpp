#include "editing/title_editor.h"

#include <algorithm>

#include "base/html_text.h"
#include "base/text.h"
#include "document/text_panel.h"
#include "editing/edit.h"
#include "outline/label.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/pictures.h"
#include "outline/title.h"
#include "platform/toolkit.h"
#include "platform/tree_view.h"
#include "settings/caption.h"

namespace {

constexpr std::string_view kMoreMark = " ...";

// The lines of a text that its title doesn't show.
std::string HiddenLines(const Node* node) {
  const std::string body = GetNodeBodyText(node);
  const TextPair lines = SplitAt(body, kLineMark);
  return lines.found ? std::string(kLineMark).append(lines.after) : std::string();
}

// Without a title there is nothing left of a node.
void EraseEditedNode(TreeContext& context) {
  Node* node = context.tree.Selected();
  const NodeRef previous = node->Prev();
  context.view->EndEdit(false);
  {
    TreeEdit edit(context, Reason::Deleting);
    EraseNode(node);
    context.tree.Select(previous);
  }
  if (previous->Parent()) EditTitle(context, previous, 0);
}

}  // namespace

void ApplyEditedTitle(TreeContext& context, Node* node, std::string_view label) {
  if (!node->Parent() || label == DisplayedTitle(node)) return;
  const NodeRef held = node;
  CommitNodeTextEdit();  // can save the document, and so ask
  if (!held) return;
  const EditedLabel edited = ParseEditedTitle(label, node);
  SetNodeText(node, edited.text);
  SetNodeTitle(node, edited.title);
  UpdateNodeImage(node);
  context.modified = true;
  RefreshNodeTexts();
  UpdateWindowTitle();
}

bool IsEditingTitle(const TreeContext& context) { return context.view && context.view->IsEditing(); }

void EditTitle(TreeContext& context, Node* node, size_t caret) {
  const NodeRef target = node;
  context.tree.Select(node);  // ends another edit, which may change the tree
  if (!target || !context.view) return;
  context.view->BeginEdit();
  context.view->SelectEditText(std::min(caret, context.view->EditText().size()), 0);
}

void SetTitleEditorText(TreeContext& context, std::string_view before, std::string_view middle,
                        std::string_view after) {
  const TextPair parts = SplitAt(middle, "|");
  const size_t caret = before.size() + parts.before.size();
  context.view->SetEditText(std::string(before).append(parts.before).append(parts.after).append(after));
  context.view->SelectEditText(caret, 0);
}

std::string SelectedInTitle(const TreeContext& context) {
  if (!IsEditingTitle(context)) return {};
  return context.view->EditText().substr(context.view->EditSelectionStart(), context.view->EditSelectionLength());
}

void TypeIntoTitle(const TreeContext& context, std::string_view typed) {
  TreeView& view = *context.view;
  std::string text = view.EditText();
  const size_t start = view.EditSelectionStart();
  text.replace(start, view.EditSelectionLength(), typed);
  view.SetEditText(text);
  view.SelectEditText(start + typed.size(), 0);
}

void CopyFromTitle(TreeContext& context) {
  std::string text = SelectedInTitle(context);
  if (text.empty()) return;
  if (const std::string hidden = HiddenLines(context.tree.Selected()); text.ends_with(kMoreMark) && !hidden.empty()) {
    text.replace(text.size() - kMoreMark.size(), kMoreMark.size(), hidden);
  }
  SetClipboardText(text);
}

void CutFromTitle(TreeContext& context, TitleCut cut) {
  TreeView& view = *context.view;
  std::string text = view.EditText();
  if (text.empty()) return EraseEditedNode(context);

  const size_t start = view.EditSelectionStart();
  const size_t length = cut == TitleCut::ToEnd ? text.size() - start : view.EditSelectionLength();
  if (length == 0) {
    if (cut == TitleCut::ToEnd || start == text.size()) return;
    text.erase(start, CharLength(text, start));
  } else {
    std::string taken = text.substr(start, length);
    const bool takesRest = start + length == text.size() && taken.ends_with(kMoreMark);
    Node* node = context.tree.Selected();
    const std::string hidden = HiddenLines(node);
    if (takesRest && !hidden.empty()) {
      taken.resize(taken.size() - kMoreMark.size());
      taken = std::string(TrimRight(taken)) + hidden;
      SetNodeText(node, "");  // what stays of it stands in the editor
    }
    if (cut != TitleCut::SelectionOnly) SetClipboardText(taken);
    text.erase(start, length);
  }
  view.SetEditText(text);
  view.SelectEditText(start, 0);
}

void PasteIntoTitle(TreeContext& context) { TypeIntoTitle(context, JoinLinesWithSpaces(ClipboardText())); }
