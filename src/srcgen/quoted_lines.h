// Texts of a source that go over several lines: Python's """, a template of JavaScript, a raw string of C++, a
// here-document. What stands in them is no code: indenting it would change the text.
#pragma once

#include <string>
#include <string_view>

// What follows a here-document in its statement belongs behind the line that begins it: "print(<<END)".
std::string EndHereDocument(std::string source, int language);
// A statement whose next line belongs to it, which nothing may stand between.
bool GoesOn(std::string_view line, int language);
// Behind the code of its last line, but nothing may follow the word that ends a here-document. npos: above the source,
// whose last line goes on in the next one.
size_t PlaceOfRemark(const std::string& source, int language);
// Puts the indentation behind each line break, except those within a text.
std::string IndentCode(std::string_view source, std::string_view indent, int language);
