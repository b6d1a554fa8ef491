#include <benchmark/benchmark.h>

#include "platform/window.h"

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  InitToolkit(argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
