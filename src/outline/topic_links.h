// Links to the topics of a help book, "[[Tea!book_6.html]]": these are called by the book and numbered by their places.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "outline/moved_names.h"

// In the scope of this guard rows may come, go and move, and the book may get another name: links lead on to the rows
// that they led to, also when these are cut, and pasted later. Until then they lead to a number that no topic has.
class KeepTopicLinks {
 public:
  explicit KeepTopicLinks(const Tree& tree);
  ~KeepTopicLinks() { LeadOn(); }
  KeepTopicLinks(const KeepTopicLinks&) = delete;

  std::vector<RenamedNode> LeadOn();  // the end of it; gives the rows that have other links now

 private:
  struct Topic {
    NodeRef row;
    std::string line;  // by which it is known when it comes back
  };
  struct LinkingRow {
    NodeRef row;
    std::map<size_t, Topic> topics;  // by their numbers
  };
  const Tree& tree_;
  std::string book_;  // none in an edit within another one, where numbers and rows don't fit any more
  std::vector<LinkingRow> links_;
  size_t last_ = 0;  // of the numbers in them
};
