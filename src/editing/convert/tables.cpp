// Tables in an outline, "table", "tr" and "td", and the lists of items that hold the same: each turns into the other.
#include <algorithm>
#include <functional>
#include <utility>

#include "base/html_tags.h"
#include "base/japanese.h"
#include "base/languages.h"
#include "base/text.h"
#include "editing/clipboard.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "outline/label.h"
#include "outline/navigation.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/shown_rows.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/prompts.h"

namespace {

bool IsCalled(const Node* node, std::string_view name) {
  const std::string own = LowerCase(node->rec.name);
  return own == name || own.starts_with(std::string(name) + " ");
}
bool IsTableNode(const Node* node) {
  return (node->rec.kind == nkFunc || node->rec.kind == nkVirtual) && IsCalled(node, "table");
}

bool IsItem(const Node* node) { return node->rec.name.empty() || IsItemNode(node); }

// All that a value of an item says.
std::string ValueText(const Node* value) {
  std::string text = TextSaysTitle(value) ? "" : value->rec.name;
  for (const std::string& more : {IsMarkedPlain(value) ? "" : GetNodeHeadText(value), BodyElsewhere(value)}) {
    if (!more.empty()) text.append(text.empty() ? "" : kLineMark).append(more);
  }
  return text;
}

// Items with as many values as the one before them share its table.
void ConvertItemsToTable(Tree& tree, Node* first) {
  Node* table = nullptr;
  size_t columns = 0;
  std::vector<Node*> converted;
  for (Node* item : SiblingsFrom(first)) {
    if (!IsItem(item)) continue;
    if (!table || item->ChildCount() != columns) {
      columns = item->ChildCount();
      table = table ? CreateNode(Place::After, table, "table ()") : CreateNode(Place::Before, first, "table ()");
    }
    converted.push_back(item);
    if (!item->HasChildren()) continue;
    Node* row = CreateNode(Place::LastChild, table, "tr ()");
    for (Node* value = item->FirstChild(); value; value = value->NextSibling()) {
      // A nested list or table below it moves along.
      MoveNodes(SiblingsFrom(value->FirstChild()), Place::LastChild,
                CreateNode(Place::LastChild, row, "td ()", std::string(kHeadBodySeparator) + ValueText(value)));
    }
  }
  EraseNodes(converted);
  SetExpanded(table, true);
  tree.Select(table);
}

bool IsRow(const Node* node) { return IsCalled(node, "tr"); }
bool IsCell(const Node* node) { return IsCalled(node, "td") || IsCalled(node, "th"); }

// A table goes with its rows. Whatever else stands in it stays.
void AddConverted(Node* table, std::vector<Node*>& converted) {
  const auto isWhole = [](const Node* row) { return IsRow(row) && AllChildren(row, IsCell); };
  if (AllChildren(table, isWhole)) return converted.push_back(table);
  for (Node* row = table->FirstChild(); row; row = row->NextSibling()) {
    if (isWhole(row)) {
      converted.push_back(row);
      continue;
    }
    for (Node* cell = IsRow(row) ? row->FirstChild() : nullptr; cell; cell = cell->NextSibling()) {
      if (IsCell(cell)) converted.push_back(cell);
    }
  }
}

void ConvertTableToItems(Tree& tree, Node* first) {
  std::vector<Node*> converted;
  Node* firstItem = nullptr;
  for (Node* table : SiblingsFrom(first)) {
    if (!IsTableNode(table)) continue;
    bool hasItems = false;
    for (Node* row = table->FirstChild(); row; row = row->NextSibling()) {
      Node* item = nullptr;
      for (Node* cell = IsRow(row) ? row->FirstChild() : nullptr; cell; cell = cell->NextSibling()) {
        if (!IsCell(cell)) continue;
        if (!item) item = CreateNode(Place::Before, table, " ()");
        if (!firstItem) firstItem = item;
        const std::string body = GetNodeBodyText(cell);
        const TextPair lines = SplitAt(body, kLineMark);
        MoveNodes(SiblingsFrom(cell->FirstChild()), Place::LastChild,
                  CreateTitledNode(Place::LastChild, item, lines.before, lines.after));
      }
      if (!item) continue;
      SetExpanded(item, true);
      hasItems = true;
    }
    if (hasItems) AddConverted(table, converted);
  }
  if (firstItem) tree.Select(firstItem);
  EraseNodes(converted);
}

// The selected table or item and those behind it, else the first of the tree.
void ToggleTableAndItems(Command&) {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  const auto fits = [](const Node* each) {
    const bool isRule = IsStyleSheetLanguage(GetNodeLanguage(each));  // "table" in the skin of a page
    return each->Parent() && (IsTableNode(each) || IsItem(each)) && !isRule;
  };
  if (!fits(node)) {
    for (node = document.tree.Root()->Next(); node && !fits(node);) node = node->Next();
  }
  if (!node) return;
  const TreeEdit edit(document, Reason::Replacing);
  IsTableNode(node) ? ConvertTableToItems(document.tree, node) : ConvertItemsToTable(document.tree, node);
}
const CommandEntry toggleTableAndItems{"ToggleTableAndItems", ToggleTableAndItems};

// Each node with what stands below it becomes the content of a cell. Those that find no place stay behind the table.
void MakeTableFromSiblings(const std::vector<Node*>& nodes, size_t rows, size_t columns) {
  Document& document = DocumentOf(nodes.front());
  if (document.pageStyle == PageStyle::HelpFromLink) document.pageStyle = PageStyle::Html;
  const TreeEdit edit(document, Reason::Moving);
  Node* table = CreateNode(Place::Before, nodes.front(), "table ()");
  Node* row = nullptr;
  for (size_t i = 0; i < std::min(nodes.size(), rows * columns); ++i) {
    if (i % columns == 0) row = CreateNode(Place::LastChild, table, "tr ()");
    MoveNodes({nodes[i]}, Place::LastChild, CreateNode(Place::LastChild, row, "td ()", "valign=\"top\""));
  }
  FoldSubtree(table, true);
  document.tree.Select(table);
}

void ConvertToTable(Command&) {
  Document& document = MainDocument();
  if (!MarkFits(document, Shape::Siblings)) return;
  const size_t count = SiblingsBetween(document.marked, document.tree.Selected()).size();
  const auto answer = AskForText(Say("行数,列数", "Rows, columns"), std::to_string((count + 1) / 2) + ", 2");
  if (!answer || !MarkFits(document, Shape::Siblings)) return;
  const std::string typed = ToHalfWidth(*answer);
  const TextPair size = SplitAt(typed, ",");
  const int rows = ToNumber(Trim(size.before)).value_or(0), columns = ToNumber(Trim(size.after)).value_or(0);
  if (rows > 0 && columns > 0) MakeTableFromSiblings(TakeOperand(document).nodes, rows, columns);
}
const CommandEntry convertToTable{"ConvertToTable", ConvertToTable};

// --- The rows of a table as lines of text, which a spreadsheet takes

// What a page shows of it: "<b>" for "&lt;b>". What holds elements stays as it is.
std::string WordsOfCell(const Node* cell) {
  std::string text = DecodeLineBreaks(GetNodeBodyText(cell));
  if (WithoutTags(text, '\n') != text) return text;
  for (const auto& [written, sign] : {std::pair("&lt;", "<"), {"&gt;", ">"}, {"&#91;", "["}, {"&amp;", "&"}})
    text = ReplaceAll(text, written, sign);
  return text;
}

std::string CellText(const Node* cell) {
  if (IsNoteNode(cell)) return {};  // the others stay in their columns
  const Node* row = cell->Parent();
  const bool isCell = row && IsCell(cell) && IsRow(row), isValue = row && IsItem(row);
  if (!isCell && !isValue) return TextSaysTitle(cell) ? GetNodeBodyFirstLine(cell) : cell->rec.name;
  const std::string text = isCell ? WordsOfCell(cell) : DecodeLineBreaks(ValueText(cell));
  if (text.empty()) return cell->HasChildren() ? CellText(cell->FirstChild()) : "";
  const bool isQuoted = text.starts_with('"') || text.find_first_of("\t\n") != text.npos;
  return isQuoted ? "\"" + ReplaceAll(text, "\"", "\"\"") + "\"" : text;
}

// A row of a table or without a name holds its cells side by side, any other one each below the one before it.
std::string RowAsLine(const Node* row) {
  const bool isRow = row->rec.name.empty() || IsRow(row);
  std::string text;
  for (const Node* cell = isRow || (IsCell(row) && row->HasChildren()) ? row->FirstChild() : row; cell;) {
    text += CellText(cell);
    cell = isRow ? cell->NextSibling() : FindChild(cell, std::not_fn(IsNoteNode));
    if (cell) text += "\t";
  }
  return text;
}

void CopyRowsAsLines(Command&) {
  Document& document = FocusedDocument();
  const Node* first = document.tree.Selected();
  const Node* last = document.marked ? document.marked.Get() : first;
  if (document.tree.IsBefore(last, first)) std::swap(first, last);
  SetMark(document, nullptr);
  if (first == last && IsTableNode(first) && first->HasChildren()) {
    last = first->LastChild();
    first = first->FirstChild();
  }
  std::string text;
  for (const Node* row = first; row && !document.tree.IsBefore(last, row);
       row = IsCell(first) ? GetNextNodeAtSameDepth(row) : row->NextSibling()) {
    if (!IsNoteNode(row)) text += RowAsLine(row) + "\n";
  }
  CopyText(document, text);
}
const CommandEntry copyRowsAsLines{"CopyRowsAsLines", CopyRowsAsLines};

}  // namespace
