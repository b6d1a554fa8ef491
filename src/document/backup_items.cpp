// The backup options: a click switches one, with Ctrl or Shift it brings back what was backed up.
#include "document/backups.h"
#include "document/open.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/switch_option.h"

namespace {

void SwitchBackup(Command& command) {
  Option& switched = *command.item->option;
  if (!command.ctrl && !command.shift) {
    SwitchOption(switched, !switched);
  } else if (&switched == &option::AutoBackUp || &switched == &option::AutoSave) {
    const std::string file = &switched == &option::AutoBackUp ? AutoBackupPath() : AutoSavePath();
    if (FileExists(file)) OpenFileIntoTree(FocusedDocument(), file);
    UpdateWindowTitle();
  } else if (&switched == &option::FilterBackup && command.ctrl && command.shift) {
    for (TabPage& slot : TextPages) ExchangeWithCopy(slot);
  } else if (TabPage* slot = ActiveTextPage()) {
    ExchangeWithCopy(*slot);
  }
}
const CommandEntry switchBackup{"SwitchBackup", SwitchBackup};

void SetStartingOrder(Command& command) { ChangeCopy(std::stoi(command.value)); }
const CommandEntry setStartingOrder{"SetStartingOrder", SetStartingOrder};

}  // namespace
