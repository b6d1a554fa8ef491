// Pictures of the whole screen, whatever program draws on it.
#pragma once

#include <string>

struct ScreenCapture {
  enum Outcome { Taken, Cancelled, Refused } outcome;  // refused: the desktop gives no picture
  int width = 0, height = 0;                           // as it was dragged: a click has neither
  explicit operator bool() const { return outcome == Taken; }
};
// Writes the part that the user drags on a frozen picture of the screen as a PNG file; for a click that is one pixel.
ScreenCapture CaptureDraggedArea(const std::string& pngFile);
// The same for the window in front.
ScreenCapture CaptureFrontWindow(const std::string& pngFile);

// In a scenario: the picture that both see. The drag is answered as "x1,y1,x2,y2".
std::string& PretendedScreen();
