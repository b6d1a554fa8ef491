// The pages of an outline that is written as several of them: each has a file of its own.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "outline/document.h"

struct PageLink {
  std::string page, caption;
  bool isWritten = false;    // else somebody else makes what it leads to
  std::string outline = {};  // that the page is written from: a lesson in a file of its own
};

std::string TopicPage(std::string_view book, size_t number);  // "book_6.html"
// The page of a topic in a help book. A book of links has its pages already, elsewhere.
PageLink GetSplitPageFileName(const Node* node);

std::vector<Node*> GlossaryTerms(const Tree& tree);  // that have a page in a help book

// Where folders, frames and terms of the glossary lead to, as their heads ask or by their names. A name that another
// page has already, also in another case, gets a number.
class PageNames {
 public:
  using Taken = std::unordered_map<std::string, int>;  // names with the number that the next one alike tries
  using Rows = std::unordered_set<const Node*>;
  // Without some rows, or as if the outline held no others than these.
  explicit PageNames(const Document& document, const Taken& taken = {}, const Rows& without = {},
                     const Rows& alone = {});

  PageLink Of(const Node* node) const;         // empty for what has no page, as notes
  std::string Around(const Node* node) const;  // the file that shows the node: its links lead on from there
  const std::vector<Node*>& Written() const { return written_; }
  bool Writes(const std::string& file) const;
  const Taken& AllTaken() const { return taken_; }
  void AddTaken(const PageNames& others) { taken_.insert(others.taken_.begin(), others.taken_.end()); }

 private:
  std::string Claim(const std::string& wanted);
  void Write(Node* node, const std::string& wanted);
  std::string FolderOfPage(const Node* node) const;
  void AddByHead(Node* node);
  void AddByName(Node* node);

  const Document& document_;
  Taken taken_;
  std::unordered_map<const Node*, PageLink> links_;
  std::vector<Node*> written_;
};

// The links of an outline that others take in lead on to its own pages, which can have other names among theirs.
void LeadToPages(Document& document, const PageNames& amongOthers);
