#include "settings/panels.h"

#include <algorithm>
#include <utility>

#include "base/paths.h"
#include "platform/browser.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "settings/command.h"

std::array<TabPage, 14> TabPageTable = {{
    {"TextPanel", "ﾃｷｽﾄ", "Text", "Memo1", "PopupMenu5", "TreeView1", "_Text", true},
    {"SrcPanel", "ｿｰｽ", "Src", "Memo2", "PopupMenu5", nullptr, "_Src", true},
    {"Src2Panel", "ｿｰｽ2", "Src2", "Memo9", "PopupMenu5", nullptr, "_Src2", true},
    {"ChartPanel", "画像", "Image", "Image1", "PopupMenu11"},
    {"WebPanel", "Web", "Web", "WebBrowser1", "PopupMenu8"},
    {"Web2Panel", "Web2", "Web2", "WebBrowser2", "PopupMenu8"},
    {"Web3Panel", "Web3", "Web3", "WebBrowser3", "PopupMenu8"},
    {"Work2Panel", "ﾘﾝｸ", "Link", "TreeView4", "PopupMenu1"},
    {"RefText2Panel", "ﾃｷｽﾄ3", "Text3", "Memo8", "PopupMenu3", "TreeView4", "_Text3"},
    {"EditPanel", "編集", "Edit", "Memo5", "PopupMenu5", nullptr, "_Edit", true},
    {"MemoPanel", "編集2", "Edit2", "Memo3", "PopupMenu5", nullptr, "_Edit2", true},
    {"ResultPanel", "結果", "Res", "Memo4", "PopupMenu5", nullptr, "_Res", true},
    {"WorkPanel", "ﾌﾟﾚｲ", "Play", "TreeView3", "PopupMenu1"},
    {"RefTextPanel", "ﾃｷｽﾄ2", "Text2", "Memo6", "PopupMenu3", "TreeView3", "_Text2"},
}};

constinit const std::array<std::reference_wrapper<TabPage>, 8> TextPages = {
    TextPanel(), SrcPanel(), Edit2Panel(), ResultPanel(), EditPanel(), Text2Panel(), Text3Panel(), Src2Panel()};
constinit const std::array<std::reference_wrapper<TabPage>, 3> WebPages = {WebPanel(), Web2Panel(), Web3Panel()};

TabPage* FindPage(std::string_view name) {
  const auto found = std::ranges::find_if(
      TabPageTable, [&](const TabPage& page) { return name == page.name || name == page.content; });
  return found == TabPageTable.end() ? nullptr : &*found;
}

TabPage* FindTextPage(std::string_view name) {
  TabPage* page = FindPage(name);
  return page && page->backupName ? page : nullptr;
}

TabPage* FindTextPage(const Memo* memo) {
  for (TabPage& page : TextPages) {
    if (memo && page.memo == memo) return &page;
  }
  return nullptr;
}

TabPage* FindWebPage(std::string_view name) {
  for (TabPage& page : WebPages) {
    if (name == page.name || name == page.content) return &page;
  }
  return nullptr;
}

std::string ActivePage() {
  const auto* tabs = Find<TabPages>("ComAndSrcTabPanel");
  return tabs ? tabs->ActivePage() : std::string();
}

TabPage* ActiveTextPage() {
  TabPage* page = FindTextPage(ActivePage());
  return page && page->memo ? page : nullptr;
}

TabPage* ActiveWebPage() { return FindWebPage(ActivePage()); }

TabPage* CurrentWebPage() {
  TabPage* active = ActiveWebPage();
  return active ? active : LastPage().pane;
}

void ActivatePage(std::string_view page) {
  auto* tabs = Find<TabPages>("ComAndSrcTabPanel");
  if (!tabs) return;
  const TabPage* left = ActiveWebPage();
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
  const TabPage* page = FindPage(ActivePage());
  ShowStatus(page && page->namesItsFile ? page->fileName : "");
}

void ShowStatus(std::string_view text) {
  if (Control* status = FindControl("StatusBar1")) status->SetText(text);
}

namespace {
std::string saved;  // what the status line says of it
}  // namespace

void ShowSaved(const std::string& file) {
  static int command = 0;
  const bool isAnother = std::exchange(command, CommandsBegun()) == CommandsBegun() && !saved.empty();
  if (isAnother && saved.ends_with(" " + file)) return;  // from two trees
  saved = isAnother ? saved + Say(" と ", " and ") + file : Say("保存しました: ", "Saved ") + file;
  ShowStatus(saved);
}

void EndSaved() {
  const Control* status = saved.empty() ? nullptr : FindControl("StatusBar1");
  if (status && status->Text() == saved) ShowFileOfPage();
  saved.clear();
}

CurrentPage& LastPage() {
  static CurrentPage page;
  return page;
}

std::string GetBrowserUrl(const TabPage& page) {
  const std::string url = page.browser ? FileUrlToPath(page.browser->Url()) : std::string();
  return !page.anchor.empty() && url == page.anchorBase ? url + page.anchor : url;
}

std::string GetActiveBrowserUrl() {
  const TabPage* page = ActiveWebPage();
  return page ? GetBrowserUrl(*page) : LastPage().url;
}

std::string GetActiveBrowserLastUrl() {
  const TabPage* page = ActiveWebPage();
  return page ? page->url : LastPage().url;
}

std::string GetActiveBrowserTitle() {
  const TabPage* page = ActiveWebPage();
  return page ? page->title : WebPanel().title;
}
