#include "platform/messages.h"

#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/window.h"

namespace {

bool japaneseUI = false;

std::string InOneLine(std::string_view japanese, std::string_view english) {
  return WithoutControls(Say(japanese, english));
}

}  // namespace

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

void ShowMessageLang(std::string_view japanese, std::string_view english, std::string_view rows) {
  ShowWarning(InOneLine(japanese, english).append(rows));
}

void ShowBilingualMessage(std::string_view japanese, std::string_view english) {
  ShowMessageDlg(InOneLine(japanese, english), MessageKind::Warning, Buttons::Yes);
}

bool ConfirmYesNo(std::string_view japanese, std::string_view english) {
  return ShowMessageDlg(InOneLine(japanese, english), MessageKind::Warning, Buttons::YesNo) == Answer::Yes;
}

bool ConfirmLoss(std::string_view japanese, std::string_view english, std::string_view rows) {
  const std::string question = InOneLine(japanese, english).append(rows);
  return ShowMessageDlg(question, MessageKind::Warning, Buttons::YesNo, true) == Answer::Yes;
}

bool ConfirmOverwrite(const std::string& file) {
  if (!IsLink(file)) {
    return !FileExists(file) || ConfirmLoss(file + " に上書きしますか?", "Overwrite to " + file + "?");
  }
  const std::string name(FileNameOf(file)), place = RealPath(file);
  const bool isLost = FileExists(place);
  return ConfirmLoss(
      name + " は " + place + " へのﾘﾝｸです " + (isLost ? "そのﾌｧｲﾙに上書きしますか?" : "そこに書き込みますか?"),
      name + " is a link to " + place + (isLost ? ". Overwrite that file?" : ". Write there?"));
}

Answer ConfirmYesNoCancel(std::string_view japanese, std::string_view english) {
  return ShowMessageDlg(InOneLine(japanese, english), MessageKind::Warning, Buttons::YesNoCancel);
}
