#include "srcgen/debug_prints.h"

#include "base/text.h"
#include "outline/create_node.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/tree_tests.h"
#include "settings/caption.h"
#include "srcgen/language_table.h"

namespace {

std::string PrintTitle(const Node* node) { return std::string(TableOf(GetTreeLanguage(node)).debugPrint) + " ()"; }

// "x = " + x, in the words of the language. "$x" is called x.
std::string PrintText(const Node* node, std::string_view variable) {
  const std::string_view label = variable.starts_with('$') ? variable.substr(1) : variable;
  const std::string text = ReplaceAll(TableOf(GetTreeLanguage(node)).debugText, "%label", label);
  return ReplaceAll(text, "%value", variable);
}

}  // namespace

EmptyPrint InsertDebugPrintNode(Node* node) {
  const std::string title = PrintTitle(node);
  return {CreateNode(Place::After, node, title, "\"\""), title.size() + std::string_view(" // \"").size()};
}

Node* InsertDebugPrintFor(Node* node, std::string_view selectedText) {
  const std::string shown = DisplayedTitle(node);
  const size_t comment = shown.find(" // ");
  const bool isBefore = IsFuncOrVirtualNode(node) || comment == std::string::npos || comment < shown.find(selectedText);
  return CreateNode(isBefore ? Place::Before : Place::After, node, PrintTitle(node), PrintText(node, selectedText));
}

Node* InsertDebugPrints(const std::vector<Node*>& siblings) {
  if (siblings.empty() || !IsProgrammingLanguage(GetNodeLanguage(siblings.front()))) return nullptr;
  Node* last = nullptr;
  for (size_t i = siblings.size(); i-- > 0;) {
    Node* node = siblings[i];
    ShowProgress({siblings.size() - i, siblings.size(), "DebugPrint 生成中... ", "Generating DebugPrint... "});
    if (IsDataNode(node)) {
      const Place place = IsInNode(node) ? Place::Before : Place::After;
      last = CreateNode(place, node, PrintTitle(node), PrintText(node, node->rec.name));
    } else if (IsFuncOrVirtualNode(node)) {
      last = InsertDebugPrintNode(node).node;
    }
  }
  return last;
}

Node* InsertEntryTrace(Node* node) {
  while (node && !IsFuncOrVirtualNode(node)) node = node->Parent();
  if (!node || !node->Parent() || !IsProgrammingLanguage(GetNodeLanguage(node))) return nullptr;
  std::vector<std::string> names;
  Node* lastArgument = nullptr;
  for (Node* child = node->FirstChild(); child && IsArgumentNode(child); child = child->NextSibling()) {
    names.push_back(child->rec.name);
    lastArgument = child;
  }
  const std::string list = names.empty() ? "" : "(" + Join(names, ", ") + ")";
  const std::string title = std::string(TableOf(GetTreeLanguage(node)).trace) + " ()";
  const std::string text = "\"entered " + node->rec.name + list + "\"";
  return lastArgument ? CreateNode(Place::After, lastArgument, title, text)
                      : CreateNode(Place::FirstChild, node, title, text);
}
