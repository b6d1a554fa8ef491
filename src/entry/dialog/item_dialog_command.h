// The commands of the node input dialog's popup menu. They do nothing without it.
#pragma once

#include <functional>

#include "entry/dialog/item_dialog_form.h"
#include "settings/command.h"

// The body takes the dialog, and the command where it needs that.
template <auto body>
void CallInDialog(ItemDialog& dialog, const Command& command) {
  if constexpr (std::is_invocable_v<decltype(body), ItemDialog&, const Command&>) {
    std::invoke(body, dialog, command);
  } else {
    std::invoke(body, dialog);
  }
}
template <auto body>
void InDialog(Command& command) {
  if (ItemDialog* dialog = ItemDialog::Current()) CallInDialog<body>(*dialog, command);
}

#define DIALOG_COMMAND(name) const CommandEntry entryOf##name{"TItemSetDlg." #name, InDialog<name>};
