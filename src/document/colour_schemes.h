// The schemes of "Colors.pat", which its topmost nodes name.
#pragma once

#include <string>
#include <vector>

struct ColourScheme {
  std::string name, note;
};
std::vector<ColourScheme> ColourSchemes();
