// A link to the page that the first browser pane shows, as outlines hold one.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree_context.h"

struct PageLink {
  std::string url, title;
  explicit operator bool() const { return !url.empty(); }

  std::string Anchor() const;    // <a href="a.html">A</a>
  std::string NodeLine() const;  // A ()  %% a.html
};
// A page below the document's folder is named from there.
PageLink LinkToCurrentPage(const TreeContext& context, std::string_view title = {});
