#include "app/document_events.h"
#include "app/main_window.h"
#include "document/new_document.h"
#include "document/tree/edit.h"
#include "document/tree/operand.h"
#include "outlines.h"
#include "platform/window.h"
#include "settings/command.h"

namespace {

// The commands on half of the nodes of a document.
struct HalfMarked {
  TreeContext& context = MainTree();

  explicit HalfMarked(size_t nodes) {
    NewDocument(context, "");
    FillOutline(context.tree, nodes);
    Mark();
  }
  ~HalfMarked() { NewDocument(context, ""); }

  void Mark() {
    const std::vector<Node*> tops = SiblingsFrom(context.tree.Root()->FirstChild());
    context.tree.Select(tops[tops.size() / 4]);
    SetMark(context, tops[tops.size() / 4 * 3]);
  }
};

void CuttingAndPasting(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  for (auto _ : state) {
    RunItem("Cut1");
    RunItem("Paste1");
    state.PauseTiming();
    half.Mark();
    state.ResumeTiming();
  }
}
BENCHMARK(CuttingAndPasting)->Apply(OutlineSizes);

void MovingNodes(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  for (auto _ : state) {
    RunItem("ToChild");
    state.PauseTiming();
    const std::vector<Node*> moved = SiblingsFrom(half.context.tree.Selected());
    half.context.tree.Select(moved.front());
    SetMark(half.context, moved.back());
    state.ResumeTiming();
    RunItem("FromChild");
    state.PauseTiming();
    half.Mark();
    state.ResumeTiming();
  }
}
BENCHMARK(MovingNodes)->Apply(OutlineSizes);

void SortingNodes(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  SetMark(half.context, nullptr);
  half.context.tree.Select(half.context.tree.Root());
  bool byText = false;
  for (auto _ : state) RunItem((byText = !byText) ? "MenuSortByTextRecursively" : "SortRecursively");
}
BENCHMARK(SortingNodes)->Apply(OutlineSizes);

// With all that the program shows of the selected node.
void ChangingTheSelection(benchmark::State& state) {
  CreateMainWindow();
  ConnectDocuments();
  TreeContext& context = MainTree();
  NewDocument(context, "");
  FillOutline(context.tree, static_cast<size_t>(state.range(0)));
  context.tree.ExpandAll(context.tree.Root());
  Find<Window>("Viewer")->Show();
  ProcessEvents();
  size_t index = 0;
  for (auto _ : state) {
    context.tree.Select(context.tree.At(index = (index + 4321) % context.tree.Count()));
    ProcessEvents();
  }
  NewDocument(context, "");
  DestroyMainWindow();
}
BENCHMARK(ChangingTheSelection)->Apply(OutlineSizes);

}  // namespace
