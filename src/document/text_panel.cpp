#include "document/text_panel.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "base/at_start.h"
#include "base/line_marks.h"
#include "document/backups.h"
#include "document/language.h"
#include "document/save.h"
#include "outline/file_names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"

namespace {

struct Shown {
  NodeRef node;
  std::string name, text;  // as they were when they were put into the panel
};
std::array<Shown, Documents.size()> shown;
bool isEdited = false;  // Memo1 holds what its node doesn't know yet
int replacements = 0;   // changes of it that are not the user's own

Shown& ShownOf(const Document& document) { return shown[static_cast<size_t>(&document - Documents.data())]; }

Memo* MemoOf(const Document& document) {
  const TabPage* slot = PaneOf(document).text;
  return slot ? slot->memo : nullptr;
}

std::string NameAbove(const Document& document, const Node* node) {
  return PaneOf(document).showNodeName ? node->rec.name + "\n\n" : std::string();
}

const AtStart followsCommands{[] { AfterEachCommand([](const Command&) { RefreshNodeTexts(); }); }};

}  // namespace

void ShowFoldMark() {
  Control* mark = FindControl("FoldMark");
  if (!mark) return;
  const Node* node = MainDocument().tree.Selected();
  mark->SetText(node->HasChildren() && !node->expanded ? "+" : "-");
  mark->SetVisible(PaneOf(MainDocument()).showNodeName);
}

void ShowNodeText(Document& document, const Node* node) {
  const bool isMain = &document == &MainDocument();
  if (isMain) {
    ForgetNodeTextEdit();
    ShowFoldMark();
  }
  TabPage* page = PaneOf(document).text;
  if (!page || !page->memo) return;
  const bool isOther = ShownOf(document).node != node;
  ShownOf(document) = {const_cast<Node*>(node), node ? node->rec.name : "", node ? node->text : ""};
  const Busy busy(Reason::ShowingText);
  std::string text;
  size_t caret = 0;
  if (node) {
    text = NameAbove(document, node);
    caret = text.size();
    text += RestoreLineMarkWords(DecodeLineBreaks(GetNodeBodyText(node)));
    if (PaneOf(document).showNodeName && text.size() == caret) text = node->rec.name;
    if (isMain) caret += node->rec.memoCaret;
  }
  const std::string before = page->memo->Text();
  // No note ends in blank lines, but the user left them there to go on.
  if (!isOther && !text.empty()) text.append(before.size() - (before.find_last_not_of('\n') + 1), '\n');
  if (isOther || text != before) ShowText(*page, text);
  page->memo->Select(std::min(caret, text.size()));
  if (!isMain) page->memo->SetReadOnly(ShowsNodes(*page));  // the side trees take nothing that is typed
}

void RefreshNodeTexts() {
  CommitNodeTextEdit();
  for (Document& document : Documents) {
    const Node* node = document.tree.Selected();
    const Shown& now = ShownOf(document);
    const bool isCurrent = now.node == node && now.text == node->text;
    if (!isCurrent || (PaneOf(document).showNodeName && now.name != node->rec.name)) ShowNodeText(document, node);
  }
}

void NoteTyping() { replacements = std::max(replacements - 1, 0); }

void NoteTextEdit() {
  if (Busy::With(Reason::ShowingText)) return;
  isEdited = true;
  ++replacements;
  MainDocument().SetModified();
  CountEditEvent();
}

void NoteTextCaret() {
  const Document& document = MainDocument();
  const Memo* memo = MemoOf(document);
  if (!memo || Busy::With(Reason::ShowingText) || PaneOf(document).showNodeName) return;
  if (Node* node = ShownOf(document).node) node->rec.memoCaret = static_cast<uint32_t>(memo->SelectionStart());
}

void ForgetNodeTextEdit() {
  isEdited = false;
  replacements = 0;
}

std::string TextFromPanel(std::string_view head, std::string_view panelText) {
  while (panelText.starts_with('\n')) panelText.remove_prefix(1);
  while (panelText.ends_with('\n')) panelText.remove_suffix(1);
  std::string text(head);
  if (panelText.empty()) return text;
  text += head.empty() ? "%% " : kHeadBodySeparator;
  text += EncodeLineBreaks(KeepLineMarkWords(panelText));
  while (text.ends_with(kLineMark)) text.resize(text.size() - kLineMark.size());
  return text;
}

void CommitNodeTextEdit() {
  const bool isTypedOver = std::exchange(replacements, 0) == 0;
  if (!std::exchange(isEdited, false)) return;  // storing the word list saves it, which comes back here
  Document& document = MainDocument();
  const Memo* memo = MemoOf(document);
  Shown& panel = ShownOf(document);
  Node* node = panel.node;
  if (!node || !memo || memo->ReadOnly() || PaneOf(document).showNodeName) return;

  const std::string typed = memo->Text();
  if (typed == RestoreLineMarkWords(DecodeLineBreaks(GetNodeBodyText(node))))
    return;  // what the panel doesn't show of a text is no change
  const std::string text = TextFromPanel(GetNodeHeadText(node), typed), former = BodyOfText(node->text);
  if (text == node->text) return;
  {
    std::optional<KeptElsewhere> kept;
    if (isTypedOver && !Contains(text, node->text)) BackUpTypedOver(node);
    if (isTypedOver) kept.emplace();
    SetNodeText(node, text);
  }
  panel.text = node->text;
  if (node == document.tree.Root()) {
    FollowTypedFileLine(document, former);
    UpdateWindowTitle();
  }
  if (IsWordTree(document.fileName)) SaveDocument();
}

void CommitEdits() {
  for (const Document& document : Documents) {
    if (PaneOf(document).view && PaneOf(document).view->IsEditing()) PaneOf(document).view->EndEdit(true);
  }
  CommitNodeTextEdit();
}

void ToggleNodeNameInText(Document& document) {
  CommitNodeTextEdit();
  PaneOf(document).showNodeName = !PaneOf(document).showNodeName;
  ShowNodeText(document, document.tree.Selected());
  if (&document != &MainDocument()) return;
  if (Memo* memo = MemoOf(document)) memo->SetReadOnly(PaneOf(document).showNodeName || !Caption().wrapSuffix.empty());
  Caption().nodeNameSuffix =
      PaneOf(document).showNodeName ? Say(" [ﾉｰﾄﾞ名表示/ﾘｰﾄﾞｵﾝﾘｰ]", " [show node name/read only]") : std::string();
  UpdateWindowTitle();
}
