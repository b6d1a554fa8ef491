// Running numbers as people write them: "3.", "(c)", "iii", "ウ".
#pragma once

#include <string>
#include <string_view>

// The template with its marker replaced by the number (from 1) in the style that the marker stands for: 1, a, A, i, I,
// their full-width forms and the first letters of the two Japanese orders. Empty without a marker.
std::string FormatNumberByTemplate(int number, std::string_view pattern);

// Digit by digit from a table of ten: ０-９, ①-⑨, Ⅰ-Ⅸ, ⅰ-ⅸ, with a full-width zero.
enum class DigitStyle { FullWidth, Circled, Roman, SmallRoman };
std::string DigitsNumber(int number, DigitStyle style);

std::string RomanNumber(int number, bool capitals, bool fullWidth = false);  // empty below 1
