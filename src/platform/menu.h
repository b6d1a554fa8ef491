// Menus are described when they open, and forgotten when they close.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/control.h"

struct MenuEntry {
  std::string caption;  // "&" marks the letter, "&&" shows one; empty: a separator
  std::string key;      // shown only; keys are dispatched by the program
  std::string hint;
  bool checked = false;
  bool enabled = true;
  std::function<void()> run;
  std::function<std::vector<MenuEntry>()> open;  // a submenu

  bool IsSeparator() const { return caption.empty(); }
};

struct TopMenu {
  std::string caption;
  std::function<std::vector<MenuEntry>()> open;
};
void SetMenuBar(std::vector<TopMenu> menus);

// Shows the menu and waits until it closes; the chosen entry has run then.
void ShowPopupMenu(const std::vector<MenuEntry>& entries, Point screenPoint);
