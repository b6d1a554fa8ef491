// The part of the controls that a run without a window needs, too: it finds that there are none, and loads no toolkit
// for that. The destructors stand here since what tells one kind of control from another stands beside them.
#include "platform/control.h"

#include "platform/browser.h"
#include "platform/calendar.h"
#include "platform/canvas.h"
#include "platform/dialogs.h"
#include "platform/known_controls.h"
#include "platform/memo.h"
#include "platform/picture.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "platform/tree_view.h"
#include "platform/window.h"

KnownControls& Controls() {
  static auto& controls = *new KnownControls;
  return controls;
}

Control* FindControl(std::string_view name) {
  const auto entry = Controls().byName.find(name);
  return entry == Controls().byName.end() ? nullptr : entry->second;
}

Control* FocusedControl() { return Controls().focused; }

Modifiers HeldKeys() {
  // The toolkit takes a key that a script pressed as held for ever.
  const Modifiers& held = Controls().heldKeys;
  return !toolkitRuns || Script().on || held.ctrl || held.shift || held.alt ? held : KeysOnKeyboard();
}

void SetHeldKeys(Modifiers keys) { Controls().heldKeys = keys; }

Control::~Control() {
  if (Controls().focused == this) Controls().focused = nullptr;
  if (FindControl(name_) == this) Controls().byName.erase(name_);
  EndNative();
}

Browser::~Browser() { End(); }
Button::~Button() = default;
Calendar::~Calendar() = default;
Canvas::~Canvas() = default;
CheckBox::~CheckBox() = default;
ComboBox::~ComboBox() = default;
DropList::~DropList() = default;
Label::~Label() = default;
Link::~Link() = default;
ListBox::~ListBox() = default;
Memo::~Memo() { End(); }
Panel::~Panel() = default;
Picture::~Picture() = default;
ProgressBar::~ProgressBar() = default;
RadioGroup::~RadioGroup() = default;
TabPages::~TabPages() = default;
TextBox::~TextBox() = default;
TreeView::~TreeView() = default;
Window::~Window() = default;
