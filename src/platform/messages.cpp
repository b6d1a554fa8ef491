#include "platform/messages.h"

#include "platform/files.h"
#include "platform/window.h"

namespace {
bool japaneseUI = false;
}

bool JapaneseUI() { return japaneseUI; }
void SetJapaneseUI(bool japanese) { japaneseUI = japanese; }

DialogScript& Script() {
  static auto& script = *new DialogScript;
  return script;
}

Answer ShowMessageDlg(std::string_view text, MessageKind kind, Buttons buttons, bool isFinal) {
  Answer answer = Answer::Cancel;
  ui::Call([&] {
    if (auto* window = Find<Window>("Viewer")) window->Raise();
    answer = AskUser(text, kind, buttons, isFinal);
  });
  return answer;
}

void ShowWarning(std::string_view text) { ShowMessageDlg(text, MessageKind::Warning, Buttons::Ok); }

void ShowMessageLang(std::string_view japanese, std::string_view english) { ShowWarning(Say(japanese, english)); }

void ShowBilingualMessage(std::string_view japanese, std::string_view english) {
  ShowMessageDlg(Say(japanese, english), MessageKind::Warning, Buttons::Yes);
}

bool ConfirmYesNo(std::string_view japanese, std::string_view english) {
  return ShowMessageDlg(Say(japanese, english), MessageKind::Warning, Buttons::YesNo) == Answer::Yes;
}

bool ConfirmLoss(std::string_view japanese, std::string_view english) {
  return ShowMessageDlg(Say(japanese, english), MessageKind::Warning, Buttons::YesNo, true) == Answer::Yes;
}

bool ConfirmOverwrite(const std::string& file) {
  // A link can lead to a place where nothing is yet.
  const std::string place = FileExists(file) ? file : RealPath(file);
  return (!FileExists(file) && !IsLink(file)) ||
         ConfirmLoss(place + " に上書きしますか?", "Overwrite to " + place + "?");
}

Answer ConfirmYesNoCancel(std::string_view japanese, std::string_view english) {
  return ShowMessageDlg(Say(japanese, english), MessageKind::Warning, Buttons::YesNoCancel);
}
