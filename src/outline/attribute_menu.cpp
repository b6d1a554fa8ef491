#include "outline/attribute_menu.h"

#include "base/keywords.h"
#include "base/text.h"
#include "base/vocabulary.h"
#include "outline/node_tests.h"
#include "outline/tree_context.h"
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
  const Node* node = MainTree().tree.Selected();
  bool showsAny = false;
  for (size_t sign = 0; sign < SignItems.size(); ++sign) {
    const std::string_view name = SignItems[sign];
    if (MenuItem* item = FindItem(name)) item->checked = node->rec.signs >> sign & 1;
    const bool general = MainTree().language == kNone;
    const std::string_view caption = general ? NodeAttrCaptions[sign] : GetAttributeCaption(sign, node);
    if (!caption.empty()) CaptionItem(name, AddAcceleratorToCaption(caption));
    ShowItem(name, !caption.empty());
    EnableItem(name, !caption.empty());
    showsAny |= !general && !caption.empty();
  }
  ShowItem("MenuToDefault", showsAny);
}

[[maybe_unused]] const bool registered = (AddMenuRule("MenuChangeNodeAttr", UpdateNodeAttrMenu), true);

}  // namespace

std::string_view GetAttributeCaption(size_t sign, const Node* node) {
  if (!node->Parent()) return {};
  const int language = GetTreeLanguage(node);
  const SignCaptions& captions = *VocabularyOf(language).menuCaptions;
  if (IsClassNode(node)) return sign == 5 && node->Level() <= 1 ? std::string_view() : captions.classNode[sign];
  if (IsFuncOrVirtualNode(node)) {
    const bool statement = !IsTextLanguage(language) && FindKeyword(node->rec.name, language) != kNoKeyword;
    return statement ? std::string_view() : captions.function[sign];
  }
  return captions.hasRelations && IsInterfaceLeafNode(node) ? captions.relation[sign] : captions.data[sign];
}

std::string AddAcceleratorToCaption(std::string_view caption) {
  std::string result(TrimRight(caption));
  if (!result.empty() && !Contains(result, "&"))
    result += "(&" + UpperCase(result.substr(0, CharLength(result, 0))) + ")";
  return result;
}
