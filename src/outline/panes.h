// Where the three documents are shown: their tree views, pages and text panels.
#pragma once

#include <array>
#include <string_view>

#include "outline/document.h"

class TreeView;
struct TabPage;

struct TreePane {
  const char* viewName;      // "TreeView1"
  TabPage* page;             // that holds it; null for the main tree
  TabPage* text;             // shows the selected node's text
  TreeView* view = nullptr;  // null without a window
  bool showNodeName = false;
};
extern std::array<TreePane, std::tuple_size_v<decltype(Documents)>> TreePanes;

inline TreePane& PaneOf(const Document& document) {
  return TreePanes[static_cast<size_t>(&document - Documents.data())];
}
Document* DocumentInView(std::string_view viewName);
Document* DocumentOnPage(std::string_view pageName);
bool ShowsNodes(const TabPage& page);  // its text is that of a node, and of no use without it

// The document that the user works in: its tree is focused, or a title being edited there; else the main one.
Document& FocusedDocument();
