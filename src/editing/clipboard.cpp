#include "editing/clipboard.h"

#include <algorithm>

#include "document/openers.h"
#include "editing/class_rows.h"
#include "editing/edit.h"
#include "outline/navigation.h"
#include "outline/next_line.h"
#include "outline/outline_text.h"
#include "platform/memo.h"
#include "platform/toolkit.h"
#include "settings/command.h"

namespace {

ExpandedStates copiedFolds;
std::string copiedNodes;  // as the clipboard gives them back

void PutNodesOnClipboard(const std::string& text) {
  SetClipboardText(text);
  copiedNodes = ClipboardText();
}

ExpandedStates FoldsOf(const std::vector<Node*>& nodes) {
  ExpandedStates folds{nodes.front()->rec.name, {}};
  for (const Node* node : nodes) {
    const std::vector<bool> states = SaveExpandedStates(node).states;
    folds.states.insert(folds.states.end(), states.begin(), states.end());
  }
  return folds;
}

// Nodes from elsewhere come open.
void RestoreFolds(const std::vector<Node*>& nodes, const ExpandedStates& folds) {
  if (nodes.empty()) return;
  Node* first = nodes.front();
  if (!folds.states.empty() && first->rec.name == folds.firstName) return RestoreExpandedStates(first, folds);
  const Node* end = nodes.back()->NextOutside();
  for (Node* node = first; node != end; node = node->Next()) node->expanded = node->HasChildren();
}

struct MemoItem {
  std::string_view item;
  void (Memo::*usual)();  // what the panel does itself
};
constexpr MemoItem kMemoItems[] = {
    {"PopCopy", &Memo::Copy}, {"ComItemDelete", &Memo::Cut}, {"ComPaste2", &Memo::Paste}};

}  // namespace

void CopyNodes(const std::vector<Node*>& nodes, bool visibleOnly) {
  copiedFolds = visibleOnly ? ExpandedStates() : FoldsOf(nodes);
  PutNodesOnClipboard(TextOfNodes(nodes, visibleOnly));
}

void AddNodesToClipboard(const std::vector<Node*>& nodes, bool withSubtrees) {
  std::string text = ClipboardText();
  const int level = nodes.front()->Level();
  const int first = text.empty() ? level : static_cast<int>(std::min(text.find_first_not_of('\t'), text.size()));
  if (!text.empty() && !text.ends_with('\n')) text += '\n';
  if (withSubtrees) {
    text += TextOfNodes(nodes, false, first - level);
  } else {
    for (const Node* node : nodes) AppendNodeLine(text, node, first);
  }
  PutNodesOnClipboard(text);
}

bool GoOnWithClipboard(Document& document, Place place) {
  const std::string text = ClipboardText();
  const auto& goOn = Openers().goOnWithSource;
  return goOn && text != copiedNodes && goOn(document, place, text);
}

static std::vector<Node*> PasteSource(Place place, Node* anchor) {
  const std::string text = ClipboardText();
  const auto& enter = Openers().enterSource;
  // A node may be called "operator= ()" or "export default ()".
  return enter && text != copiedNodes ? enter(place, anchor, text) : std::vector<Node*>();
}

std::vector<Node*> PasteNodes(Place place, Node* anchor) {
  NoteRowsChange(LinePlace{place, anchor}.Parent());
  if (std::vector<Node*> rows = PasteSource(place, anchor); !rows.empty()) return rows;
  std::vector<Node*> nodes = InsertTabbedText(place, anchor, ClipboardText());
  RestoreFolds(nodes, copiedFolds);
  return nodes;
}

std::vector<Node*> CopyNodesTo(Place place, Node* anchor, const std::vector<Node*>& nodes) {
  std::vector<Node*> copies = InsertTabbedText(place, anchor, TextOfNodes(nodes));
  RestoreFolds(copies, FoldsOf(nodes));
  return copies;
}

bool RunInTextPanel(std::string_view memoItem) {
  auto* memo = dynamic_cast<Memo*>(FocusedControl());
  if (!memo) return false;
  if (RunItem(memoItem)) return true;
  const auto row = std::ranges::find(kMemoItems, memoItem, &MemoItem::item);
  if (row != std::end(kMemoItems)) (memo->*row->usual)();
  return true;
}
