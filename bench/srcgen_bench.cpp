#include <benchmark/benchmark.h>

#include "base/text.h"
#include "outline/outline_text.h"
#include "outline/title.h"
#include "outlines.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"

// Functions of six nodes with all that a C function has, ten lines each.
static void GenerateC(benchmark::State& state) {
  std::string text = "root ()\n";
  for (int i = 0; i < state.range(0); ++i) {
    const std::string name = "count" + std::to_string(i);
    text += "\t" + name + " () // int %% Counts the marks in a text. CRLF It stops at the end.\n" +
            "\t\ttext (in) & // const char *\n"
            "\t\tsum (out) // int  0\n"
            "\t\tfor () // ; *text; text++\n"
            "\t\t\tsum (inout) // += *text == '*'\n"
            "\t\treturn () // sum\n";
  }
  LoadSettings();
  Document& document = MainDocument();
  document.language = kC;
  document.tree.Clear();
  ParseTreeFile(document.tree, text);
  for (Node* node = document.tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
  const std::string file = "/tmp/qz_bench.c";
  for (auto _ : state) {
    const SourceResult result = GenerateSourceFile(document, {.fileName = file});
    if (!result.done) state.SkipWithError("not generated");
  }
  state.counters["lines"] = document.tree.Root()->rec.srcLastLine;
  document.tree.Clear();
}
BENCHMARK(GenerateC)->RangeMultiplier(10)->Range(200, 20000)->Unit(benchmark::kMillisecond);

static void GenerateText(benchmark::State& state) {
  Document& document = MainDocument();
  FillOutline(document.tree, static_cast<size_t>(state.range(0)));
  document.language = kText;
  document.fileName = "bench.pat";
  for (auto _ : state) {
    if (!GenerateSourceFile(document, {.fileName = "bench.txt", .target = Target::Text}).done)
      state.SkipWithError("not generated");
  }
  document.tree.Clear();
}
BENCHMARK(GenerateText)->Apply(OutlineSizes);
