#include "settings/switch_option.h"

#include <utility>
#include <vector>

#include "settings/menu_model.h"

namespace {
std::vector<std::function<void(const Option&)>> followers;
}  // namespace

void AfterSwitching(std::function<void(const Option&)> function) { followers.push_back(std::move(function)); }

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
  for (const auto& follower : followers) follower(option);
}
