// What the user typed to look for, as an expression. Whoever asks for a text to search for reads it through this.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/regex.h"
#include "outline/tree.h"
#include "settings/stored_list.h"

struct SearchedPlace {
  std::string_view text = {};
  const Tree* tree = nullptr;
  std::function<bool(const std::string& pattern)> holds = {};  // of any other place
};

// It is looked for as it stands. Only what stands nowhere in the whole place, or is an anchor alone, is an expression;
// so is a pattern that a command brought, and whatever is typed while the user works with expressions. A text stays one
// when it is looked for again, though all of it was replaced.
std::string TypedPattern(StoredList& typed, const SearchedPlace& place, bool eachWord = false);
std::string TypedPattern(std::string_view typed, const SearchedPlace& place, bool eachWord = false);

// The same for what is going to be changed or deleted. There plain words would hit what nobody meant, "1.2" a "112":
// when they stand nowhere, the user is asked whether they are an expression. What only an expression has speaks for
// itself.
std::string PatternToChange(StoredList& typed, const SearchedPlace& place, bool eachWord = false);

// What was typed to take the place of that pattern. Plain words are plain on both sides; "&" stands for what was found
// behind an expression, in a favourite for any text, and while the user works with expressions.
std::string TypedReplacement(std::string_view typed, std::string_view pattern);

std::string TextToType(std::string_view text);  // that finds this one

// An expression, in any case, or several words of which each must occur.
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
