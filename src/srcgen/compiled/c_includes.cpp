#include <array>

#include "outline/create_node.h"
#include "outline/node_text.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/program_nodes.h"
#include "srcgen/source_text.h"

namespace {

constexpr std::array<std::string_view, 2> kFileStreams = {"ifstream", "ofstream"},
                                          kTextStreams = {"istrstream", "ostrstream"};
constexpr std::array<std::string_view, 1> kSize = {"size_t"}, kString = {"string"}, kVector = {"vector"};

// In the order in which they come to stand.
constexpr LibraryRow kCppLibraries[] = {
    {"<cassert>", " assert "},         {"<cstdlib>", " system "}, {"<fstream>", "", kFileStreams},
    {"<iostream>", " cin cout cerr "}, {"<new>", "", kSize},      {"<string>", "", kString},
    {"<strstream>", "", kTextStreams}, {"<vector>", "", kVector},
};
constexpr LibraryRow kCLibraries[] = {
    {"<math.h>", " cos sin sqrt "},
    {"<stdio.h>", " fprintf printf puts "},
    {"<string.h>", " strcat strcpy "},
};

bool IsNamespaceStd(const Node* node) { return node->rec.name == "using" && SourceHead(node) == "namespace std"; }

}  // namespace

bool CGenerator::WriteIncludes(Document& document) const {
  constexpr std::string_view kInclude = "#include";
  if (IsCLanguage(document.language)) return InsertLibraryNodes(document, kInclude, kCLibraries);
  if (!InsertLibraryNodes(document, kInclude, kCppLibraries)) return false;
  Node* last = nullptr;
  for (Node* node = document.tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (IsNamespaceStd(node)) return true;
    if (node->rec.name == kInclude) last = node;
  }
  CreateNode(Place::After, last, "using ()", "namespace std");
  return true;
}
