// What belongs to the whole program: its event loop, timers, clipboard and screen.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Reading what the system says of its fonts takes as long as loading the toolkit: it is done beside that.
void ReadFontsAhead();
void WaitForFonts();

// A program without a screen runs off-screen; HasScreen tells the difference.
bool HasScreen();
void InitToolkit(int& argc, char** argv);
inline bool toolkitRuns = false;  // only then is there anything to ask or to show
int RunEventLoop();
void QuitEventLoop();  // a request: the code behind it runs on
bool IsQuitting();     // after that request
void ProcessEvents();  // lets pending events run once

struct ScreenSize {
  int width = 0, height = 0;
};
ScreenSize GetScreenSize();
ScreenSize SizeOfScreen();  // of this one, when the toolkit runs
// The window stays alive meanwhile. False when the program closes; a scenario doesn't wait.
bool WaitSeconds(int seconds);

// The hourglass, while one of these lives.
class BusyCursor {
 public:
  BusyCursor();
  ~BusyCursor();

 private:
  static void ShowHourglass(bool on);
  bool shown_;
};

namespace ui {
// Runs a function on the main thread and waits for it; in place when already there. False once the program closes.
bool Call(const std::function<void()>& function);
bool CallFromWorker(const std::function<void()>& function);
bool OnMainThread();
// Runs a function later, from the event loop.
void Post(std::function<void()> function);
}  // namespace ui

class Timer {
 public:
  enum class Waits { ForTime, ForRest };  // of the user, who has touched neither key nor mouse for so long
  Timer(std::string name, int milliseconds, std::function<void()> tick, Waits waits = Waits::ForTime);  // starts off
  ~Timer();
  void SetEnabled(bool enabled);
  bool Enabled() const;
  void FireNow();  // what it does when its time comes

 private:
  struct Impl;
  Impl* impl_;
};
Timer* FindTimer(std::string_view name);

std::string ClipboardText();
// What it comes from, for whoever pastes it, here or in another copy of this program. Nothing: nobody knows.
using TextOrigins = std::optional<std::vector<std::string>>;
void SetClipboardText(std::string_view text, const TextOrigins& origins = {}, std::string_view page = {});
TextOrigins ClipboardOrigins();
std::string ClipboardPage();  // from which the names in it lead on; empty for most
// What was selected last, in any program: the middle button pastes it. Empty where it doesn't.
std::string SelectionText();
TextOrigins SelectionOrigins();
class Control;
void TellOriginsOfSelection(std::function<TextOrigins(const Control& control)> ofShown);  // here
// More than a letter has come into a field at once: it can have been pasted or dropped there.
void WhenFieldsGrow(std::function<void(std::string_view text)> function);
// To the desktop, which gives it to others when this program has ended.
void HandClipboardOver();
void Beep();
