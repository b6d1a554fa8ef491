// Which names the rows of a program use, and where they stand in them: in a title, in its head, in source that was kept
// as it was typed. "s.count" names the count of s, and "text" within quotes names nothing.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/languages.h"
#include "outline/tree.h"

enum class NameRole {
  Own,
  OfObject,  // "s.count", "Stack::count"
  OfCall,    // "f(count=1)", "{count: 1}": it belongs to what is called or made there
};
// What it reads like there, whatever else is called so.
enum class NameSort {
  Value,
  Call,  // "count()", in Ruby and Perl also "list.count"
  Type,  // "struct count", "new Count", "(Count*) c"
};
struct NameUse {
  size_t begin = 0, end = 0;
  NameRole role = NameRole::Own;
  NameSort sort = NameSort::Value;
  char sigil = 0;  // '$', '@' or '%' of a variable in Perl, whatever stands before "$list[0]"; also in PHP and Ruby
  bool isInText = false;  // "$count" in one, without the brackets that a longer value needs there
};
std::vector<NameUse> NamesIn(std::string_view source, int language);  // in a text document each word is one

bool IsSameName(std::string_view a, std::string_view b, int language);  // Basic knows no capitals
bool MayHoldName(std::string_view text, std::string_view name, int language);
// Where the source says the name, which may have several words: "self.count".
std::vector<size_t> PlacesOf(std::string_view source, std::string_view name, int language,
                             NameRole role = NameRole::Own);
inline bool SaysName(std::string_view source, std::string_view name, int language, NameRole role = NameRole::Own) {
  return !PlacesOf(source, name, language, role).empty();
}
bool AssignsName(std::string_view source, std::string_view name, int language);  // "i++", "i += 2"

// What a title gives a type or a value: "x", "a, b" and, each with its own type, "int i, *p, list[3]".
struct DeclaredName {
  std::string name, type, value;
  std::string Head() const { return value.empty() ? type : type + "  " + value; }  // of a row of its own
};
std::vector<DeclaredName> VariablesOf(const Node* leaf);  // never empty
std::vector<DeclaredName> VariablesIn(std::string_view list, std::string type, int language);

// What the title of a row in the lines of an object of JavaScript says: "url (out) //  address" names a member, "url
// (in)" also the variable whose name that has.
enum class MemberTitle { None, Name, NameAndValue };
MemberTitle MemberTitleOf(const Node* row);

std::vector<std::string> NamesOf(const Node* node);  // of a row: first those of its title
// What a row says behind its title: its head, or a body that holds source.
std::string SourceOfRow(const Node* node);
bool HasSourceInBody(const Node* node);
bool MentionsName(const Node* node, std::string_view name, int language, NameRole role = NameRole::Own);
// Changes the title and the source of a row. Whether that made a difference.
bool ChangeRow(Node* node, const std::function<std::string(const std::string&)>& change);
void SetMember(Node* row, std::string_view name, std::string_view value);  // "url (in)" to "url (out) //  address"
// "count" to "counter.count" wherever the row mentions it.
void ReplaceNameIn(Node* node, std::string_view name, std::string_view by, int language);

// The rows at and below one by all words in them, so that nobody searches all of them for each name. In a text document
// they are known by their titles.
class WordIndex {
 public:
  explicit WordIndex(Node* top);
  const std::vector<Node*>& NodesWith(std::string_view name) const;  // the last word of "self.count"

 private:
  const bool isProgram_;
  std::unordered_map<std::string, std::vector<Node*>> nodes_;
};
