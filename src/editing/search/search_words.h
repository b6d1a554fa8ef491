// What was typed into a search prompt: an expression, in any case, or several words of which each must occur.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/regex.h"

class SearchWords {
 public:
  SearchWords(std::string_view pattern, bool each);
  RegexMatch Find(std::string_view text) const;  // of several words the last one's
  bool Match(std::string_view text) const { return static_cast<bool>(Find(text)); }

 private:
  std::vector<Regex> words_;
};

enum class Searched { All, Down, Up };                          // from the place that the user is at
void ReportSearch(bool found, Searched range = Searched::All);  // says when it did not, and sounds as the options say
void WithdrawNotFound();                                        // of an earlier search

std::string AnyWord(std::string_view text);  // an expression for one of the words
