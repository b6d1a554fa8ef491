// The commands of the node input dialog's popup menu. They do nothing without it.
#pragma once

#include <functional>

#include "entry/dialog/item_dialog_form.h"
#include "settings/command.h"

// The body takes the dialog, and the command where it needs that.
template <auto body>
void InDialog(Command& command) {
  ItemDialog* const dialog = ItemDialog::Current();
  if (!dialog) return;
  if constexpr (std::is_invocable_v<decltype(body), ItemDialog&, const Command&>) {
    std::invoke(body, *dialog, command);
  } else {
    std::invoke(body, *dialog);
  }
}
// It changes more than the text.
template <auto body>
void ChangeDialog(Command& command) {
  InDialog<body>(command);
  InDialog<&ItemDialog::Show>(command);
}
