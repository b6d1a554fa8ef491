#include "settings/option.h"

#include <algorithm>
#include <unordered_map>

#include "settings/menu_model.h"

namespace option {
#define OPTION(name, key, missing, load, save) \
  constinit Option name{#name, key, missing, Option::Load::load, Option::Save::save, kIsRead};
constexpr bool kIsRead = true;
#include "settings/option_list.inc"
namespace unread {
constexpr bool kIsRead = false;
#include "settings/unread_options.inc"
}  // namespace unread
#undef OPTION
}  // namespace option

const std::vector<Option*>& AllOptions() {
  static const auto options = [] {
    using namespace option;
    using namespace option::unread;
    std::vector<Option*> all = {
#define OPTION(name, key, missing, load, save) &name,
#include "settings/option_list.inc"
#include "settings/unread_options.inc"
#undef OPTION
    };
    std::ranges::sort(all, {}, [](const Option* each) { return std::string_view(each->name); });
    return all;
  }();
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
