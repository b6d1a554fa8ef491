#include <benchmark/benchmark.h>

#include <utility>

#include "app/document_events.h"
#include "app/main_window.h"
#include "base/encoding.h"
#include "document/generate/generate_command.h"
#include "document/load.h"
#include "goals.h"
#include "outline/node_setters.h"
#include "outline/panes.h"
#include "outlines.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "platform/window.h"
#include "settings/panels.h"

// The window with an outline of this many nodes in it.
static void OpenWindow(size_t nodes) {
  static size_t opened = 0;
  if (opened == 0) {
    CreateMainWindow();
    ConnectDocuments();
    Find<Window>("Viewer")->Show();
  }
  if (std::exchange(opened, nodes) == nodes) return;
  const std::string file = TemporaryFile("bench", ".pat");
  WriteFile(file, TextToFile(GeneratedOutline(nodes)));
  LoadDocument(MainDocument(), file);
  ProcessEvents();
}

static void SelectNode(benchmark::State& state) {
  OpenWindow(static_cast<size_t>(state.range(0)));
  Tree& tree = MainDocument().tree;
  size_t index = 1;
  for (auto _ : WithGoal(state, 5)) {
    index = (index + tree.Count() / 7) % tree.Count();
    tree.Select(tree.At(index));
    ProcessEvents();
  }
}
BENCHMARK(SelectNode)->Arg(1000)->Arg(100'000)->Unit(benchmark::kMillisecond);

static void TypeLetterIntoNode(benchmark::State& state) {
  OpenWindow(static_cast<size_t>(state.range(0)));
  TextPanel().memo->Focus();
  for (auto _ : WithGoal(state, 5)) {
    PressKey("A");
    ProcessEvents();
  }
}
BENCHMARK(TypeLetterIntoNode)->Arg(1000)->Arg(100'000)->Unit(benchmark::kMillisecond);

static void AddNodeByKey(benchmark::State& state) {
  OpenWindow(static_cast<size_t>(state.range(0)));
  PaneOf(MainDocument()).view->Focus();
  for (auto _ : WithGoal(state, 5)) {
    PressKey("Enter");
    TypeText("x");
    PressKey("Enter");
    ProcessEvents();
  }
}
BENCHMARK(AddNodeByKey)->Arg(1000)->Arg(100'000)->Unit(benchmark::kMillisecond);

// After one line has changed.
static void GenerateAndShowAgain(benchmark::State& state) {
  OpenWindow(static_cast<size_t>(state.range(0)));
  Document& document = MainDocument();
  document.language = kC;
  Script().on = true;
  GenerateSource(document);
  Node* node = document.tree.At(document.tree.Count() / 2);
  int number = 0;
  for (auto _ : WithGoal(state, 250)) {
    SetNodeText(node, "// changed " + std::to_string(++number));
    if (!GenerateSource(document)) state.SkipWithError("not generated");
    ProcessEvents();
  }
  state.counters["lines"] = static_cast<double>(SrcPanel().memo->LineCount());
}
BENCHMARK(GenerateAndShowAgain)->Arg(1000)->Arg(120'000)->Unit(benchmark::kMillisecond);
