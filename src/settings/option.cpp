#include "settings/option.h"

#include <unordered_map>

#include "settings/menu_model.h"

namespace option {
#define OPTION(name, key, missing, load, save) \
  constinit Option name{#name, key, missing, Option::Load::load, Option::Save::save};
#include "settings/option_list.inc"
#undef OPTION
}  // namespace option

const std::vector<Option*>& AllOptions() {
  static const std::vector<Option*> options = {
#define OPTION(name, key, missing, load, save) &option::name,
#include "settings/option_list.inc"
#undef OPTION
  };
  return options;
}

Option* FindOption(std::string_view name) {
  static const auto byName = [] {
    std::unordered_map<std::string_view, Option*> map;
    for (Option* each : AllOptions()) map.emplace(each->name, each);
    return map;
  }();
  const auto found = byName.find(name);
  return found == byName.end() ? nullptr : found->second;
}

static std::vector<void (*)(const Option&)> followers;
void AfterSwitching(void (*follow)(const Option&)) { followers.push_back(follow); }

void SwitchOption(Option& option, bool on) {
  const MenuItem* item = FindItem(option.name);
  const bool isRadio = item && !item->radioGroup.empty();
  if (isRadio && !on) return;  // only another choice takes its place
  if (on && item && (isRadio || !item->choiceGroup.empty())) {
    for (const MenuItem& other : AllMenuItems()) {
      if (other.option && other.radioGroup == item->radioGroup && other.choiceGroup == item->choiceGroup) {
        *other.option = false;
      }
    }
  }
  option = on;
  for (const auto follow : followers) follow(option);
}
