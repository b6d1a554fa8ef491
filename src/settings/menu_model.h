// The menus as data: data/menus/*.txt, one file for each top menu or popup, one item a line, nesting by tabs.
//
//   name | Japanese caption | English caption | command | key command | flags
//
// "---" alone is a separator. Columns at the end may be left out. The command is the name of a registered one; an item
// without a command that carries an option's name switches that option. Flags, separated by blanks:
//   hidden      not shown unless a rule shows it            disabled   greyed unless a rule enables it
//   radio:G     one of group G is on                        choice:G   one of group G is on, or none
//   as:Item     runs as that item does and shows its mark (keys, twins, dummies)
//   variant:X   handed to the command                       value:X    handed to the command
//   list:N      the run-time entries of list N stand here   key:Ctrl+F a key of its own that no key command gives
//   check       shows a check mark that a rule sets
//
// The columns are divided by " | ", so that a caption may hold a bar.
#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "platform/control.h"
#include "platform/menu.h"
#include "settings/option.h"

// What the rules say about one item at this moment.
struct ItemState {
  bool visible = true;
  bool enabled = true;
  std::string caption;
};

struct MenuItem {
  std::string name;  // empty for a separator
  std::string japanese, english;
  std::string command;
  std::string keyCommand;
  std::string radioGroup, choiceGroup, actsAs, variant, value, list;
  std::string key;      // the shortcut as it stands now
  std::string caption;  // set at run time in place of both languages; "&" marks a letter
  MenuItem* parent = nullptr;
  std::vector<MenuItem*> children;
  Option* option = nullptr;  // its check mark is this option
  bool hidden = false;       // as the data say
  bool disabled = false;
  bool check = false;
  bool checked = false;  // for items without an option
  ItemState state;       // as the rules left it

  bool IsSeparator() const { return name.empty(); }
  bool Checked() const { return option ? option->value : checked; }
  std::string Caption() const;  // in the interface language
};

// Read once from the shipped data.
const std::vector<MenuItem*>& TopMenus();    // of the main window, in order
MenuItem* FindPopup(std::string_view name);  // "PopupMenu5"
MenuItem* FindItem(std::string_view name);   // null when there is none
// While a dialog with a popup menu of its own is open, that menu's items answer to their plain names: "Paste" is
// "TItemSetDlg.Paste".
class DialogMenu {
 public:
  explicit DialogMenu(std::string_view popup);
  ~DialogMenu();
  DialogMenu(const DialogMenu&) = delete;

 private:
  std::string before_;
};
const std::deque<MenuItem>& AllMenuItems();

// The item whose command runs when this one is chosen: itself, unless it stands for another (as:).
MenuItem* ActingItem(const MenuItem& item);

// True when the item can do something: its command exists, its option is read by code, or one of its children can.
bool IsBuilt(const MenuItem& item);

// Rules are asked each time a menu opens, in the order of their registration; a later one wins. Each sees the items as
// the data give them, so nothing that a rule hid stays hidden. A rule without a menu name is asked for every menu.
using MenuRule = void (*)(const MenuItem& menu);  // calls the setters below for items of this menu
struct MenuRuleEntry {
  MenuRuleEntry(std::string_view menuName, MenuRule rule);
};
void ShowItem(std::string_view name, bool visible);
void EnableItem(std::string_view name, bool enabled);
void CaptionItem(std::string_view name, std::string_view caption);
void CheckItem(std::string_view name, bool checked);             // of an item without an option
void CheckValue(std::string_view menu, std::string_view value);  // of its items the one that sets this value
// A name or an address in a caption: cut where it is too wide, its "&" no mark.
std::string ForMenu(std::string_view text, size_t width = std::string_view::npos);
std::string WithoutLetter(std::string_view caption);  // "Transform(&T)" and "&table" name theirs
// What the data call the item, with a value that it shows: behind the word for such values, or at the end.
std::string CaptionWith(const MenuItem& item, std::string_view value);
std::string WithLetter(const std::string& caption);  // its first one or digit, behind it

// The entries that a list puts in place of its item; each runs the item's command with its value and its number.
struct MenuChoice {
  std::string caption;
  std::string value;
  bool checked = false;
  int index = 0;  // of the entry in its list, from 1; 0: as it stands here
  std::string hint;
};
using ListSource = std::vector<MenuChoice> (*)(const MenuItem& item);
struct MenuListEntry {
  MenuListEntry(std::string_view listName, ListSource source);
  template <class Row, size_t count, class Name>
  MenuListEntry(const Row (&rows)[count], Name Row::*name, ListSource source) {  // one source for several lists
    for (const Row& row : rows) MenuListEntry(row.*name, source);
  }
};
std::vector<MenuChoice> EntriesOfList(const MenuItem& item);

// Where "Lang1" stands for a list, "Lang3" names its third entry.
struct NumberedEntry {
  const MenuItem* item = nullptr;  // that stands for the list; null for any other name
  size_t number = 0;
};
NumberedEntry FindNumberedEntry(std::string_view name);

void ResetMenu(const MenuItem& menu);    // to what the data say
void PrepareMenu(const MenuItem& menu);  // a top menu or popup: resets it and asks its rules
// What a user sees of a prepared menu or submenu: no item that can't do anything, no empty submenu, no separator at an
// end or beside another one.
std::vector<const MenuItem*> VisibleItems(const MenuItem& menu);
std::vector<MenuEntry> MenuEntries(const MenuItem& menu);

void OpenPopup(std::string_view name, Point screenPoint);  // runs the rules, shows it, runs the choice
void BuildMenuBar();
