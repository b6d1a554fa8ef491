#include "outline/document.h"
#include "outline/pictures.h"
#include "outlines.h"

// Titles parsed, names classified, pictures chosen.
static void ParseAndPictureNodes(benchmark::State& state) {
  MainDocument().language = kC;
  Tree& tree = MainDocument().tree;
  ParseTreeFile(tree, GeneratedOutline(static_cast<size_t>(state.range(0))));
  for (auto _ : state) {
    for (Node* node = tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
    UpdateTreeImages(tree);
  }
  tree.Clear();
}
BENCHMARK(ParseAndPictureNodes)->Apply(OutlineSizes);
