// "_cnote" and its kin: in a text, what stands below one is source of its language; in a program, a part that only that
// language takes.
#pragma once

#include <string_view>

#include "base/languages.h"
#include "outline/tree.h"

struct LanguageNote {
  std::string_view name;
  int language;
  LanguageSet languages;  // that take it
};
const LanguageNote* FindLanguageNote(const Node* node);  // null when it is none
