#include "base/encoding.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/save.h"
#include "outlines.h"
#include "platform/files.h"

namespace {

std::string OutlineFile(size_t nodes) {
  const std::string file = TemporaryFolder() + "/" + std::to_string(nodes) + ".pat";
  if (!FileExists(file)) WriteFile(file, TextToFile(GeneratedOutline(nodes)));
  return file;
}

void OpeningADocument(benchmark::State& state) {
  const std::string file = OutlineFile(state.range(0));
  for (auto _ : state) LoadDocument(MainDocument(), file);
  NewDocument(MainDocument(), file);
}
BENCHMARK(OpeningADocument)->Apply(OutlineSizes);

void SavingADocument(benchmark::State& state) {
  LoadDocument(MainDocument(), OutlineFile(state.range(0)));
  for (auto _ : state) {
    MainDocument().SetModified();
    SaveDocument();
  }
  NewDocument(MainDocument(), "");
}
BENCHMARK(SavingADocument)->Apply(OutlineSizes);

void InsertingOutlineText(benchmark::State& state) {
  const std::string text = GeneratedOutline(state.range(0));
  for (auto _ : state) {
    Tree tree;
    InsertTabbedText(Place::LastChild, tree.Root(), text);
  }
}
BENCHMARK(InsertingOutlineText)->Apply(OutlineSizes);

}  // namespace
