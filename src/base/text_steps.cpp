#include "base/text_steps.h"

#include <algorithm>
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

namespace {

bool IsInsideCharacter(std::string_view text, size_t at) { return at < text.size() && (text[at] & 0xC0) == 0x80; }

// Between the same characters at their starts and ends.
TextChange ChangeBetween(std::string_view before, std::string_view after) {
  const size_t shorter = std::min(before.size(), after.size());
  auto head = static_cast<size_t>(std::mismatch(before.begin(), before.begin() + shorter, after.begin()).first -
                                  before.begin());
  while (head > 0 && (IsInsideCharacter(before, head) || IsInsideCharacter(after, head))) --head;
  auto tail = static_cast<size_t>(
      std::mismatch(before.rbegin(), before.rbegin() + (shorter - head), after.rbegin()).first - before.rbegin());
  while (tail > 0 && IsInsideCharacter(before, before.size() - tail)) --tail;
  return {head, before.size() - tail - head, after.substr(head, after.size() - tail - head)};
}

std::string_view TakeLine(std::string_view& text) {
  const std::string_view line = text.substr(0, text.find('\n'));
  text.remove_prefix(std::min(line.size() + 1, text.size()));
  return line;
}

}  // namespace

std::vector<TextChange> ChangesBetween(std::string_view before, std::string_view after) {
  if (before == after) return {};
  const TextChange whole = ChangeBetween(before, after);
  std::string_view old = before.substr(whole.start, whole.length), now = whole.text;
  const auto breaks = std::count(old.begin(), old.end(), '\n');
  if (breaks == 0 || breaks != std::count(now.begin(), now.end(), '\n')) return {whole};
  std::vector<TextChange> changes;
  size_t start = whole.start;
  for (auto line = breaks; line >= 0; --line) {
    const std::string_view from = TakeLine(old), to = TakeLine(now);
    if (from != to) changes.push_back({start, from.size(), to});
    start += from.size() + 1;
  }
  return changes;
}
