#include "app/menu_rules.h"

#include "base/text.h"
#include "platform/messages.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/tool_paths.h"

namespace {

using enum Effect;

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
    {"", NeedRules},
};

void AskRules(const MenuItem& menu) { ApplyMenuRules(menu.name, TakeMenuContext()); }

const MenuRuleEntry askRules{"", AskRules};

}  // namespace

void ApplyMenuRules(std::string_view menu, const MenuContext& context) {
  for (const MenuRules& each : kRules) {
    if (each.menu[0] == 0 || menu == each.menu) each.rules(context);
  }
}

void ApplyRules(std::initializer_list<ItemRule> rules) {
  for (const ItemRule& rule : rules) {
    const bool shows = rule.effect == Show || rule.effect == Offer || (rule.effect == Hide && rule.holds);
    const bool enables = rule.effect == Enable || rule.effect == Offer || (rule.effect == Disable && rule.holds);
    const bool value = rule.holds && rule.effect != Hide && rule.effect != Disable;
    for (std::string_view rest = rule.items; !rest.empty();) {
      const TextPair next = SplitAt(rest, " ");
      rest = next.after;
      if (shows) ShowItem(next.before, value);
      if (enables) EnableItem(next.before, value);
    }
  }
}

void Caption(std::string_view item, std::string_view japanese, std::string_view english) {
  CaptionItem(item, Say(japanese, english));
}

bool CanSearchOn() { return option::UseStandardSearchDlg && !Lists.strToSearchs.Current().empty(); }

bool HasBrowsers() {
  return HasTool("ViewerForJavaScript2") || HasTool("ViewerForJavaScript3") || HasTool("ViewerForJavaScript4");
}
