// A word that may stand for a whole template: "table", "main", "_uml".
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"
#include "settings/menu_model.h"

std::vector<MenuChoice> TemplateChoices(int language);  // of a menu
void AddItemWithTemplate(Document& document, Place place, const std::string& text);
