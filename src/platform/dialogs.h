// Questions to the user. Each of them can be answered in advance, so that nothing ever waits for a person
// who is not there.
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/control.h"

class Button;

enum class Answer { Ok = 1, Cancel = 2, Yes = 6, No = 7 };
enum class MessageKind { Information, Warning, Error, Question };
enum class Buttons { Ok, Yes, YesNo, YesNoCancel };

// Closing a Yes/No question without an answer counts as No.
// Enter gives the first answer; to a question about something that can't be undone it gives the last.
Answer AskUser(std::string_view text, MessageKind kind, Buttons buttons, bool isFinal = false);

struct FileDialog {
  std::string title;
  std::string folder;
  std::string name;       // proposed
  std::string filter;     // "Outlines|*.pat|All files|*.*"
  int filterIndex = 1;    // from 1; the chosen one afterwards
  std::string extension;  // added to a name without one
  bool many = false;
};
std::vector<std::string> AskOpenFiles(FileDialog& dialog);  // empty: cancelled
std::string AskOpenFile(FileDialog& dialog);                // a single one
std::optional<std::string> AskSaveFile(FileDialog& dialog);
std::optional<std::string> AskFolder(std::string_view title, std::string_view folder);
std::optional<Colour> AskColour(Colour now);
struct FontChoice {
  std::string family;
  int points = 10;
};
std::optional<FontChoice> AskFont(const FontChoice& now);

// One or more text fields with their histories.
struct PromptField {
  std::string label;
  std::string text;
  std::vector<std::string> history;
  std::optional<size_t> caret = {};  // else all of it is selected
};
struct Prompt {
  std::string caption;
  std::vector<PromptField> fields;
  int width = 0;                                 // 0: as wide as it needs
  bool isPattern = false;                        // the first text is an expression
  bool isNumber = false;                         // paths and filters have no place in it
  bool startsBehind = false;                     // with the second field: the first one is only proposed
  std::optional<bool> matchesCase = {};          // offers the choice while the second field holds a text
  Modifiers keysAtClose;                         // held when the dialog was closed
  std::optional<bool> withoutCommentedOut = {};  // where a box asks for it
  int editedFavourite = 0;                       // the number of the favourite that the texts are to replace, from 1
};

// A window of our own: controls are put into Body(), the caller lays them out.
class Dialog {
 public:
  Dialog(std::string name, std::string_view caption, int width, int height);
  ~Dialog();
  Control& Body();
  void SetCaption(std::string_view caption);
  void SetSize(int width, int height);  // which the user can't change then
  Point Place() const;                  // on the screen
  void SetPlace(Point place);           // the nearest one that shows the whole dialog
  Answer Run();                         // modal, until Close; closing the window gives Cancel
  void Open();                          // beside the main window, which it must not outlive
  void Close(Answer answer);
  void SetDefault(Button& button);  // Enter presses it, and so does a script that answers "ok"
  std::function<void()> onShow;
  std::function<bool(const KeyPress&)> onKey;
  // Before it closes, whatever closes it: the answer may be changed.
  std::function<Answer(Answer)> onClose;
  // Where a script's texts go, one each, before it presses the default button.
  std::vector<Control*> fields;

 private:
  struct Impl;
  Impl* impl_;
};

int InDialog(int pixels);  // in whose units: it grows with its letters

// The script side: answers in order, and what was asked. An unanswered dialog is cancelled while a script is on.
struct DialogScript {
  bool on = false;
  // "ok", "cancel", "yes", "no", a text, "a|b" for several files; "+ctrl" or "+shift" behind it, also as the next one,
  // is held when the dialog closes. "ok" in place of a text or file leaves what is proposed.
  std::deque<std::string> answers;
  std::vector<std::string> log;                         // "text => answer"
  std::function<void(const std::string& command)> run;  // an answer that begins with "do "
};
DialogScript& Script();
// The next answer, for whatever else asks its user something; nothing when it is "cancel" or there is none.
std::optional<std::string> AnswerOfScript(std::string_view question);
