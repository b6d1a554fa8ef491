#include "editing/events.h"

#include "document/backups.h"
#include "document/higher_folders.h"
#include "document/load.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/placeholders.h"
#include "outline/trust.h"
#include "platform/clock.h"
#include "platform/memo.h"
#include "platform/simple_controls.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

int stamp = 0;

// These show what they refer to as soon as they are selected, unless a stranger wrote them.
bool RefersElsewhere(const Document& document, const Node* node) {
  if (!node->Parent()) return false;
  return &document == &LinkDocument() || (&document == &WorkDocument() && IsPictureOrMediaPartNode(node)) ||
         IsRefNode(node);
}

bool NamesPageOrFile(const Node* node) { return IsUrlBodyNode(node) || NodeBodyFileExists(node); }

bool HoldsProgram(const Node* node) {
  const std::string& name = node->rec.name;
  return name == "_script" || name == "_prescript" || name == "_postscript" ||
         (name == "_text" && !GetNodeHeadText(node).empty());
}

// A program that works on the document's file finds it saved, and the tree shows what became of it.
void RunNode(Document& document, Node* node) {
  const bool reloads = IsExcludedNode(node) || (node->rec.signs & nsSync);
  if ((reloads || NamesCurrentFile(GetNodeHeadText(node))) && document.Modified() && !SaveDocument()) return;
  const auto index = static_cast<int>(document.tree.IndexOf(node));
  Higher().runNode(document, node);
  if (reloads) LoadDocument(document, std::string(document.fileName), {.index = index});
}

void OpenSideNode(Document& document, Node* node) {
  if ((&document == &LinkDocument() && NamesPageOrFile(node)) || IsMediaFileName(GetNodeHeadText(node))) {
    OpenNodeTarget(document, node);
  } else if (IsWordTree(document.fileName) && document.tree.Count() > 1) {
    Higher().lookUp(node->rec.name);
  } else if (document.tree.Count() < 2 || !GetNodeBodyText(node).empty()) {
    OpenTextPage(document);
  }
}

}  // namespace

int SelectionStamp() { return stamp; }
void NoteActivity() { ++stamp; }

void HandleTreeChange(Document& document) {
  if (Busy::WithAny()) return;
  ++stamp;
  CountEditEvent();
  if (&document == &MainDocument()) CommitNodeTextEdit();
  Node* node = document.tree.Selected();
  ShowNodeText(document, node);
  if (RefersElsewhere(document, node) && !Busy::With(Reason::StartingUp) && IsTrusted(document)) {
    const Modifiers keys = HeldKeys();
    if (&document == &LinkDocument() && IsWordTree(document.fileName)) {
      if (!keys.ctrl && !keys.shift) Higher().lookUp(node->rec.name);
    } else if (&document != &LinkDocument() || NamesPageOrFile(node)) {
      OpenNodeTarget(document, node);
    }
  }
  if (Caption().showsNodeName || option::DispCaptionSrc) UpdateWindowTitle();
}

bool OpenNodeTarget(Document& document, Node* node) {
  return node->Parent() && (Higher().showMedia(document, node) || Higher().openTarget(document, node));
}

void OpenTextPage(const Document& document) {
  const TabPage* slot = PaneOf(document).text;
  if (!slot || !slot->memo) return;
  ActivatePage(slot->name);
  slot->memo->Focus();
}

bool OpenSelectedNode(Document& document) {
  Node* node = document.tree.Selected();
  if (&document != &MainDocument()) {
    OpenSideNode(document, node);
    return true;
  }
  const Modifiers keys = HeldKeys();
  const std::string& name = node->rec.name;
  if ((keys.ctrl || keys.shift) && (name.empty() || name == "_" || name == "_text")) {
    SetNodeName(node, name == "_" ? "_text" : "_");
  } else if (IsRefNode(node) && OpenNodeTarget(document, node)) {
    return true;
  }
  if (option::EditByDoubleClick) return RunItem("MenuEdit2");
  if (option::DispSrcByDoubleClick) return RunItem("GoToCurrentLine");
  if (!option::EditCommentByDoubleClick) return false;
  OpenTextPage(document);
  UpdateWindowTitle();
  return true;
}

void NameNodeForText() {
  Document& main = MainDocument();
  Node* node = main.tree.Selected();
  if (!node->rec.name.empty() || TextPanel().memo->ReadOnly()) return;
  SetNodeName(node, "_text");
  if (main.fileName == TemplatePath("Memo.pat")) SetNodeHead(node, FormatDate(Now(), "yyyy/mm/dd hh:nn:ss"));
  UpdateNodeImage(node);
  RefreshNodeTexts();
}

void OpenFromStatusBar() {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  const auto* chart = Find<CheckBox>("ShowChartCheckBox");
  if (chart && chart->Checked() && !IsWordTree(document.fileName)) {
    const Modifiers keys = HeldKeys();
    if (document.tree.Count() > 1) Higher().showDiagram(keys.ctrl || keys.shift);
  } else if (!node->Parent()) {
    OpenSelectedNode(document);
  } else if (HoldsProgram(node)) {
    RunNode(document, node);
  } else if (IsWordTree(document.fileName)) {
    Higher().lookUp(node->rec.name);
  } else if (!OpenNodeTarget(document, node)) {
    OpenSelectedNode(document);
  }
}
