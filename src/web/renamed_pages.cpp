// Links of a text go on leading to its pages when these get other names.
#include <string>
#include <unordered_map>
#include <vector>

#include "base/at_start.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/url.h"
#include "document/openers.h"
#include "outline/linked_files.h"
#include "outline/node_setters.h"
#include "outline/title.h"
#include "web/page_names.h"

namespace {

void LeadOn(const PageNames& before, const std::vector<Node*>& rows) {
  const PageNames pages(DocumentOf(rows.front()));
  std::unordered_map<std::string, std::string> renamed;  // another one may have an old name now
  for (const Node* node : pages.Written()) {
    const std::string was = before.Of(node).page, is = pages.Of(node).page;
    if (!was.empty() && was != is) renamed.emplace(was, is);
  }
  if (renamed.empty()) return;
  for (Node* row : rows) {
    const std::string page = pages.Around(row);
    const LinkChange change = [&](const std::string& link, std::string_view) {
      const LinkedPlace place = IsUrl(link) || !LeadsToFile(link) ? LinkedPlace() : PlaceOfLink(page, link);
      const auto found = renamed.find(place.file);
      return found == renamed.end() ? link : RelativeLink(page, found->second) + place.rest;
    };
    const std::string title = ChangeLinks(row->title, change), text = ChangeLinks(row->text, change);
    if (text != row->text) SetNodeText(row, text);
    if (title != row->title) SetNodeTitle(row, title);
  }
}

const AtStart keepsLinks{[] {
  Openers().keepLinks = [](const Document& document) {
    return [before = PageNames(document)](const std::vector<Node*>& rows) { LeadOn(before, rows); };
  };
}};

}  // namespace
