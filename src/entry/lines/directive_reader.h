// Sources with "#if". Branches that hold whole statements are lines with others below them. Those that hold parts of
// one, "#ifdef X", "if (a) {", "#endif", belong to that statement, and stay as they stand.
#pragma once

#include <map>

#include "entry/lines/token_reader.h"

class DirectiveReader : public TokenReader {
 public:
  DirectiveReader(std::string_view source, int language, bool isTyped);

 protected:
  // An "#if" up to its "#endif" that holds a part of a statement.
  struct Part {
    size_t end = npos;                   // the last token of "#endif"
    size_t closes = npos, opens = npos;  // the brackets that it leaves, as one of its branches has them
    bool isWithin = false;               // it goes on with the code before it
    bool isOver = true;                  // nothing behind it belongs to the statement
    bool IsDivided() const { return closes != npos || opens != npos; }
  };
  const Part* PartIn(size_t first, size_t last) const {  // the first that begins there, or null
    const auto part = parts_.lower_bound(first);
    return part == parts_.end() || part->first > last ? nullptr : &part->second;
  }
  size_t EndOfDirective(size_t first) const;

 private:
  struct Branches;
  void FindParts();
  void EndBranches(std::vector<Branches>& groups, size_t end, std::vector<bool>& isCode);
  bool IsUnfinished(size_t last, size_t next) const;

  std::map<size_t, Part> parts_;  // by the "#" that each begins with
};
