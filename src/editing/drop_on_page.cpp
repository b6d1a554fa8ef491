#include "base/encoding.h"
#include "base/paths.h"
#include "document/higher_folders.h"
#include "document/load.h"
#include "document/new_document.h"
#include "editing/drag.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "settings/caption.h"
#include "settings/lists.h"

namespace {

// The file of a part, if the page can show it.
std::string FileFor(std::string_view page, const Node* node) {
  if (!IsPartNode(node)) return {};
  const std::string file = ResolveBeside(DocumentOf(node), GetNodeHeadText(node));
  const bool fits = DocumentOnPage(page)        ? ExtensionOf(file) == ".pat"
                    : page == ImagePanel().name ? IsBmpOrJpegFileName(file)
                                                : FindWebPage(page) && IsBrowsableFileName(file);
  return fits && FileExists(file) ? file : std::string();
}

void CopyToDocument(const std::vector<Node*>& nodes, Document& target) {
  const Document& source = DocumentOf(nodes.front());
  const std::string text = TextOfNodes(nodes);
  const std::vector<std::string> strangers = StrangersIn(source);
  const int language = source.language;
  NewDocument(target, NewFileNameFor(source));
  NoteTextTakenIn(target, text, strangers);
  target.language = language;
  target.hasFolder = DocumentOf(nodes.front()).hasFolder;  // which is the same one
  const TreeEdit edit(target, Reason::Pasting);
  InsertTabbedText(Place::LastChild, target.tree.Root(), text);
  ApplyExpandState(target.tree.Root(), true);
}

// An outline without changes is shown as its file has it.
std::string TextToShow(const std::vector<Node*>& nodes) {
  const Document& source = DocumentOf(nodes.front());
  if (!nodes.front()->Parent() && !source.Modified()) {
    if (const auto bytes = ReadFile(source.fileName)) return TextFromFile(*bytes);
  }
  return TextOfNodes(nodes);
}

}  // namespace

bool MayDropOnPage(std::string_view page) {
  const Node* node = DraggedNode();
  if (!node) return false;
  const Document* target = DocumentOnPage(page);
  // The text panel shows the node itself: its note would give way to it.
  if (page == TextPanel().name && &DocumentOf(node) == &MainDocument()) return false;
  return target ? target != &DocumentOf(node) : FindTextPage(page) || !FileFor(page, node).empty();
}

void DropOnPage(std::string_view page) {
  if (!MayDropOnPage(page)) return;
  const std::string file = FileFor(page, DraggedNode());
  Document* target = DocumentOnPage(page);
  if (target && !CanReplaceDocument(*target)) return;
  if (!file.empty()) {
    if (target) {
      LoadDocument(*target, file);
    } else {
      Higher().showInPage(std::string(page), file);
      if (page == ImagePanel().name) AddRecentImageFile(file, FileNameOf(file));
    }
  } else if (target) {
    CopyToDocument(DraggedNodes(), *target);
  } else {
    TabPage& text = *FindTextPage(page);
    if (text.memo->ReadOnly()) return;
    BackUpText(text);
    PutText(text, TextToShow(DraggedNodes()));
    text.memo->Focus();
  }
  ActivatePage(page);
  UpdateWindowTitle();
}
