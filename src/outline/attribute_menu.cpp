#include "outline/attribute_menu.h"

#include "base/text.h"
#include "outline/document.h"
#include "outline/sign_captions.h"
#include "settings/menu_model.h"

namespace {

// For documents of no language: every meaning that a sign has somewhere.
constexpr std::string_view NodeAttrCaptions[] = {
    "sync/override/inherited/Set(&Y) ",
    "private/array(&V) ",
    "protected/hash(&R) ",
    "final/var/message/ByVal/ref(&F) ",
    "static(&S) ",
    "argument/&inner/inline/export ",
    "throw(s)/class/X().Y()(&L) ",
    "trans/property/outer/new X.Y()(class) ",
    "native/extern(al)/handle/key/stdcall(&X) ",
    "const/published(&C) ",
    "interface/abstract(&A) ",
    "template/assembler(&T) ",
    "public(data)/friendly(class/func)(&B) ",
};

void UpdateNodeAttrMenu(const MenuItem&) {
  const Node* node = MainDocument().tree.Selected();
  const bool general = MainDocument().language == kNone;
  bool showsAny = false;
  for (size_t sign = 0; sign < SignNames.size(); ++sign) {
    const std::string name = std::string(SignNames[sign]) + "2";
    if (MenuItem* item = FindItem(name)) item->checked = node->rec.signs >> sign & 1;
    std::string_view caption;
    if (general) {
      caption = NodeAttrCaptions[sign];
    } else if (node->Parent()) {
      caption = GetAttributeCaption(static_cast<int>(sign), node, MainDocument().language);
    }
    if (!caption.empty()) CaptionItem(name, AddAcceleratorToCaption(caption));
    ShowItem(name, !caption.empty());
    EnableItem(name, !caption.empty());
    showsAny |= !general && !caption.empty();
  }
  ShowItem("MenuToDefault", showsAny);
}

const MenuRuleEntry updateNodeAttrMenu{"MenuChangeNodeAttr", UpdateNodeAttrMenu};

}  // namespace

std::string AddAcceleratorToCaption(std::string_view caption) {
  std::string result(TrimRight(caption));
  if (!result.empty() && !Contains(result, "&"))
    result += "(&" + UpperCase(result.substr(0, CharLength(result, 0))) + ")";
  return result;
}
