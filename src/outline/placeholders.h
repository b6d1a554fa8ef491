// Placeholders in what the user writes for the program to act on: "[[CurrentFile]]", "[[Year]]".
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"
#include "settings/prompts.h"

// An outline that the user doesn't trust learns nothing about what he looks at.
enum class TextBy { User, Outline };

// In texts of the outline. Web macros: the pages shown, and dates. "\[\[" stands for "[[".
std::string ExpandMacros(const Document& document, std::string_view text, bool withWebMacros = false);
// In what the user wrote elsewhere, with web macros, where only a bar that the user wrote is the mark.
ProposedText ExpandWithMark(const Document& document, std::string_view text);
// In the arguments of a program a value stays within one argument, whatever it holds, and its bars are no marks.
ProposedText ExpandInCommand(const Document& document, std::string_view text, TextBy by = TextBy::User);
bool NamesCurrentFile(std::string_view text);  // holds "[[CurrentFile]]"
