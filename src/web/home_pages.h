// The home pages: one for each way to press the button, and those of start and end.
#pragma once

#include <array>
#include <string>

struct HomePage {
  std::string& url;
  std::string& title;
  const char* opensIt;  // the menu items
  const char* becomesIt;
  const char* japanese;
  const char* english;
  const char* englishPage;
};
extern const std::array<HomePage, 6> HomePages;  // the items' values number them from 1

bool IsHomePage(const std::string& url);
