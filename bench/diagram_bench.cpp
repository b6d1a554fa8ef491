#include "diagram/diagram.h"
#include "diagram/spread.h"
#include "diagram/svg_text.h"
#include "outline/document.h"
#include "outlines.h"
#include "settings/settings_store.h"

namespace {

// As many nodes as a diagram holds, all in one function or spread over many.
void FillDiagram(int nodesOfFunction) {
  Tree& tree = MainDocument().tree;
  tree.Clear();
  MainDocument().language = kC;
  std::string text;
  for (size_t i = 1; i < kMaxDiagramNodes; ++i) {
    const bool isHead = (i - 1) % static_cast<size_t>(nodesOfFunction) == 0;
    text += (isHead ? "f" : "\tx") + std::to_string(i % 97) + (isHead ? " ()\n" : " (in) // int  5\n");
  }
  InsertTabbedText(Place::LastChild, tree.Root(), text);
}

void DrawingADiagram(benchmark::State& state) {
  LoadSettings();
  FillDiagram(static_cast<int>(state.range(0)));
  Node* root = MainDocument().tree.Root();
  const DiagramOptions options{
      .colours = CurrentColours(true), .forFile = true, .width = 800, .height = 600, .textWidth = FileTextWidth};
  for (auto _ : state) benchmark::DoNotOptimize(SvgText(DrawForFile({root, root->LastDescendant()}, options)));
  MainDocument().tree.Clear();
}
BENCHMARK(DrawingADiagram)->Arg(10)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace
