#include "editing/events.h"

#include "base/text.h"
#include "document/load.h"
#include "document/openers.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/file_tests.h"
#include "outline/markup_tests.h"
#include "outline/node_setters.h"
#include "outline/node_tests.h"
#include "outline/node_text.h"
#include "outline/pictures.h"
#include "outline/placeholders.h"
#include "outline/tree_tests.h"
#include "platform/clock.h"
#include "platform/memo.h"
#include "platform/simple_controls.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

int stamp = 0;

// These show what they refer to as soon as they are selected.
bool RefersElsewhere(const TreeContext& context, const Node* node) {
  if (!node->Parent()) return false;
  return &context == &LinkTree() || (&context == &WorkTree() && IsPictureOrMediaPartNode(node)) || IsRefNode(node);
}

void LookUp(const std::string& word) {
  if (Openers().lookUp) Openers().lookUp(word);
}

bool NamesPageOrFile(const Node* node) { return IsUrlBodyNode(node) || NodeBodyFileExists(node); }

bool HoldsProgram(const Node* node) {
  const std::string& name = node->rec.name;
  return name == "_script" || name == "_prescript" || name == "_postscript" ||
         (name == "_text" && !GetNodeHeadText(node).empty());
}

// A program that works on the document's file finds it saved, and the tree shows what became of it.
void RunNode(TreeContext& context, Node* node) {
  if (!Openers().runNode) return;
  const bool changesFile = IsExcludedNode(node);
  if ((changesFile || NamesCurrentFile(GetNodeHeadText(node))) && context.modified && !SaveDocument()) return;
  const bool reloads = changesFile || (node->rec.signs & nsSync);
  const auto index = static_cast<int>(context.tree.IndexOf(node));
  Openers().runNode(context, node);
  if (reloads) LoadDocument(context, std::string(context.fileName), {.index = index});
}

void OpenSideNode(TreeContext& context, Node* node) {
  if ((&context == &LinkTree() && NamesPageOrFile(node)) || IsMediaFileName(GetNodeHeadText(node))) {
    OpenNodeTarget(context, node);
  } else if (IsWordTree(context.fileName) && context.tree.Count() > 1) {
    LookUp(node->rec.name);
  } else if (context.tree.Count() < 2 || !GetNodeBodyText(node).empty()) {
    OpenTextPage(context);
  }
}

}  // namespace

int SelectionStamp() { return stamp; }

void HandleTreeChange(TreeContext& context) {
  if (Busy::WithAny()) return;
  ++stamp;
  CountEditEvent();
  if (&context == &MainTree()) CommitNodeTextEdit();
  Node* node = context.tree.Selected();
  ShowNodeText(context, node);
  if (RefersElsewhere(context, node) && !Busy::With(Reason::StartingUp)) {
    const Modifiers keys = HeldKeys();
    if (&context == &LinkTree() && IsWordTree(context.fileName)) {
      if (!keys.ctrl && !keys.shift) LookUp(node->rec.name);
    } else if (&context != &LinkTree() || NamesPageOrFile(node)) {
      OpenNodeTarget(context, node);
    }
  }
  if (Caption().showsNodeName) UpdateWindowTitle();
}

bool OpenNodeTarget(TreeContext& context, Node* node) {
  return node->Parent() && Openers().openTarget && Openers().openTarget(context, node);
}

void OpenTextPage(const TreeContext& context) {
  const MemoSlot* slot = FindMemoSlot(context.memoName);
  if (!slot || !slot->memo) return;
  ActivatePage(slot->pageName);
  slot->memo->Focus();
}

void OpenSelectedNode(TreeContext& context) {
  Node* node = context.tree.Selected();
  if (&context != &MainTree()) return OpenSideNode(context, node);
  const Modifiers keys = HeldKeys();
  const std::string& name = node->rec.name;
  if ((keys.ctrl || keys.shift) && (name.empty() || name == "_" || name == "_text")) {
    SetNodeName(node, name == "_" ? "_text" : "_");
  } else if (IsRefNode(node) && OpenNodeTarget(context, node)) {
    return;
  }
  OpenTextPage(context);
  UpdateWindowTitle();
}

void NameNodeForText() {
  TreeContext& main = MainTree();
  Node* node = main.tree.Selected();
  if (!node->rec.name.empty() || GetMemo(1)->ReadOnly()) return;
  SetNodeName(node, "_text");
  if (main.fileName == TemplatePath("Memo.pat")) SetNodeHead(node, FormatDate(Now(), "yyyy/mm/dd hh:nn:ss"));
  UpdateNodeImage(node);
  RefreshNodeTexts();
}

void OpenFromStatusBar() {
  TreeContext& context = FindFocusedTree();
  Node* node = context.tree.Selected();
  const auto* chart = Find<CheckBox>("ShowChartCheckBox");
  if (chart && chart->Checked() && !IsWordTree(context.fileName)) {
    const Modifiers keys = HeldKeys();
    if (context.tree.Count() > 1 && Openers().showDiagram) Openers().showDiagram(keys.ctrl || keys.shift);
  } else if (!node->Parent()) {
    OpenSelectedNode(context);
  } else if (HoldsProgram(node)) {
    RunNode(context, node);
  } else if (IsWordTree(context.fileName)) {
    LookUp(node->rec.name);
  } else if (!OpenNodeTarget(context, node)) {
    OpenSelectedNode(context);
  }
}
