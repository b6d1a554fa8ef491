// The options: one value with one name, readable from everywhere as `if (option::AutoBackUp)`. The menu item of that
// name shows it, the settings file keeps it.
#pragma once

#include <string_view>
#include <vector>

struct Option {
  enum class Load : char { Read, Fixed, Keep };
  enum class Save : char { Save, Keep };

  const char* name;
  const char* key;
  bool missing;  // the value when nothing is stored
  Load load;
  Save save;
  bool isRead;  // by code; menus leave the others out
  bool value = missing;

  operator bool() const { return value; }
  Option& operator=(bool newValue) {
    value = newValue;
    return *this;
  }
  Option& operator=(const Option&) = delete;
  constexpr Option(const char* optionName, const char* optionKey, bool whenMissing, Load loadRule, Save saveRule,
                   bool read)
      : name(optionName), key(optionKey), missing(whenMissing), load(loadRule), save(saveRule), isRead(read) {}
  Option(const Option&) = delete;
};

namespace option {
#define OPTION(name, key, missing, load, save) extern Option name;
#include "settings/option_list.inc"
namespace unread {
#include "settings/unread_options.inc"
}
#undef OPTION
}  // namespace option

Option* FindOption(std::string_view name);  // null when there is none
const std::vector<Option*>& AllOptions();   // by name

// The one way in which a setting changes, by a click, a preset or a command that brings it along: the others of its
// group go off, and whoever shows or follows the setting hears of it.
void SwitchOption(Option& option, bool on);
void AfterSwitching(void (*follow)(const Option&));
