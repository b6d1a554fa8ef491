// Names of variables and members in the nodes of a program. "s.count" and "text" within quotes name no "count" and
// "text".
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "outline/tree.h"

bool IsPartOfName(char c);
// Where the source says the name; of an object, "s.push" and "Stack::size".
std::vector<size_t> PlacesOf(std::string_view source, std::string_view name, int language, bool ofObject = false);
bool NamesIn(std::string_view source, std::string_view name, int language);
bool MentionsName(const Node* node, std::string_view name, int language);        // in its title or its head
bool AssignsName(std::string_view source, std::string_view name, int language);  // "i++", "i += 2"

// "count" to "counter.count" wherever the node mentions it.
void ReplaceNameIn(Node* node, std::string_view name, std::string_view by, int language);

// The nodes at and below one by the words of their titles and heads, so that nobody searches all of them for each name.
class WordIndex {
 public:
  explicit WordIndex(Node* top);
  const std::vector<Node*>& NodesWith(std::string_view name) const;  // the last word of "self.count"

 private:
  std::unordered_map<std::string, std::vector<Node*>> nodes_;
};
