#include "srcgen/program_nodes.h"

#include <algorithm>
#include <vector>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/create_node.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/part_tests.h"
#include "platform/files.h"
#include "srcgen/language_table.h"

namespace {

struct Use {
  std::string name, text;
};

void AddPartFile(std::vector<Use>& uses, const Document& document, const Node* part) {
  const std::string file = GetNodeHeadText(part);
  if (!HasExtension(file, ".pat")) return;
  const auto bytes = ReadFile(ResolveBeside(document, file));
  if (!bytes) return;
  for (const std::string& line : Lines(TextFromFile(*bytes))) {
    const std::string_view trimmed = TrimLeft(line);
    uses.push_back({std::string(SplitAt(trimmed, " ").before), std::string(SplitAt(trimmed, " // ").after)});
  }
}

bool Needs(const LibraryRow& library, const Use& use) {
  if (!use.name.empty() && Contains(library.names, " " + use.name + " ")) return true;
  for (const std::string_view word : library.words) {
    if (Contains(use.text, word)) return true;
  }
  return false;
}

// A leading comment tells what the document belongs to; it stays in front.
Node* FirstCodeNode(const Tree& tree) {
  Node* first = tree.Root()->FirstChild();
  while (first && first->NextSibling() && IsLinkCommentNode(first)) first = first->NextSibling();
  return first;
}

}  // namespace

bool InsertLibraryNodes(Document& document, std::string_view nodeName, std::span<const LibraryRow> libraries) {
  Tree& tree = document.tree;
  std::vector<Use> uses;
  for (Node* node = tree.Root()->Next(); node; node = node->Next()) {
    if (IsPartNode(node)) {
      AddPartFile(uses, document, node);
    } else if (node->rec.name != nodeName) {
      uses.push_back({node->rec.name, GetNodeHeadText(node)});
    }
  }
  Node* const first = FirstCodeNode(tree);
  bool found = false;
  for (const LibraryRow& library : libraries) {
    const bool isNamed = FindChild(tree.Root(), [&](const Node* node) {
      return node->rec.name == nodeName && GetNodeHeadText(node) == library.library;
    });
    if (isNamed || std::none_of(uses.begin(), uses.end(), [&](const Use& use) { return Needs(library, use); }))
      continue;
    CreateNode(Place::Before, first, std::string(nodeName) + " ()", library.library);
    found = true;
  }
  return found;
}

Node* InsertMainNode(Place place, Node* anchor) {
  const std::vector<Node*> nodes = InsertTabbedText(place, anchor, TableOf(GetTreeLanguage(anchor)).mainSkeleton);
  if (place == Place::FirstChild || place == Place::LastChild) anchor->Owner().Expand(anchor);
  return nodes.empty() ? nullptr : nodes.front();
}
