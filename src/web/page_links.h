// The links of a page, as nodes of an outline can hold them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/html_source.h"

struct PageLinkEntry {
  std::string name;  // the text of an anchor, else the element
  std::string element;
  std::string attributes;  // as they are written there
  std::string target;      // resolved
  bool isAnchor = false;
};
enum class LinkKind { Any, Links, Pictures, LinksToPictures };
bool IsOfKind(const PageLinkEntry& link, LinkKind kind);

// Where its links are meant from: its own address, or another one that it names.
std::string BaseOfLinks(const std::vector<HtmlElement>& elements, std::string_view address);

// In their order. A world of VRML has links to pictures, sounds and other worlds.
std::vector<PageLinkEntry> FindPageLinks(std::string_view address, std::string_view source);
