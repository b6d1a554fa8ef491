// The colours that outlines and pages call by a name.
#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

struct NamedColour {
  std::string_view name;
  uint32_t colour;  // 0xRRGGBB
};
inline constexpr NamedColour NamedColours[] = {
    {"aqua", 0x00FFFF}, {"black", 0x000000}, {"blue", 0x0000FF},   {"dkgray", 0x808080}, {"fuchsia", 0xFF00FF},
    {"gray", 0x808080}, {"green", 0x008000}, {"lime", 0x00FF00},   {"ltgray", 0xC0C0C0}, {"maroon", 0x800000},
    {"navy", 0x000080}, {"olive", 0x808000}, {"purple", 0x800080}, {"red", 0xFF0000},    {"silver", 0xC0C0C0},
    {"teal", 0x008080}, {"white", 0xFFFFFF}, {"yellow", 0xFFFF00},
};

inline std::string HtmlColour(uint32_t colour) {  // "#00ff80"
  char text[8];
  std::snprintf(text, sizeof text, "#%06x", colour & 0xFFFFFF);
  return text;
}
