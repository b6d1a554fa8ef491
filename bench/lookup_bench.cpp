#include "outline/flow_target.h"
#include "outline/markup.h"
#include "outline/node_language.h"
#include "outlines.h"

// What every generated line and every repaint asks of a node.
static void LookUpNodes(benchmark::State& state) {
  Tree& tree = MainDocument().tree;
  FillOutline(tree, static_cast<size_t>(state.range(0)));
  MainDocument().language = kCPP;
  for (auto _ : state) {
    for (Node* node = tree.Root()->Next(); node; node = node->Next()) {
      benchmark::DoNotOptimize(GetNodeLanguage(node));
      benchmark::DoNotOptimize(GetStatementLastNode(node));
    }
  }
  tree.Clear();
  MainDocument().language = kNone;
}
BENCHMARK(LookUpNodes)->Apply(OutlineSizes);
