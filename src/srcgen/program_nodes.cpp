#include "srcgen/program_nodes.h"

#include <algorithm>
#include <vector>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/create_node.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "platform/files.h"
#include "srcgen/language_table.h"

namespace {

struct Use {
  std::string name, text;
  const Node* node = nullptr;  // none for a line of a part file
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
  if (HasWord(library.names, use.name)) return true;
  if (library.needs && use.node && library.needs(use.node)) return true;
  if (library.namesInHeads && !use.text.empty()) {
    for (std::string_view rest = Trim(library.names); !rest.empty();) {
      const TextPair word = SplitAt(rest, " ");
      if (HoldsWord(use.text, word.before)) return true;
      rest = word.after;
    }
  }
  for (const std::string_view word : library.words) {
    if (Contains(use.text, word)) return true;
  }
  return false;
}

// Comments, settings and the package come before all else.
Node* FirstCodeNode(const Tree& tree) {
  const auto standsBefore = [](const Node* node) {
    return IsPatternOrCommentNode(node) || IsNoteNode(node) || IsSettingNode(node) || IsPackageNode(node) ||
           FunctionNamed{"package"}(node);
  };
  Node* first = tree.Root()->FirstChild();
  while (first && first->NextSibling() && standsBefore(first)) first = first->NextSibling();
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
      uses.push_back({node->rec.name, GetNodeHeadText(node), node});
    }
  }
  Node* const first = FirstCodeNode(tree);
  bool found = false;
  const auto isNamed = [&](std::string_view library) {
    return FindChild(tree.Root(), [&](const Node* node) {
             return node->rec.name == nodeName && GetNodeHeadText(node) == library;
           }) != nullptr;
  };
  for (const LibraryRow& library : libraries) {
    const bool isClear = !library.rival.empty() && !isNamed(library.rival);
    if (isClear || isNamed(library.library) ||
        std::none_of(uses.begin(), uses.end(), [&](const Use& use) { return Needs(library, use); }))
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
