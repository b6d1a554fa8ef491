// Where the three documents are shown: their tree views, pages and text panels. And what a page shows.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "outline/document.h"

class Control;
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

// The file behind the page that the user looks at.
std::string GetActivePageFileName();            // what a command saves or opens there; empty without one
std::string GetActiveDocumentFileName();        // the document that it shows
Control* ControlOfPage(std::string_view page);  // its tree, browser or text; null for a page without one
std::string& ImagePanelFileName();              // the picture on the image page
