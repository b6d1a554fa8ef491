#include "settings/caption.h"

#include <utility>

#include "base/at_start.h"
#include "base/paths.h"
#include "platform/input.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "platform/window.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/option.h"

namespace {

bool showsProgress = false;  // the caption holds a percentage that somebody has to take away
bool showsMessage = false;   // it holds words about the last command, which the next one takes away

ProgressBar* Bar() { return option::ShowProgressBar ? Find<ProgressBar>("ProgressBar1") : nullptr; }

bool IsWebAddress(std::string_view name) { return name.starts_with("http://") || name.starts_with("https://"); }

void SetCaption(std::string_view message) {
  CaptionState& state = Caption();
  std::string caption(message), title(message);
  if (state.showsNodeName) {
    caption = title = state.nodeName();
  } else if (message.empty()) {
    if (ProgressBar* bar = Bar()) bar->SetPosition(0);
    if (state.document) state.document(caption, title);
  }
  caption += state.nodeNameSuffix + state.wrapSuffix;
  if (auto* window = Find<Window>("Viewer")) window->SetText(caption);
}

// The text of a step, or nothing while the bar has not moved on: thousands of steps repaint a hundred times at most.
std::string TextOf(const Progress& progress) {
  std::string text = Say(progress.japanese, progress.english);
  ProgressBar* bar = progress.bar ? Bar() : nullptr;
  if (progress.count == 0) {
    if (bar) bar->SetPosition(0);
  } else {
    const int percent = static_cast<int>(progress.done * 100 / progress.count);
    if (bar) {
      if (percent != 0 && percent <= bar->Position()) return {};
      bar->SetPosition(percent);
    }
    text += std::to_string(percent) + "%";
  }
  if (!progress.file.empty()) {
    text.erase(text.find_last_not_of(' ') + 1);
    text += progress.reading ? " <- " : " -> ";
    text += IsWebAddress(progress.file) ? progress.file : FileNameOf(progress.file);
  }
  return text;
}

}  // namespace

CaptionState& Caption() {
  static CaptionState state;
  return state;
}

void ShowProgress(const Progress& progress) {
  if (!Caption().updatesEnabled) return;
  ui::Call([&] {
    const std::string text = TextOf(progress);
    if (text.empty() || Busy::With(Reason::StartingUp)) return;
    showsProgress = true;
    SetCaption(text);
  });
}

void UpdateWindowTitle(std::string_view message) {
  ui::Call([message] {
    if (!Caption().updatesEnabled || Busy::With(Reason::StartingUp)) return;
    if (message.empty() && (Busy::WithAny() || Busy::With(Reason::Batch))) return;
    showsProgress = false;
    showsMessage = !message.empty();
    SetCaption(message);
  });
}

static const AtStart endsMessages{[] {
  beforeInput = [] {
    if (showsMessage) UpdateWindowTitle();
  };
  BeforeEachCommand([](const Command&) {
    static int last = 0;
    if (std::exchange(last, CommandsBegun()) != last) beforeInput();  // an item of a menu
  });
}};

void EndProgress() {
  if (showsProgress) UpdateWindowTitle();
}

void ShowTitleMessage(std::string_view japanese, std::string_view english) {
  UpdateWindowTitle(JapaneseUI() ? japanese : english);
}
