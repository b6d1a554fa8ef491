// Taking text out of a panel.
#pragma once

#include "text/panel_edit.h"

// Deletes the selection, or the character at the caret. The break that ends a selection stays, and a line that lost all
// of its text goes, unless something is about to be inserted there.
void DeleteSelection(PanelText& panel, bool inserts = false);
