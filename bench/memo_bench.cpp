#include <benchmark/benchmark.h>

#include "platform/memo.h"
#include "platform/simple_controls.h"
#include "platform/window.h"

// A letter typed into the middle of a long text, with what the program asks after each.
static void TypeIntoLongText(benchmark::State& state) {
  Window window("Viewer", "");
  Memo memo("Memo");
  window.SetBounds({0, 0, 800, 600});
  SetParent(memo, window);
  memo.SetBounds({0, 0, 800, 600});
  window.Show();
  std::string text;
  while (text.size() < size_t(state.range(0)) << 20) text += "A line of text, 日本語も少し。\n";
  memo.SetText(text);
  memo.Select(memo.LineStart(memo.LineCount() / 2));
  memo.Focus();
  memo.onUserEdit = [&] { benchmark::DoNotOptimize(memo.SelectionStart() + memo.LineOf(memo.SelectionStart())); };
  ProcessEvents();
  for (auto _ : state) {
    TypeText("x");
    ProcessEvents();
  }
}
BENCHMARK(TypeIntoLongText)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);
