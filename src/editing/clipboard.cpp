#include "editing/clipboard.h"

#include <algorithm>
#include <unordered_map>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/words.h"
#include "document/backups.h"
#include "document/higher_folders.h"
#include "editing/class_rows.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/moved_names.h"
#include "outline/next_line.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/shown_rows.h"
#include "outline/trust.h"
#include "platform/memo.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

// Which of the copied nodes were expanded, to be restored where they are pasted.
struct Folds {
  std::string firstName;
  std::vector<bool> expanded;
};
Folds copiedFolds;
std::string copiedNodes;               // as the clipboard gives them back
std::vector<std::string> copiedPages;  // of each copied row, empty for those that have none

// No page when they came from several, or from an outline without a folder.
void PutNodesOnClipboard(const std::string& text, const TextOrigins& strangers, const PageOfNodes& from,
                         const std::vector<std::string>& pages = {}) {
  SetClipboardText(text, strangers, from.outline.empty() ? "" : from.outline + "\n" + from.folder);
  copiedNodes = ClipboardText();
  copiedPages = pages;
}

// Another copy of this program may have put them there.
PageOfNodes PageOfClipboard() {
  const std::string page = ClipboardPage();
  const TextPair parts = SplitAt(page, "\n");
  return {std::string(parts.before), std::string(parts.after)};
}

// Another page can have the name that one gets in its new place.
std::vector<std::string> PagesOf(const std::vector<Node*>& nodes) {
  const Document& document = DocumentOf(nodes.front());
  const bool havePages = std::ranges::any_of(nodes, [](Node* node) { return FindBelow(node, IsFolderNode); });
  const bool isCopy = OriginOf(document).fileName != document.fileName;  // a backup, which writes none
  if (!havePages || isCopy || !IsTextLanguage(document.language) || !Higher().pagesOf) return {};
  std::unordered_map<const Node*, std::string> files;
  for (const FormerPage& page : Higher().pagesOf(document)) files.emplace(page.row, page.file);
  std::vector<std::string> pages;
  for (const Node* top : nodes) {
    const Node* const end = top->NextOutside();
    for (const Node* node = top; node != end; node = node->Next()) pages.push_back(files[node]);
  }
  return pages;
}

Folds FoldsOf(const std::vector<Node*>& nodes) {
  Folds folds{nodes.front()->rec.name, {}};
  for (const Node* top : nodes) {
    const Node* end = top->NextOutside();
    for (const Node* node = top; node != end; node = node->Next()) folds.expanded.push_back(node->expanded);
  }
  return folds;
}

// Nodes from elsewhere come open.
void RestoreFolds(const std::vector<Node*>& nodes, const Folds& folds) {
  if (nodes.empty()) return;
  Node* node = nodes.front();
  if (!folds.expanded.empty() && node->rec.name == folds.firstName) {
    for (const bool expanded : folds.expanded) {
      if (!node) return;
      expanded ? node->Owner().Expand(node) : node->Owner().Collapse(node);
      node = node->Next();
    }
    return;
  }
  const Node* end = nodes.back()->NextOutside();
  for (; node != end; node = node->Next()) SetExpanded(node, node->HasChildren());
}

// That of another program becomes rows which write it, and do nothing else.
void NoteSource(Document& document) {
  if (ClipboardOrigins()) TextToPaste(document);
}

struct MemoItem {
  std::string_view item;
  void (Memo::*usual)();  // what the panel does itself
};
constexpr MemoItem kMemoItems[] = {
    {"PopCopy", &Memo::Copy}, {"ComItemDelete", &Memo::Cut}, {"ComPaste2", &Memo::Paste}};

}  // namespace

PageOfNodes PageOf(const Node* node) {
  const Document& document = DocumentOf(node);
  if (!document.hasFolder) return {};
  return {OriginOf(document).fileName, FolderOfLinks(node->Parent())};
}

void LeadOn(const std::vector<Node*>& nodes, const PageOfNodes& from) {
  if (nodes.empty() || from.outline.empty()) return;
  Document& document = DocumentOf(nodes.front());
  MoveNames(nodes, from.outline, OriginOf(document).fileName, true, from.folder);
  document.hasFolder = true;
}

void CopyText(const Document& document, std::string_view text) { SetClipboardText(text, StrangersIn(document)); }

TextOrigins OriginsOfShown(const Control& control) {
  for (const TabPage& slot : TextPages) {
    if (slot.memo == &control) return OriginsOf(slot);
  }
  if (control.Name() == kAddressBox) return std::nullopt;  // which names a page
  const auto shows = [&](const Document& document) { return PaneOf(document).viewName == control.Name(); };
  const auto tree = std::ranges::find_if(Documents, shows);
  return StrangersIn(tree == Documents.end() ? MainDocument() : *tree);
}

// Rows are made of such a text as of one from another program: it can have come from there. In a line the user's own
// words bring no question.
static std::string ownWords;

void CopyWords(std::string_view text) {
  const Control* const control = FocusedControl();
  const TextOrigins origins = control ? OriginsOfShown(*control) : std::nullopt;
  ownWords = origins && origins->empty() ? text : "";
  SetClipboardText(text);
}

static TextOrigins OriginsOfLine(const std::string& text) {
  return text == ownWords ? std::vector<std::string>() : ClipboardOrigins();
}

std::string TextToPaste(Document& document) {
  std::string text = ClipboardText();
  NoteTextTakenIn(document, text, ClipboardOrigins());
  return text;
}

// Who copies a cell or a whole line gets its end, too.
static std::string WithoutLineEnd(std::string text) {
  while (text.ends_with('\n')) text.pop_back();
  return text;
}

std::string LineToPaste() {
  const std::string text = ClipboardText();
  NoteTyped(text, OriginsOfLine(text));
  return WithoutLineEnd(text);
}

void NotePastedLine(std::string_view line) {
  const Control* const field = FocusedControl();
  const bool isAddress = field && field->Name() == kAddressBox;
  if (isAddress || !Contains(line, "_")) return;  // it names no row that wants anything
  const std::string plain = WithLineBreaks(line);
  const auto note = [&](const std::string& copied, const TextOrigins& origins) {
    const std::string text = WithoutLineEnd(WithLineBreaks(copied));
    size_t start = plain.find(text), end = start + text.size();
    if (text.empty() || start == plain.npos) return;
    while (start > 0 && IsPartOfName(plain[start - 1])) --start;  // a name can come in pieces
    while (end < plain.size() && IsPartOfName(plain[end])) ++end;
    NoteTyped(plain.substr(start, end - start), origins);
  };
  note(ClipboardText(), OriginsOfLine(ClipboardText()));
  note(SelectionText(), SelectionOrigins());
}

void NotePasted(Document& document, std::string_view text) {
  NoteWordsTakenIn(document, text,
                   text == ClipboardText()   ? ClipboardOrigins()
                   : text == SelectionText() ? SelectionOrigins()
                                             : TextOrigins());
}

void CopyNodes(const std::vector<Node*>& nodes, bool visibleOnly) {
  copiedFolds = visibleOnly ? Folds() : FoldsOf(nodes);
  PutNodesOnClipboard(TextOfNodes(nodes, visibleOnly), StrangersIn(DocumentOf(nodes.front())), PageOf(nodes.front()),
                      visibleOnly ? std::vector<std::string>() : PagesOf(nodes));
}

void AddNodesToClipboard(const std::vector<Node*>& nodes, bool withSubtrees) {
  std::string text = ClipboardText();
  TextOrigins strangers = text.empty() ? std::vector<std::string>() : ClipboardOrigins();
  for (const std::string& each : StrangersIn(DocumentOf(nodes.front()))) {
    if (strangers) strangers->push_back(each);
  }
  const int level = nodes.front()->Level();
  const int first = text.empty() ? level : static_cast<int>(std::min(text.find_first_not_of('\t'), text.size()));
  const PageOfNodes page = PageOf(nodes.front());
  const PageOfNodes from = text.empty() || PageOfClipboard() == page ? page : PageOfNodes();
  if (!text.empty() && !text.ends_with('\n')) text += '\n';
  if (withSubtrees) {
    text += TextOfNodes(nodes, false, first - level);
  } else {
    for (const Node* node : nodes) AppendNodeLine(text, node, first);
  }
  PutNodesOnClipboard(text, strangers, from);
}

bool GoOnWithClipboard(Document& document, Place place) {
  const std::string text = ClipboardText();
  if (text == copiedNodes || !Higher().goOnWithSource(document, place, text)) return false;
  NoteSource(document);
  return true;
}

// Of the same outline they can be rows that were cut out, and bring their pages back.
static void TakeIn(const std::vector<Node*>& nodes, const PageOfNodes& from, const std::vector<std::string>& pages) {
  if (nodes.empty()) return;
  LeadOn(nodes, from);
  Document& document = DocumentOf(nodes.front());
  const bool isSame = from.outline == OriginOf(document).fileName;
  const Node* row = nodes.front();
  for (size_t i = 0; isSame && row && i < pages.size(); ++i, row = row->Next()) {
    if (!pages[i].empty()) document.before.formerPages.emplace(row, pages[i]);
  }
  NoteArrival(nodes, isSame ? CombinePath(FolderOf(from.outline), from.folder) : "", !isSame && !from.outline.empty());
}

static std::vector<Node*> PasteSource(Place place, Node* anchor) {
  const std::string text = ClipboardText();
  // A node may be called "operator= ()" or "export default ()".
  return text != copiedNodes ? Higher().enterSource(place, anchor, text) : std::vector<Node*>();
}

std::vector<Node*> PasteNodes(Place place, Node* anchor) {
  NoteRowsChange(LinePlace{place, anchor}.Parent());
  if (std::vector<Node*> rows = PasteSource(place, anchor); !rows.empty()) {
    NoteSource(DocumentOf(anchor));
    return rows;
  }
  const std::string text = TextToPaste(DocumentOf(anchor));
  if (std::vector<Node*> rows = AddCells(place, anchor, text); !rows.empty()) return rows;
  std::vector<Node*> nodes = InsertTabbedText(place, anchor, text);
  TakeIn(nodes, PageOfClipboard(), text == copiedNodes ? copiedPages : std::vector<std::string>());
  RestoreFolds(nodes, copiedFolds);
  return nodes;
}

std::vector<Node*> CopyNodesTo(Place place, Node* anchor, const std::vector<Node*>& nodes) {
  const std::string text = TextOfNodes(nodes);
  NoteTextTakenIn(DocumentOf(anchor), text, StrangersIn(DocumentOf(nodes.front())));
  std::vector<Node*> copies = InsertTabbedText(place, anchor, text);
  TakeIn(copies, PageOf(nodes.front()), PagesOf(nodes));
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
