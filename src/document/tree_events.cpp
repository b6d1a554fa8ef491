#include "document/tree_events.h"

#include "document/openers.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/file_tests.h"
#include "outline/markup_tests.h"
#include "outline/node_setters.h"
#include "outline/node_tests.h"
#include "outline/node_text.h"
#include "outline/tree_tests.h"
#include "platform/memo.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/panels.h"

namespace {

int stamp = 0;

bool IsMediaNode(const Node* node) {
  return IsImagePartNode(node) || IsRealMediaPartNode(node) || IsMediaPartNode(node);
}

// These show what they refer to as soon as they are selected.
bool RefersElsewhere(const TreeContext& context, const Node* node) {
  if (!node->Parent()) return false;
  return &context == &LinkTree() || (&context == &WorkTree() && IsMediaNode(node)) || IsRefNode(node);
}

void LookUp(const std::string& word) {
  if (Openers().lookUp) Openers().lookUp(word);
}

bool NamesPageOrFile(const Node* node) { return IsUrlBodyNode(node) || NodeBodyFileExists(node); }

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
