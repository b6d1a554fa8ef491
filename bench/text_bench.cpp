#include "base/encoding.h"
#include "base/regex.h"
#include "outlines.h"

static void ReadFileText(benchmark::State& state) {
  const std::string bytes = TextToFile(GeneratedOutline(static_cast<size_t>(state.range(0))));
  for (auto _ : state) benchmark::DoNotOptimize(TextFromFile(bytes));
}
BENCHMARK(ReadFileText)->Apply(OutlineSizes);

static void WriteFileText(benchmark::State& state) {
  const std::string text = GeneratedOutline(static_cast<size_t>(state.range(0)));
  for (auto _ : state) benchmark::DoNotOptimize(TextToFile(text));
}
BENCHMARK(WriteFileText)->Apply(OutlineSizes);

static void ReplaceInText(benchmark::State& state) {
  const std::string text = GeneratedOutline(static_cast<size_t>(state.range(0)));
  const Regex number("[0-9]+$");
  for (auto _ : state) benchmark::DoNotOptimize(number.ReplaceAll(text, "<&>"));
}
BENCHMARK(ReplaceInText)->Apply(OutlineSizes);
