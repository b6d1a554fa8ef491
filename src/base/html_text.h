// Fragments of markup as plain text, and plain text as markup.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/regex.h"

std::string StripHtmlTags(std::string_view text);
std::string StripTagsAndNoteMarks(std::string_view text);                  // "<sup>*</sup>" goes as a whole
std::string DecodeHtmlEntities(std::string_view text);                     // &amp; first, so "&amp;lt;" ends as "<"
std::string GetElementText(std::string_view html, std::string_view name);  // of the first element with it, in one line
std::string StripEnclosingTag(std::string_view text);  // a leading tag and everything from the first closing one on
std::string CleanLinkText(std::string_view html);      // one line without tags, unless it begins with one

std::string EscapeMarkup(std::string_view text);         // "&" and "<"
std::string EscapeAttribute(std::string_view value);     // the quotes too
std::string NodeTextToXhtml(std::string_view nodeText);  // " CRLF " to "<br/>" too, but not at the start

// "a\nb\nc" to "a   b c": inner lines get two blanks before them.
std::string JoinLinesWithSpaces(std::string_view text);

// A run of the characters that web addresses are written in, as a pattern.
inline constexpr std::string_view kAddressRun = R"([0-9a-zA-Z_:!#$%=&\-\^`\\|@~\[{\]};+*,.?\/]+)";

// The value of the first attribute with one of the names, "href|src": quoted, or a run of address characters.
class AttributePattern {
 public:
  explicit AttributePattern(std::string_view names);
  std::string ValueIn(std::string_view text) const;  // without its quotes; empty without a match

 private:
  Regex pattern_;
};

// The target of the first link in a line: "[[label!target]]", an "href", or the line itself when it is an address.
std::string ExtractLinkUrl(std::string_view line);

// The names in a "srcset", "a.png 2x, b.png 3x", as the function changes them.
std::string ChangePictureSet(std::string_view set, const std::function<std::string(const std::string&)>& change);

// Every name of a file where a text leads to one, as the function changes it: in the attributes and styles of markup,
// between "[[" and "]]", and where a program includes another. The word before it is "href", "url", "#include".
using LinkChange = std::function<std::string(const std::string& link, std::string_view word)>;
std::string ChangeLinks(std::string_view text, const LinkChange& change);
bool IsModuleWord(std::string_view word);   // "import" and its like
bool LeadsFromPage(std::string_view word);  // and not from the folder of a source, as "include" does
