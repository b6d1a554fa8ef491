// Links of a text go on leading to its pages when these get other names.
#include <algorithm>
#include <functional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/at_start.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/regex.h"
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

// Writes each link anew whose page the function knows under another name.
void ChangeLinksTo(Document& document, const PageNames& pages,
                   const std::function<std::string(const Node*, const LinkedPlace&)>& newPage) {
  for (Node* row = document.tree.Root(); row; row = row->Next()) {
    std::string page;
    const LinkChange change = [&](const std::string& link, std::string_view) {
      if (IsUrl(link) || !LeadsToFile(link)) return link;
      if (page.empty()) page = pages.Around(row);
      const LinkedPlace place = PlaceOfLink(page, link);
      const std::string is = newPage(row, place);
      if (is.empty()) return link;
      return ReplaceAll(RelativeLink(page, is), "!", "%21") + place.rest;  // "[[Title!address]]"
    };
    const std::string title = ChangeLinks(row->title, change), text = ChangeLinks(row->text, change);
    if (text != row->text) SetNodeText(row, text);
    if (title != row->title) SetNodeTitle(row, title);
  }
}

void LeadOn(Document& document, const std::vector<PageOfRow>& before) {
  const PageNames pages(document);
  std::unordered_map<std::string, std::string> renamed;  // another one may have an old name now
  for (const auto& [row, file] : before) {
    const std::string is = row ? pages.Of(row).page : "";
    if (!is.empty() && is != file) renamed.emplace(file, is);
  }
  if (renamed.empty()) return;
  ChangeLinksTo(document, pages, [&](const Node*, const LinkedPlace& place) {
    const auto found = renamed.find(place.file);
    return found == renamed.end() ? "" : found->second;
  });
}

// What links can name of a row, "#steam".
std::unordered_set<std::string> AnchorsOf(const Node* row) {
  static const Regex kAnchor("(<a name| id)=\"[^\"]+\"");
  const std::string source = "<" + row->rec.name + " " + row->text;
  std::unordered_set<std::string> anchors;
  for (RegexMatch match = kAnchor.Find(source); match; match = kAnchor.Find(source, match.End())) {
    const size_t start = source.find('"', match.start) + 1;
    anchors.insert(source.substr(start, match.End() - 1 - start));
  }
  return anchors;
}

// Rows may have come from another page. Links look there for their anchors, and theirs look here for those of that
// page.
void LeadToAnchors(const std::vector<Node*>& rows) {
  std::unordered_set<std::string> came;
  bool haveLinks = false;  // within their page
  for (Node* top : rows) {
    for (Node* row = top; row != top->NextOutside(); row = row->Next()) {
      came.merge(AnchorsOf(row));
      haveLinks |= Contains(row->text, "!#") || Contains(row->text, "\"#");
    }
  }
  if (came.empty() && !haveLinks) return;
  Document& document = DocumentOf(rows.front());
  const PageNames pages(document);
  std::unordered_map<std::string, std::unordered_set<std::string>> anchorsOf;  // each page of the outline
  for (const Node* row = document.tree.Root(); row; row = row->Next()) {
    anchorsOf[pages.Around(row)].merge(AnchorsOf(row));
  }
  ChangeLinksTo(document, pages, [&](const Node* row, const LinkedPlace& place) -> std::string {
    const auto page = anchorsOf.find(place.file);
    if (place.anchor.empty() || page == anchorsOf.end() || page->second.contains(place.anchor)) return {};
    const auto holds = [&](const Node* top) { return row->IsInside(top); };
    if (!came.contains(place.anchor) && std::ranges::none_of(rows, holds)) return {};
    std::string found;
    for (const auto& [file, anchors] : anchorsOf) {
      if (!anchors.contains(place.anchor)) continue;
      if (!found.empty()) return {};
      found = file;
    }
    return found;
  });
}

const AtStart keepsLinks{[] {
  Openers().keepLinks = [](Document& document) {
    std::vector<PageOfRow> before;
    const PageNames pages(document);
    for (Node* row : pages.Written()) before.push_back({row, pages.Of(row).page});
    return [&document, before = std::move(before)] { LeadOn(document, before); };
  };
  Openers().leadToAnchors = LeadToAnchors;
}};

}  // namespace
