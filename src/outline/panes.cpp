#include "outline/panes.h"

#include "base/paths.h"
#include "outline/document.h"
#include "platform/browser.h"
#include "platform/memo.h"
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

// The tree that a page shows, itself or by the texts of its nodes.
static const Document* TreeOfPage(std::string_view page) {
  const TabPage* shown = FindPage(page);
  for (const Document& document : Documents) {
    if (shown && (PaneOf(document).page == shown || PaneOf(document).text == shown)) return &document;
  }
  return nullptr;
}

std::string& ImagePanelFileName() {
  static std::string name;
  return name;
}

Control* ControlOfPage(std::string_view page) {
  if (const Document* tree = DocumentOnPage(page)) return PaneOf(*tree).view;
  if (const TabPage* pane = FindWebPage(page)) return pane->browser;
  const TabPage* slot = FindTextPage(page);
  return slot ? slot->memo : nullptr;
}

std::string GetActivePageFileName() {
  const TabPage* slot = FindTextPage(ActivePage());
  if (!slot) return {};
  const std::string_view page = slot->name;
  if (page == "TextPanel") {
    if (slot->memo && slot->memo->HasFocus()) return slot->fileName;
    return slot->fileName.empty() ? std::string() : Text3Panel().fileName;
  }
  if (slot->treeName) return TreeOfPage(page)->fileName;
  if (slot->fileName.empty() && (page == "SrcPanel" || page == "Src2Panel")) {
    return ChangeExtension(MainDocument().fileName, Languages[MainDocument().language].extension);
  }
  return slot->fileName;
}

std::string GetActiveDocumentFileName() {
  const std::string page = ActivePage();
  if (page == "ChartPanel") return ImagePanelFileName();
  const TabPage* slot = FindTextPage(page);
  if (slot && !slot->treeName) return slot->fileName;
  const Document* tree = slot ? nullptr : TreeOfPage(page);
  return tree ? tree->fileName : MainDocument().fileName;
}
