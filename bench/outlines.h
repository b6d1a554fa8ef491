// Generated outlines for the rows of the benchmark program:
//
//   BENCHMARK(LoadDocument)->Apply(OutlineSizes);   // 1,000, 10,000 and 100,000 nodes in state.range(0)
#pragma once

#include <benchmark/benchmark.h>

#include <string>

#include "outline/outline_text.h"
#include "outline/title.h"

inline void OutlineSizes(benchmark::internal::Benchmark* row) {
  row->Arg(1'000)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);
}

// A C program in the text form of an outline: functions of seven nodes each, with comments and attached texts.
inline std::string GeneratedOutline(size_t nodes) {
  std::string text = "root ()\n";
  for (size_t i = 1; i < nodes; i += 7) {
    const std::string number = std::to_string(i);
    for (const std::string& line : {
             "\tint Function" + number + " () // 番号を数える CRLF counts up to " + number + " %% Written for the " +
                 number + "th time. CRLF 日本語の行もある。\n",
             std::string("\t\tint count (in)\n"),
             "\t\tif (count > " + number + ") ()\n",
             std::string("\t\t\tcount = count + 1 () // one more\n"),
             std::string("\t\t\treturn count ()\n"),
             std::string("\t\telse ()\n"),
             std::string("\t\t\treturn 0 () // %% nothing to count\n"),
         }) {
      text += line;
    }
  }
  return text;
}

inline void FillOutline(Tree& tree, size_t nodes) {
  ParseTreeFile(tree, GeneratedOutline(nodes));
  for (Node* node = tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
}
