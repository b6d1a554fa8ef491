#include "outline/active_files.h"

#include "base/paths.h"
#include "outline/document.h"
#include "outline/panes.h"
#include "platform/browser.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "settings/panels.h"

namespace {

// The tree that a page shows, itself or by the texts of its nodes.
const Document* TreeOfPage(std::string_view page) {
  const MemoSlot* slot = FindMemoSlot(page);
  for (const Document& document : Documents) {
    if (PaneOf(document).pageName && page == PaneOf(document).pageName) return &document;
    if (slot && slot->treeName && std::string_view(slot->treeName) == PaneOf(document).viewName) return &document;
  }
  return nullptr;
}

}  // namespace

std::string& ImagePanelFileName() {
  static std::string name;
  return name;
}

Control* ControlOfPage(std::string_view page) {
  if (const Document* tree = DocumentOnPage(page)) return PaneOf(*tree).view;
  if (const BrowserPane* pane = FindBrowserPane(page)) return pane->browser;
  const MemoSlot* slot = FindMemoSlot(page);
  return slot ? slot->memo : nullptr;
}

std::string GetActivePageFileName() {
  const MemoSlot* slot = FindMemoSlot(ActivePage());
  if (!slot) return {};
  const std::string_view page = slot->pageName;
  if (page == "TextPanel") {
    if (slot->memo && slot->memo->HasFocus()) return slot->fileName;
    return slot->fileName.empty() ? std::string() : FindMemoSlot("Memo8")->fileName;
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
  const MemoSlot* slot = FindMemoSlot(page);
  if (slot && !slot->treeName) return slot->fileName;
  const Document* tree = slot ? nullptr : TreeOfPage(page);
  return tree ? tree->fileName : MainDocument().fileName;
}
