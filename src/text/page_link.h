// Links to the page that a browser shows.
#pragma once

#include <string>
#include <string_view>

enum class LinkForm {
  Brackets,  // [[title!address]]
  Anchor,    // <a href="address">title</a>
  Node,      // a line of an outline: the title, and the address as its text
  Lines,     // title and address on a line each
};

// A page below the folder gets a relative address. Without a title the page's own one is taken, or its file name.
// Empty while no page is shown.
std::string MakeLinkToCurrentPage(LinkForm form, const std::string& folder, std::string title = {});
