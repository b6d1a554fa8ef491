#include "app/document_events.h"
#include "app/main_window.h"
#include "document/generate/generate_command.h"
#include "document/new_document.h"
#include "editing/edit.h"
#include "entry/typed/import_source.h"
#include "goals.h"
#include "outlines.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/window.h"
#include "settings/command.h"
#include "settings/lists.h"

namespace {

// A document in the main window, half of its nodes marked.
struct HalfMarked {
  Document& document = MainDocument();

  explicit HalfMarked(size_t nodes) {
    CreateMainWindow();
    ConnectDocuments();
    NewDocument(document, "");
    FillOutline(document.tree, nodes);
    document.tree.ExpandAll(document.tree.Root());
    Find<Window>("Viewer")->Show();
    ProcessEvents();
    Mark();
  }
  ~HalfMarked() {
    NewDocument(document, "");
    DestroyMainWindow();
  }

  void Mark() {
    const std::vector<Node*> tops = SiblingsFrom(document.tree.Root()->FirstChild());
    document.tree.Select(tops[tops.size() / 4]);
    SetMark(document, tops[tops.size() / 4 * 3]);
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
    const std::vector<Node*> moved = SiblingsFrom(half.document.tree.Selected());
    half.document.tree.Select(moved.front());
    SetMark(half.document, moved.back());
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
  half.document.tree.Select(half.document.tree.Root());
  bool toClass = false;
  for (auto _ : state) RunItem((toClass = !toClass) ? "MenuClassR" : "MenuNormalR");
}
BENCHMARK(ChangingKinds)->Apply(OutlineSizes);

void SortingNodes(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  SetMark(half.document, nullptr);
  half.document.tree.Select(half.document.tree.Root());
  bool byText = false;
  for (auto _ : state) RunItem((byText = !byText) ? "MenuSortByTextRecursively" : "SortRecursively");
}
BENCHMARK(SortingNodes)->Apply(OutlineSizes);

// With all that the program shows of the selected node.
void ChangingTheSelection(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  Document& document = half.document;
  size_t index = 0;
  for (auto _ : state) {
    document.tree.Select(document.tree.At(index = (index + 4321) % document.tree.Count()));
    ProcessEvents();
  }
}
BENCHMARK(ChangingTheSelection)->Apply(OutlineSizes);

// To the end of the outline, which holds no such word.
void SearchingNodes(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  half.document.tree.Select(half.document.tree.Root());
  Lists.strToSearchs.SetCurrent("nowhere");
  for (auto _ : state) RunItem("FindNext1");
}
BENCHMARK(SearchingNodes)->Apply(OutlineSizes);

// In the name or the text of every second node.
void ReplacingInNodes(benchmark::State& state) {
  HalfMarked half(static_cast<size_t>(state.range(0)));
  SetMark(half.document, nullptr);
  Script().on = true;
  bool toTotal = false;
  for (auto _ : state) {
    toTotal = !toTotal;
    half.document.tree.Select(half.document.tree.Root());
    Script().answers = {toTotal ? "count" : "total", toTotal ? "total" : "count"};
    RunItem("PopReplace");
  }
}
BENCHMARK(ReplacingInNodes)->Apply(OutlineSizes);

// Products of six rows each are taken in, a word of each is replaced, and their file is written.
void RewritingCatalogue(benchmark::State& state) {
  Document& document = MainDocument();
  std::string text = "<shop>\n";
  for (int i = 0; i < state.range(0) / 6; ++i) {
    const std::string number = std::to_string(i);
    text += "  <product id=\"" + number + "\">\n    <name>Thing " + number + "</name><price>2.50</price>\n" +
            "    <words>One <b>of</b> many</words>\n    <stock>7</stock>\n  </product>\n";
  }
  text += "</shop>\n";
  document.fileName = TemporaryFile("bench", ".pat");  // its source is written beside it
  Script().on = true;
  for (auto _ : WithGoal(state, static_cast<double>(state.range(0)) / 6)) {  // a millisecond for each
    document.tree.Clear();
    document.language = kXML;
    ImportSource(document, text, kXML);
    document.tree.Select(document.tree.Root());
    Script().answers = {"price", "cost"};
    RunItem("PopReplace");
    if (!GenerateSource(document)) state.SkipWithError("not written");
  }
  document.tree.Clear();
}
BENCHMARK(RewritingCatalogue)->Arg(1800)->Arg(18'000)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
