#include "base/text_steps.h"

#include <utility>

void TextSteps::StartAnew() {
  steps_.clear();
  at_ = 0;
  number_ = ++last_;
}

void TextSteps::Note(TextStep back, By by) {
  steps_.resize(at_);
  if (isTyping_ && by == By::Key && Joins(back)) return;
  isTyping_ = by == By::Key;
  back.number = number_;
  steps_.push_back(std::move(back));
  ++at_;
}

bool TextSteps::Joins(const TextStep& back) {
  if (at_ == 0) return false;
  TextStep& last = steps_.back();
  if (last.length > 0) {
    const bool isTypedBehind = back.text.empty() && back.start == last.start + last.length;
    if (isTypedBehind) last.length += back.length;
    return isTypedBehind;
  }
  if (back.length > 0) return false;
  const bool isBefore = back.start + back.text.size() == last.start;
  if (!isBefore && back.start != last.start) return false;
  last.text.insert(isBefore ? 0 : last.text.size(), back.text);
  last.start = back.start;
  return true;
}

void TextSteps::NoteOtherText() {
  steps_[at_ - 1].caret = std::string::npos;
  number_ = ++last_;
}

TextStep* TextSteps::Back() { return at_ == 0 ? nullptr : Take(--at_); }
TextStep* TextSteps::Forth() { return at_ == steps_.size() ? nullptr : Take(at_++); }

TextStep* TextSteps::Take(size_t index) {
  isTyping_ = false;
  std::swap(steps_[index].number, number_);
  return &steps_[index];
}
