#include "outline/panes.h"

#include "platform/tree_view.h"
#include "settings/panels.h"

std::array<TreePane, 3> TreePanes = {{
    {"TreeView1", nullptr, &TextPanel()},
    {"TreeView3", &PlayPanel(), &Text2Panel()},
    {"TreeView4", &LinkPanel(), &Text3Panel()},
}};

Document* DocumentInView(std::string_view viewName) {
  for (Document& document : Documents) {
    if (viewName == PaneOf(document).viewName) return &document;
  }
  return nullptr;
}

bool ShowsNodes(const TabPage& page) { return page.treeName && DocumentInView(page.treeName)->tree.Count() > 1; }

Document* DocumentOnPage(std::string_view pageName) {
  for (Document& document : Documents) {
    if (PaneOf(document).page && PaneOf(document).page->name == pageName) return &document;
  }
  return nullptr;
}

Document& FocusedDocument() {
  for (Document* document : {&LinkDocument(), &WorkDocument()}) {
    const TreeView* view = PaneOf(*document).view;
    if (view && (view->HasFocus() || view->IsEditing())) return *document;
  }
  return MainDocument();
}
