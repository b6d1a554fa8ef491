#include "document/tree/clipboard.h"

#include <algorithm>

#include "document/tree/edit.h"
#include "outline/navigation.h"
#include "outline/outline_text.h"
#include "platform/memo.h"
#include "platform/window.h"
#include "settings/command.h"

namespace {

ExpandedStates copiedFolds;

// Nodes from elsewhere come open.
void RestoreFolds(const std::vector<Node*>& nodes) {
  Node* first = nodes.front();
  if (!copiedFolds.states.empty() && first->rec.name == copiedFolds.firstName) {
    return RestoreExpandedStates(first, copiedFolds);
  }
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
  copiedFolds = {nodes.front()->rec.name, {}};
  for (const Node* top : nodes) {
    const std::vector<bool> folds = SaveExpandedStates(top).states;
    if (!visibleOnly) copiedFolds.states.insert(copiedFolds.states.end(), folds.begin(), folds.end());
  }
  SetClipboardText(TextOfNodes(nodes, visibleOnly));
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
  SetClipboardText(text);
}

std::vector<Node*> PasteNodes(Place place, Node* anchor) {
  std::vector<Node*> nodes = InsertTabbedText(place, anchor, ClipboardText());
  if (!nodes.empty()) RestoreFolds(nodes);
  return nodes;
}

bool RunInTextPanel(std::string_view memoItem) {
  auto* memo = dynamic_cast<Memo*>(FocusedControl());
  if (!memo) return false;
  if (RunItem(memoItem)) return true;
  const auto row = std::ranges::find(kMemoItems, memoItem, &MemoItem::item);
  if (row != std::end(kMemoItems)) (memo->*row->usual)();
  return true;
}
