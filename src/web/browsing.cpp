#include "web/browsing.h"

#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "document/file_questions.h"
#include "outline/node_setters.h"
#include "platform/browser.h"
#include "platform/dialogs.h"
#include "platform/download.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/simple_controls.h"
#include "platform/worker.h"
#include "settings/caption.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/prompts.h"
#include "text/run_program.h"
#include "web/address_box.h"
#include "web/home_pages.h"
#include "web/link_checks.h"
#include "web/page_titles.h"
#include "web/web_log.h"

namespace {

constexpr std::string_view kNoPage = "about:blank";

std::string linkUnderMouse;

bool IsInFront(const TabPage& pane) { return ActivePage() == pane.name; }

// The box belongs to the pane in front. Without one it shows whatever loads.
void ShowAddress(const TabPage& pane, const std::string& url, const std::string& title) {
  if (ActiveWebPage() && !IsInFront(pane)) return;
  Control& box = *FindControl(kAddressBox);
  box.SetText(url == kNoPage ? "" : url);
  HintAddress(title);
}

enum class Visit { ByUser, ByPage, None };  // none: a page went to another place in itself

// What pages lead to by themselves has one place in the list: they could push out all others.
void RecordVisit(const TabPage& pane, Visit visit) {
  static std::string ledTo;
  constexpr size_t kLongest = 8000;  // a page can give itself addresses of megabytes
  if (pane.url.size() > kLongest || visit == Visit::None) return;
  const StoredEntry* before = visit == Visit::ByPage ? Lists.prevURLs.Find(ledTo) : nullptr;
  if (before) Lists.prevURLs.Remove(static_cast<size_t>(before - Lists.prevURLs.entries.data()));
  const std::string url = WithoutPassword(pane.url);
  ledTo = visit == Visit::ByUser || Lists.prevURLs.Find(url) ? "" : url;
  RememberVisit(url, pane.title);
  ListVisits();
  AppendWebLog({WithoutPassword(pane.previousUrl), pane.previousTitle}, {url, pane.title});
}

void RecordPage(TabPage& pane, std::string_view title, Visit visit) {
  pane.title = CutToWidth(title, 80);
  ShowAddress(pane, pane.url, pane.title);
  RecordVisit(pane, visit);
  LastPage() = {pane.url, pane.title, &pane};
  UpdateWindowTitle();
}

// The engine gives the address of a page without a title in its place. A file has a name, another page a heading.
void FinishPage(TabPage& pane) {
  Find<ProgressBar>("ProgressBar1")->SetPosition(0);
  pane.loaded = true;
  pane.previousUrl = pane.url;
  pane.previousTitle = pane.title;
  pane.url = GetBrowserUrl(pane);
  const auto isWithin = [&pane](const std::string& url) { return StripUrlFragment(pane.url) == StripUrlFragment(url); };
  const Visit visit = pane.browser->TakeAct()      ? Visit::ByUser
                      : isWithin(pane.previousUrl) ? Visit::None
                                                   : Visit::ByPage;
  const std::string title = pane.browser->Title();
  if (!Contains(pane.url, title)) return RecordPage(pane, title, visit);
  if (!pane.url.starts_with("http")) return RecordPage(pane, GetPageTitle(pane.url), visit);
  pane.title.clear();
  LastPage() = {pane.url, "", &pane};
  pane.browser->ReadSource([&pane, isWithin, visit, url = pane.url](const std::string& source) {
    if (isWithin(url)) RecordPage(pane, GetTitleOrHeading(source), visit);
  });
}

void ShowLinkUnderMouse(const std::string& text) {
  const std::string shown = FileUrlToPath(text);
  Control& status = *FindControl("StatusBar1");
  if (shown.empty() && status.Text() != linkUnderMouse) return;  // something else was said meanwhile
  status.SetText(shown);
  if (!shown.empty()) linkUnderMouse = shown;
}

void OpenFetched(const std::string& file) {
  const std::string name(FileNameOf(file));
  ShowStatus(OpenOutside(file) ? Say("開きました: ", "Opened ") + name
                               : Say("開いていません: ", "Not opened: ") + name);
}

// A file that is no page: the desktop's program gets it, or the user says where to keep it.
Browser::Fetched FetchFile(const std::string& name, const std::string& type, bool byUser) {
  const bool opens = byUser && DesktopOpens(type);
  std::string file;
  if (opens) {
    const std::string folder = TemporaryFile("file", "");
    if (MakeFolders(folder)) file = CombinePath(folder, name);
  } else {
    FileDialog dialog{.title = Say("名前を付けて保存", "Save As"), .folder = DownloadsFolder(), .name = name};
    const std::string answer = AskSaveFile(dialog).value_or("");
    if (!answer.empty() && ConfirmNoTree(CombinePath(dialog.folder, answer))) file = CombinePath(dialog.folder, answer);
  }
  if (file.empty()) return ShowStatus(Say("保存していません: ", "Not saved: ") + name), Browser::Fetched();
  ShowStatus(Say("受信中: ", "Fetching ") + name);
  return {file, [file, name, opens](bool isComplete) {
            if (!isComplete) return ShowStatus(Say("受信できませんでした: ", "Could not fetch ") + name);
            if (!opens) return ShowStatus(Say("保存しました: ", "Saved ") + file);
            MakeReadOnly(file);  // it goes when this program ends: the other one has to ask where to keep changes
            OpenFetched(file);
          }};
}

// In their circle.
TabPage& PaneBeside(const TabPage& pane, int steps) {
  const auto index = &pane - &WebPanel();  // they stand side by side
  return WebPages[static_cast<size_t>(index + 3 + steps) % 3].get();
}

// True when the page gets no window of its own.
bool HandleNewWindow(const TabPage& pane, const std::string& url) {
  const Modifiers keys = HeldKeys();
  if (!option::PopupToWeb && !keys.ctrl && !keys.shift) return false;
  if (keys.shift) ShowUrl(PaneBeside(pane, keys.ctrl ? -1 : 1), url.empty() ? linkUnderMouse : url);
  return true;
}

}  // namespace

void ConnectBrowsers() {
  for (TabPage& pane : WebPages) {
    Browser& browser = *pane.browser;
    browser.onBeforeNavigate = [&pane](const std::string& url) {
      ShowAddress(pane, FileUrlToPath(url), "");
      return true;
    };
    browser.onCompleted = [&pane] { FinishPage(pane); };
    browser.onProgress = [](int percent) { Find<ProgressBar>("ProgressBar1")->SetPosition(percent); };
    browser.onStatusText = ShowLinkUnderMouse;
    browser.onFetch = FetchFile;
    browser.onFile = [](const std::string& file, const std::string& type) {
      if (DesktopOpens(type)) return OpenFetched(file);
      ShowStatus(Say("開くﾌﾟﾛｸﾞﾗﾑがありません: ", "No program opens ") + file);
    };
    browser.onNewWindow = [&pane](const std::string& url) { return HandleNewWindow(pane, url); };
  }
  ShowSettingPagesWith([](const std::string& url) { ShowUrl(UsualPane(), url); });
}

void ShowUrl(TabPage& pane, const std::string& url) {
  if (url.empty()) return;
  ActivatePage(pane.name);
  if (url == GetBrowserUrl(pane)) return pane.browser->Reload();
  ShowAddress(pane, url, "");
  pane.browser->Navigate(url);
}

void ShowInChosenBrowser(const std::string& url) {
  if (option::UseInnerBrowser) {
    ShowUrl(WebPanel(), url);
  } else {
    OpenWithDesktop(url);
  }
}

TabPage& UsualPane() {
  if (TabPage* pane = ActiveWebPage()) return *pane;
  ActivatePage(Web2Panel().name);
  return Web2Panel();
}

void RememberVisit(const std::string& url, const std::string& title) {
  if (Lists.suspendURLHistory || url.empty() || url == kNoPage) return;
  CountFavoriteURL(url);
  if ((option::ExcludeHistoryOfHome && IsHomePage(url)) || (option::ExcludeHistoryOfLinked && IsKnownSiteUrl(url)) ||
      (option::ExcludeHistoryOfSearchEngine && IsOwnSiteUrl(url))) {
    return;
  }
  const bool isOnline = url.starts_with("http");
  const StoredEntry* known = Lists.prevURLs.Find(url);
  std::string name = title.empty() ? (isOnline ? ShortenUrlTitle(url) : std::string(FileNameOf(url))) : title;
  if (known && !isOnline) name = known->title;
  Lists.prevURLs.Add({.key = url, .title = name, .stamp = NextMySeq()});
}

std::string PageBehind(const std::string& address) {
  const std::string page(StripUrlFragment(address));
  return IsUrl(page) || FileExists(page) ? page : page.substr(0, page.find('?'));
}

std::optional<std::string> ReadPage(const std::string& url) {
  if (!url.starts_with("http")) return ReadFile(url);
  std::optional<std::string> bytes;
  WorkerRun::WithAbortBox(url, [&](WorkerRun& run) { bytes = Download(url, [&run] { return !run.Go(); }); });
  return bytes;
}
