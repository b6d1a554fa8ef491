#include "srcgen/program_nodes.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

#include "base/text.h"
#include "outline/names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "settings/own_files.h"
#include "srcgen/language_table.h"
#include "srcgen/whole_document.h"

namespace {

using UsedNames = std::unordered_set<std::string>;

void AddNames(UsedNames& used, std::string_view source, int language, bool isCall = false) {
  for (const NameUse& use : NamesIn(source, language)) {
    const bool isStandard = source.substr(0, use.begin).ends_with("std::");
    if (use.role == NameRole::OfObject && !isStandard) continue;
    const std::string name(source.substr(use.begin, use.end - use.begin));
    const std::string_view next = isCall ? "(" : source.substr(use.end, 1);
    const std::string followed = name + std::string(next);
    used.insert({name, followed, isStandard ? "std::" + followed : name});
  }
}

// Comments, settings and the package come before all else.
Node* FirstCodeNode(const Tree& tree) {
  const auto standsBefore = [](const Node* node) {
    return IsPatternOrCommentNode(node) || IsForReaders(node) || IsSettingNode(node) || IsPackageNode(node) ||
           FunctionNamed{"package"}(node);
  };
  Node* first = tree.Root()->FirstChild();
  while (first && first->NextSibling() && standsBefore(first)) first = first->NextSibling();
  return first;
}

}  // namespace

bool InsertLibraryNodes(Document& document, std::string_view nodeName, std::string_view language) {
  Tree& tree = document.tree;
  WholeDocument whole(document);
  Node* const root = whole.Of(tree.Root());
  UsedNames used;
  for (Node* node = root->Next(); node; node = node->Next()) {
    if (IsPartNode(node) || node->rec.name == nodeName) continue;
    AddNames(used, node->rec.name, document.language, IsFuncNode(node));
    AddNames(used, SourceOfRow(node), document.language);
    if (IsMapNode(node) || IsAggregationNode(node)) used.insert("(collection)");
  }
  for (const Node* node = root->FirstChild(); node; node = node->NextSibling()) {
    if (IsFuncNode(node) && node->HasChildren()) used.erase(node->rec.name + "(");  // the program's own
  }
  Node* const first = FirstCodeNode(tree);
  bool found = false;
  const auto isNamed = [&](std::string_view library) {
    return FindChild(tree.Root(), [&](const Node* node) {
             return node->rec.name == nodeName && GetNodeHeadText(node) == library;
           }) != nullptr;
  };
  for (const std::string& line : ShippedLines("libraries.txt", language)) {
    const std::vector<std::string> columns = Split(line, "\t");
    const bool isClear = columns.size() > 2 && !isNamed(columns[2]);
    const bool isNeeded =
        std::ranges::any_of(Split(columns[1], " "), [&](const auto& name) { return used.contains(name); });
    if (isClear || isNamed(columns[0]) || !isNeeded) continue;
    CreateNode(Place::Before, first, std::string(nodeName) + " ()", columns[0]);
    found = true;
  }
  return found;
}

Node* InsertMainNode(Place place, Node* anchor) {
  const std::vector<Node*> nodes = InsertTabbedText(place, anchor, TableOf(GetTreeLanguage(anchor)).mainSkeleton);
  if (place == Place::FirstChild || place == Place::LastChild) anchor->Owner().Expand(anchor);
  return nodes.empty() ? nullptr : nodes.front();
}
