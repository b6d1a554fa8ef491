#include "app/menu_rules.h"

#include "settings/menu_model.h"

namespace {

struct MenuRules {
  const char* menu;  // empty: all of them
  void (*rules)(const MenuContext&);
};
// In the order in which they are asked: what a menu says of its own items holds over what the selection allows.
constexpr MenuRules kRules[] = {
    {"", SelectionRules},
    {"", ListTargetRules},
    {"FileControl", FileMenuRules},
    {"Tree", TreeMenuRules},
    {"Generate", GenerateMenuRules},
    {"Edit1", EditMenuRules},
    {"Language", LanguageMenuRules},
    {"Setting", SettingMenuRules},
    {"PopupMenu1", NodePopupRules},
    {"PopupMenu2", TreePopupRules},
    {"PopupMenu4", AttributePopupRules},
    {"PopupMenu5", TextPopupRules},
    {"PopupMenu3", SideTextPopupRules},
    {"PopupMenu8", PagePopupRules},
    {"PopupMenu10", AddressPopupRules},
    {"PopupMenu11", ImagePopupRules},
};

void AskRules(const MenuItem& menu) { ApplyMenuRules(menu.name, TakeMenuContext()); }

const struct Registration {
  Registration() { AddMenuRule("", AskRules); }
} registration;

}  // namespace

void ApplyMenuRules(std::string_view menu, const MenuContext& context) {
  for (const MenuRules& each : kRules) {
    if (each.menu[0] == 0 || menu == each.menu) each.rules(context);
  }
}
