#include "document/text_panel.h"

#include "base/text.h"
#include "document/save.h"
#include "outline/node_text.h"
#include "platform/memo.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

NodeRef editedNode;  // null when nothing is pending

Memo* MemoOf(const TreeContext& context) {
  const MemoSlot* slot = FindMemoSlot(context.memoName);
  return slot ? slot->memo : nullptr;
}

const bool commitsBeforeCommands = (BeforeEachCommand([](const Command&) { CommitNodeTextEdit(); }), true);

}  // namespace

void ShowNodeText(TreeContext& context, const Node* node) {
  Memo* memo = MemoOf(context);
  if (!memo) return;
  const std::string body = node ? DecodeLineBreaks(GetNodeBodyText(node)) : std::string();
  std::string text = body;
  if (context.showNodeName && node) text = Trim(body).empty() ? node->rec.name : node->rec.name + "\n\n" + body;

  const Busy busy(Reason::ShowingText);
  memo->SetText(text);
  if (node) memo->Select(std::min<size_t>(node->rec.memoCaret, text.size()));
  FindMemoSlot(memo)->modified = false;
}

void NoteTextEdit() {
  if (Busy::With(Reason::ShowingText)) return;
  TreeContext& context = MainTree();
  editedNode = context.tree.Selected();
  context.modified = true;
  if (const Memo* memo = MemoOf(context)) {
    editedNode->rec.memoCaret = static_cast<uint32_t>(memo->SelectionStart());
  }
  CountEditEvent();
}

void ForgetNodeTextEdit() { editedNode = nullptr; }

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
  const NodeRef node = editedNode;
  ForgetNodeTextEdit();  // storing the word list saves it, which comes back here
  TreeContext& context = MainTree();
  const Memo* memo = MemoOf(context);
  if (!node || !memo || memo->ReadOnly() || context.showNodeName) return;

  const std::string body = GetNodeBodyText(node), shown = memo->Text();
  if (shown == DecodeLineBreaks(body)) return;  // what the panel doesn't show of a text is no change
  std::string text = TextFromPanel(GetNodeHeadText(node), shown);
  if (text == node->text) return;
  node->text = std::move(text);
  context.modified = true;
  context.tree.RowChanged(node);
  if (node == context.tree.Root()) UpdateWindowTitle();
  if (context.fileName == TemplatePath("Word.pat")) SaveDocument();
}
