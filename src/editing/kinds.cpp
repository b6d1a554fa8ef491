// The commands that change the kind of nodes: a parent shows how much of it is done, and is done with its last child.
#include "editing/kinds.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "base/text.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "outline/navigation.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/task_groups.h"
#include "outline/title.h"
#include "platform/tree_view.h"
#include "settings/command.h"

namespace {

constexpr KindTest IsCheckItem{Kinds(nkClass, nkVirtual)};

// How much of a group is done, and no "discount 20%".
bool IsPercentage(std::string_view text) {
  return text.size() > 1 && text.ends_with('%') && std::ranges::all_of(text.substr(0, text.size() - 1), IsDigit);
}
bool ShowsPercentage(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  return head.empty() || IsPercentage(head);
}

// False where kinds are no check marks, as in programs. Gives nothing in a document that is checked by hand, which is
// found out when the first node asks: most have nothing to count.
class Percentage {
 public:
  explicit Percentage(const Tree& tree) : tree_(tree), counts_(IsTextLanguage(GetTreeLanguage(tree))) {}
  explicit operator bool() const { return counts_; }
  std::optional<int> operator()(const Node* node) {
    if (!std::exchange(isKnown_, true)) isByHand_ = HasManualCheckNode(tree_);
    return isByHand_ ? std::nullopt : GetCheckedPercentage(node);
  }

 private:
  const Tree& tree_;
  bool counts_;
  bool isKnown_ = false, isByHand_ = false;
};

void WritePercentage(Node* node, std::optional<int> percentage) {
  if (percentage && ShowsPercentage(node)) SetNodeHead(node, std::to_string(*percentage) + "%");
}

void ApplyNodeKind(Node* node, TNodeKind kind, Percentage& percentageOf) {
  if (!percentageOf) return SetNodeKind(node, kind);
  const bool checks = kind == nkClass || kind == nkVirtual;
  if (node->HasChildren() && !checks && IsCheckItem(node) && ShowsPercentage(node)) SetNodeHead(node, "");
  if (node->HasChildren() && checks && IsFuncOrVirtualNode(node)) {
    const auto percentage = percentageOf(node);
    if (percentage == 100) kind = nkClass;
    WritePercentage(node, percentage);
  }
  SetNodeKind(node, kind);
}

// A done item can complete its parent, an open one opens all that it belongs to.
void TellParents(const Node* node, Percentage& percentageOf) {
  const bool done = IsClassNode(node);
  if (!percentageOf || (!done && !IsVirtualNode(node))) return;
  for (Node* parent = node->Parent(); IsCheckItem(parent); parent = parent->Parent()) {
    const auto percentage = percentageOf(parent);
    WritePercentage(parent, percentage);
    if (done && percentage != 100) return;
    SetNodeKind(parent, done ? nkClass : nkVirtual);
  }
}

// The editor may show a title that isn't stored yet: it gets the new kind too.
void ShowKindInEditor(const Document& document, TNodeKind before) {
  if (!IsEditingTitle(document)) return;
  TreeView& view = *PaneOf(document).view;
  std::string text = view.EditText();
  const size_t at = text.find(NodeKindSuffixes[before]), caret = view.EditSelectionStart();
  if (at == std::string::npos) return;
  text.replace(at, NodeKindSuffixes[before].size(), NodeKindSuffixes[document.tree.Selected()->rec.kind]);
  view.SetEditText(text);
  view.SelectEditText(std::min(caret, text.size()), 0);
}

struct KindItem {
  std::string_view variant;
  TNodeKind kind;
};
constexpr KindItem kKindItems[] = {
    {"class", nkClass}, {"func", nkFunc}, {"virtual", nkVirtual}, {"in", nkIn}, {"out", nkOut}, {"inout", nkInOut},
};

void ChangeNodeKindCommand(Command& command) {
  const auto* row = RowOf(kKindItems, command);
  if (!row) return;
  const bool isRecursive = command.value == "all";
  Document& document = FocusedDocument();
  const TNodeKind before = document.tree.Selected()->rec.kind;
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  SetMark(document, nullptr);
  {
    const TreeEdit edit(document, Reason::Replacing);
    Percentage percentageOf(document.tree);
    for (Node* top : nodes) {
      if (isRecursive) {
        // From below, so that each parent counts what its children have become.
        const Node* end = top->NextOutside();
        std::vector<Node*> branch;
        for (Node* node = top; node != end; node = node->Next()) branch.push_back(node);
        for (Node* node : std::views::reverse(branch)) {
          if (node->Parent()) ApplyNodeKind(node, row->kind, percentageOf);
        }
      } else if (top->Parent()) {
        ApplyNodeKind(top, row->kind, percentageOf);
      }
    }
    if (!isRecursive) {
      const auto open = std::ranges::find_if(nodes, IsVirtualNode);
      TellParents(open == nodes.end() ? nodes.back() : *open, percentageOf);
    }
  }
  ShowKindInEditor(document, before);
}
const CommandEntry changeNodeKindCommand{"ChangeNodeKindCommand", ChangeNodeKindCommand};

void MakeExpandedNodesVirtual(Command&) {
  Document& document = FocusedDocument();
  Node* top = document.tree.Selected();
  const TreeEdit edit(document, Reason::Replacing);
  Percentage percentageOf(document.tree);
  const Node* end = top->NextOutside();
  for (Node* node = top->Next(); node != end; node = node->Next()) {
    if (!node->expanded) continue;
    ApplyNodeKind(node, nkVirtual, percentageOf);
    TellParents(node, percentageOf);
  }
}
const CommandEntry makeExpandedNodesVirtual{"MakeExpandedNodesVirtual", MakeExpandedNodesVirtual};

}  // namespace

static bool SaysWhatItsTasksSay(const Node* row) {
  if (!IsCheckItem(row)) return false;
  const Tree& tree = row->Owner();
  const Document* document = tree.OwnDocument();
  return document && &document->tree == &tree && IsTextLanguage(GetTreeLanguage(tree)) && !HasManualCheckNode(tree);
}

void TickGroups() {
  // Each tells the one around it.
  for (auto groups = TakeChangedGroups(); !groups.empty(); groups = TakeChangedGroups()) {
    for (const auto& [row, lostTask] : groups) {
      if (!SaysWhatItsTasksSay(row)) continue;
      const auto done = GetCheckedPercentage(row);
      if (!done && !lostTask) continue;
      if (IsPercentage(GetNodeHeadText(row))) SetNodeHead(row, done ? std::to_string(*done) + "%" : "");
      const TNodeKind kind = done == 100 ? nkClass : nkVirtual;
      if (done && row->rec.kind != kind) SetNodeKind(row, kind);
    }
  }
}
