// An outline in the main tree for the length of a test, from its text form without the root.
#pragma once

#include <string_view>

#include "outline/document.h"
#include "outline/outline_text.h"
#include "outline/title.h"

class TestOutline {
 public:
  TestOutline(int language, std::string_view text, std::string_view fileName = "/work/Doc.pat") {
    Document& document = MainDocument();
    document.language = language;
    document.fileName = fileName;
    SetNodeTitle(document.tree.Root(), "root ()");
    InsertTabbedText(Place::LastChild, document.tree.Root(), text);
  }
  ~TestOutline() {
    Document& document = MainDocument();
    document.tree.Clear();
    document.language = kNone;
    document.fileName.clear();
    document.role = {};
  }
  TestOutline(const TestOutline&) = delete;

  Node* Root() const { return MainDocument().tree.Root(); }
  // The node with this name, or the one with this number among those of the name.
  Node* operator()(std::string_view name, int number = 1) const {
    Node* node = Root()->Next();
    while (node && (node->rec.name != name || --number > 0)) node = node->Next();
    return node;
  }
};
