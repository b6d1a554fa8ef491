#include "base/text.h"
#include "goals.h"
#include "platform/memo.h"
#include "platform/memo_text.h"
#include "platform/simple_controls.h"
#include "platform/window.h"

namespace {

struct TextWindow {
  Window window{"Viewer", ""};
  Memo memo{"Memo"};
  explicit TextWindow(std::string_view text) {
    window.SetBounds({0, 0, 800, 600});
    SetParent(memo, window);
    memo.SetBounds({0, 0, 800, 600});
    FillMemo(memo, text);
  }
};

std::string LongText(size_t lines) {
  std::string text;
  for (size_t i = 0; i < lines; ++i) text += "  A line of text, 日本語も少し。" + std::to_string(i) + "\n";
  return text;
}

// A letter typed into the middle of a long text, with what the program asks after each.
void TypeIntoLongText(benchmark::State& state) {
  TextWindow panel(LongText(static_cast<size_t>(state.range(0))));
  Memo& memo = panel.memo;
  panel.window.Show();
  memo.Select(memo.LineStart(memo.LineCount() / 2));
  memo.Focus();
  memo.onUserEdit = [&] { benchmark::DoNotOptimize(memo.SelectionStart() + memo.LineOf(memo.SelectionStart())); };
  ProcessEvents();
  for (auto _ : state) {
    TypeText("x");
    ProcessEvents();
  }
}
BENCHMARK(TypeIntoLongText)->Arg(20'000)->Arg(200'000)->Unit(benchmark::kMillisecond);

// Up to the first screen.
void ShowLongText(benchmark::State& state) {
  const std::string text = LongText(static_cast<size_t>(state.range(0)));
  for (auto _ : WithGoal(state, 100)) {
    TextWindow panel(text);
    panel.window.Show();
    ProcessEvents();
  }
}
BENCHMARK(ShowLongText)->Arg(1000)->Arg(500'000)->Unit(benchmark::kMillisecond);

// From the caret to the end, and back.
void ReplaceInAllLines(benchmark::State& state) {
  const std::string text = LongText(static_cast<size_t>(state.range(0))), replaced = ReplaceAll(text, "line", "row");
  TextWindow panel(text);
  panel.window.Show();
  panel.memo.Select(text.size());  // all of it is there
  panel.memo.Select(0);
  for (auto _ : WithGoal(state, 300)) {
    panel.memo.Revise(replaced, 0, 0);
    ProcessEvents();
    panel.memo.Undo();
    ProcessEvents();
  }
}
BENCHMARK(ReplaceInAllLines)->Arg(1000)->Arg(200'000)->Unit(benchmark::kMillisecond);

}  // namespace
