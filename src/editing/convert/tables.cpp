// Tables in an outline, "table", "tr" and "td", and the lists of items that hold the same: each turns into the other.
#include <algorithm>

#include "base/text.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "outline/create_node.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "settings/command.h"

namespace {

bool IsCalled(const Node* node, std::string_view name) {
  const std::string own = LowerCase(node->rec.name);
  return own == name || own.starts_with(std::string(name) + " ");
}
bool IsTableNode(const Node* node) {
  return (node->rec.kind == nkFunc || node->rec.kind == nkVirtual) && IsCalled(node, "table");
}

bool IsItem(const Node* node) { return node->rec.name.empty() || IsItemNode(node); }

std::vector<Node*> FollowingSiblings(Node* node) {
  std::vector<Node*> nodes;
  for (; node; node = node->NextSibling()) nodes.push_back(node);
  return nodes;
}

// A nested list or table below a value moves along with it.
void MoveChildren(Node* from, Node* to) {
  std::vector<Node*> children;
  for (Node* child = from->FirstChild(); child; child = child->NextSibling()) children.push_back(child);
  if (!children.empty()) MoveNodes(children, Place::LastChild, to);
}

// Items with as many values as the one before them share its table.
void ConvertItemsToTable(Tree& tree, Node* first) {
  Node* table = nullptr;
  size_t columns = 0;
  std::vector<Node*> converted;
  for (Node* item : FollowingSiblings(first)) {
    if (!IsItem(item)) continue;
    if (!table || item->ChildCount() != columns) {
      columns = item->ChildCount();
      table = table ? CreateNode(Place::After, table, "table ()") : CreateNode(Place::Before, first, "table ()");
    }
    converted.push_back(item);
    if (!item->HasChildren()) continue;
    Node* row = CreateNode(Place::LastChild, table, "tr ()");
    for (Node* value = item->FirstChild(); value; value = value->NextSibling()) {
      std::string text = value->rec.name;
      if (const std::string body = GetNodeBodyText(value); !body.empty()) text += std::string(kLineMark) + body;
      MoveChildren(value, CreateNode(Place::LastChild, row, "td ()", std::string(kHeadBodySeparator) + text));
    }
  }
  EraseNodes(converted);
  table->expanded = true;
  tree.Select(table);
}

void ConvertTableToItems(Tree& tree, Node* first) {
  std::vector<Node*> converted;
  Node* firstItem = nullptr;
  for (Node* table : FollowingSiblings(first)) {
    if (!IsTableNode(table)) continue;
    for (Node* row = table->FirstChild(); row; row = row->NextSibling()) {
      Node* item = nullptr;
      for (Node* cell = IsCalled(row, "tr") ? row->FirstChild() : nullptr; cell; cell = cell->NextSibling()) {
        if (!IsCalled(cell, "td") && !IsCalled(cell, "th")) continue;
        if (!item) item = CreateNode(Place::Before, table, " ()");
        if (!firstItem) firstItem = item;
        const std::string body = GetNodeBodyText(cell);
        const TextPair lines = SplitAt(body, kLineMark);
        MoveChildren(cell, CreateTitledNode(Place::LastChild, item, lines.before, lines.after));
      }
      if (item) item->expanded = true;
      if (item && (converted.empty() || converted.back() != table)) converted.push_back(table);
    }
  }
  if (firstItem) tree.Select(firstItem);
  EraseNodes(converted);
}

// The selected table or item and those behind it, else the first of the tree.
void ToggleTableAndItems(Command&) {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  const auto fits = [](const Node* each) { return each->Parent() && (IsTableNode(each) || IsItem(each)); };
  if (!fits(node)) {
    for (node = document.tree.Root()->Next(); node && !fits(node);) node = node->Next();
  }
  if (!node) return;
  const TreeEdit edit(document, Reason::Replacing);
  IsTableNode(node) ? ConvertTableToItems(document.tree, node) : ConvertItemsToTable(document.tree, node);
}
const CommandEntry toggleTable{"ConvertTableNode", ToggleTableAndItems};

}  // namespace
