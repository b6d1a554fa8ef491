// The box that asks for text: one field or two, each with its history. Its popup menu puts paths and favourites in.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/dialogs.h"
#include "platform/simple_controls.h"

class PromptBox {
 public:
  explicit PromptBox(const Prompt& prompt);
  ~PromptBox();
  PromptBox(const PromptBox&) = delete;
  bool Run();  // false: cancelled

  static PromptBox* Current();  // null while none is open

  bool HasTwoFields() const { return fields_.size() > 1; }
  ComboBox& Field(size_t index) { return *fields_[index]; }
  ComboBox& Focused();  // the first one when none has the focus
  ComboBox& Other();
  // In place of the selection; the caret goes behind it, or some characters before its end.
  void Insert(std::string_view text, size_t caretBack = 0);
  void Step(ComboBox& field, int entries);  // through its history, in a circle
  void FieldsChanged();
  bool IsNumber() const { return prompt_.isNumber; }

  std::vector<std::string> Texts() const;
  bool WithoutCommentedOut() const { return withoutCommentedOut_.Checked(); }
  bool MatchesCase() const { return case_.Checked(); }
  Modifiers keysAtClose;
  int editedFavourite = 0;  // the number of the favourite pattern that is being edited; 0: none

 private:
  Answer Closing(Answer answer);
  bool HandleKey(ComboBox& field, const KeyPress& press);
  void EscapePattern();
  void Chosen(ComboBox& field);
  bool IsFirstOfTwo(const ComboBox& field) const;
  size_t& PositionOf(const ComboBox& field) { return positions_[&field == fields_[0].get() ? 0 : 1]; }

  const Prompt& prompt_;
  CheckBox withoutCommentedOut_;
  const int width_;
  Dialog dialog_;
  std::vector<std::unique_ptr<Label>> labels_;
  std::vector<std::unique_ptr<ComboBox>> fields_;
  std::vector<size_t> positions_;  // in the histories
  Button ok_, cancel_, escape_;
  CheckBox case_;
};

bool AskText(Prompt& prompt);  // false: cancelled, the texts are as before
