// What every widget of the program has in common. Widgets are found by their component name.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

struct Rect {
  int left = 0, top = 0, width = 0, height = 0;
  bool operator==(const Rect&) const = default;
};

struct Point {
  int x = 0, y = 0;
};

using Colour = uint32_t;  // 0xRRGGBB
constexpr Colour kDefaultColour = 0xFF000000;

// A key as it is stored and shown: "Enter", "Ctrl+A", "Shift+F7", "Ctrl+Alt+Shift+V". Named keys are Enter, Esc, Tab,
// Space, Backspace, Delete, Insert, Home, End, PageUp, PageDown, Up, Down, Left, Right, Menu and F1 to F24.
struct KeyPress {
  std::string key;
  std::string text;  // what it types, if anything
};

struct Modifiers {
  bool ctrl = false, shift = false, alt = false;
};
// The keys held down now; a scenario sets them.
Modifiers HeldKeys();
void SetHeldKeys(Modifiers keys);
Modifiers KeysOnKeyboard();  // without what a scenario says

// What the mouse did to a control. Moves come while a button is held.
struct MouseAction {
  enum Kind { Press, Move, Release, DoubleClick } kind;
  Point place;  // in the control
  Point screen;
  bool right = false;
};
enum class Pointer { Usual, SplitColumns, SplitRows };

// Gives a key the spelling above: "shift+ctrl+del" is "Ctrl+Shift+Delete". Empty for what is no key.
std::string NormalKey(std::string_view key);
// What a keyboard and an input method do, in the focused control.
void PressKey(std::string_view key);
void TypeText(std::string_view text);

// The toolkit's side of a control, defined where the toolkit is known.
struct NativeControl;

class Control {
 public:
  explicit Control(std::string name);
  virtual ~Control();
  Control(const Control&) = delete;
  Control& operator=(const Control&) = delete;

  const std::string& Name() const { return name_; }
  bool Visible() const { return visible_; }  // as it was set, whatever its parent does
  void SetVisible(bool visible);
  bool Enabled() const { return enabled_; }
  void SetEnabled(bool enabled);
  Rect Bounds() const;
  void SetBounds(const Rect& bounds);
  int NaturalWidth() const;  // that nothing of it is cut off
  void SetHint(std::string_view hint);
  void SetPointer(Pointer pointer);
  void Repaint();

  // The focus is a value of this layer: off-screen it works as on a screen, and an open menu does not change it.
  bool HasFocus() const;  // false for a tree while its title editor is open
  void Focus();

  virtual std::string Text() const { return {}; }
  virtual void SetText(std::string_view) {}

  std::function<void()> onEnter;
  std::function<void()> onExit;
  std::function<bool(const KeyPress&)> onKey;  // before the control sees it; true: taken
  std::function<void(Point)> onContextMenu;    // right click or menu key, in screen coordinates
  std::function<void()> onDoubleClick;
  std::function<bool(const MouseAction&)> onMouse;  // before the control sees it; true: taken

  NativeControl& Native() const { return *native_; }

 protected:
  friend struct NativeControl;
  NativeControl* native_ = nullptr;

 private:
  void EndNative();
  std::string name_;
  bool visible_ = true;
  bool enabled_ = true;
};

Control* FindControl(std::string_view name);  // null when there is none
Control* FocusedControl();                    // null after the focus left the program's controls

template <class Kind>
Kind* Find(std::string_view name) {
  return dynamic_cast<Kind*>(FindControl(name));
}
