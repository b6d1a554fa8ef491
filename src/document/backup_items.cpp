// The backup options: a click switches one, with Ctrl or Shift it brings back what was backed up.
#include "base/encoding.h"
#include "document/open.h"
#include "document/text_panel.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

void RestorePanel(const TabPage* slot) {
  if (!slot || !slot->memo) return;
  const auto bytes = ReadFile(MemoBackupPath(*slot));
  if (!bytes) return;
  KeepTypedText(*slot);  // the same click brings it back
  slot->memo->SetText(TextFromFile(*bytes));
}

void SwitchBackup(Command& command) {
  Option& switched = *command.item->option;
  if (!command.ctrl && !command.shift) {
    switched = !switched;
  } else if (&switched == &option::AutoBackUp || &switched == &option::AutoSave) {
    const std::string file = &switched == &option::AutoBackUp ? AutoBackupPath() : AutoSavePath();
    if (FileExists(file)) OpenFileIntoTree(FocusedDocument(), file);
    UpdateWindowTitle();
  } else if (&switched == &option::FilterBackup && command.ctrl && command.shift) {
    for (const TabPage& slot : TextPages) RestorePanel(&slot);
  } else {
    RestorePanel(FindTextPage(ActivePage()));
  }
}
const CommandEntry switchBackup{"SwitchBackup", SwitchBackup};

}  // namespace
