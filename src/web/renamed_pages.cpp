// Links of a text go on leading to its pages when these get other names.
#include <string>
#include <unordered_map>
#include <vector>

#include "base/at_start.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "document/openers.h"
#include "outline/linked_files.h"
#include "outline/node_setters.h"
#include "outline/title.h"
#include "web/page_names.h"

namespace {

struct PageOfRow {
  NodeRef row;
  std::string file;
};

void LeadOn(Document& document, const std::vector<PageOfRow>& before) {
  const PageNames pages(document);
  std::unordered_map<std::string, std::string> renamed;  // another one may have an old name now
  for (const auto& [row, file] : before) {
    const std::string is = row ? pages.Of(row).page : "";
    if (!is.empty() && is != file) renamed.emplace(file, is);
  }
  for (Node* row = renamed.empty() ? nullptr : document.tree.Root(); row; row = row->Next()) {
    std::string page;
    const LinkChange change = [&](const std::string& link, std::string_view) {
      if (IsUrl(link) || !LeadsToFile(link)) return link;
      if (page.empty()) page = pages.Around(row);
      const LinkedPlace place = PlaceOfLink(page, link);
      const auto found = renamed.find(place.file);
      if (found == renamed.end()) return link;
      return ReplaceAll(RelativeLink(page, found->second), "!", "%21") + place.rest;  // "[[Title!address]]"
    };
    const std::string title = ChangeLinks(row->title, change), text = ChangeLinks(row->text, change);
    if (text != row->text) SetNodeText(row, text);
    if (title != row->title) SetNodeTitle(row, title);
  }
}

const AtStart keepsLinks{[] {
  Openers().keepLinks = [](Document& document) {
    std::vector<PageOfRow> before;
    const PageNames pages(document);
    for (Node* row : pages.Written()) before.push_back({row, pages.Of(row).page});
    return [&document, before = std::move(before)] { LeadOn(document, before); };
  };
}};

}  // namespace
