// Pictures of the whole screen, whatever program draws on it.
#pragma once

#include <string>

// Writes the part that the user drags on a frozen picture of the screen as a PNG file. A click alone gives one pixel.
// False: cancelled, or the desktop gives no picture.
bool CaptureDraggedArea(const std::string& pngFile);
// The same for the window in front.
bool CaptureFrontWindow(const std::string& pngFile);

// In a scenario: the picture that both see. The drag is answered as "x1,y1,x2,y2".
std::string& PretendedScreen();
