#include <benchmark/benchmark.h>

#include "outline/tree.h"

static void BuildTree(benchmark::State& state) {
  for (auto _ : state) {
    Tree tree;
    Node* parent = tree.Root();
    for (int i = 0; i < state.range(0); ++i) {
      Node* node = tree.Insert(Place::LastChild, parent, "node ()");
      if (i % 100 == 0) parent = node->Level() > 5 ? tree.Root() : node;
    }
    benchmark::DoNotOptimize(tree.Count());
  }
}
BENCHMARK(BuildTree)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);
