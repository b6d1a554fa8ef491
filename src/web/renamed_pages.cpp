// Links of a text go on leading to its pages when these get other names.
#include <algorithm>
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
#include "document/higher_folders.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/moved_names.h"
#include "outline/node_files.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "srcgen/part_source.h"
#include "web/page_names.h"

namespace {

// The files that others are now.
using NewNames = std::unordered_map<std::string, std::string>;

// The link as a page writes it. Only its way changes: a name stays as it was written, with all behind it.
std::string LinkTo(const std::string& page, const std::string& file, const std::string& link, const LinkedPlace& was) {
  if (PlaceOfLink(page, link).file == file || !link.ends_with(was.rest)) return link;
  const std::string written = link.substr(0, link.size() - was.rest.size()), name(FileNameOf(written));
  std::string way = ReplaceAll(RelativeLink(page, file), "!", "%21");  // "[[Title!address]]"
  const bool isSameName = DecodeUrl(DecodeHtmlEntities(name)) == FileNameOf(file);
  if (isSameName) way = way.substr(0, way.size() - FileNameOf(way).size()) + name;
  return way + was.rest;
}

// The title and the text with other links, also where the row of an attribute has nothing but its value.
void ChangeLinksOf(Node* row, const LinkChange& change) {
  const std::string title = ChangeLinks(row->title, change), head = GetNodeHeadText(row);
  std::string text = ChangeLinks(row->text, change);
  if (text == row->text && !head.empty() && head.find_first_of("\"'(") == head.npos) {
    const std::string name = row->rec.name + "=\"", value = ChangeLinks(name + head + "\"", change);
    if (value.starts_with(name)) text.replace(0, head.size(), value, name.size(), value.size() - name.size() - 1);
  }
  if (text != row->text) SetNodeText(row, text);
  if (title != row->title) SetNodeTitle(row, title);
}

// The folder from which each link led on.
void AddFolders(const FormerRow& row, std::unordered_map<std::string, std::string>& folders) {
  const LinkChange add = [&](const std::string& link, std::string_view word) {
    if (LeadsFromPage(word)) folders.emplace(link, row.folder);
    return link;
  };
  ChangeLinks(row.title, add), ChangeLinks(row.text, add);
  folders.emplace(Trim(HeadOfText(row.text)), row.folder);  // it can be all that an attribute has
  for (const FormerRow& each : row.joined) AddFolders(each, folders);
}

// The page that a link leads to now; empty: the same.
using NewPage = std::function<std::string(const Node* row, const std::string& link, const LinkedPlace& place)>;

NewPage ByNames(const NewNames& names) {
  return [&](const Node*, const std::string& link, const LinkedPlace& place) {
    const auto found = names.find(place.file);
    const bool isWithin = link.starts_with('#');  // its page, which can have the old name of another one now
    return isWithin || found == names.end() ? "" : found->second;
  };
}

// Writes each link anew that leads to another place now. One that a row brought from another page led on from there.
class LinksOfText {
 public:
  explicit LinksOfText(Document& document) : document_(document), pages_(document) {}
  const PageNames& Pages() const { return pages_; }

  void Change(const NewPage& newPage) {
    for (Node* row = document_.tree.Root(); row; row = row->Next()) ChangeIn(row, nullptr, newPage);
  }
  void ChangeIn(Node* row, const FormerRow* former, const NewPage& newPage) {
    if (IsLetter(row)) return;
    std::unordered_map<std::string, std::string> folders;
    if (former) AddFolders(*former, folders);
    std::string page;
    ChangeLinksOf(row, [&](const std::string& link, std::string_view word) {
      if (IsUrl(link) || !LeadsToFile(link)) return link;
      if (page.empty()) page = pages_.Around(row);
      const auto brought = folders.find(link);
      const bool isFormer = !link.starts_with('#') && LeadsFromPage(word) && brought != folders.end();
      const std::string folder(isFormer ? CombinePath(FolderOf(document_.fileName), brought->second) : FolderOf(page));
      const LinkedPlace place = PlaceOfLink(CombinePath(folder, FileNameOf(page)), link);
      std::string is = newPage(row, link, place);
      if (is.empty() && isFormer && IsThere(place.file)) is = place.file;
      return is.empty() ? link : LinkTo(page, is, link, place);
    });
  }

 private:
  bool IsThere(const std::string& file) const {
    return pages_.Writes(file) || FileExists(file) || FileExists(ChangeExtension(file, ".pat"));
  }

  Document& document_;
  const PageNames pages_;
};

// Rows that were cut out bring the pages back that nobody has written since.
void AddPagesOf(const ArrivedRow& arrived, const BeforeEdit& before, const PageNames& pages, const PageNames& others,
                NewNames& names) {
  const Node* const top = arrived.row;
  if (!top || arrived.folder.empty()) return;
  const std::string here = CombinePath(FolderOf(DocumentOf(top).fileName), FolderOfLinks(top->Parent())) + "/page";
  for (const Node *row = top, *end = top->NextOutside(); row != end; row = row->Next()) {
    const PageLink page = pages.Of(row);
    if (!page.isWritten) continue;
    const auto known = before.formerPages.find(row);
    std::string was =
        known != before.formerPages.end() ? known->second : CombinePath(arrived.folder, RelativePath(here, page.page));
    const auto gone = DocumentOf(top).gonePages.find(was);
    if (gone != DocumentOf(top).gonePages.end()) was = gone->second;
    if (!others.Writes(was) && (!FileExists(was) || IsGenerated(was))) names.emplace(was, page.page);
  }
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
void LeadToAnchors(Document& document, const std::vector<ArrivedRow>& rows) {
  std::unordered_set<const Node*> came;
  std::unordered_set<std::string> anchors;  // of these
  bool haveLinks = false;                   // within their page
  for (const ArrivedRow& arrived : rows) {
    const Node *const top = arrived.row, *const end = top ? top->NextOutside() : nullptr;
    for (const Node* row = top; row != end; row = row->Next()) {
      if (!came.insert(row).second) continue;
      anchors.merge(AnchorsOf(row));
      haveLinks |= Contains(row->text, "!#") || Contains(row->text, "\"#");
    }
  }
  if (anchors.empty() && !haveLinks) return;
  LinksOfText links(document);
  std::unordered_set<std::string> files;  // the pages of the outline
  std::unordered_map<std::string, std::set<std::string>> filesWith;
  for (const Node* row = document.tree.Root(); row; row = row->Next()) {
    const std::string file = links.Pages().Around(row);
    files.insert(file);
    for (const std::string& anchor : AnchorsOf(row)) filesWith[anchor].insert(file);
  }
  links.Change([&](const Node* row, const std::string&, const LinkedPlace& place) -> std::string {
    const auto found = filesWith.find(place.anchor);
    const bool isMeant = came.contains(row) || anchors.contains(place.anchor);
    if (!isMeant || found == filesWith.end() || !files.contains(place.file)) return {};
    const std::set<std::string>& holders = found->second;
    return holders.size() == 1 && !holders.contains(place.file) ? *holders.begin() : "";
  });
}

// Nobody had it, and nobody gets it soon.
std::string FreeName(const Document& document, const std::string& file, const PageNames& pages,
                     const std::vector<std::string>& gone) {
  const auto isFree = [&](const std::string& name) {
    const auto isIt = [&](const auto& each) { return each.second == name; };
    return !pages.Writes(name) && !FileExists(name) && std::ranges::count(gone, name) == 0 &&
           std::ranges::none_of(document.gonePages, isIt);
  };
  for (int number = 2;; ++number) {
    std::string name = std::string(WithoutExtension(file)) + "_" + std::to_string(number) + ".html";
    if (isFree(name)) return name;
  }
}

NewNames NewNamesOf(Document& document, const BeforeEdit& before, const PageNames& pages) {
  NewNames names;
  std::unordered_set<std::string> taken;
  std::vector<std::string> gone;
  for (const auto& [row, file, movedTo] : before.pages) {
    const std::string is = row ? pages.Around(row) : movedTo;
    if (is.empty()) gone.push_back(file);
    if (!is.empty() && is != file) names.emplace(file, is), taken.insert(is);
  }
  // Another page can have the name of one that goes: what led there leads nowhere then, until that is pasted.
  for (const std::string& file : gone) {
    document.gonePages.erase(file);
    if (taken.contains(file)) names[file] = document.gonePages[file] = FreeName(document, file, pages, gone);
  }
  // One that comes can take the name of a page that stands behind it.
  PageNames::Rows came;
  for (const ArrivedRow& each : before.arrived) came.insert(each.row);
  const PageNames others(document, {}, came);
  for (const Node* row : before.pages.empty() ? others.Written() : std::vector<Node*>()) {
    const std::string was = others.Of(row).page, is = pages.Of(row).page;
    if (was != is) names.emplace(was, is);
  }
  for (const ArrivedRow& each : before.arrived) AddPagesOf(each, before, pages, others, names);
  return names;
}

// What rows that came from another outline call their pages: as if no others stood beside them.
NewPages PagesAmongOthers(const std::vector<Node*>& guests) {
  const Document& document = DocumentOf(guests.front());
  if (std::ranges::none_of(guests, [](Node* row) { return FindBelow(row, IsFolderNode); })) return {};
  const PageNames::Rows rows(guests.begin(), guests.end());
  const PageNames::Rows going(document.before.replaced.begin(), document.before.replaced.end());
  PageNames::Rows without = going;
  without.insert(rows.begin(), rows.end());
  const PageNames pages(document, {}, going), alone(document, {}, {}, rows), others(document, {}, without);
  const auto renamed = [&](const PageNames& before) {
    NewNames names;
    for (const Node* row : before.Written()) names.emplace(before.Of(row).page, pages.Of(row).page);
    return names;
  };
  return {renamed(alone), renamed(others)};
}

void LeadLinksOn(Document& document, const BeforeEdit& before) {
  std::unordered_map<const Node*, const FormerRow*> moved;  // to a page in another folder
  for (const auto& [row, former] : before.rows) {
    const bool isMoved = former.row && FolderOfPage(former.row) != former.folder;
    if (isMoved || (former.row && !former.joined.empty())) moved.emplace(row, &former);
  }
  const bool havePages = std::ranges::any_of(before.arrived, [](const ArrivedRow& each) {
    return each.row && FindBelow(each.row, [](const Node* row) { return IsFolderNode(row); });
  });
  if (!moved.empty() || !before.pages.empty() || havePages) {
    LinksOfText links(document);
    const NewNames names = NewNamesOf(document, before, links.Pages());
    const NewPage newPage = ByNames(names);
    PageNames::Rows guests;  // which have the new names already
    for (const ArrivedRow& each : before.arrived) {
      if (each.isGuest) guests.insert(each.row);
    }
    const auto isGuest = [&](Node* row) {
      return AncestorWhere(row, [&](const Node* each) { return guests.contains(each); }) != nullptr;
    };
    for (Node* row = document.tree.Root(); row; row = row->Next()) {
      const auto former = moved.find(row);
      if (former != moved.end() || (!names.empty() && !isGuest(row)))
        links.ChangeIn(row, former == moved.end() ? nullptr : former->second, newPage);
    }
  }
  LeadToAnchors(document, before.arrived);
}

// The pages of rows by their names: of those that have come to the book, and of those in outlines that chapters got.
std::unordered_map<std::string, std::string> NewTopics(Document& document, const PageNames& pages,
                                                       const BookTopics& before) {
  std::unordered_map<std::string, std::string> topics;
  std::unordered_set<const Node*> stayed;
  for (const auto& [row, name] : before.rows) stayed.insert(row);
  const auto add = [&](const Document& book, const auto& isNew) {
    const size_t first = GetContentNodeRange(book.tree).first;
    for (const Node* row = book.tree.Root()->Next(); row; row = row->Next()) {
      if (!isNew(row)) continue;
      const std::string page = TopicPage(book.fileName, book.tree.IndexOf(row) - first);
      topics.emplace(row->rec.name, page);
      if (&book != &document) document.topics.inParts.emplace_back(page, row->rec.name);
    }
  };
  add(document, [&](const Node* row) { return !stayed.contains(row); });
  Inclusions all{.isTrial = true};
  const std::function<void(const Document&)> addParts = [&](const Document& book) {
    for (const Node* row = book.tree.Root()->Next(); row; row = row->Next()) {
      const bool isBook = IsPatPartFuncNode(row) && row->Level() == 1 && !IsExcludedNode(row);  // others are taken in
      const std::string outline = isBook ? ResolveBeside(book, GetNodeHeadText(row)) : pages.Of(row).outline;
      if (!outline.empty()) ReadPart(book, outline, all, [&](Document& own) { add(own, IsTrunkNode), addParts(own); });
    }
  };
  addParts(document);
  return topics;
}

void LeadTopicsOn(Document& document) {
  BookTopics before = std::exchange(document.topics, {});
  if (document.pageStyle != PageStyle::HelpFromOutline) return;
  LinksOfText links(document);
  const PageNames& pages = links.Pages();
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
  const std::set still(document.topics.inParts.begin(), document.topics.inParts.end());
  for (const auto& topic : before.inParts) {
    if (!still.contains(topic)) lead(topic.first, nullptr, topic.second);
  }
  if (!renamed.empty()) {
    links.Change([&](const Node*, const std::string&, const LinkedPlace& place) {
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
  Higher().leadTopicsOn = LeadTopicsOn;
  Higher().leadLinksOn = LeadLinksOn;
  PagesOfGuests() = PagesAmongOthers;
  Higher().pagesOf = [](const Document& document) {
    const PageNames names(document);
    std::vector<FormerPage> pages;
    for (Node* row : names.Written()) pages.push_back({row, names.Of(row).page});
    return pages;
  };
}};

}  // namespace

void LeadToPages(Document& document, const PageNames& amongOthers) {
  const PageNames alone(document);
  NewNames names;
  const auto add = [&](const Node* row) {
    const std::string was = alone.Of(row).page, is = amongOthers.Of(row).page;
    if (was != is) names.emplace(was, is);
  };
  std::ranges::for_each(alone.Written(), add);
  std::ranges::for_each(GlossaryTerms(document.tree), add);
  if (names.empty()) return;
  const KeptElsewhere kept;  // its file has the old names
  LinksOfText(document).Change(ByNames(names));
}
