// Where the words, operators, brackets, quoted texts and comments of a source stand.
#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

struct SourceToken {
  size_t begin = 0, end = 0;
  bool isComment = false;
  bool isHereText = false;  // the lines behind "<<END", to the word that ends them
  bool isOpen = false;      // its end isn't there: it goes on behind the source; of "<<END", its text
};
std::vector<SourceToken> ScanSource(std::string_view source, int language);

// Empty behind the last one, so that nobody has to ask for the source's end first.
inline std::string_view TextAt(std::string_view source, const std::vector<SourceToken>& tokens, size_t at) {
  return at < tokens.size() ? source.substr(tokens[at].begin, tokens[at].end - tokens[at].begin) : std::string_view();
}
