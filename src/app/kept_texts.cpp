#include "app/kept_texts.h"

#include "base/encoding.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panel_text.h"
#include "text/memo_files.h"

namespace {

// A document asks for itself, and what programs say comes again.
bool IsForDrafts(const TabPage& slot) { return &slot != &TextPanel() && &slot != &ResultPanel(); }

bool IsAskedAbout(const TabPage& slot) {
  return option::CheckTextUpdateOnExit && (&slot == &Src2Panel() || &slot == &EditPanel() || &slot == &Edit2Panel());
}

// Another copy may have left a draft and never come back. This one runs alone.
void TakeDraftOfOthers(const TabPage& slot) {
  const std::string own = MemoBackupPath(slot);
  if (App().copy != 1 || (FileExists(own) && !IsOld(own))) return;
  for (int copy = 2; copy < 10; ++copy) {
    const std::string other = MemoBackupPath(slot, copy);
    if (!FileExists(other) || IsOld(other)) continue;
    CopyFile(other + ".file", own + ".file");
    if (CopyFile(other, own).empty()) MakeOld(other);
    return;
  }
}

}  // namespace

std::string KeepTexts(bool atEnd) {
  std::string lost;
  for (const TabPage& slot : TextPages) {
    const std::string kept = MemoBackupPath(slot);
    const bool isWanted = option::AutoSaveTextOnExit || (IsForDrafts(slot) && !(atEnd && IsAskedAbout(slot)));
    if (!slot.modified || ShowsNodes(slot) || !isWanted) {
      MakeOld(kept);
    } else if (const std::string error = KeepDraft(slot); !error.empty()) {
      lost += "\n" + Say(slot.japanese, slot.english) + ": " + error;
    }
  }
  return lost;
}

void BringBackTexts() {
  for (TabPage& slot : TextPages) {
    if (!IsForDrafts(slot) || &slot == &SrcPanel() || !slot.memo->IsEmpty()) continue;
    TakeDraftOfOthers(slot);
    if (!BringBackDraft(slot) && FileExists(slot.fileName)) {
      LoadFileIntoMemo(slot.fileName, slot, false);  // an empty panel of that name would save nothing over it
    }
  }
}
