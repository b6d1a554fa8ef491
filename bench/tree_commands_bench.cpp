#include "app/document_events.h"
#include "app/main_window.h"
#include "document/new_document.h"
#include "editing/edit.h"
#include "editing/program/operand.h"
#include "outlines.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "settings/command.h"
#include "settings/lists.h"

namespace {

// A document in the main window, half of its nodes marked.
struct HalfMarked {
  TreeContext& context = MainTree();

  explicit HalfMarked(size_t nodes) {
    CreateMainWindow();
    ConnectDocuments();
    NewDocument(context, "");
    FillOutline(context.tree, nodes);
    context.tree.ExpandAll(context.tree.Root());
    Find<Window>("Viewer")->Show();
    ProcessEvents();
    Mark();
  }
  ~HalfMarked() {
    NewDocument(context, "");
    DestroyMainWindow();
  }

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

void ChangingKinds(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  half.context.tree.Select(half.context.tree.Root());
  bool toClass = false;
  for (auto _ : state) RunItem((toClass = !toClass) ? "MenuClassR" : "MenuNormalR");
}
BENCHMARK(ChangingKinds)->Apply(OutlineSizes);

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
  HalfMarked half(static_cast<size_t>(state.range(0)));
  TreeContext& context = half.context;
  size_t index = 0;
  for (auto _ : state) {
    context.tree.Select(context.tree.At(index = (index + 4321) % context.tree.Count()));
    ProcessEvents();
  }
}
BENCHMARK(ChangingTheSelection)->Apply(OutlineSizes);

// To the end of the outline, which holds no such word.
void SearchingNodes(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  half.context.tree.Select(half.context.tree.Root());
  Lists.strToSearchs.SetCurrent("nowhere");
  for (auto _ : state) RunItem("FindNext1");
}
BENCHMARK(SearchingNodes)->Apply(OutlineSizes);

// In the name or the text of every second node.
void ReplacingInNodes(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  SetMark(half.context, nullptr);
  Script().on = true;
  bool toTotal = false;
  for (auto _ : state) {
    toTotal = !toTotal;
    half.context.tree.Select(half.context.tree.Root());
    Script().answers = {toTotal ? "count" : "total", toTotal ? "total" : "count"};
    RunItem("PopReplace");
  }
}
BENCHMARK(ReplacingInNodes)->Apply(OutlineSizes);

}  // namespace
