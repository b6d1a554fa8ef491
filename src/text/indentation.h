// Indentation and comment marks of lines.
#pragma once

#include "text/panel_edit.h"

void MoveToLeftEnd(PanelText& panel);  // the selected lines, which keep their indentation among each other
