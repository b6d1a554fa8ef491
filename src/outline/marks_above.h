// Marks that stand above a line of source and belong to it: "@Test", "[Fact]", "#[Test]", "template <class T>".
#pragma once

#include <string>
#include <string_view>
#include <vector>

bool IsMark(std::string_view line, int language);  // "@Test(a = 1)", "@A @B // why"
bool AreMarks(std::string lines, int language);    // each in a line of its own
// Which of the marks the typed ones say anew, "@Test" with "@Test(a = 1)": each one of its name, that which it reads
// like most.
std::vector<size_t> SaidAgain(const std::vector<std::string>& marks, std::string_view typed);
// Takes off the lines of marks that stand above the one of the row.
std::string TakeMarksAbove(std::string& text, int language);
// Takes off the lines that hold nothing but remarks, up to the first one of code; none from a text without code.
std::string TakeRemarksAbove(std::string& text, int language);
// The marks with the typed ones in place of those that are the same, or else of the last.
std::string WithMarks(std::string_view above, std::string_view typed);
