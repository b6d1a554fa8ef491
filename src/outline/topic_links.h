// Links to the topics of a help book, "[[Tea!book_6.html]]": these are called by the book and numbered by their places.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "outline/moved_names.h"

// In the scope of this guard rows may come, go and move, and the book may get another name: links lead on to the rows
// that they led to, also when these or those with the links are cut, and pasted later. Until then they lead to a number
// that no topic has.
class KeepTopicLinks {
 public:
  explicit KeepTopicLinks(const Tree& tree);
  ~KeepTopicLinks() { LeadOn(); }
  KeepTopicLinks(const KeepTopicLinks&) = delete;

  std::vector<RenamedNode> LeadOn();  // the end of it; gives the rows that have other links now

 private:
  struct Row {
    NodeRef row;
    std::string line;  // by which it is known when it comes back
  };
  using Topics = std::map<size_t, Row>;                                 // by their numbers
  static std::unordered_map<std::string, std::shared_ptr<Topics>> cut;  // where rows led to that are gone

  size_t NumberOf(size_t before, Topics& topics);

  const Tree& tree_;
  std::string book_;  // none in an edit within another one, where numbers and rows don't fit any more
  std::vector<NodeRef> rows_;
  std::vector<Row> linking_;
  std::shared_ptr<Topics> topics_ = std::make_shared<Topics>();  // that links lead to
};
