// Small and capital letters of all scripts; LowerCase and UpperCase know A to Z.
#pragma once

#include <string>
#include <string_view>

std::string LowerLetters(std::string_view text);
std::string UpperLetters(std::string_view text);

// A to Z and those like them that have accents. Wider letters stay as they are.
std::string LowerLatin(std::string_view text);
std::string UpperLatin(std::string_view text);
