// The keys that text panels handle themselves, behind those of the menus.
#pragma once

#include "platform/control.h"
#include "settings/panels.h"

bool HandleMemoKey(TabPage& slot, const KeyPress& press);  // true when the key was taken
