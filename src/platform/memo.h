// A text panel. Positions are bytes of its UTF-8 text, lines count from 0, a line break is "\n".
#pragma once

#include <string>

#include "platform/control.h"

struct FontChoice;

class Memo : public Control {
 public:
  explicit Memo(std::string name);
  ~Memo() override;

  std::string Text() const override;
  bool IsEmpty() const;
  // Each text that took the place of another one has its number. Undo brings the earlier text back with its own.
  int TextNumber() const;

  size_t SelectionStart() const;
  size_t SelectionLength() const;
  std::string SelectedText() const;
  void Select(size_t start, size_t length = 0);  // scrolls to the caret
  void ReplaceSelection(std::string_view text);  // can be undone; the caret stands behind the text
  // Replaces a part of the text in one undo step and keeps the view where it is.
  void Replace(size_t start, size_t length, std::string_view text);
  void Revise(std::string_view text, size_t selected, size_t length);  // all of it, in the same way

  size_t LineCount() const;
  std::string Line(size_t line) const;
  size_t LineStart(size_t line) const;
  size_t LineOf(size_t position) const;
  size_t FirstVisibleLine() const;
  size_t VisibleLineCount() const;
  void ScrollToLine(size_t line);

  void Undo();
  void Copy();
  void Cut();
  void Paste();

  FontChoice Font() const;
  bool ReadOnly() const;
  void SetReadOnly(bool readOnly);
  bool WordWrap() const;
  void SetWordWrap(bool wrap);
  void SetTabWidth(int characters);
  void SetFont(std::string_view family, int points);
  void SetColours(Colour text, Colour background);

  std::function<void()> onChange;                      // every change, also from code
  std::function<void()> onUserEdit;                    // typing, an input method, pasting, cutting, dropping, undoing
  std::function<void(std::string_view text)> onPaste;  // from elsewhere: also what is dropped
  std::function<void()> onCaretMoved;
  std::function<bool()> onRowsOver;  // rows of a tree, over the text: may they be dropped there?
  std::function<void()> onRowsDropped;

 private:
  friend void FillMemo(Memo& memo, std::string_view text);
  friend void ExchangeText(Memo& memo, std::string_view text);
  using Control::SetText;  // platform/memo_text.h
  void End();
  struct Impl;
  Impl* impl_;
};
