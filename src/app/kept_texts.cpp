#include "app/kept_texts.h"

#include "base/encoding.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "settings/app_info.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "text/memo_files.h"

namespace {

bool ShowsNodes(const TabPage& slot) { return slot.treeName && DocumentInView(slot.treeName)->tree.Count() > 1; }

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
    if (CopyFile(other, own).empty()) MakeOld(other);
    return;
  }
}

// What is kept is newer than the file that it came from, else somebody else saved that since.
void KnowFileOf(TabPage& slot, const std::string& kept) {
  const auto saved = FileTime(slot.fileName), typed = FileTime(kept);
  if (!saved || !typed || *typed < *saved) return;
  if (const auto bytes = ReadFile(slot.fileName)) NoteFile(slot, *bytes);
}

}  // namespace

void KeepTexts(bool atEnd) {
  for (const TabPage& slot : TextPages) {
    const std::string kept = MemoBackupPath(slot);
    const bool isWanted = option::AutoSaveTextOnExit || (IsForDrafts(slot) && !(atEnd && IsAskedAbout(slot)));
    if (!slot.modified || ShowsNodes(slot) || !isWanted) {
      MakeOld(kept);
      continue;
    }
    const std::string bytes = TextToFile(slot.memo->Text());
    if (IsOld(kept) || ReadFile(kept) != bytes) WriteFile(kept, bytes);
  }
}

void BringBackTexts() {
  for (TabPage& slot : TextPages) {
    if (!IsForDrafts(slot) || &slot == &SrcPanel() || !slot.memo->IsEmpty()) continue;
    TakeDraftOfOthers(slot);
    const std::string kept = MemoBackupPath(slot);
    const std::string text = IsOld(kept) ? std::string() : TextFromFile(ReadFile(kept).value_or(""));
    if (!text.empty()) {
      slot.memo->SetText(text);
      slot.modified = true;
      KnowFileOf(slot, kept);
    } else if (FileExists(slot.fileName)) {
      LoadFileIntoMemo(slot.fileName, slot, false);  // an empty panel of that name would save nothing over it
    }
  }
}
