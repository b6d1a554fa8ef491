#include "editing/add_nodes.h"

#include <algorithm>

#include "base/text.h"
#include "base/text_fields.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "editing/events.h"
#include "editing/page_link.h"
#include "editing/title_editor.h"
#include "outline/next_line.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/title_marks.h"
#include "outline/tree_state.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "srcgen/written_source.h"

// The part behind the caret becomes a node of its own: of the title the node itself, of the text a new one behind it.
void SplitEditedNode(Document& document) {
  TreeView& view = *PaneOf(document).view;
  Node* node = document.tree.Selected();
  const std::string line = view.EditText();
  const size_t caret = view.EditSelectionStart();
  const std::string_view left = TrimRight(std::string_view(line).substr(0, caret));
  const std::string_view right = TrimLeft(std::string_view(line).substr(caret));
  const TextPair text = SplitAt(left, "%%");
  if (!text.found && !right.starts_with("%%")) {
    view.EndEdit(false);
    ApplyEditedTitle(document, node, right);
    const size_t mark = FindTitleMark("//", left, GetNodeLanguage(node));
    const std::string_view type = mark == left.npos ? "" : left.substr(mark + 2);
    {
      const TreeEdit edit(document, Reason::Inserting);
      CreateNode(Place::Before, node, TrimRight(left.substr(0, mark)), TrimLeft(type));
    }
    return EditTitle(document, node, 0);
  }
  view.EndEdit(true);
  const std::string body = DecodeLineBreaks(GetNodeBodyText(node));
  const std::string_view words = TrimLeft(body);  // the title shows them without the blanks before them
  std::string_view shown = TrimLeft(text.after);
  if (shown.ends_with(" ...") && !words.starts_with(shown)) shown = TrimRight(shown.substr(0, shown.size() - 4));
  const size_t at = !shown.empty() && words.starts_with(shown) ? body.size() - words.size() + shown.size() : 0;
  std::string_view behind = std::string_view(body).substr(at);
  if (at > 0) behind.remove_prefix(std::min(behind.find_first_not_of(" \t"), behind.size()));
  Node* added = nullptr;
  {
    const TreeEdit edit(document, Reason::Inserting);
    added = CreateTextNode(Place::After, node, TrimBlankLines(behind), HoldsWords(node) ? kPlainText : "");
    SetNodeBodyWithPreview(node, std::string_view(body).substr(0, at));
  }
  EditTitle(document, added, 0);
}

namespace {

// --- Links to the page in the browser

void AddPageLink(Command& command) {
  Document& document = FocusedDocument();
  if (&document != &MainDocument()) return;
  Node* selected = document.tree.Selected();
  const LinkedPage link = LinkToCurrentPage(document.fileName);
  if (!selected->Parent() || !link) return;
  const bool asAnchor = command.variant == "anchor";
  if (IsEditingTitle(document))
    return SetTitleEditorText(document, asAnchor ? link.Anchor() : link.NodeLine(document), "");
  Node* added = nullptr;
  {
    const TreeEdit edit(document, Reason::Inserting);
    added = asAnchor ? CreateNode(Place::After, selected, link.Anchor() + " ()")
                     : CreateNode(Place::After, selected, link.NodeTitle(document), " %% " + OutsideAddress(link.url));
  }
  EditTitle(document, added, 0);
}
const CommandEntry addPageLink{"AddPageLink", AddPageLink};

}  // namespace

static NodeRef waiting;         // for its title
static TreeState addedToSaved;  // the tree with it, when there was nothing else to save

bool WaitsForTitle(const Node* node) {
  return node == waiting && node->rec.name.empty() && node->text.empty() && !node->HasChildren();
}

bool IsSavedBut(const Document& document) { return addedToSaved.IsThatOf(document.tree); }

void AddAndEdit(Document& document, Place place, std::string_view title) {
  Node* selected = document.tree.Selected();
  StandInBlockOf(selected);
  const LinePlace at = place == Place::After ? PlaceBehind(selected)
                                             : BesideValue({selected->Parent() ? place : Place::LastChild, selected});
  const bool wasModified = document.Modified();
  Node* node = nullptr;
  {
    const TreeEdit edit(document, Reason::Inserting);
    node = CreateNode(at.place, at.anchor, title);
  }
  waiting = node;
  EditTitle(document, node, 0);
  addedToSaved = wasModified ? TreeState() : TreeState(document.tree);
}

void AddTextNode(Document& document, Place place) {
  Node* selected = document.tree.Selected();
  {
    const TreeEdit edit(document, Reason::Inserting);
    document.tree.Select(CreateNode(selected->Parent() ? place : Place::LastChild, selected, "_text ()"));
  }
  OpenTextPage(document);
}
