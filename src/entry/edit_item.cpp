#include "entry/edit_item.h"

#include <algorithm>

#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/operand.h"
#include "editing/rename.h"
#include "editing/title_editor.h"
#include "entry/enter_item.h"
#include "entry/item_dialog_form.h"
#include "entry/line_place.h"
#include "entry/node_titles.h"
#include "entry/source_line_entry.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/settings.h"

namespace {

constexpr size_t kLongestLine = 256, kLongestPreview = 100;
constexpr uint32_t kDialogSigns = (1u << kSignCount) - 1;

// What can be edited in its place later: a text counts with its beginning alone.
size_t FirstLineWidth(std::string_view line) {
  size_t width = TextWidth(line);
  const size_t body = line.find(kHeadBodySeparator);
  if (body == line.npos) return width;
  if (const size_t end = line.find(kLineMark, body); end != line.npos) width = TextWidth(line.substr(0, end)) + 4;
  return std::min(width, TextWidth(line.substr(0, body)) + kLongestPreview);
}

RenameScope ScopeOf(EntryScope scope) {
  switch (scope) {
    case EntryScope::All:
      return RenameScope::All;
    case EntryScope::Class:
      return RenameScope::Class;
    case EntryScope::TheClass:
      return RenameScope::ClassOnly;
    case EntryScope::Function:
      return RenameScope::Function;
    case EntryScope::Following:
      return RenameScope::Following;
    case EntryScope::Previous:
      return RenameScope::Previous;
    case EntryScope::None:
      break;
  }
  return RenameScope::Node;
}

// Every name of a class has a member where a function has an argument.
void AdaptChildren(Node* node, bool wasClass) {
  const bool isClass = IsClassNode(node);
  if (isClass == wasClass) return;
  for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (isClass && IsArgumentNode(child)) SetNodeTitle(child, WholeName(child) + " () +");
    if (!isClass && IsClassNode(child)) SetNodeTitle(child, WholeName(child) + " (in) &");
  }
}

// The typed line made new nodes: the old one gives them its children and goes. A line of source says its arguments
// itself, and nothing stands below a statement that it ends.
void Replace(Node* old, const EnteredLine& line, std::string_view source, bool wasClass) {
  Node* const added = line.node;
  const bool hasArguments = added->HasChildren() || !source.empty();
  const bool isStatement = source.ends_with(';') && !HoldsDeclarations(added->Parent());
  const bool isWhole = !line.opensBlock && (isStatement || (!source.empty() && IsLeafNode(added)));
  std::vector<Node*> children;
  for (Node* child = old->FirstChild(); child; child = child->NextSibling()) {
    if (!hasArguments || !IsArgumentNode(child)) children.push_back(child);
  }
  MoveNodes(children, isWhole ? Place::After : Place::LastChild, isWhole ? line.last : added);
  AdaptChildren(added, wasClass);
  EraseNode(old);
}

void KeepNote(Node* node, const std::string& note) {
  if (note.empty() || (!HoldsSourceLines(node) && !GetNodeBodyText(node).empty())) return;
  const std::string body = std::string(kHeadBodySeparator) + note;
  if (HoldsSourceLines(node)) {
    CreateNode(Place::Before, node, "_ ()", body);
  } else {
    SetNodeText(node, node->text + body);
  }
}

void EditWithDialog(Document& document) {
  const std::optional<EntryAnswer> answer = AskForItem(RequestToEdit(document.tree.Selected()));
  if (!answer || answer->form == EntryForm::EndOfBlock || !answer->node) return;
  const NodeRef node = answer->node;
  const std::string name = node->rec.name;
  const bool wasClass = IsClassNode(node);
  EnteredItem item = answer->item;
  const ItemChoice& choice = item.choice;
  const NodeRef next = NextInTurn(node->NextSibling());
  if (FirstLineWidth(item.text) > kLongestLine) {
    EntryState state{.signs = choice.signs, .isCall = choice.isCall};
    state.SetKind(choice.kind);
    Entries().history.Record({item.text, state});  // to be shortened
    return ShowBilingualMessage("その場でのﾉｰﾄﾞ編集ができなくなるので1行目を半角259文字以下にしてください",
                                "make length of first line > 259 for instant node editing");
  }
  const NodeLine line = SplitNodeLine(item.text, GetNodeBodyText(node));
  const bool isMarked = MarkFits(document, Shape::Siblings) || MarkFits(document, Shape::Level);
  if (line.title == name && isMarked) {
    const std::vector<Node*> nodes = TakeOperand(document, {Shape::Siblings, Shape::Level}).nodes;
    const TreeEdit edit(document, Reason::Replacing);
    for (Node* each : nodes) SetNodeSigns(each, GetItemDlgSignSuffix(choice.signs));
    return;
  }
  const EntryMemory& memory = Entries();
  if (memory.scope != EntryScope::None || isMarked) {
    SetNodeText(node, line.text);
    RenameInScope(document, {name, line.title, choice.IsLeaf(), memory.renamesInTexts, ScopeOf(memory.scope)});
    return;
  }
  const TreeEdit edit(document, Reason::Inserting);
  if (!choice.isConverted && item.text == TrimRight(RequestToEdit(node).text)) {
    // "s, t" and "w = 3" are names here, not something that was typed.
    const std::string title = name + std::string(NodeKindSuffixes[choice.kind]) + GetItemDlgSignSuffix(choice.signs);
    if (choice.kind != node->rec.kind || choice.signs != (node->rec.signs & kDialogSigns)) SetNodeTitle(node, title);
    if (next) document.tree.Select(next);
    return;
  }
  item.keptBody = GetNodeBodyText(node);
  item.mayReplace = true;
  // A line of source stands before the node that it takes the place of, so that nothing goes on with it.
  const bool isSource = answer->form == EntryForm::Source;
  const EnteredLine added = isSource ? EnterSourceLine({Place::Before, node}, item.text, choice.signs)
                                     : EnterLine({Place::After, node}, item, {});
  Node* const entered = added.node;
  if (node && entered != node.Get()) Replace(node, added, isSource ? item.text : "", wasClass);
  if (isSource) KeepNote(entered, item.keptBody);
  document.tree.Select(next ? next.Get() : entered);
}

void EditNodeWithDialog(Command&) {
  Document& document = FocusedDocument();
  if (&document != &MainDocument()) return;
  if (IsEditingTitle(document))
    return PaneOf(document).view->SelectEditText(PaneOf(document).view->EditText().size(), 0);
  if (!document.tree.Selected()->Parent()) {
    RunItem("EditComment2");
    return;
  }
  EditWithDialog(document);
}
const CommandEntry editNodeWithDialog{"EditNodeWithDialog", EditNodeWithDialog};

}  // namespace

EntryRequest RequestToEdit(Node* node) {
  EntryRequest request{.mode = EntryMode::Edit, .selected = node, .language = GetNodeLanguage(node)};
  request.state.SetKind(node->rec.kind);
  request.state.signs = node->rec.signs & kDialogSigns;
  request.state.isCall = !request.state.leaf && !HoldsDeclarations(node->Parent());
  request.text = node->rec.name + GetNodeTextAsComment(node);
  if (request.text.ends_with(" // ")) request.text.resize(request.text.size() - 4);
  request.position =
      " - " + std::to_string(node->SiblingIndex() + 1) + "/" + std::to_string(node->Parent()->ChildCount());
  return request;
}
