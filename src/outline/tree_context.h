// What belongs to each of the three trees: the main document, the play list (and work) tree, the link tree.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "base/languages.h"
#include "outline/tree.h"

class TreeView;
class Memo;

// What a document says of itself in its leading "_comment" node: a part of another document, and which.
struct DocumentRole {
  bool isPart = false;
  bool isFunction = false;
  bool isRoot = false;
  bool isScript = false;
  bool isAnonymous = false;
  int parentIndex = -1;
  std::string parentFile;
  std::string extension;
  std::string name;
};

struct TreeContext {
  const char* viewName;  // "TreeView1"
  const char* pageName;  // the page that holds it; null for the main tree
  const char* memoName;  // shows the selected node's text
  int language;
  Tree tree = {};
  TreeView* view = nullptr;  // null without a window
  std::string fileName = {};
  NodeRef marked = {};
  bool modified = false;
  bool showNodeName = false;
  DocumentRole role = {};
};

// Main tree first; TreeView1, TreeView3, TreeView4.
extern std::array<TreeContext, 3> Trees;
inline TreeContext& MainTree() { return Trees[0]; }
inline TreeContext& WorkTree() { return Trees[1]; }  // TreeView3
inline TreeContext& LinkTree() { return Trees[2]; }  // TreeView4

TreeContext& ContextOf(const Tree& tree);  // the main one for a tree that is none of the three
inline TreeContext& ContextOf(const Node* node) { return ContextOf(node->Owner()); }
TreeContext* FindTree(std::string_view viewName);
TreeContext* FindTreeOnPage(std::string_view pageName);

// The tree that the user works in: focused, or its title being edited; else the main one.
TreeContext& FindFocusedTree();

int GetTreeLanguage(const Tree& tree);
inline int GetTreeLanguage(const Node* node) { return GetTreeLanguage(node->Owner()); }

// How a generation run reads its tree: the nodes are those of a language that parts and scripts change on the way. The
// tree itself stays as it is.
class ScopedReading {
 public:
  ScopedReading(const Tree& tree, int language);
  ~ScopedReading();
  ScopedReading(const ScopedReading&) = delete;
  static const ScopedReading* Of(const Tree& tree);  // null: nobody generates from it

  const Tree& tree;
  const int language;

 private:
  const ScopedReading* const outer_;
};

// During a generation run a tree can count as focused.
class ScopedFocusedTree {
 public:
  explicit ScopedFocusedTree(TreeContext& context);
  ~ScopedFocusedTree();
  ScopedFocusedTree(const ScopedFocusedTree&) = delete;

 private:
  TreeContext* before_;
};
