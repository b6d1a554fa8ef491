// Folders with many files, and outlines that name many.
#include "document/generate/generate_command.h"
#include "document/load.h"
#include "document/new_document.h"
#include "goals.h"
#include "outline/linked_files.h"
#include "platform/dialogs.h"
#include "platform/files.h"

namespace {

void FindMissingParts(benchmark::State& state) {
  const std::string folder = TemporaryFolder() + "/many/";
  MakeFolders(folder);
  for (int i = 0; i < state.range(0); ++i) AppendToFile(folder + "file" + std::to_string(i), "");
  std::string outline = "root ()\n";
  for (int i = 0; i < state.range(0) / 20; ++i) outline += "\t_part () // Missing" + std::to_string(i) + ".c\n";
  WriteFile(folder + "book.pat", outline);
  for (auto _ : WithGoal(state, 200)) {
    LoadDocument(MainDocument(), folder + "book.pat");
    for (const Node* node = MainDocument().tree.Root(); node; node = node->Next()) {
      benchmark::DoNotOptimize(HasLinkedFile(node));
    }
  }
  NewDocument(MainDocument(), "");
}
BENCHMARK(FindMissingParts)->Arg(1000)->Arg(20'000)->Unit(benchmark::kMillisecond);

void WritePartsAgain(benchmark::State& state) {
  const std::string file = TemporaryFolder() + "/parts/book.pat";
  MakeFolders(TemporaryFolder() + "/parts");
  std::string outline = "root ()\n";
  for (int i = 0; i < state.range(0); ++i) outline += "\t_part () // part" + std::to_string(i) + ".c\n\t\tf () // int\n";
  WriteFile(file, outline);
  LoadDocument(MainDocument(), file);
  MainDocument().language = kC;
  Script().on = true;
  GenerateAllPartFiles(MainDocument());
  if (!FileExists(TemporaryFolder() + "/parts/part99.c")) state.SkipWithError("no parts");
  for (auto _ : WithGoal(state, 150)) GenerateAllPartFiles(MainDocument());
  NewDocument(MainDocument(), "");
}
BENCHMARK(WritePartsAgain)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace
