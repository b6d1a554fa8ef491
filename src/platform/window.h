// The main window, the event loop and what belongs to the whole program.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/control.h"

class Window : public Control {  // "Viewer": the one main window; other controls go into it with SetParent
 public:
  Window(std::string name, std::string_view caption);
  std::string Text() const override;  // the caption
  void SetText(std::string_view caption) override;
  int ClientWidth() const;
  int ClientHeight() const;  // without the menu bar
  void Show();               // SetVisible shows it without activating it
  void Minimise();
  void Restore();
  bool Minimised() const;
  bool Maximised() const;
  void SetMaximised(bool maximised);
  Rect NormalBounds() const;  // also while maximised
  void Raise();
  void SetStayOnTop(bool stay);
  void Close();  // as the user's close button
  bool SavePicture(const std::string& file);

  std::function<void()> onResize;
  std::function<bool()> onMayClose;  // false refuses
  std::function<void()> onClosed;
  std::function<void(const std::vector<std::string>& files, Point)> onFilesDropped;
  std::function<void()> onDeactivate;
};

// A program without a screen runs off-screen; HasScreen tells the difference.
bool HasScreen();
void InitToolkit(int& argc, char** argv);
int RunEventLoop();
void QuitEventLoop(int status = 0);  // a request: the code behind it runs on
bool IsQuitting();                   // after that request
void ProcessEvents();                // lets pending events run once

struct ScreenSize {
  int width = 0, height = 0;
};
ScreenSize GetScreenSize();

// The hourglass, while one of these lives.
class BusyCursor {
 public:
  BusyCursor();
  ~BusyCursor();
};

namespace ui {
// Runs a function on the main thread and waits for it; in place when already there. False once the program closes.
bool Call(const std::function<void()>& function);
bool OnMainThread();
// Runs a function later, from the event loop.
void Post(std::function<void()> function);
}  // namespace ui

class Timer {
 public:
  Timer(std::string name, int milliseconds, std::function<void()> tick);  // starts switched off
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
void SetClipboardText(std::string_view text);
void Beep();
