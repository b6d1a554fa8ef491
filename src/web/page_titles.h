// What a page is called.
#pragma once

#include <string>
#include <string_view>

std::string GetTitleOrHeading(std::string_view page);  // the first heading when it has no title

// Of a web page, fetched for it: its title, else its first heading. Of a file: its name. Empty for pictures.
std::string GetPageTitle(std::string_view urlOrFile);

std::string ReadUrlShortcut(const std::string& file);  // the address in an Internet shortcut; empty when it has none
