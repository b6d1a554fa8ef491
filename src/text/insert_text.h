// Putting text into a panel at its caret, in place of the selection.
#pragma once

#include <string_view>

#include "text/panel_edit.h"

void InsertText(PanelText& panel, std::string_view text);  // the caret goes behind it
