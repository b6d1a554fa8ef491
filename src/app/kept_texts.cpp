#include "app/kept_texts.h"

#include "outline/panel_text.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "text/memo_files.h"

namespace {

bool IsAskedAbout(const TabPage& slot) {
  return option::CheckTextUpdateOnExit && (&slot == &Src2Panel() || &slot == &EditPanel() || &slot == &Edit2Panel());
}

bool IsKept(const std::string& draft) { return FileExists(draft) && !IsOld(draft); }

// Another copy left a draft and may never come back. It goes on in the same page, or in one that has room.
void TakeDraftOfOther(const TabPage& slot, int copy) {
  const std::string other = MemoBackupPath(slot, copy);
  if (!IsKept(other)) return;
  for (const TabPage* page : std::initializer_list<const TabPage*>{&slot, &EditPanel(), &Edit2Panel(), &Src2Panel()}) {
    const std::string own = MemoBackupPath(*page);
    if (IsKept(own)) continue;
    CopyFile(other + ".file", own + ".file");
    if (CopyFile(other, own).empty()) MakeOld(other);
    return;
  }
}

}  // namespace

std::string KeepTexts(bool atEnd) {
  std::string lost;
  for (const TabPage& slot : TextPages) {
    const bool isGivenUp = atEnd && IsAskedAbout(slot) && !option::AutoSaveTextOnExit;
    if (!IsUnsaved(slot) || isGivenUp) {
      EndDraft(slot);
    } else if (const std::string error = KeepDraft(slot); !error.empty()) {
      lost += "\n" + Say(slot.japanese, slot.english) + ": " + error;
    }
  }
  return lost;
}

void BringBackTexts() {
  for (int copy = 2; copy < 10 && App().copy == 1; ++copy) {  // which runs alone
    for (const TabPage& slot : TextPages) TakeDraftOfOther(slot, copy);
  }
  for (TabPage& slot : TextPages) {
    if (&slot == &TextPanel() || !slot.memo->IsEmpty()) continue;
    if (!BringBackDraft(slot) && FileExists(slot.fileName)) {
      LoadFileIntoMemo(slot.fileName, slot, false);  // an empty panel of that name would save nothing over it
    }
  }
}
