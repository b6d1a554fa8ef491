// The files of a help book, by the names that its project gives them.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/paths.h"
#include "outline/document.h"

// A help compiler takes only what lies below the project's folder. Pages that lie elsewhere are copied there, as they
// lie to each other. It also misses what pages write encoded, "Bob%27s.png", so that the project names all that the
// pages of its contents lead to.
class BookFiles {
 public:
  BookFiles(const Document& document, const std::vector<std::string>& pages);

  std::string NameOf(const std::string& page) const;  // with the place in it; a page that is missing keeps its name
  const std::vector<std::string>& Names() const { return names_; }
  const std::vector<std::string>& Missing() const { return missing_; }

 private:
  bool IsCopy(const std::string& file) const { return !copies_.empty() && IsWithin(copies_, file); }
  void Add(const std::string& file);
  void AddLinksOf(const std::string& page);
  std::string Top() const;
  void Gather();

  const Document& document_;
  std::string folder_, copies_;     // of the project, of copied sites
  bool isElsewhere_ = false;        // a page of the contents
  std::vector<std::string> files_;  // as they were found
  std::vector<std::string> names_, missing_;
  std::map<std::string, std::string> nameOf_;  // of a file; empty for one that can't be in the book
};
