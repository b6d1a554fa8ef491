// The rows of a table in an outline as lines of text, which a spreadsheet takes.
#include <string>
#include <utility>

#include "base/text.h"
#include "editing/clipboard.h"
#include "editing/program/operand.h"
#include "outline/navigation.h"
#include "outline/panes.h"
#include "platform/toolkit.h"
#include "settings/command.h"

namespace {

// A row without a name holds its cells side by side, any other one each below the one before it.
std::string JoinRowCells(std::string_view separator, const Node* row) {
  const std::string& name = row->rec.name;
  const bool isRow = name.empty(), isCell = name == "td";
  const Node* cell = isRow || isCell ? row->FirstChild() : row;
  std::string text;
  for (const Node* each = cell; each; each = isRow ? each->NextSibling() : each->FirstChild()) {
    if (each != cell) text += separator;
    text += each->rec.name;
  }
  return text;
}

void CopyRowsAsLines(Command&) {
  Document& document = FocusedDocument();
  const Node* first = document.tree.Selected();
  const Node* last = document.marked ? document.marked.Get() : first;
  if (document.tree.IsBefore(last, first)) std::swap(first, last);
  SetMark(document, nullptr);
  std::string text;
  for (const Node* row = first; row && !document.tree.IsBefore(last, row);
       row = first->rec.name == "td" ? GetNextNodeAtSameDepth(row) : row->NextSibling()) {
    text += JoinRowCells("\t", row) + "\n";
  }
  CopyText(document, text);
}
const CommandEntry copyRowsAsLines{"CopyRowsAsLines", CopyRowsAsLines};

}  // namespace
