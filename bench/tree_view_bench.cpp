#include <benchmark/benchmark.h>

#include "outline/tree_rows.h"
#include "platform/simple_controls.h"
#include "platform/window.h"

// A change of selection between the ends of an unfolded outline, painted.
static void SelectInView(benchmark::State& state) {
  Tree tree;
  NodeRows rows(tree);
  Window window("Viewer", "");
  TreeView view("Tree", rows);
  rows.ShowIn(&view);
  window.SetBounds({0, 0, 800, 600});
  SetParent(view, window);
  view.SetBounds({0, 0, 800, 600});
  window.Show();
  for (int64_t i = 1; i < state.range(0); ++i) tree.Insert(Place::LastChild, tree.Root(), "node ()");
  tree.Expand(tree.Root());
  ProcessEvents();
  for (auto _ : state) {
    tree.Select(tree.Selected() == tree.Root() ? tree.Root()->LastChild() : tree.Root());
    ProcessEvents();
  }
  rows.ShowIn(nullptr);
}
BENCHMARK(SelectInView)->Arg(1'000)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);
