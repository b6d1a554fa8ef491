// Sounds, music and films, played by an outside program.
#pragma once

#include <functional>
#include <string>
#include <string_view>

// One plays at a time. The program is a command line that the file is put behind; empty: the first known one that is
// installed. False when there is none.
bool Play(std::string_view program, const std::string& file, std::function<void()> onEnd = {});
void StopPlaying();  // without a notice of its end
bool IsPlaying();

// A short sound beside whatever plays.
bool PlaySound(std::string_view program, const std::string& file);
