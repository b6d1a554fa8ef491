#include "editing/title_editor.h"

#include <algorithm>

#include "base/html_text.h"
#include "base/text.h"
#include "document/backups.h"
#include "editing/clipboard.h"
#include "editing/edit.h"
#include "editing/image_nodes.h"
#include "editing/kinds.h"
#include "outline/label.h"
#include "outline/moved_names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/pictures.h"
#include "outline/title.h"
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

// A text that was cut with the title, as long as that is edited.
struct CutText {
  NodeRef node;
  std::string text;
} cutText;

// Without a title there is nothing left of a node.
void EraseEditedNode(Document& document) {
  Node* node = document.tree.Selected();
  const NodeRef previous = node->Prev();
  PaneOf(document).view->EndEdit(false);
  {
    TreeEdit edit(document, Reason::Deleting);
    EraseNode(node);
    document.tree.Select(previous);
  }
  if (previous->Parent()) EditTitle(document, previous, 0);
}

}  // namespace

void ApplyEditedTitle(Document& document, Node* node, std::string_view label) {
  if (!node->Parent()) return;
  if (label == DisplayedTitle(node)) return SaveAwaitedPicture(document, node);
  const EditedLabel edited = ParseEditedTitle(label, node);
  const std::string formerHead = GetNodeHeadText(node);
  if (!Contains(edited.title, node->rec.name) || !Contains(edited.text, node->text)) BackUpTypedOver(node);
  const KeptElsewhere kept;
  SetRow(node, {edited.title, edited.text});
  UpdateNodeImage(node);
  document.SetModified();
  TickGroups();
  const NodeRef held = node;
  SaveAwaitedPicture(document, node);
  if (held && GetNodeHeadText(node) == formerHead) UpdateThumbnail(node);
  UpdateWindowTitle();
}

std::string TitleWithoutNote(const Node* node) {
  std::string line = DisplayedTitle(node);
  const std::string preview = GetNodeTextPreview(node);
  if (!preview.empty()) line.resize(line.size() - preview.size() - kHeadBodySeparator.size());
  return line;
}

bool IsEditingTitle(const Document& document) { return PaneOf(document).view && PaneOf(document).view->IsEditing(); }

void EditTitle(Document& document, Node* node, size_t caret) {
  const NodeRef target = node;
  document.tree.Select(node);  // ends another edit, which may change the tree
  if (!target || !PaneOf(document).view) return;
  PaneOf(document).view->BeginEdit();
  PaneOf(document).view->SelectEditText(std::min(caret, PaneOf(document).view->EditText().size()), 0);
}

void SetTitleEditorText(Document& document, std::string_view before, std::string_view middle, std::string_view after) {
  const TextPair parts = SplitAt(middle, "|");
  const size_t caret = before.size() + parts.before.size();
  PaneOf(document).view->SetEditText(std::string(before).append(parts.before).append(parts.after).append(after));
  PaneOf(document).view->SelectEditText(caret, 0);
}

std::string SelectedInTitle(const Document& document) {
  if (!IsEditingTitle(document)) return {};
  return PaneOf(document).view->EditText().substr(PaneOf(document).view->EditSelectionStart(),
                                                  PaneOf(document).view->EditSelectionLength());
}

void TypeIntoTitle(const Document& document, std::string_view typed) {
  TreeView& view = *PaneOf(document).view;
  std::string text = view.EditText();
  const size_t start = view.EditSelectionStart();
  text.replace(start, view.EditSelectionLength(), typed);
  view.SetEditText(text);
  view.SelectEditText(start + typed.size(), 0);
}

void CopyFromTitle(Document& document) {
  std::string text = SelectedInTitle(document);
  if (text.empty()) return;
  if (const std::string hidden = HiddenLines(document.tree.Selected()); text.ends_with(kMoreMark) && !hidden.empty()) {
    text.replace(text.size() - kMoreMark.size(), kMoreMark.size(), hidden);
  }
  CopyText(document, text);
}

void CutFromTitle(Document& document, TitleCut cut) {
  TreeView& view = *PaneOf(document).view;
  std::string text = view.EditText();
  if (text.empty()) {
    const Node* node = document.tree.Selected();
    // A held key would go on with the nodes before it and all that stands below them.
    if (!node->HasChildren() && node->text.empty()) EraseEditedNode(document);
    return;
  }

  const size_t start = view.EditSelectionStart();
  const size_t length = cut == TitleCut::ToEnd ? text.size() - start : view.EditSelectionLength();
  if (length == 0) {
    if (cut == TitleCut::ToEnd || start == text.size()) return;
    text.erase(start, CharLength(text, start));
  } else {
    std::string taken = text.substr(start, length);
    const bool takesRest = start + length == text.size() && taken.ends_with(kMoreMark);
    Node* node = document.tree.Selected();
    const std::string hidden = HiddenLines(node);
    if (takesRest && !hidden.empty()) {
      taken.resize(taken.size() - kMoreMark.size());
      taken = std::string(TrimRight(taken)) + hidden;
      if (!cutText.node) cutText = {node, node->text};
      SetNodeText(node, "");  // what stays of it stands in the editor
    }
    if (cut != TitleCut::SelectionOnly) CopyText(document, taken);
    text.erase(start, length);
  }
  view.SetEditText(text);
  view.SelectEditText(start, 0);
}

// Source of several lines has rows of its own, in the place of the one that nobody has named yet.
static bool PasteSourceForTitle(Document& document, const std::string& text) {
  Node* const node = document.tree.Selected();
  const bool isNew = PaneOf(document).view->EditText().empty() && !node->HasChildren();
  return isNew && Contains(Trim(text), "\n") && GoOnWithClipboard(document);
}

void LeaveTitle(Document& document) {
  PaneOf(document).view->EndEdit(false);
  if (cutText.node && cutText.node->text.empty()) SetNodeText(cutText.node, cutText.text);
  ForgetTitleCut();
}

void ForgetTitleCut() { cutText = {}; }

void PasteIntoTitle(Document& document) {
  const std::string text = LineToPaste();
  if (text.empty() || PasteSourceForTitle(document, text)) return;  // a copied picture takes no name's place
  TypeIntoTitle(document, JoinLinesWithSpaces(text));
  NotePastedLine(PaneOf(document).view->EditText());
}
