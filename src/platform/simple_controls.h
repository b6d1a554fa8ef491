// The small controls of the tool row, the tab pages and the dialogs.
#pragma once

#include <vector>

#include "platform/control.h"

// Holds other controls. SetParent moves any control into one.
class Panel : public Control {
 public:
  explicit Panel(std::string name, Colour background = kDefaultColour);
  ~Panel() override;
};
void SetParent(Control& child, Control& parent);
void FillParent(Control& child);  // stays as large as what holds it

// With a sign in place of a caption it is a flat button of the tool row. The sign is a drawing of lines on a grid of
// 14 by 14: "M2 7 L12 7" moves and draws, "Q7 2 12 7" bends, "O7 7 3" is a circle with its radius.
class Button : public Control {
 public:
  Button(std::string name, std::string_view caption, std::string_view sign = {});
  ~Button() override;
  std::string Text() const override;
  void SetText(std::string_view caption) override;
  void Click();
  std::function<void()> onClick;
};

// A button that looks like a link in a page.
class Link : public Button {
 public:
  Link(std::string name, std::string_view caption);
  ~Link() override;
};

class Label : public Control {
 public:
  Label(std::string name, std::string_view text, int indent = 0);
  ~Label() override;
  std::string Text() const override;
  void SetText(std::string_view text) override;
};

// Setting the state from code runs onClick when it changes, as a click does.
class CheckBox : public Control {
 public:
  CheckBox(std::string name, std::string_view caption, bool radio = false);
  ~CheckBox() override;
  bool Checked() const;
  void SetChecked(bool checked);
  void Click();  // as the user does
  std::string Text() const override;
  void SetText(std::string_view caption) override;
  std::function<void()> onClick;
};

// One of a few choices, side by side. Choosing from code runs no event.
class RadioGroup : public Control {
 public:
  RadioGroup(std::string name, const std::vector<std::string>& captions);
  ~RadioGroup() override;
  int Chosen() const;  // from 0
  void Choose(int choice);
  void Click(int choice);  // as the user does
  std::vector<std::string> Items() const;
  std::function<void()> onClick;
};

// One line of text. Positions are bytes.
class TextBox : public Control {
 public:
  explicit TextBox(std::string name);
  ~TextBox() override;
  std::string Text() const override;
  void SetText(std::string_view text) override;
  size_t SelectionStart() const;
  size_t SelectionLength() const;
  void Select(size_t start, size_t length);
  void SetStyle(std::string_view family, int points, Colour text, Colour background);
  std::function<void()> onChange;
};

enum class BoxKey { Usual, Start, End, Back, Forward, Delete, DeleteToEnd, Copy, Paste, SelectAll, Older, Newer };

class ComboBox : public Control {
 public:
  explicit ComboBox(std::string name);
  ~ComboBox() override;
  std::string Text() const override;
  void SetText(std::string_view text) override;
  size_t SelectionStart() const;
  size_t SelectionLength() const;
  void Select(size_t start, size_t length);
  std::vector<std::string> Items() const;
  void SetItems(const std::vector<std::string>& items);
  void SetListOpen(bool open);
  bool IsListOpen() const;
  bool Press(BoxKey key);                          // false for the usual one, which the box itself knows
  std::function<bool(const KeyPress&)> onListKey;  // one with Ctrl, while the list has the keyboard
  std::function<void()> onChange;
  std::function<void()> onChosen;           // a line of the list
  std::function<void()> onChosenWithEnter;  // in place of it
  std::function<void()> onEnterKey;
};

// Lines count from 0, -1 is none. Choosing from code runs no event.
class ListBox : public Control {
 public:
  explicit ListBox(std::string name);
  ~ListBox() override;
  std::vector<std::string> Items() const;
  void SetItems(const std::vector<std::string>& items);
  int Chosen() const;
  void Choose(int line);
  std::function<void()> onClick;
};

// A list that hangs below another control while it is open. The control keeps the keyboard, and only its owner moves
// the highlighted line.
class DropList : public Control {
 public:
  DropList(std::string name, Control& below);
  ~DropList() override;
  std::string Text() const override;  // the highlighted line
  std::vector<std::string> Items() const;
  void SetItems(const std::vector<std::string>& items);
  int Highlighted() const;  // -1: none
  void Highlight(int line);
  void SetOpen(bool open);
  bool IsOpen() const { return open_; }
  void Click(int line);  // as the user does
  std::function<void()> onClick;

 private:
  Control& below_;
  bool open_ = false;
};

// Tabs below, in as many rows as they need, and one page shown at a time. Only the user's switch runs onSwitch.
class TabPages : public Control {
 public:
  explicit TabPages(std::string name);
  ~TabPages() override;
  void AddPage(std::string_view page, std::string_view caption);  // the page is a Panel of that name
  std::string ActivePage() const;
  void Activate(std::string_view page);
  void Turn(int step);         // as the user does, from the last page on to the first
  void SetHotTrack(bool hot);  // marks the tab under the mouse
  std::function<void()> onSwitch;
  std::function<bool(std::string_view page)> onRowsOver;  // rows of a tree, over its tab: may they be dropped there?
  std::function<void(std::string_view page)> onRowsDropped;
};

class ProgressBar : public Control {
 public:
  explicit ProgressBar(std::string name);
  ~ProgressBar() override;
  int Position() const;  // 0 to 100
  void SetPosition(int percent);
  void SetUpright(bool upright);
};
