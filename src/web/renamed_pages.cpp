// Links of a text go on leading to its pages when these get other names.
#include <functional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/at_start.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/url.h"
#include "document/openers.h"
#include "outline/linked_files.h"
#include "outline/node_files.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/title.h"
#include "srcgen/part_source.h"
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
void LeadToAnchors(const std::vector<NodeRef>& rows) {
  std::unordered_set<const Node*> came;
  std::unordered_set<std::string> anchors;  // of these
  bool haveLinks = false;                   // within their page
  for (const Node* top : rows) {
    const Node* const end = top ? top->NextOutside() : nullptr;
    for (const Node* row = top; row != end; row = row->Next()) {
      if (!came.insert(row).second) continue;
      anchors.merge(AnchorsOf(row));
      haveLinks |= Contains(row->text, "!#") || Contains(row->text, "\"#");
    }
  }
  if (anchors.empty() && !haveLinks) return;
  Document& document = DocumentOf(*came.begin());
  const PageNames pages(document);
  std::unordered_set<std::string> files;  // the pages of the outline
  std::unordered_map<std::string, std::set<std::string>> filesWith;
  for (const Node* row = document.tree.Root(); row; row = row->Next()) {
    const std::string file = pages.Around(row);
    files.insert(file);
    for (const std::string& anchor : AnchorsOf(row)) filesWith[anchor].insert(file);
  }
  ChangeLinksTo(document, pages, [&](const Node* row, const LinkedPlace& place) -> std::string {
    const auto found = filesWith.find(place.anchor);
    const bool isMeant = came.contains(row) || anchors.contains(place.anchor);
    if (!isMeant || found == filesWith.end() || !files.contains(place.file)) return {};
    const std::set<std::string>& holders = found->second;
    return holders.size() == 1 && !holders.contains(place.file) ? *holders.begin() : "";
  });
}

// The pages of rows by their names: of those that have come to the book, and of those in outlines that chapters got.
std::unordered_map<std::string, std::string> NewTopics(const Document& document, const PageNames& pages,
                                                       const BookTopics& before) {
  std::unordered_map<std::string, std::string> topics;
  std::unordered_set<const Node*> stayed;
  for (const auto& [row, name] : before.rows) stayed.insert(row);
  const auto add = [&](const Document& book, const auto& isNew) {
    const size_t first = GetContentNodeRange(book.tree).first;
    for (const Node* row = book.tree.Root()->Next(); row; row = row->Next()) {
      if (isNew(row)) topics.emplace(row->rec.name, TopicPage(book.fileName, book.tree.IndexOf(row) - first));
    }
  };
  add(document, [&](const Node* row) { return !stayed.contains(row); });
  Inclusions all{.isTrial = true};
  for (const Node* row = document.tree.Root()->Next(); row; row = row->Next()) {
    const std::string outline = pages.Of(row).outline;
    if (!outline.empty()) ReadPart(document, outline, all, [&](const Document& own) { add(own, IsTrunkNode); });
  }
  return topics;
}

void LeadTopicsOn(Document& document) {
  BookTopics before = std::exchange(document.topics, {});
  if (document.pageStyle != PageStyle::HelpFromOutline) return;
  const PageNames pages(document);
  const std::unordered_map<std::string, std::string> topics = NewTopics(document, pages, before);
  const size_t first = GetContentNodeRange(document.tree).first;
  const std::string folder(FolderOf(document.fileName));
  // What leads to a row that is gone is told when links are looked up.
  const auto pageOfGone = [&](const std::string& name) { return CombinePath(folder, "./" + name + ".html"); };
  std::unordered_map<std::string, std::string> renamed;
  const auto lead = [&](const std::string& was, const Node* row, const std::string& name) {
    const auto found = topics.find(name);
    const bool isHere = row && pages.Of(row).outline.empty();
    const std::string is = isHere                  ? TopicPage(document.fileName, document.tree.IndexOf(row) - first)
                           : found != topics.end() ? found->second
                                                   : pageOfGone(name);
    if (is == pageOfGone(name)) document.topics.gone.push_back(name);
    if (is == was) return;
    renamed.emplace(was, is);
    renamed.emplace(CombinePath(folder, FileNameOf(was)), is);  // the book may have gone there without its pages
  };
  for (size_t i = 0; i < before.rows.size(); ++i) {
    lead(TopicPage(before.book, i), before.rows[i].first, before.rows[i].second);
  }
  for (const std::string& name : before.gone) lead(pageOfGone(name), nullptr, name);
  if (!renamed.empty()) {
    ChangeLinksTo(document, pages, [&](const Node*, const LinkedPlace& place) {
      const auto found = renamed.find(place.file);
      return found == renamed.end() ? "" : found->second;
    });
  }
  document.topics.book = document.fileName;
  for (Node* row = document.tree.At(first); row; row = row->Next()) {
    document.topics.rows.emplace_back(row, row->rec.name);
  }
}

const AtStart keepsLinks{[] {
  Openers().leadTopicsOn = LeadTopicsOn;
  Openers().keepLinks = [](Document& document) {
    std::vector<PageOfRow> before;
    const PageNames pages(document);
    for (Node* row : pages.Written()) before.push_back({row, pages.Of(row).page});
    return [&document, before = std::move(before)] { LeadOn(document, before); };
  };
  Openers().leadToAnchors = LeadToAnchors;
}};

}  // namespace
