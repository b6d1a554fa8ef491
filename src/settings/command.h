// A command is a free function, registered by name beside its body:
//
//   void SortChildren(Command& command) { ... }
//   static const CommandEntry sortChildren{"SortChildren", SortChildren};
//
// The menu data binds items to these names; keys, buttons and scenarios reach a command through its item.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

struct MenuItem;

struct Command {
  const MenuItem* item = nullptr;
  std::string variant;  // the item's variant column: one body, several flavours
  std::string value;    // of a list entry: the file, the address, the number
  int index = 0;        // of a list entry, from 1
  bool ctrl = false;
  bool shift = false;
};

// What a command's table says about the variant that runs; null for one without a row.
template <class Row, size_t count>
const Row* RowOf(const Row (&rows)[count], std::string_view variant) {
  for (const Row& row : rows) {
    if (variant == row.variant) return &row;
  }
  return nullptr;
}
template <class Row, size_t count>
const Row* RowOf(const Row (&rows)[count], const Command& command) {
  return RowOf(rows, command.variant);
}

using CommandBody = void (*)(Command&);

struct CommandEntry {
  CommandEntry(std::string_view name, CommandBody body);
};

CommandBody FindCommand(std::string_view name);  // null when nobody registered it
std::vector<std::string> AllCommandNames();      // sorted

// Runs the command of an item: what was typed into the text panel is stored first. False when there is none.
bool RunItem(std::string_view itemName, bool ctrl = false, bool shift = false);
bool RunItem(const MenuItem& item, bool ctrl, bool shift, std::string_view value = {}, int index = 0);

// Called before each command and after it, by whoever has to tidy up (the text panel, the caption).
void BeforeEachCommand(std::function<void(const Command&)> function);
void AfterEachCommand(std::function<void(const Command&)> function);
int CommandsBegun();  // by the user: what a command runs in its course doesn't count
