#include "outlines.h"

static void ParseOutline(benchmark::State& state) {
  const std::string text = GeneratedOutline(static_cast<size_t>(state.range(0)));
  for (auto _ : state) {
    Tree tree;
    ParseTreeFile(tree, text);
    for (Node* node = tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
    benchmark::DoNotOptimize(tree.Count());
  }
}
BENCHMARK(ParseOutline)->Apply(OutlineSizes);

static void WriteOutline(benchmark::State& state) {
  Tree tree;
  FillOutline(tree, static_cast<size_t>(state.range(0)));
  for (auto _ : state) benchmark::DoNotOptimize(WriteTreeText(tree.Root()));
}
BENCHMARK(WriteOutline)->Apply(OutlineSizes);
