// Lines of a limited width.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// Breaks a text into lines of at most this width where it has a place to break. With keepMarks no line begins with a
// list mark that was none before: it stays at the end of the line above.
std::string WrapTextToWidth(std::string_view text, size_t width, bool keepMarks);

// Joins the lines of each paragraph and breaks them anew; empty lines divide paragraphs.
std::string ReflowLines(const std::vector<std::string>& lines);
