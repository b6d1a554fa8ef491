// Pages of a copied site, rewritten so that they lead to each other where they lie now.
#pragma once

#include <map>
#include <string>
#include <string_view>

struct LocalPage {
  std::string file;      // where it lies
  std::string address;   // where it came from; empty for a page that was local from the start
  std::string document;  // the outline, from whose folder help books name their files
};
struct LocalLinkRules {
  bool dropsScripts = false, dropsOutgoing = false, dropsUpper = false;
  bool pdfToServer = false, dropsLocalPdf = false;
};
LocalLinkRules UserLinkRules();

// The files of the copied pages by their addresses.
using CopiedPages = std::map<std::string, std::string, std::less<>>;

std::string MakeLinksLocal(std::string_view source, const LocalPage& page, const CopiedPages& pages,
                           const LocalLinkRules& rules);
