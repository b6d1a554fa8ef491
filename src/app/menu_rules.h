// Which items a menu shows at this moment, which are greyed and how they read. Each function below is one rule list
// over a MenuContext, in the order in which its rules hold: a later one wins.
#pragma once

#include <initializer_list>
#include <string_view>

#include "app/menu_context.h"

enum class Effect : char {
  Show,     // shown exactly when it holds
  Enable,   // enabled exactly when it holds
  Offer,    // both
  Hide,     // hidden when it holds, else as it was
  Disable,  // greyed when it holds, else as it was
};
struct ItemRule {
  Effect effect;
  bool holds;
  std::string_view items;  // names with blanks between them
};
void ApplyRules(std::initializer_list<ItemRule> rules);
void Caption(std::string_view item, std::string_view japanese, std::string_view english);

// The keys that move a node depend on an option.
void CaptionMovesByKey(std::string_view outwards, std::string_view inwards);

bool CanSearchOn();  // there is something to search for again
bool HasBrowsers();  // beside the one that shows generated pages

void ApplyMenuRules(std::string_view menu, const MenuContext& context);  // all that hold for this top menu or popup

void SelectionRules(const MenuContext& context);   // what the selected node allows, in every menu
void ListTargetRules(const MenuContext& context);  // what puts the document, file or page shown into a list

void NeedRules(const MenuContext& context);  // greys what could do nothing now, in every menu

void FileMenuRules(const MenuContext& context);
void TreeMenuRules(const MenuContext& context);
void GenerateMenuRules(const MenuContext& context);
void EditMenuRules(const MenuContext& context);
void LanguageMenuRules(const MenuContext& context);
void SettingMenuRules(const MenuContext& context);

void NodePopupRules(const MenuContext& context);  // PopupMenu1
void TreePopupRules(const MenuContext& context);  // PopupMenu2
void AttributePopupRules(const MenuContext& context);
void TextPopupRules(const MenuContext& context);
void SideTextPopupRules(const MenuContext& context);
void PagePopupRules(const MenuContext& context);
void AddressPopupRules(const MenuContext& context);
void ImagePopupRules(const MenuContext& context);
