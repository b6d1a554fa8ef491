// The source in a text panel as nodes of the document: each statement as if it were typed into the node input dialog.
#include "entry/import_source.h"

#include <algorithm>

#include "base/text.h"
#include "document/language.h"
#include "editing/edit.h"
#include "entry/conversion/convert_line.h"
#include "entry/enter_item.h"
#include "entry/line_place.h"
#include "entry/source_statements.h"
#include "outline/active_files.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/panels.h"

namespace {

Node* CreateSourcePart(Place place, Node* anchor, const std::string& text) {
  return CreateNode(place, anchor, "_part ()", std::string(kHeadBodySeparator) + EncodeLineBreaks(text));
}

Node* EnterStatement(Place place, Node* anchor, Node* owner, const SourceStatement& statement) {
  const std::string& text = statement.text;
  if (statement.isVerbatim) return CreateSourcePart(place, anchor, text);
  const int language = GetNodeLanguage(owner, true);
  const Node* before = place == Place::After ? anchor : owner->LastChild();
  LineContext context{.language = language, .parentName = owner->rec.name};
  context.parentIsClass = IsClassNode(owner);
  context.parentIsConstructor = IsConstructorNode(owner);
  context.startsMembers = context.parentIsClass && (!before || IsSuperClassChild(before));
  EntryState state;
  state.isCall = !IsScopeNode(owner) || IsCalledAtTop(text, owner, language);
  if (IsStyleSheetLanguage(language) && !Contains(text, "{")) state.MakeLeaf(nkOut);  // "color: red;"
  return EnterLine({place, anchor}, ConvertLine(text, state, context)).node;
}

// Unless the first children of a class count as its base classes, these stand in its head.
void MoveBasesToHead(Node* node, std::string_view text) {
  if (!IsClassNode(node) || !IsJavaLanguage(GetNodeLanguage(node)) || option::TreatChildAsSuperClass) return;
  const size_t bases = std::min(text.find(" extends "), text.find(" implements "));
  if (bases == text.npos) return;
  const KeptElsewhere kept;  // the head says the same
  while (node->HasChildren() && IsClassNode(node->FirstChild())) node->Owner().Delete(node->FirstChild());
  SetNodeHead(node, " " + std::string(TrimRight(text.substr(bases, text.find('{') - bases))));
}

// Behind the selected node; the first of them, or null.
Node* EnterSource(Node* selected, const std::vector<SourceStatement>& statements) {
  Node* const top = selected->Parent() ? selected->Parent() : selected;
  Node* const behind = selected->Parent() ? selected->NextSibling() : nullptr;
  Node* before = selected->Parent() ? selected : selected->LastChild();
  Node* const formerLast = before;
  std::vector<Node*> open;  // the last node of each level
  for (const SourceStatement& statement : statements) {
    const size_t level = std::min(static_cast<size_t>(statement.level), open.size());
    if (statement.isPostTest) {
      if (level < open.size()) SetNodeHead(open[level], statement.text);
      continue;
    }
    open.resize(level);
    Node* node = level > 0 ? EnterStatement(Place::LastChild, open.back(), open.back(), statement)
                 : before  ? EnterStatement(Place::After, before, top, statement)
                           : EnterStatement(Place::LastChild, top, top, statement);
    MoveBasesToHead(node, statement.text);
    open.push_back(node);
    before = behind ? behind->PrevSibling() : top->LastChild();
  }
  Node* first = formerLast ? formerLast->NextSibling() : top->FirstChild();
  return first == behind ? nullptr : first;
}

}  // namespace

void ImportSource(Document& document, const std::string& text, int language) {
  const int former = document.language;
  const bool wasEmpty = document.tree.Count() < 2;
  if (language != former) SetTreeLanguage(language);
  Node* selected = document.tree.Selected();
  {
    const TreeEdit edit(document, Reason::Inserting);
    Node* first = EnterSource(selected, SplitIntoStatements(text, language));
    if (!first) {
      first = CreateSourcePart(selected->Parent() ? Place::After : Place::LastChild, selected, text);
    }
    if (!selected->Parent()) document.tree.Expand(selected);
    document.tree.Select(first);
  }
  if (language != former && !wasEmpty) SetTreeLanguage(former);
}

namespace {

void ImportSourceFromPanel(Command& command) {
  Document& document = MainDocument();
  const TabPage* slot = ActiveTextPage();
  if (&FocusedDocument() != &document) return;
  if (PaneOf(document).view->HasFocus() && IsTextNode(document.tree.Selected())) slot = PaneOf(document).text;
  if (!slot || !slot->memo) return;
  const std::string text = command.variant == "selected" ? slot->memo->SelectedText() : slot->memo->Text();
  if (Trim(text).empty()) return;
  document.convertedTextFile = GetActivePageFileName();
  ImportSource(document, text, GetMemoLanguage(slot->memo));
  UpdateWindowTitle();
}
const CommandEntry importSourceFromPanel{"ImportSourceFromPanel", ImportSourceFromPanel};

}  // namespace
