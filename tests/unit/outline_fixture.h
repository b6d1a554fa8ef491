// An outline in the main tree for the length of a test, from its text form without the root.
#pragma once

#include <string_view>

#include "outline/outline_text.h"
#include "outline/title.h"
#include "outline/tree_context.h"

class TestOutline {
 public:
  TestOutline(int language, std::string_view text, std::string_view fileName = "/work/Doc.pat") {
    TreeContext& context = MainTree();
    context.language = language;
    context.fileName = fileName;
    SetNodeTitle(context.tree.Root(), "root ()");
    InsertTabbedText(Place::LastChild, context.tree.Root(), text);
  }
  ~TestOutline() {
    TreeContext& context = MainTree();
    context.tree.Clear();
    context.language = kNone;
    context.fileName.clear();
    context.role = {};
  }
  TestOutline(const TestOutline&) = delete;

  Node* Root() const { return MainTree().tree.Root(); }
  // The node with this name, or the one with this number among those of the name.
  Node* operator()(std::string_view name, int number = 1) const {
    Node* node = Root()->Next();
    while (node && (node->rec.name != name || --number > 0)) node = node->Next();
    return node;
  }
};
