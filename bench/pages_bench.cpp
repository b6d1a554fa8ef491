#include <benchmark/benchmark.h>

#include "document/load.h"
#include "document/new_document.h"
#include "platform/files.h"
#include "settings/busy.h"
#include "web/pages/page_files.h"

namespace {

// Chapters with texts, lists and links; each tenth is a page of its own.
std::string Book(int64_t nodes, bool hasFolders) {
  std::string text = "root () //  %% File: book.txt (HTML)\n";
  for (int64_t i = 1; i < nodes; i += 10) {
    const std::string number = std::to_string(i);
    text += "\tChapter " + number + " ()" + (hasFolders && i % 100 == 1 ? " / // p" + number : "") + "\n";
    for (int section = 1; section < 10; ++section) {
      text += "\t\tSection () //  %% It begins & says: CRLF - one CRLF - two [[link!http://x.org/]] CRLF  CRLF End.\n";
    }
  }
  return text;
}

void WritePages(benchmark::State& state, bool hasFolders) {
  const std::string file = TemporaryFolder() + "/book.pat";
  WriteFile(file, Book(state.range(0), hasFolders));
  LoadDocument(MainDocument(), file);
  for (auto _ : state) {
    const Busy busy(Reason::Generating);
    PageSite site(MainDocument(), false);
    if (!WriteFolderPages(site) || WriteFolderPage(site, site.document.tree.Root()).empty()) {
      state.SkipWithError("not written");
    }
    CompletePages(site);
  }
  NewDocument(MainDocument(), "");
}
BENCHMARK_CAPTURE(WritePages, onePage, false)->RangeMultiplier(10)->Range(200, 20000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WritePages, manyPages, true)->RangeMultiplier(10)->Range(200, 20000)->Unit(benchmark::kMillisecond);

}  // namespace
