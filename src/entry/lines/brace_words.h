// The words by which a language in braces tells a block of statements from a list of values. What a row leaves out is
// as most of them have it.
#pragma once

#include <string_view>

#include "base/languages.h"

struct BraceWords {
  LanguageSet languages = kAnyLanguage;
  std::string_view beforeValues = " = ( [ , : => return ? && || \?\? ";  // a "{" behind them begins a list of values
  std::string_view inValue = " = => . -> ";  // the head of no routine or type holds one of these
  std::string_view behindParameters = "";    // "void f() throws A {": the head goes on up to its "{"
  std::string_view beforeBody = " const ";   // the last word of such a head
  std::string_view awaitsValue = "";         // a line that was typed up to one of these goes on
};

// The first row that holds the language.
inline constexpr BraceWords kBraceWords[] = {
    {.languages = IsCppLanguage,
     .beforeValues = " = ( [ , : return ? || ",  // "int take() && {"
     .behindParameters = " -> ",
     .beforeBody = " const noexcept override final & && "},
    {.languages = IsCSharpLanguage,
     .beforeValues = " = ( [ , : return ? && || \?\? switch ",
     .inValue = " = => ",  // "int IList.Count {"
     .behindParameters = " where "},
    {.languages = IsJavaLanguage, .beforeValues = " = ( [ ] , : return ? && || ", .behindParameters = " throws "},
    {.languages = IsJavaScriptLanguage,
     .beforeValues = " = ( [ , : return ? && || \?\? const default export import let throw var yield "},
    {.languages = IsPhpLanguage, .awaitsValue = " echo include include_once print require require_once "},
    {},
};
