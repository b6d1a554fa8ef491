// Replaces the whole text of a panel. Only outline/panel_text.cpp does that, since the name of a file belongs to a
// text.
#pragma once

#include "platform/memo.h"

void FillMemo(Memo& memo, std::string_view text);      // can't be undone; the caret goes to the start
void ExchangeText(Memo& memo, std::string_view text);  // one step that can be undone
