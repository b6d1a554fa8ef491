// The main window.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/control.h"
#include "platform/toolkit.h"

class Window : public Control {  // "Viewer": the one main window; other controls go into it with SetParent
 public:
  Window(std::string name, std::string_view caption);
  ~Window() override;
  std::string Text() const override;  // the caption
  void SetText(std::string_view caption) override;
  int ClientWidth() const;
  int ClientHeight() const;  // without the menu bar
  void Show();               // SetVisible shows it without activating it
  void Minimise();
  void Maximise();
  bool Maximised() const;
  Rect NormalBounds() const;  // also while maximised
  // Where it was, but whole on a screen, with this height for its title bar: screens come and go.
  void SetBoundsOnScreen(const Rect& bounds, int titleBar);
  void Raise();
  void SetStayOnTop(bool stay);
  void Close();                               // as the user's close button
  bool SavePicture(const std::string& file);  // of the dialog that is open, else its own

  std::function<void()> onResize;
  std::function<void()> onMoved;
  std::function<bool()> onMayClose;  // false refuses
  std::function<void()> onClosed;
  std::function<void(const std::vector<std::string>& files, Point)> onFilesDropped;  // where the controls stand
  std::function<void()> onDeactivate;
};
