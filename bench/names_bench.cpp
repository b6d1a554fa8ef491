#include "document/new_document.h"
#include "editing/rename.h"
#include "goals.h"
#include "outline/document.h"
#include "outline/names.h"
#include "outlines.h"

namespace {

// Functions of ten rows that reach the members of a structure.
void FillProgram(Document& document, size_t nodes) {
  std::string text = "root ()\n\tItem () + // typedef struct\n\t\tsum (out) // int\n\t\tnext (out) // struct Item *\n";
  for (size_t i = 4; i < nodes; i += 10) {
    text += "\tf" + std::to_string(i) +
            " () // int\n\t\tp (in) & // Item *\n\t\tmarks (in) & // int *\n\t\tsum (out) // int  0\n"
            "\t\tfor () // int i = 0; i < 3; i++\n\t\t\tsum (inout) // += marks[i] %% the sum so far\n"
            "\t\t\tp->next->sum (out) //   sum\n\t\tif () // g(p, marks) > p->sum\n"
            "\t\t\tprintf () // \"sum %d\\n\", sum\n\t\treturn () // sum\n";
  }
  NewDocument(document, "");
  document.language = kC;
  ParseTreeFile(document.tree, text);
  for (Node* node = document.tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
}

void RenamingAMember(benchmark::State& state) {
  Document& document = MainDocument();
  FillProgram(document, static_cast<size_t>(state.range(0)));
  document.tree.Select(document.tree.At(2));
  Rename rename{.from = "sum", .to = "total", .isLeaf = true, .scope = RenameScope::All};
  for (auto _ : state) {
    RenameInScope(document, rename);
    std::swap(rename.from, rename.to);
  }
  NewDocument(document, "");
}
BENCHMARK(RenamingAMember)->Apply(OutlineSizes);

// Many classes have it, and it is called by objects of all of them and of others.
void RenamingAMethodOfManyClasses(benchmark::State& state) {
  std::string text = "root ()\n";
  for (int64_t i = 1; i < state.range(0); i += 10) {
    const std::string number = std::to_string(i);
    text += "\tBox" + number +
            " () +\n\t\tsize () // int\n\t\t\treturn () // 3\n\t\twork () // int\n\t\t\tbox (in) & // Box" + number +
            "\n\t\t\tlist (in) & // List<Integer>\n";
    for (const char* object : {"box", "list", "box", "list"})
      text += "\t\t\tsum (out) // int  " + std::string(object) + ".size()\n";
  }
  Document& document = MainDocument();
  NewDocument(document, "");
  document.language = kJava;
  ParseTreeFile(document.tree, text);
  for (Node* node = document.tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
  document.tree.Select(document.tree.At(2));
  Rename rename{.from = "size", .to = "count", .scope = RenameScope::All};
  for (auto _ : WithGoal(state, 1000)) {
    RenameInScope(document, rename);
    std::swap(rename.from, rename.to);
  }
  NewDocument(document, "");
}
BENCHMARK(RenamingAMethodOfManyClasses)->Apply(OutlineSizes);

void FindingTheWordsOfRows(benchmark::State& state) {
  FillProgram(MainDocument(), static_cast<size_t>(state.range(0)));
  for (auto _ : state) benchmark::DoNotOptimize(WordIndex(MainDocument().tree.Root()).NodesWith("sum").size());
  NewDocument(MainDocument(), "");
}
BENCHMARK(FindingTheWordsOfRows)->Apply(OutlineSizes);

}  // namespace
