#include "app/kept_texts.h"

#include "base/encoding.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

bool IsEditPanel(const TabPage& slot) {
  const std::string_view page = slot.name;
  return page == "EditPanel" || page == "MemoPanel";
}

}  // namespace

// The text of a node is in its tree. In an edit panel a text is kept in any case when nobody asked about it.
void KeepTexts() {
  for (const TabPage& slot : TextPages) {
    const bool isNodeText = slot.treeName && DocumentInView(slot.treeName)->tree.Count() > 1;
    const bool isUnasked = !option::CheckTextUpdateOnExit && IsEditPanel(slot);
    if (slot.modified && !isNodeText && (option::AutoSaveTextOnExit || isUnasked)) {
      WriteFile(MemoBackupPath(slot), TextToFile(slot.memo->Text()));
    } else if (IsEditPanel(slot)) {
      MakeOld(MemoBackupPath(slot));
    }
  }
}

void BringBackTexts() {
  for (TabPage& slot : TextPages) {
    const std::string kept = MemoBackupPath(slot);
    if (!IsEditPanel(slot) || !slot.memo->IsEmpty() || !FileExists(kept) || IsOld(kept)) continue;
    const std::string text = TextFromFile(ReadFile(kept).value_or(""));
    if (text.empty()) continue;
    slot.memo->SetText(text);
    slot.modified = true;
  }
}
