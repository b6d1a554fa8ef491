// The steps by which undo leads back to earlier texts and forth again. Each keeps what it takes to get there, once.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct TextStep {
  size_t start = 0, length = 0;      // of what stands there now
  std::string text;                  // what takes its place
  int number = 0;                    // of the text that this leads to
  std::optional<size_t> caret = {};  // behind it when nothing is said
};

class TextSteps {
 public:
  enum class By { Key, Other };

  // Each text that took the place of another one has its number.
  int TextNumber() const { return number_; }
  void StartAnew();
  // A change was made that this leads back from. Letters typed in a row are one step, and so are those deleted.
  void Note(TextStep back, By by);
  void NoteOtherText();  // which the change just noted has brought

  // The next step, null at the end. What it replaces is to be put into it, for the way to where it came from.
  TextStep* Back();
  TextStep* Forth();

 private:
  TextStep* Take(size_t index);
  bool Joins(const TextStep& back);

  std::vector<TextStep> steps_;
  size_t at_ = 0;  // so many lead back
  bool isTyping_ = false;
  int number_ = 0, last_ = 0;
};

// What has to change in a text to make another one of it. Most commands leave most of a text alone.
struct TextChange {
  size_t start = 0, length = 0;  // in the old text
  std::string_view text;         // of the new one
};
// From the first to the last difference, line by line when there are as many lines as before. The first change is
// first.
std::vector<TextChange> ChangesBetween(std::string_view before, std::string_view after);
