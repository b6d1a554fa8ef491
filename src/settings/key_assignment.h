// The keys that the user gave to commands. The commands stand in data/keys.txt; the menus say which items carry out
// one (their key command), and show its key.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/control.h"
#include "platform/simple_controls.h"

enum class KeyScope : char { Common = 1, Tree, Text };

// Function keys, Ctrl with a letter, Ctrl+Alt with a letter. Numbered as they are stored; the last one also stands for
// every other number.
enum class KeyKind : int { Plain = 1, Ctrl, CtrlAlt };

struct KeyBinding {
  KeyKind kind = KeyKind::Plain;
  int key = 0;  // F1 or A is 1; 0 is no key
  bool operator==(const KeyBinding&) const = default;
};
std::vector<std::string> KeyNames(KeyKind kind);  // the first is "(none)" of that kind

// The first command of each scope is "(None)". Their order is fixed.
struct KeyCommand {
  std::string id, japanese, english;
  KeyBinding atFirst, current;
};
std::vector<KeyCommand>& KeyCommands(KeyScope scope);

int CommandRow(KeyScope scope, const KeyBinding& binding);  // 0: none has it
// Takes the key from the commands that would clash: a common command shares its key with no other, a tree command may
// share it with a text command. Row 0 leaves it without a command.
void AssignKey(KeyScope scope, int row, const KeyBinding& binding);

// The command of a scope that has this key, "Ctrl+K"; empty for none.
std::string_view CommandFor(KeyScope scope, std::string_view key);

// A command of this scope, or a common one, came with this key, and the user took it away.
bool IsKeyGivenUp(KeyScope scope, std::string_view key);

void ReadKeyAssignments();
void WriteKeyAssignments();
void ApplyKeyAssignments();  // shows them in the menus; a command without a key loses its old one
void ResetKeyAssignmentsToDefaults();

// Runs what the key means where the focus is: first in the popup menu of that control, then in the menu bar. Hidden
// items keep their keys. False when the key means nothing there and the control may have it.
bool DispatchKey(const KeyPress& press, std::string_view focusedControl);

// The same for a popup menu whose items stand for the keys of a dialog's box.
bool DispatchPopupKey(std::string_view popup, std::string_view key);

// What a key does in a box of text.
BoxKey BoxKeyOf(std::string_view key);
