// Scrolls the page in front while the right button is held on the separator, the faster the further from its middle.
#pragma once

void PressToScroll(int fromMiddle, int halfWidth);  // a second press stops it
void ReleaseScroll(bool up);                        // let go at once: one page, with Ctrl or Shift to the end
void StopScroll();
