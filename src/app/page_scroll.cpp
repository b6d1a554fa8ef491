#include "app/page_scroll.h"

#include <algorithm>

#include "base/text.h"
#include "platform/browser.h"
#include "platform/toolkit.h"
#include "settings/panels.h"

namespace {

constexpr int kFullSpeed = 640;  // pixels a tick, at the edge of the separator

// The page in front, when it is one that scrolls this way.
Browser* ScrolledPage() {
  const std::string page = ActivePage();
  for (const TabPage& pane : WebPages) {
    if (page != pane.name || !pane.browser) continue;
    const std::string url = pane.browser->Url();
    const bool isForeign = std::ranges::any_of(std::initializer_list<const char*>{".doc", ".ppt", ".xsl"},
                                               [&](const char* ending) { return Contains(url, ending); });
    return isForeign ? nullptr : pane.browser;
  }
  return nullptr;
}

struct PageScroll {
  int speed = 0;
  int ticks = 0;
  Timer timer{"Timer2", 200, [this] {
                ++ticks;
                if (Browser* page = ScrolledPage()) page->ScrollBy(0, speed);
              }};
};
PageScroll& Scroll() {
  static auto& scroll = *new PageScroll;  // outlives the toolkit's own clean-up
  return scroll;
}

}  // namespace

void PressToScroll(int fromMiddle, int halfWidth) {
  PageScroll& scroll = Scroll();
  if (scroll.timer.Enabled() || !ScrolledPage()) return StopScroll();
  scroll.ticks = 0;
  scroll.speed = halfWidth > 0 ? fromMiddle * kFullSpeed / halfWidth : 0;
  scroll.timer.SetEnabled(true);
}

void ReleaseScroll(bool up) {
  PageScroll& scroll = Scroll();
  const bool wasClick = scroll.timer.Enabled() && scroll.ticks == 0;
  StopScroll();
  Browser* page = ScrolledPage();
  if (!wasClick || !page) return;
  const int height = page->Bounds().height;
  const Modifiers keys = HeldKeys();
  const int step = keys.ctrl || keys.shift ? 1'000'000 : height > 16 ? height - 16 : height;
  page->ScrollBy(0, up ? -step : step);
}

void StopScroll() { Scroll().timer.SetEnabled(false); }
