// What the program says to its user: every text is a pair, Japanese for users in Japan and English everywhere else.
#pragma once

#include <string>
#include <string_view>

#include "platform/dialogs.h"

bool JapaneseUI();
void SetJapaneseUI(bool japanese);

// Say("保存しますか?", "save?") gives the text of the interface language.
inline std::string Say(std::string_view japanese, std::string_view english) {
  return std::string(JapaneseUI() ? japanese : english);
}

// Raises the main window first. Its line breaks are meant: names from elsewhere come through WithoutControls.
Answer ShowMessageDlg(std::string_view text, MessageKind kind, Buttons buttons, bool isFinal = false);
void ShowWarning(std::string_view text);
// All others say one sentence in one line, whatever the names in it hold. Rows that it is about can stand below it.
void ShowMessageLang(std::string_view japanese, std::string_view english, std::string_view rows = {});
void ShowBilingualMessage(std::string_view japanese, std::string_view english);  // closed with "Yes"
bool ConfirmYesNo(std::string_view japanese, std::string_view english);
// Yes overwrites, deletes or gives up something: Enter says No.
bool ConfirmLoss(std::string_view japanese, std::string_view english, std::string_view rows = {});
// True, unasked, where nothing is. A link is something, wherever it leads, and the question names that place.
bool ConfirmOverwrite(const std::string& file);
Answer ConfirmYesNoCancel(std::string_view japanese, std::string_view english);
