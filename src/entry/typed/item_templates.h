// Small outlines that a word stands for: "table" in a page, "Box" in a VRML world. They are data, one file for each
// family of languages in data/item_templates:
//
//   @ exact table         the word that the lines below belong to; "prefix" and "contains" compare its beginning or a
//                         part; "below" and "beside" behind it keep it to one kind of place
//   table ()<tab>text     a node with its text, its children indented with tabs
//   ?GenAttrNode a ()     only with this option, "-" for without; ?below, ?beside, ?before likewise for the place, and
//                         ?JavaScript for pages of scripts
//   = Date | 日付         a word of the menu beside those of the language and those behind "exact" and "prefix", and
//                         what it is called in Japanese
//
// In titles and texts {T} is the typed word; {BaseColor}, {file.js}, {date}, {longdate} and {month} have their values.
// The first word that fits is taken.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"
#include "settings/menu_model.h"

std::vector<MenuChoice> ItemTemplatesOf(int language);  // a value is the word, in which "&" marks a letter

// What the word stands for, or a node with that name.
void AddItemWithTemplate(Document& document, Place place, const std::string& text);
