// The commands that turn a selection into source text, and source text into parts of the outline.
#include <algorithm>

#include "base/html_text.h"
#include "base/line_marks.h"
#include "base/text.h"
#include "document/higher_folders.h"
#include "document/language.h"
#include "editing/clipboard.h"
#include "editing/comments.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "outline/file_lines.h"
#include "outline/next_line.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/option.h"
#include "srcgen/driver.h"
#include "srcgen/whole_statement.h"

namespace {

struct SourceItem {
  std::string_view variant;
  TabPage* (*page)() = nullptr;  // null: the clipboard
  bool following = false;
};
constexpr SourceItem kSourceItems[] = {
    {"copy"},
    {"edit-panel", [] { return &EditPanel(); }},
    {"copy-following", nullptr, true},
    {"edit2-panel", [] { return &Edit2Panel(); }},
    {"shown-panel", ActiveTextPage},
};

// In place: as the whole source holds them, a method of C++ within its class.
std::string SourceOf(Document& document, const std::vector<Node*>& nodes, Target target = Target::Clipboard,
                     bool inPlace = false) {
  Node* first = nodes.front()->Parent() ? nodes.front() : nodes.front()->FirstChild();
  if (!first) return {};
  Node* last = nodes.back()->LastDescendant();
  const auto write = [&] {
    return inPlace ? GenerateInPlace(document, first, last) : GenerateRangeToText(document, first, last, target);
  };
  // An operand stands in the line of the statement that takes it; a class can also be an empty one of its own.
  Node* const statement = ResolveStatementNode(first);
  const bool isOperand = nodes.size() == 1 && document.tree.IsBefore(last, statement);
  if (isOperand && (!IsClassNode(first) || Trim(write()).empty())) {
    first = statement;
    last = statement->LastDescendant();
  }
  std::string text = write();
  const bool areWords = IsTextLanguage(document.language) && IsTextLanguage(LanguageBelow(nodes.front()));
  return areWords && option::DeleteHtmlTags ? StripTagsAndNoteMarks(text) : text;
}

std::string AsNodeText(std::string_view text) {
  return EncodeLineBreaks(KeepLineMarkWords(text.substr(0, text.find_last_not_of('\n') + 1)));
}

std::vector<Node*> NodesFor(Document& document, bool following) {
  if (following && !MarkFits(document, Shape::Siblings)) return SiblingsFrom(document.tree.Selected());
  return TakeOperand(document).nodes;
}

void CopyRangeSourceToClipboard(Command& command) {
  const SourceItem* row = RowOf(kSourceItems, command);
  if (!row) return;
  Document& document = FocusedDocument();
  const std::string text = SourceOf(document, NodesFor(document, row->following));
  if (!row->page) return SetClipboardText(text);
  TabPage* slot = row->page();
  if (!slot || !slot->memo) return;
  if (!MayReplaceText(*slot)) return;
  PutText(*slot, text);
  NoteShown(*slot);
  ActivatePage(slot->name);
}
const CommandEntry copyRangeSourceToClipboard{"CopyRangeSourceToClipboard", CopyRangeSourceToClipboard};

void InsertSourceIntoPanel(Command& command) {
  const SourceItem* row = RowOf(kSourceItems, command);
  const TabPage* slot = row && row->page ? row->page() : nullptr;
  if (!slot || !slot->memo) return;
  Document& document = MainDocument();
  const size_t start = slot->memo->SelectionStart();
  const std::string source = SourceOf(document, NodesFor(document, false), Target::Panel);
  slot->memo->ReplaceSelection(source);
  ActivatePage(slot->name);
  if (!option::AlignIndentOnInsertSrcToEditPanel || source.empty()) return;
  slot->memo->Select(start, slot->memo->SelectionStart() - start);
  RunItem("AlignIndent");
  slot->memo->Select(slot->memo->SelectionStart() + slot->memo->SelectionLength());
}
const CommandEntry insertSourceIntoPanel{"InsertSourceIntoPanel", InsertSourceIntoPanel};

// The nodes become the source that they stand for.
void TurnIntoPart(Command& command) {
  Document& document = FocusedDocument();
  if (&document == &WorkDocument() || !document.tree.Selected()->Parent() || IsEditingTitle(document)) return;
  const std::vector<Node*> nodes = NodesFor(document, command.variant == "following");
  std::string names;
  for (const Node* node : nodes) names.append(names.empty() ? "" : "/").append(node->rec.name);
  const std::string source = AsNodeText(SourceOf(document, nodes, Target::Clipboard, true));
  const TreeEdit edit(document, Reason::Replacing);
  Node* part = CreateNode(Place::Before, nodes.front(), "_part ()", names.append(kHeadBodySeparator).append(source));
  CopyNodes(nodes);
  document.tree.Select(part);
  EraseNodes(nodes);
}
const CommandEntry turnIntoPart{"TurnIntoPart", TurnIntoPart};

// What a page or a scene begins with tells the language of an empty document.
void TakeLanguageFrom(std::string_view text) {
  if (text.starts_with("#VRML V2.0 utf8")) SetTreeLanguage(kVRML);
  if (StartsWithNoCase(text, "<html>")) SetTreeLanguage(kHTML);
}

void ImbedClipboard(Command& command) {
  Document& document = FocusedDocument();
  const std::string text = ClipboardText();
  if (text.empty()) return;
  Node* selected = document.tree.Selected();
  Place place = command.variant == "child" ? Place::LastChild : Place::After;
  const TreeEdit edit(document, Reason::Inserting);
  if (place == Place::After && document.tree.Count() < 2) {
    TakeLanguageFrom(text);
    selected = CreateNode(Place::LastChild, selected, "_note ()", CommentedOutToday());
    place = Place::LastChild;
  }
  document.tree.MakeVisible(CreateNode(place, selected, "_part ()", "%% " + AsNodeText(text)));
}
const CommandEntry imbedClipboard{"ImbedClipboard", ImbedClipboard};

// Lines become nodes, a level for each dash or tab that they begin with.
std::vector<Node*> AddListBehind(Node* node, const std::string& list, bool areWords) {
  std::string text;
  for (const std::string& line : Lines(list)) {
    const size_t level = std::min(line.find_first_not_of("-\t"), line.size());
    const std::string_view name = Trim(std::string_view(line).substr(level));
    if (name.empty()) continue;
    text.append(level, '\t').append(areWords ? TitleOfWords(node, name) + " ()" : std::string(name)).append("\n");
  }
  const std::vector<Node*> nodes = InsertTabbedText(Place::After, node, text);
  for (Node* each : nodes) ApplyExpandState(each, true);
  if (!nodes.empty()) node->Owner().Select(nodes.front());
  return nodes;
}

void ListIntoNodes(Command&) {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  if (!NodeNamed{"_text"}(node) || !IsTextLanguage(document.language)) return;
  const TreeEdit edit(document, Reason::Replacing);
  const std::vector<Node*> rows = AddListBehind(node, DecodeLineBreaks(GetNodeBodyText(node)), HoldsWords(node));
  if (rows.empty()) return;
  MoveNodes(SiblingsFrom(node->FirstChild()), Place::LastChild, rows.back());
  ApplyExpandState(rows.back(), true);
  EraseNode(node);
}
const CommandEntry listIntoNodes{"ListIntoNodes", ListIntoNodes};

// In a page they are texts, but for those that name an element.
void AddLinesOfPage(Node* selected, const std::string& lines, bool areWords) {
  Node* last = selected;
  for (const std::string& line : Lines(lines)) {
    if (Trim(line).empty()) continue;
    if (areWords) {
      last = CreateTextNode(Place::After, last, line, kPlainText);
      continue;
    }
    const std::vector<Node*> rows = Higher().enterSource(Place::After, last, line);
    last = rows.empty() ? CreateNode(last->Parent() ? Place::After : Place::LastChild, last, Trim(line)) : rows.back();
  }
  last->Owner().Select(last);
}

void PanelLinesIntoNodes(Command&) {
  const TabPage* slot = FindTextPage(ActivePage());
  if (!slot || !slot->memo) return;
  const std::string selected = slot->memo->SelectedText(), lines = selected.empty() ? slot->memo->Text() : selected;
  Document& document = MainDocument();
  Node* const node = document.tree.Selected();
  NoteTextTakenIn(document, lines);
  const bool areWords = ShowsPlainText(*slot);
  const TreeEdit edit(document, Reason::Inserting);
  if (const LinePlace at = PlaceBehind(node); !lines.empty() && HoldsFileLines(at.Parent(), lines))
    return document.tree.Select(CreateFileLines(at.place, at.anchor, lines).front());
  IsMarkupLanguage(GetNodeLanguage(node)) ? AddLinesOfPage(node, lines, areWords)
                                          : void(AddListBehind(node, lines, areWords));
}
const CommandEntry panelLinesIntoNodes{"PanelLinesIntoNodes", PanelLinesIntoNodes};

}  // namespace
