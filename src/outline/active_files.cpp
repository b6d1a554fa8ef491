#include "outline/active_files.h"

#include "base/paths.h"
#include "outline/tree_context.h"
#include "platform/browser.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "settings/panels.h"

namespace {

// The tree that a page shows, itself or by the texts of its nodes.
const TreeContext* TreeOfPage(std::string_view page) {
  const MemoSlot* slot = FindMemoSlot(page);
  for (const TreeContext& context : Trees) {
    if (context.pageName && page == context.pageName) return &context;
    if (slot && slot->treeName && std::string_view(slot->treeName) == context.viewName) return &context;
  }
  return nullptr;
}

}  // namespace

std::string& ImagePanelFileName() {
  static std::string name;
  return name;
}

Control* ControlOfPage(std::string_view page) {
  if (const TreeContext* tree = FindTreeOnPage(page)) return tree->view;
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
    return ChangeExtension(MainTree().fileName, Languages[MainTree().language].extension);
  }
  return slot->fileName;
}

std::string GetActiveDocumentFileName() {
  const std::string page = ActivePage();
  if (page == "ChartPanel") return ImagePanelFileName();
  const MemoSlot* slot = FindMemoSlot(page);
  if (slot && !slot->treeName) return slot->fileName;
  const TreeContext* tree = slot ? nullptr : TreeOfPage(page);
  return tree ? tree->fileName : MainTree().fileName;
}
