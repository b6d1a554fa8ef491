#include "editing/search/tree_search.h"

#include "editing/search/typed_pattern.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/parts.h"

namespace {

// The line breaks of a stored text are marks; an anchor at an end of the pattern holds there too.
std::string PatternForBody(std::string pattern) {
  if (pattern.starts_with('^')) pattern.replace(0, 1, "(^| crlf )");
  if (pattern.ends_with('$') && !pattern.ends_with("\\$")) pattern.replace(pattern.size() - 1, 1, "($| crlf )");
  return pattern;
}

bool IsPassedOver(const Node* node, const PassedOver& skip) {
  return (skip.commentedOut && IsInNoteNode(node)) || (skip.excluded && IsExcludedNode(node)) ||
         (skip.styleSheets && IsCssPartNode(node) && IsTextLanguage(GetTreeLanguage(node)));
}

class Finder {
 public:
  explicit Finder(const TreeSearch& search)
      : words_(search.pattern, search.eachWord),
        inBody_(PatternForBody(search.pattern), search.eachWord),
        skip_(search.skip) {}

  FoundNode In(Node* node) const {
    if (words_.Match(node->rec.name) || words_.Match(GetNodeHeadText(node))) return {node};
    if (inBody_.Match(GetNodeBodyText(node))) return {node, true};
    if (words_.Match(DisplayedTitle(node))) return {node};
    return {};
  }

  FoundNode NextTo(Node* from) const {
    for (Node* node = NextSearched(from, skip_); node; node = NextSearched(node, skip_)) {
      if (const FoundNode found = In(node)) return found;
    }
    return {};
  }

 private:
  SearchWords words_, inBody_;
  PassedOver skip_;
};

}  // namespace

PassedOver& FilterOfSearch() {
  static PassedOver filter;
  return filter;
}

Node* NextSearched(Node* node, const PassedOver& skip, const Node* end) {
  const bool hides = (skip.folded && !node->expanded) || (skip.excluded && IsExcludedNode(node));
  node = hides ? node->NextOutside() : node->Next();
  while (node != end && node && IsPassedOver(node, skip)) node = node->NextOutside();
  return node;
}

FoundNode FindBehind(const TreeSearch& search, Node* from) { return Finder(search).NextTo(from); }

bool Occurs(const std::string& pattern, const Tree& tree) {
  const Finder finder({.pattern = pattern, .skip = {}});
  return finder.In(tree.Root()) || finder.NextTo(tree.Root());
}

std::vector<Node*> FindAllBehind(const TreeSearch& search, Node* from) {
  const Finder finder(search);
  std::vector<Node*> found;
  for (FoundNode each = finder.NextTo(from); each; each = finder.NextTo(each.node)) found.push_back(each.node);
  return found;
}

FoundNode FindBefore(const TreeSearch& search, Node* from) {
  const SearchWords words(search.pattern, search.eachWord);
  for (Node* node = from->Prev(); node; node = node->Prev()) {
    if (search.skip.commentedOut && IsInNoteNode(node)) continue;
    if (words.Match(node->rec.name) || words.Match(GetNodeHeadText(node))) return {node};
    if (words.Match(GetNodeBodyText(node))) return {node, true};
  }
  return {};
}
