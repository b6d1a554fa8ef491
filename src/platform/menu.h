// Menus are described when they open, and forgotten when they close.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/control.h"

struct MenuEntry {
  std::string caption;  // "&" marks the letter, "&&" shows one; empty: a separator
  std::string key;      // shown only; keys are dispatched by the program
  std::string hint;
  std::optional<char> letter =
      {};                 // that chooses it in English; 0: none; without a value the one that the caption marks
  bool verbatim = false;  // a name or a keyword, not words of a language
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

// Captions name their letter behind the words, as Japanese menus do: "Save As(&A)...". English ones mark it within the
// words and start with a capital: "Save &As...".
std::string EnglishCaption(const MenuEntry& entry);
// As it is, but a letter that an entry above has goes: it could only lead to that one.
std::string JapaneseCaption(const MenuEntry& entry, std::string& taken);
// Gives each entry a letter of its own, the one that it names where that is free.
void DealLetters(std::vector<MenuEntry>& entries);
