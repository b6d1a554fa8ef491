#include <benchmark/benchmark.h>

#include "app/main_window.h"
#include "platform/window.h"

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  InitToolkit(argc, argv);
  benchmark::RunSpecifiedBenchmarks();
  DestroyMainWindow();  // before the toolkit
}
