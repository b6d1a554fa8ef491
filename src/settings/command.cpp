#include "settings/command.h"

#include <map>
#include <utility>

#include "platform/delay_loading.h"
#include "platform/messages.h"
#include "settings/menu_model.h"
#include "settings/option.h"

namespace {

// A name that two bodies claim is kept twice, so that a test can tell.
std::multimap<std::string_view, CommandBody>& Registry() {
  static std::multimap<std::string_view, CommandBody> registry;
  return registry;
}

using Hook = std::function<void(const Command&)>;
std::vector<Hook> before, after;
int begun = 0, depth = 0;

bool RunEntry(const MenuItem& list, size_t number, bool ctrl, bool shift) {
  const std::vector<MenuChoice> entries = EntriesOfList(list);
  if (number > entries.size()) return false;
  const MenuChoice& entry = entries[number - 1];
  return RunItem(list, ctrl, shift, entry.value, entry.index ? entry.index : static_cast<int>(number));
}

}  // namespace

CommandEntry::CommandEntry(std::string_view name, CommandBody body) { Registry().emplace(name, body); }

CommandBody FindCommand(std::string_view name) {
  const auto found = Registry().find(name);
  return found == Registry().end() ? nullptr : found->second;
}

std::vector<std::string> AllCommandNames() {
  std::vector<std::string> names;
  for (const auto& [name, body] : Registry()) names.emplace_back(name);
  return names;
}

bool RunItem(const MenuItem& chosen, bool ctrl, bool shift, std::string_view value, int index) {
  if (!chosen.list.empty() && index == 0) return RunEntry(chosen, 1, ctrl, shift);  // run by its name
  MenuItem* item = ActingItem(chosen);
  const CommandBody body = FindCommand(item->command);
  if (!body && !(item->option && item->command.empty())) return false;

  Command command{
      .item = item,
      .variant = chosen.variant.empty() ? item->variant : chosen.variant,
      .value = !value.empty()         ? std::string(value)
               : chosen.value.empty() ? item->value
                                      : chosen.value,
      .index = index,
      .ctrl = ctrl,
      .shift = shift,
  };
  if (depth++ == 0) ++begun;
  for (const Hook& hook : before) hook(command);
  try {
    body ? body(command) : SwitchOption(*item->option, !item->radioGroup.empty() || !*item->option);
  } catch (const MissingModule& missing) {
    ShowWarning(missing.what());
  }
  --depth;
  for (const Hook& hook : after) hook(command);
  return true;
}

bool RunItem(std::string_view itemName, bool ctrl, bool shift) {
  if (const MenuItem* item = FindItem(itemName)) return RunItem(*item, ctrl, shift);
  const auto [list, number] = FindNumberedEntry(itemName);
  return list && RunEntry(*list, number, ctrl, shift);
}

void BeforeEachCommand(std::function<void(const Command&)> function) { before.push_back(std::move(function)); }
void AfterEachCommand(std::function<void(const Command&)> function) { after.push_back(std::move(function)); }
int CommandsBegun() { return begun; }
