#include "editing/program/names.h"

#include <cctype>
#include <vector>

#include "base/languages.h"
#include "base/text.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"

bool IsPartOfName(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || (c & 0x80); }

// Strings of other languages can hold variables.
static constexpr LanguageSet kPlainStrings = IsCOrCppLanguage | IsJavaLanguage;

std::vector<size_t> PlacesOf(std::string_view text, std::string_view name, int language, bool ofObject) {
  std::vector<size_t> places;
  char quote = 0;
  bool isFilled = false;
  int depth = 0;
  for (size_t at = 0; at < text.size() && !name.empty(); ++at) {
    const char c = text[at];
    if (kPlainStrings(language) && (c == '"' || c == '\'') && (!quote || c == quote)) {
      quote = quote ? 0 : c;
      isFilled = quote && at > 0 && text[at - 1] == '$';  // $"{count}"
      depth = 0;
      continue;
    }
    if (isFilled) depth += c == '{' ? 1 : c == '}' ? -1 : 0;
    if (quote && depth <= 0) {
      at += c == '\\';
      continue;
    }
    if (text.substr(at, name.size()) != name) continue;
    const size_t end = at + name.size();
    const std::string_view before = text.substr(0, at);
    const bool isMember =
        (before.ends_with('.') && !before.ends_with("..")) || before.ends_with("->") || before.ends_with("::");
    const bool isJoined = (at > 0 && IsPartOfName(name.front()) && IsPartOfName(text[at - 1])) ||
                          (end < text.size() && IsPartOfName(text[end]));
    if (isMember == ofObject && !isJoined) places.push_back(at);
    if (!isJoined) at = end - 1;
  }
  return places;
}

static std::string ReplaceIn(std::string_view text, std::string_view name, std::string_view by, int language) {
  std::string result(text);
  const std::vector<size_t> places = PlacesOf(text, name, language);
  for (size_t i = places.size(); i-- > 0;) result.replace(places[i], name.size(), by);
  return result;
}

bool NamesIn(std::string_view source, std::string_view name, int language) {
  return !PlacesOf(source, name, language).empty();
}

bool MentionsName(const Node* node, std::string_view name, int language) {
  return NamesIn(node->rec.name, name, language) || NamesIn(GetNodeHeadText(node), name, language);
}

bool AssignsName(std::string_view source, std::string_view name, int language) {
  for (const size_t at : PlacesOf(source, name, language)) {
    const std::string_view before = TrimRight(source.substr(0, at)), behind = TrimLeft(source.substr(at + name.size()));
    if (before.ends_with("++") || before.ends_with("--") || behind.starts_with("++") || behind.starts_with("--"))
      return true;
    const size_t sign = behind.find_first_not_of("+-*/%&|^.<>~?");
    if (sign < 4 && behind[sign] == '=' && !behind.substr(sign).starts_with("==") &&
        !behind.substr(sign).starts_with("=~") && !(sign == 1 && (behind[0] == '<' || behind[0] == '>'))) {
      return true;
    }
  }
  return false;
}

void ReplaceNameIn(Node* node, std::string_view name, std::string_view by, int language) {
  const std::string title = ReplaceIn(node->rec.name, name, by, language);
  if (title != node->rec.name) SetNodeName(node, title);
  const std::string head = GetNodeHeadText(node), changed = ReplaceIn(head, name, by, language);
  if (changed != head) SetNodeHead(node, changed);
}

WordIndex::WordIndex(Node* top) {
  for (Node* node = top; node != top->NextOutside(); node = node->Next()) {
    const std::string text = node->rec.name + " " + GetNodeHeadText(node);
    for (size_t at = 0, end; at < text.size(); at = end + 1) {
      for (end = at; end < text.size() && IsPartOfName(text[end]);) ++end;
      if (end == at) continue;
      std::vector<Node*>& nodes = nodes_[text.substr(at, end - at)];
      if (nodes.empty() || nodes.back() != node) nodes.push_back(node);
    }
  }
}

const std::vector<Node*>& WordIndex::NodesWith(std::string_view name) const {
  static const std::vector<Node*> kNone;
  while (!name.empty() && !IsPartOfName(name.back())) name.remove_suffix(1);  // "empty?"
  size_t start = name.size();
  while (start > 0 && IsPartOfName(name[start - 1])) --start;
  const auto found = nodes_.find(std::string(name.substr(start)));
  return found == nodes_.end() ? kNone : found->second;
}
