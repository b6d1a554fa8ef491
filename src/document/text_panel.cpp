#include "document/text_panel.h"

#include <utility>

#include "document/save.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "platform/tree_view.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

struct Shown {
  NodeRef node;
  std::string name, text;  // as they were when they were put into the panel
};
std::array<Shown, Trees.size()> shown;
bool isEdited = false;  // Memo1 holds what its node doesn't know yet

Shown& ShownOf(const TreeContext& context) { return shown[static_cast<size_t>(&context - Trees.data())]; }

Memo* MemoOf(const TreeContext& context) {
  const MemoSlot* slot = FindMemoSlot(context.memoName);
  return slot ? slot->memo : nullptr;
}

std::string NameAbove(const TreeContext& context, const Node* node) {
  return context.showNodeName ? node->rec.name + "\n\n" : std::string();
}

const bool followsCommands = (BeforeEachCommand([](const Command&) { CommitNodeTextEdit(); }),
                              AfterEachCommand([](const Command&) { RefreshNodeTexts(); }), true);

}  // namespace

void ShowFoldMark() {
  Control* mark = FindControl("FoldMark");
  if (!mark) return;
  const Node* node = MainTree().tree.Selected();
  mark->SetText(node->HasChildren() && !node->expanded ? "+" : "-");
  mark->SetVisible(MainTree().showNodeName);
}

void ShowNodeText(TreeContext& context, const Node* node) {
  const bool isMain = &context == &MainTree();
  if (isMain) {
    isEdited = false;
    ShowFoldMark();
  }
  Memo* memo = MemoOf(context);
  if (!memo) return;
  ShownOf(context) = {const_cast<Node*>(node), node ? node->rec.name : "", node ? node->text : ""};
  const Busy busy(Reason::ShowingText);
  std::string text;
  size_t caret = 0;
  if (node) {
    text = NameAbove(context, node);
    caret = text.size();
    text += DecodeLineBreaks(GetNodeBodyText(node));
    if (context.showNodeName && text.size() == caret) text = node->rec.name;
    if (isMain) caret += node->rec.memoCaret;
  }
  if (text != memo->Text()) memo->SetText(text);
  memo->Select(std::min(caret, text.size()));
  FindMemoSlot(memo)->modified = false;
}

void RefreshNodeTexts() {
  CommitNodeTextEdit();
  for (TreeContext& context : Trees) {
    const Node* node = context.tree.Selected();
    const Shown& now = ShownOf(context);
    const bool isCurrent = now.node == node && now.text == node->text;
    if (!isCurrent || (context.showNodeName && now.name != node->rec.name)) ShowNodeText(context, node);
  }
}

void NoteTextEdit() {
  if (Busy::With(Reason::ShowingText)) return;
  isEdited = true;
  MainTree().modified = true;
  CountEditEvent();
}

void NoteTextCaret() {
  const TreeContext& context = MainTree();
  const Memo* memo = MemoOf(context);
  if (!memo || Busy::With(Reason::ShowingText) || context.showNodeName) return;
  if (Node* node = ShownOf(context).node) node->rec.memoCaret = static_cast<uint32_t>(memo->SelectionStart());
}

void ForgetNodeTextEdit() { isEdited = false; }

std::string TextFromPanel(std::string_view head, std::string_view panelText) {
  while (panelText.starts_with('\n')) panelText.remove_prefix(1);
  while (panelText.ends_with('\n')) panelText.remove_suffix(1);
  std::string text(head);
  if (panelText.empty()) return text;
  text += head.empty() ? "%% " : kHeadBodySeparator;
  text += EncodeLineBreaks(panelText);
  while (text.ends_with(kLineMark)) text.resize(text.size() - kLineMark.size());
  return text;
}

void CommitNodeTextEdit() {
  if (!std::exchange(isEdited, false)) return;  // storing the word list saves it, which comes back here
  TreeContext& context = MainTree();
  const Memo* memo = MemoOf(context);
  Shown& panel = ShownOf(context);
  Node* node = panel.node;
  if (!node || !memo || memo->ReadOnly() || context.showNodeName) return;

  const std::string typed = memo->Text();
  if (typed == DecodeLineBreaks(GetNodeBodyText(node))) return;  // what the panel doesn't show of a text is no change
  std::string text = TextFromPanel(GetNodeHeadText(node), typed);
  if (text == node->text) return;
  panel.text = node->text = std::move(text);
  context.modified = true;
  context.tree.RowChanged(node);
  if (node == context.tree.Root()) UpdateWindowTitle();
  if (IsWordTree(context.fileName)) SaveDocument();
}

void CommitEdits() {
  for (const TreeContext& context : Trees) {
    if (context.view && context.view->IsEditing()) context.view->EndEdit(true);
  }
  CommitNodeTextEdit();
}

void ToggleNodeNameInText(TreeContext& context) {
  CommitNodeTextEdit();
  context.showNodeName = !context.showNodeName;
  ShowNodeText(context, context.tree.Selected());
  if (&context != &MainTree()) return;
  if (Memo* memo = MemoOf(context)) memo->SetReadOnly(context.showNodeName);
  Caption().nodeNameSuffix =
      context.showNodeName ? Say(" [ﾉｰﾄﾞ名表示/ﾘｰﾄﾞｵﾝﾘｰ]", " [show node name/read only]") : std::string();
  UpdateWindowTitle();
}
