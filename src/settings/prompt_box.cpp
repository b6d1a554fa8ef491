#include "settings/prompt_box.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/key_assignment.h"
#include "settings/menu_model.h"
#include "settings/option.h"

namespace {

PromptBox* current = nullptr;

constexpr int kMargin = 10, kRow = 28, kLabel = 20, kButton = 92, kGaps = 10, kLeast = 380;
constexpr std::string_view kPopup = "TSetAuthorBox";

// The caption tells what is asked for, and what the keys mean. The box stands between the buttons.
int WidthOf(const Prompt& prompt, const CheckBox& box) {
  constexpr int kLetter = 8, kTitleButtons = 140, kWidest = 760;
  const int caption = static_cast<int>(TextWidth(prompt.caption)) * kLetter + kTitleButtons;
  const int wanted = std::max(prompt.width, std::min(caption, kWidest));
  const int least = prompt.withoutCommentedOut ? 2 * kMargin + 3 * kButton + kGaps + InDialog(box.NaturalWidth()) : 0;
  return std::max({least, kLeast, std::min(wanted, InDialog(GetScreenSize().width))});
}

int HeightOf(const Prompt& prompt) {
  int height = 2 * kMargin + kRow + 8;  // with the buttons
  for (const PromptField& field : prompt.fields) height += kRow + 6 + (field.label.empty() ? 0 : kLabel);
  return height;
}

void SelectSecondField() {
  if (!current) return;
  ComboBox& field = current->Field(1);
  field.onEnter = {};
  field.Select(0, field.Text().size());
}

}  // namespace

PromptBox* PromptBox::Current() { return current; }

PromptBox::PromptBox(const Prompt& prompt)
    : prompt_(prompt),
      withoutCommentedOut_("SetAuthorBox.SearchWithoutCommentedOut",
                           Say("ｺﾒﾝﾄｱｳﾄは検索しない", "Do not search commented out")),
      width_(WidthOf(prompt, withoutCommentedOut_)),
      dialog_("SetAuthorBox", prompt.caption, width_, HeightOf(prompt)),
      ok_("SetAuthorBox.OKButton", "&OK"),
      cancel_("SetAuthorBox.CancelButton", Say("ｷｬﾝｾﾙ(&C)", "&Cancel")),
      escape_("SetAuthorBox.EscapeButton", Say("回避(&E)", "&Escape")),
      case_("SetAuthorBox.CaseSensitiveCheckBox", "CS") {
  current = this;
  SwitchOption(option::SortedReplaceListByReplace,
               true);  // from now on: who sees the favourites finds them by their pattern
  const int inner = width_ - 2 * kMargin;
  int top = kMargin;
  const auto place = [&](Control& control, const Rect& bounds) {
    SetParent(control, dialog_.Body());
    control.SetBounds(bounds);
  };
  for (const PromptField& field : prompt.fields) {
    const std::string number = std::to_string(fields_.size() + 1);
    if (!field.label.empty()) {
      labels_.push_back(std::make_unique<Label>("SetAuthorBox.Label" + number, field.label));
      place(*labels_.back(), {kMargin, top, inner, kLabel});
      top += kLabel;
    }
    auto& box = fields_.emplace_back(std::make_unique<ComboBox>("SetAuthorBox.Edit" + number));
    place(*box, {kMargin, top, inner, kRow});
    top += kRow + 6;
    box->SetItems(field.history);
    box->SetText(field.text);
    box->onKey = box->onListKey = [this, &field = *box](const KeyPress& press) { return HandleKey(field, press); };
    box->onChange = [this] { FieldsChanged(); };
    box->onChosen = [this, &field = *box] { Chosen(field); };
    box->onChosenWithEnter = [this, &field = *box] {
      Chosen(field);
      IsFirstOfTwo(field) ? fields_[1]->Focus() : dialog_.Close(Answer::Ok);
    };
    box->onContextMenu = [](Point point) { OpenPopup(kPopup, point); };
    positions_.push_back(0);
    dialog_.fields.push_back(box.get());
  }
  const int right = width_ - kMargin;
  place(cancel_, {right - kButton, top + 4, kButton, kRow});
  place(ok_, {right - 2 * kButton - 6, top + 4, kButton, kRow});
  place(escape_, {kMargin, top + 4, kButton, kRow});
  const int behindEscape = kMargin + kButton + 2;
  place(withoutCommentedOut_, {behindEscape, top + 4, right - 2 * kButton - 8 - behindEscape, kRow});
  withoutCommentedOut_.SetVisible(prompt.withoutCommentedOut.has_value());
  withoutCommentedOut_.SetChecked(prompt.withoutCommentedOut.value_or(false));
  place(case_, {kMargin, top + 4, kButton, kRow});
  case_.SetHint(Say("大文字/小文字 を区別", "Case Sensitive"));
  case_.SetChecked(prompt.matchesCase.value_or(false));

  ok_.onClick = [this] { dialog_.Close(Answer::Ok); };
  cancel_.onClick = [this] { dialog_.Close(Answer::Cancel); };
  escape_.onClick = [this] { EscapePattern(); };
  dialog_.SetDefault(ok_);
  dialog_.onClose = [this](Answer answer) { return Closing(answer); };
  dialog_.onShow = [this] {
    // What is typed takes the place of what is proposed, also behind the click that leads to the second field.
    for (const auto& field : fields_) field->Select(0, field->Text().size());
    if (HasTwoFields() && !prompt_.startsBehind) fields_[1]->onEnter = [] { ui::Post(SelectSecondField); };
    // What is proposed for both fields waits for a change of the second one.
    const size_t index = prompt_.startsBehind && HasTwoFields() ? 1 : 0;
    ComboBox& first = *fields_[index];
    first.Focus();
    const std::string text = first.Text();
    std::optional<size_t> caret = prompt_.fields[index].caret;
    if (!caret && !HasTwoFields() && text.starts_with(' ')) caret = 0;  // something is to stand before it
    if (caret) first.Select(std::min(*caret, text.size()), 0);
    FieldsChanged();
  };
}

bool PromptBox::IsFirstOfTwo(const ComboBox& field) const { return HasTwoFields() && &field == fields_[0].get(); }

// The steps through the history go on from there.
void PromptBox::Chosen(ComboBox& field) {
  const std::vector<std::string> items = field.Items();
  const auto found = std::ranges::find(items, field.Text());
  if (found != items.end()) PositionOf(field) = static_cast<size_t>(found - items.begin());
  FieldsChanged();
}

PromptBox::~PromptBox() { current = nullptr; }

// A key that is held gives the command another meaning, and always means yes.
Answer PromptBox::Closing(Answer answer) {
  keysAtClose = HeldKeys();
  return keysAtClose.ctrl || keysAtClose.shift ? Answer::Ok : answer;
}

bool PromptBox::Run() {
  const DialogMenu menu(kPopup);
  return dialog_.Run() == Answer::Ok;
}

std::vector<std::string> PromptBox::Texts() const {
  std::vector<std::string> texts;
  for (const auto& field : fields_) texts.push_back(field->Text());
  return texts;
}

ComboBox& PromptBox::Focused() { return HasTwoFields() && fields_[1]->HasFocus() ? *fields_[1] : *fields_[0]; }
ComboBox& PromptBox::Other() { return HasTwoFields() && !fields_[1]->HasFocus() ? *fields_[1] : *fields_[0]; }

void PromptBox::Insert(std::string_view text, size_t caretBack) {
  ComboBox& field = Focused();
  const size_t start = field.SelectionStart();
  std::string whole = field.Text();
  whole.replace(start, field.SelectionLength(), text);
  field.SetText(whole);
  field.Select(start + text.size() - caretBack, 0);
  FieldsChanged();
}

void PromptBox::Step(ComboBox& field, int entries) {
  const std::vector<std::string> items = field.Items();
  if (items.empty()) return;
  size_t& position = PositionOf(field);
  position = (position + items.size() + static_cast<size_t>(entries + static_cast<int>(items.size()))) % items.size();
  field.SetText(items[position]);
  FieldsChanged();
}

// Only a pattern has characters with a meaning that one may want to take from them.
void PromptBox::FieldsChanged() {
  const std::string text = fields_[0]->Text();
  escape_.SetVisible(prompt_.isPattern && Regex::Escape(text) != text);
  case_.SetVisible(prompt_.matchesCase && HasTwoFields() && !fields_[1]->Text().empty());
}

void PromptBox::EscapePattern() {
  ComboBox& field = *fields_[0];
  std::string text = field.Text();
  const size_t start = field.SelectionLength() > 0 ? field.SelectionStart() : 0;
  const size_t length = field.SelectionLength() > 0 ? field.SelectionLength() : text.size();
  text.replace(start, length, Regex::Escape(std::string_view(text).substr(start, length)));
  field.SetText(text);
  field.Focus();
  field.Select(text.size(), 0);
  FieldsChanged();
}

bool PromptBox::HandleKey(ComboBox& field, const KeyPress& press) {
  if (press.key == "Ctrl+Enter" || press.key == "Shift+Enter") {
    IsFirstOfTwo(field) ? fields_[1]->Focus() : dialog_.Close(Answer::Ok);
    return true;
  }
  return DispatchPopupKey(kPopup, press.key) || field.Press(BoxKeyOf(press.key));
}

bool AskText(Prompt& prompt) {
  PromptBox box(prompt);
  const bool confirmed = box.Run();
  prompt.keysAtClose = box.keysAtClose;
  prompt.editedFavourite = box.editedFavourite;
  if (prompt.matchesCase) prompt.matchesCase = box.MatchesCase();
  const std::vector<std::string> texts = box.Texts();
  for (size_t i = 0; i < texts.size(); ++i) prompt.fields[i].text = texts[i];
  if (prompt.withoutCommentedOut) prompt.withoutCommentedOut = box.WithoutCommentedOut();
  return confirmed;
}
