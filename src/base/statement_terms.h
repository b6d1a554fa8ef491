// A statement at its top level: a bracket with all that it holds is one term, and so is "$x". Comments around the
// statement are none.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

class StatementTerms {
 public:
  StatementTerms(std::string_view source, int language);

  size_t Count() const { return terms_.size(); }
  std::string_view operator[](size_t at) const { return at < Count() ? Between(at, at + 1) : std::string_view(); }
  std::string_view Between(size_t from, size_t to) const;
  std::string Until(size_t end) const { return std::string(Between(0, end)); }
  std::string From(size_t at) const { return std::string(Between(at, Count())); }
  bool HasGapBefore(size_t at) const { return at > 0 && at < Count() && terms_[at].begin > terms_[at - 1].end; }

  // The first of some words at or behind a place; npos: there is none.
  size_t Find(std::string_view words, size_t from = 0) const;
  bool EndsWith(std::string_view words) const;
  // Behind the ">" of what opens at this place: "<class K, class V>". The place itself where no "<" stands.
  size_t BehindAngles(size_t open) const;

  // Behind what can be called: "list.add", "f(a).run", "await load" stand together.
  size_t EndOfCallee() const;

  void DropLast() { terms_.pop_back(); }
  void DropFirst(size_t count = 1) { terms_.erase(terms_.begin(), terms_.begin() + std::ptrdiff_t(count)); }

 private:
  struct Term {
    size_t begin, end;
  };
  std::string_view source_;
  int language_;
  std::vector<Term> terms_;
};

bool IsName(std::string_view term);  // "x", "$x", "if"
bool IsGroup(std::string_view term, char open = '(');
// What a bracket holds. One that a block stands in is still open: "(x => {".
std::string Inside(std::string_view group);
// "int a, map<int, int> b" are two.
std::vector<std::string> ItemsOf(std::string_view list, int language);

// How many "<" are open, where they stand around types.
class AngleDepth {
 public:
  int Behind(std::string_view term) {
    const bool closes = term.find_first_not_of('>') == term.npos;  // ">>>" three of them
    return depth_ += (term == "<") - (closes ? int(term.size()) : 0);
  }

 private:
  int depth_ = 0;
};
