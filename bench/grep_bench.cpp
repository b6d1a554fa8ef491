// A line in twenty matches; the outside program does the same with its usual document.
#include "outlines.h"
#include "platform/files.h"
#include "platform/process.h"
#include "text/grep.h"

constexpr const char* kPattern = "function[0-9]*[147] \\(";

static void GrepLines(benchmark::State& state) {
  const std::string text = GeneratedOutline(static_cast<size_t>(state.range(0)));
  const Regex pattern(kPattern, Case::Ignore);
  size_t hits = 0;
  for (auto _ : state) hits = GrepText(text, pattern, SIZE_MAX).size();
  state.counters["hits"] = static_cast<double>(hits);
}
BENCHMARK(GrepLines)->Apply(OutlineSizes);

static void GrepLinesWithProgram(benchmark::State& state) {
  const std::string file = TemporaryFile("grep", ".txt");
  WriteFile(file, GeneratedOutline(static_cast<size_t>(state.range(0))));
  for (auto _ : state) RunProcess({{"grep", "-niE", "-C2", kPattern, file}});
}
BENCHMARK(GrepLinesWithProgram)->Apply(OutlineSizes);
