#include "settings/key_assignment.h"

#include <algorithm>
#include <array>
#include <unordered_map>

#include "base/text.h"
#include "platform/files.h"
#include "platform/ini_file.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/panels.h"
#include "settings/shared_files.h"

namespace {

struct KindRow {
  std::string_view shown;  // before the key
  std::string_view stored;
  int count;
};
constexpr KindRow kKinds[] = {{"", "P", 12}, {"Ctrl+", "Ctrl", 26}, {"Ctrl+Alt+", "CtrlAlt", 26}};

const KindRow& RowOf(KeyKind kind) { return kKinds[kind == KeyKind::Plain ? 0 : kind == KeyKind::Ctrl ? 1 : 2]; }

std::string KeyName(KeyKind kind, int key) {
  return kind == KeyKind::Plain ? "F" + std::to_string(key) : std::string(1, static_cast<char>('A' + key - 1));
}

std::string StoredKey(const KeyBinding& binding) {
  return std::string(RowOf(binding.kind).stored) + (binding.key ? KeyName(binding.kind, binding.key) : "None") + "Key";
}

// "Ctrl+A"; empty without a key.
std::string KeyText(const KeyBinding& binding) {
  return binding.key ? std::string(RowOf(binding.kind).shown) + KeyName(binding.kind, binding.key) : std::string();
}

KeyBinding BindingOf(KeyKind kind, std::string_view storedKey) {
  KeyBinding binding{kind, RowOf(kind).count};
  while (binding.key && StoredKey(binding) != storedKey) --binding.key;
  return binding;
}

KeyBinding BindingOfText(std::string_view text) {
  const KeyKind kind = text.starts_with("Ctrl+Alt+") ? KeyKind::CtrlAlt
                       : text.starts_with("Ctrl+")   ? KeyKind::Ctrl
                                                     : KeyKind::Plain;
  const std::vector<std::string> names = KeyNames(kind);
  const auto found = std::ranges::find(names, text);
  return {kind, found == names.end() ? 0 : static_cast<int>(found - names.begin())};
}

struct KeyTables {
  std::array<std::vector<KeyCommand>, 3> scopes;
  SharedValues stored;

  KeyTables() {
    constexpr std::string_view kScopes[] = {"common", "tree", "text"};
    for (const std::string& line : Lines(ReadFile(ShippedDataFolder() + "/keys.txt").value_or(""))) {
      const std::vector<std::string> cells = Split(line, " | ");
      const auto scope = std::ranges::find(kScopes, cells[0]);
      if (cells.size() != 5 || scope == std::end(kScopes)) continue;
      scopes[static_cast<size_t>(scope - kScopes)].push_back(
          {cells[1], cells[2], cells[3], BindingOfText(cells[4]), {}});
    }
  }
};
KeyTables& Tables() {
  static KeyTables tables;
  return tables;
}

template <class Function>
void ForEachCommand(Function function) {
  for (auto& commands : Tables().scopes) {
    for (size_t row = 1; row < commands.size(); ++row) function(commands[row]);
  }
}

std::string KeyFile() { return SettingsFolder() + "/QZKEY.INI"; }

Values KeysToStore() {
  Values values;
  ForEachCommand([&](const KeyCommand& command) {
    values.emplace_back(command.id + "KT", std::to_string(static_cast<int>(command.current.kind)));
    values.emplace_back(command.id, StoredKey(command.current));
  });
  return values;
}

const MenuItem* ItemWithKey(const MenuItem& menu, std::string_view key) {
  for (const MenuItem* child : menu.children) {
    if (child->key == key) return child;
    if (const MenuItem* found = ItemWithKey(*child, key)) return found;
  }
  return nullptr;
}

std::string_view PopupOf(std::string_view control) {
  if (control == "TreeView1") return "PopupMenu1";
  if (control == kAddressBox) return "PopupMenu10";
  const TabPage* page = FindPage(control);
  return page ? page->popup : "";
}

// The boxes of prompts follow the keys of these commands.
struct BoxRow {
  std::string_view command;
  BoxKey key;
};
constexpr BoxRow kBoxKeys[] = {
    {"EMoveToLeftEnd", BoxKey::Start},
    {"EMoveToRightEnd", BoxKey::End},
    {"EMoveBackward", BoxKey::Back},
    {"EMoveForward", BoxKey::Forward},
    {"CCut", BoxKey::Delete},
    {"CDeleteFollowing", BoxKey::DeleteToEnd},
    {"CCopy", BoxKey::Copy},
    {"CPaste", BoxKey::Paste},
    {"ESelectAll", BoxKey::SelectAll},
    {"EMoveToNextLine", BoxKey::Older},
    {"EMoveToPrevLine", BoxKey::Newer},
};

}  // namespace

BoxKey BoxKeyOf(std::string_view key) {
  std::string_view command = CommandFor(KeyScope::Text, key);
  if (command.empty()) command = CommandFor(KeyScope::Common, key);
  const auto row = std::ranges::find(kBoxKeys, command, &BoxRow::command);
  return row == std::end(kBoxKeys) ? BoxKey::Usual : row->key;
}

std::vector<std::string> KeyNames(KeyKind kind) {
  const KindRow& row = RowOf(kind);
  std::vector<std::string> names = {std::string(row.shown) + "(none)"};
  for (int key = 1; key <= row.count; ++key) names.push_back(std::string(row.shown) + KeyName(kind, key));
  return names;
}

std::vector<KeyCommand>& KeyCommands(KeyScope scope) { return Tables().scopes[static_cast<size_t>(scope) - 1]; }

int CommandRow(KeyScope scope, const KeyBinding& binding) {
  if (!binding.key) return 0;
  const auto& commands = KeyCommands(scope);
  const auto found = std::ranges::find(commands, binding, &KeyCommand::current);
  return found == commands.end() ? 0 : static_cast<int>(found - commands.begin());
}

void AssignKey(KeyScope scope, int row, const KeyBinding& binding) {
  for (const KeyScope other : {KeyScope::Common, KeyScope::Tree, KeyScope::Text}) {
    if (scope != KeyScope::Common && other != KeyScope::Common && other != scope) continue;
    while (const int clash = CommandRow(other, binding)) KeyCommands(other)[static_cast<size_t>(clash)].current.key = 0;
  }
  if (row > 0) KeyCommands(scope)[static_cast<size_t>(row)].current = binding;
}

std::string_view CommandFor(KeyScope scope, std::string_view key) {
  const int row = CommandRow(scope, BindingOfText(key));
  return row ? std::string_view(KeyCommands(scope)[static_cast<size_t>(row)].id) : std::string_view();
}

bool IsKeyGivenUp(KeyScope scope, std::string_view key) {
  const KeyBinding binding = BindingOfText(key);
  const auto lost = [&](const KeyCommand& each) { return each.atFirst == binding && each.current != binding; };
  return binding.key &&
         (std::ranges::any_of(KeyCommands(scope), lost) || std::ranges::any_of(KeyCommands(KeyScope::Common), lost));
}

void ReadKeyAssignments() {
  const IniFile file(KeyFile());
  ForEachCommand([&](KeyCommand& command) {
    // Only the low byte is stored and read.
    const auto kind =
        static_cast<KeyKind>(file.ReadNumber(command.id + "KT", static_cast<int>(command.atFirst.kind)) & 0xFF);
    const KeyBinding missing{kind, kind == command.atFirst.kind ? command.atFirst.key : 0};
    command.current = BindingOf(kind, file.ReadText(command.id, StoredKey(missing)));
  });
  Tables().stored.Remember(file, KeysToStore());
  ApplyKeyAssignments();
}

void WriteKeyAssignments() {
  IniFile file(KeyFile());
  Tables().stored.Write(file, KeysToStore());
  file.Save();
}

void ApplyKeyAssignments() {
  std::unordered_map<std::string_view, std::string> keys;
  ForEachCommand([&](const KeyCommand& command) { keys[command.id] = KeyText(command.current); });
  for (const MenuItem& each : AllMenuItems()) {
    const auto found = keys.find(each.keyCommand);
    if (found != keys.end()) FindItem(each.name)->key = found->second;
  }
}

void ResetKeyAssignmentsToDefaults() {
  ForEachCommand([](KeyCommand& command) { command.current = command.atFirst; });
}

bool DispatchKey(const KeyPress& press, std::string_view focusedControl) {
  if (press.key.empty()) return false;
  // The address box edits its own text; the menu bar means nodes.
  constexpr std::string_view kEditing[] = {"Ctrl+A", "Ctrl+C", "Ctrl+V", "Ctrl+X", "Ctrl+Z"};
  if (focusedControl == kAddressBox && std::ranges::find(kEditing, press.key) != std::end(kEditing)) return false;
  std::vector<const MenuItem*> menus;
  if (const MenuItem* popup = FindPopup(PopupOf(focusedControl))) menus.push_back(popup);
  // Whoever looks at a page means no row: F5 and F12 are keys of every browser.
  const TabPage* page = FindPage(focusedControl);
  const bool isAtPage = focusedControl == kAddressBox || (page && page->browser);
  if (!isAtPage || CommandFor(KeyScope::Tree, press.key).empty()) {
    menus.insert(menus.end(), TopMenus().begin(), TopMenus().end());
  }
  for (const MenuItem* menu : menus) {
    const MenuItem* item = menu ? ItemWithKey(*menu, press.key) : nullptr;
    if (!item) continue;
    // Whether it may run now, only the rules of its menu know.
    PrepareMenu(*menu);
    return item->state.enabled && RunItem(*item, false, false);
  }
  return false;
}

bool DispatchPopupKey(std::string_view popup, std::string_view key) {
  const MenuItem* menu = FindPopup(popup);
  const MenuItem* item = menu && !key.empty() ? ItemWithKey(*menu, key) : nullptr;
  if (!item) return false;
  PrepareMenu(*menu);
  if (item->state.enabled) RunItem(*item, false, false);
  return true;
}
