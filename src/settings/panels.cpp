#include "settings/panels.h"

#include <algorithm>

#include "base/paths.h"
#include "platform/browser.h"
#include "platform/memo.h"
#include "platform/simple_controls.h"

std::array<MemoSlot, 8> MemoSlots = {{
    {"Memo1", "TextPanel", "ﾃｷｽﾄ", "Text", "TreeView1", "_Text", true},
    {"Memo2", "SrcPanel", "ｿｰｽ", "Src", nullptr, "_Src", true},
    {"Memo3", "MemoPanel", "編集2", "Edit2", nullptr, "_Edit2", true},
    {"Memo4", "ResultPanel", "結果", "Result", nullptr, "_Res", true},
    {"Memo5", "EditPanel", "編集", "Edit", nullptr, "_Edit", true},
    {"Memo6", "RefTextPanel", "ﾃｷｽﾄ2", "Text2", "TreeView3", "_Text2", false},
    {"Memo8", "RefText2Panel", "ﾃｷｽﾄ3", "Text3", "TreeView4", "_Text3", false},
    {"Memo9", "Src2Panel", "ｿｰｽ2", "Src2", nullptr, "_Src2", true},
}};

std::array<BrowserPane, 3> BrowserPanes = {{
    {"WebBrowser1", "WebPanel"},
    {"WebBrowser2", "Web2Panel"},
    {"WebBrowser3", "Web3Panel"},
}};

MemoSlot* FindMemoSlot(std::string_view name) {
  for (MemoSlot& slot : MemoSlots) {
    if (name == slot.memoName || name == slot.pageName) return &slot;
  }
  return nullptr;
}

MemoSlot* FindMemoSlot(const Memo* memo) {
  for (MemoSlot& slot : MemoSlots) {
    if (memo && slot.memo == memo) return &slot;
  }
  return nullptr;
}

MemoSlot* ActiveMemo() {
  MemoSlot* slot = FindMemoSlot(ActivePage());
  return slot && slot->memo ? slot : nullptr;
}

Memo* GetMemo(int number) {
  const MemoSlot* slot = FindMemoSlot("Memo" + std::to_string(number));
  return slot ? slot->memo : nullptr;
}

std::string ActivePage() {
  const auto* tabs = Find<TabPages>("ComAndSrcTabPanel");
  return tabs ? tabs->ActivePage() : std::string();
}

void ActivatePage(std::string_view page) {
  auto* tabs = Find<TabPages>("ComAndSrcTabPanel");
  if (!tabs) return;
  const BrowserPane* left = GetActiveBrowserPane();
  tabs->Activate(page);
  NotePage(page, left ? left->url : std::string());
  ShowFileOfPage();
}

std::deque<PageVisit>& PageHistory() {
  static std::deque<PageVisit> history;
  return history;
}

void NotePage(std::string_view page, std::string_view url) {
  constexpr size_t kMost = 50;
  std::deque<PageVisit>& history = PageHistory();
  if (!history.empty() && history.front().page == page) return;
  history.push_front({std::string(page), std::string(url)});
  if (history.size() > kMost) history.pop_back();
}

void ShowFileOfPage() {
  const MemoSlot* slot = FindMemoSlot(ActivePage());
  if (Control* status = FindControl("StatusBar1")) status->SetText(slot && slot->namesItsFile ? slot->fileName : "");
}

CurrentPage& LastPage() {
  static CurrentPage page;
  return page;
}

BrowserPane* FindBrowserPane(std::string_view name) {
  for (BrowserPane& pane : BrowserPanes) {
    if (name == pane.browserName || name == pane.pageName) return &pane;
  }
  return nullptr;
}

BrowserPane* GetActiveBrowserPane() { return FindBrowserPane(ActivePage()); }

BrowserPane* GetCurrentBrowserPane() {
  BrowserPane* active = GetActiveBrowserPane();
  return active ? active : LastPage().pane;
}

std::string GetBrowserUrl(const BrowserPane& pane) {
  const std::string url = pane.browser ? FileUrlToPath(pane.browser->Url()) : std::string();
  return !pane.anchor.empty() && url == pane.anchorBase ? url + pane.anchor : url;
}

std::string GetActiveBrowserUrl() {
  const BrowserPane* pane = GetActiveBrowserPane();
  return pane ? GetBrowserUrl(*pane) : LastPage().url;
}

std::string GetActiveBrowserLastUrl() {
  const BrowserPane* pane = GetActiveBrowserPane();
  return pane ? pane->url : LastPage().url;
}

std::string GetActiveBrowserTitle() {
  const BrowserPane* pane = GetActiveBrowserPane();
  return pane ? pane->title : BrowserPanes[0].title;
}
