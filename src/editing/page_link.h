// A link to the page that a browser shows, as outlines and texts hold one.
#pragma once

#include <string>
#include <string_view>

struct Document;

struct LinkedPage {
  std::string url, title;
  explicit operator bool() const { return !url.empty(); }

  std::string Anchor() const;      // <a href="a.html">A</a>
  std::string InBrackets() const;  // [[A!a.html]]
  std::string NodeTitle(const Document& document) const;
  std::string NodeLine(const Document& document) const;  // A ()  %% a.html
  std::string Lines() const;                             // title and address on a line each
};
// A page below the document's folder is named from there. Without a title it has its own, or its file's name.
LinkedPage LinkToCurrentPage(std::string_view documentFile, std::string_view title = {});
