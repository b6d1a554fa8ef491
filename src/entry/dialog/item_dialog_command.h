// The commands of the node input dialog's popup menu. They do nothing without it.
#pragma once

#include "entry/dialog/item_dialog_form.h"
#include "settings/command.h"

template <void (*body)(ItemDialog& dialog, const Command& command)>
void InDialog(Command& command) {
  if (ItemDialog* dialog = ItemDialog::Current()) body(*dialog, command);
}

#define DIALOG_COMMAND(name) const CommandEntry entryOf##name{"TItemSetDlg." #name, InDialog<name>};
