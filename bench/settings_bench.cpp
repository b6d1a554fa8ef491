#include <benchmark/benchmark.h>

#include "settings/lists.h"
#include "settings/settings_store.h"

// With every list full.
static void LoadAndSaveSettings(benchmark::State& state) {
  LoadSettings();
  for (StoredList* list : AllLists()) {
    for (size_t i = 0; i < list->row.capacity; ++i) {
      list->entries.push_back({.key = "/work/outlines/file" + std::to_string(i) + ".pat", .title = "A document"});
    }
  }
  SaveSettings();
  for (auto _ : state) {
    LoadSettings();
    SaveSettings();
  }
}
BENCHMARK(LoadAndSaveSettings)->Unit(benchmark::kMillisecond);
