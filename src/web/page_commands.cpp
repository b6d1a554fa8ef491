// The commands of the browser panes: going from page to page, opening, keeping and passing on what they show.
#include <algorithm>

#include "base/page_source.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "diagram/playback.h"
#include "document/file_questions.h"
#include "document/higher_folders.h"
#include "document/lists/recent_documents.h"
#include "document/open.h"
#include "entry/typed/import_source.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "platform/browser.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/simple_controls.h"
#include "platform/tree_view.h"
#include "platform/window.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/own_files.h"
#include "settings/prompts.h"
#include "settings/settings.h"
#include "web/browsing.h"

namespace {

void FocusTree() { PaneOf(MainDocument()).view->Focus(); }

bool WithKeys(const Command& command) { return command.ctrl || command.shift; }

// Five pages with a key held, as far as there are so many.
void StepInHistory(const TabPage& pane, int direction, const Command& command) {
  pane.browser->Focus();
  if (!pane.browser->Step(direction * (WithKeys(command) ? 5 : 1))) FocusTree();
}

void GoBack(Command& command) {
  if (const TabPage* pane = ActiveWebPage()) return StepInHistory(*pane, -1, command);
  std::deque<PageVisit>& visits = PageHistory();
  const std::string page = ActivePage();
  while (!visits.empty() && visits.front().page == page) visits.pop_front();
  if (visits.empty()) return FocusTree();
  const std::string before = visits.front().page;
  ActivatePage(before);
  if (Control* control = ControlOfPage(before)) control->Focus();
}

// On the page of play lists, or with a key while music plays, that goes on with the next piece.
void GoForward(Command& command) {
  if (ActivePage() == "WorkPanel" || (WithKeys(command) && IsMediaPlaying())) {
    SelectNextMedia();
    return FocusTree();
  }
  if (const TabPage* pane = ActiveWebPage()) return StepInHistory(*pane, 1, command);
  FocusTree();
}

void ReloadPage(Command&) {
  if (TabPage* pane = ActiveWebPage(); pane && !pane->url.empty()) pane->browser->Reload();
}

void StopLoading(Command& command) {
  const bool isPlayList = ActivePage() == "WorkPanel" || command.ctrl || command.shift;
  if (isPlayList && StopPlayList()) return FocusTree();
  if (command.variant == "button") FocusTree();
  if (const TabPage* pane = CurrentWebPage()) pane->browser->Stop();
  Find<ProgressBar>("ProgressBar1")->SetPosition(0);
}

// Opening.

void OpenAddress(Command& command) {
  std::string url;
  if (command.variant == "clipboard") {
    url = ClipboardText();
  } else if (command.variant == "selection") {
    if (const TabPage* slot = ActiveTextPage()) url = slot->memo->SelectedText();
  } else {
    const std::string proposed = GetActiveBrowserUrl();  // cancelled, the page that was proposed is shown
    url = AskForText(Say("開く", "Open"), proposed, &Lists.prevURLs).value_or(proposed);
  }
  ShowUrl(Web2Panel(), std::string(Trim(url)));
}

// What a page can't show goes to the program that can.
void OpenPageFile(Command&) {
  const std::string active = GetActivePageFileName();
  const bool ofPage = MainDocument().tree.Count() < 2 && !active.empty();
  FileDialog dialog{.title = Say("開く", "Open"),
                    .folder = std::string(FolderOf(ofPage ? active : MainDocument().fileName))};
  for (const std::string& line : ShippedLines("file_kinds.txt", "pages")) {
    const std::vector<std::string> kind = Split(line, "|");
    dialog.filter += (dialog.filter.empty() ? "" : "|") + Say(kind[0], kind[1]) + "|" + kind[2];
  }
  const std::string file = AskOpenFile(dialog);
  if (file.empty()) return;
  if (!HasExtension(file, ".chm")) return ShowUrl(Web2Panel(), file);
  if (!FileExists(file)) return;
  OpenWithDesktop(file);
  RememberHelpBook(file, BaseNameOf(file));
}

void ShowInOtherPane(Command& command) {
  const std::string url = GetActiveBrowserLastUrl();
  TabPage* target = &WebPages[command.variant == "web2" ? 1 : 2].get();
  if (target == ActiveWebPage()) target = &WebPanel();
  ShowUrl(*target, url);
}

// The page stays in its pane; its translation comes beside it.
void TranslatePage(Command& command) {
  const std::string page = GetActiveBrowserUrl();
  if (page.empty()) return;
  const auto& service = command.variant == "second" ? Lists.serverURLForTrans2s : Lists.serverURLForTranss;
  const TextPair parts = SplitAt(service.Current(), "|");
  const TabPage* pane = CurrentWebPage();
  TabPage& beside = WebPages[pane == &Web2Panel() ? 2 : 1].get();
  ShowUrl(beside, std::string(parts.before) + ReplaceAll(EncodeQuery(page), "&", "%26") + std::string(parts.after));
}

// Keeping and passing on.

void SavePage(Command&) {
  const std::string url = PageBehind(GetActiveBrowserLastUrl());
  if (url.empty()) return;
  FileDialog dialog{.title = Say("名前を付けて保存", "Save As"),
                    .folder = std::string(FolderOf(MainDocument().fileName)),
                    .name = std::string(FileNameOf(url))};
  const auto file = AskSaveFile(dialog);
  if (!file || file->empty()) return;
  const auto bytes = ReadPage(url);
  if (!bytes) return ShowMessageLang(url + " を読み込めません", url + " can't be read");
  if (ConfirmNoTree(*file) && ConfirmWritten(*file, WriteFile(*file, *bytes))) ShowUrl(UsualPane(), *file);
}

void ShowPageSource(Command&) {
  const std::string url = PageBehind(GetActiveBrowserUrl());
  if (url.empty() || IsPictureOrMediaFileName(url)) return;
  TabPage& slot = Src2Panel();
  const auto bytes = ReadPage(url);
  if (!bytes) return ShowMessageLang(url + " を読み込めません", url + " can't be read");
  const bool isShown =
      IsUrl(url) ? ShowText(slot, TextOfPage(*bytes), TemplatePath("tmphtml.html")) : ShowFile(slot, url);
  if (!isShown) return;
  ActivatePage(slot.name);
  slot.memo->Focus();
}

// The outline that a page was written from stands beside it. Of any other page the elements become one.
void OpenOutlineOfPage(Command&) {
  const std::string url = PageBehind(GetActiveBrowserLastUrl()), outline = ChangeExtension(url, ".pat");
  if (url.empty()) return;
  if (!IsUrl(url) && FileExists(outline)) return void(OpenFileIntoTree(MainDocument(), outline));
  const auto bytes = ReadPage(url);
  if (!bytes) return ShowMessageLang(url + " を読み込めません", url + " can't be read");
  const std::string text = TextOfPage(*bytes);
  NoteWordsTakenIn(MainDocument(), text, IsUrl(url) ? TextOrigins() : std::vector{url});
  ImportSource(MainDocument(), text, kHTML, url);
  UpdateWindowTitle();
}

void ShowPageLinks(Command&) {
  ActivatePage(PaneOf(LinkDocument()).page->name);
  PaneOf(LinkDocument()).view->Focus();
}

// The page of the last search that was looked at last. With Ctrl or Shift the page before the user came to this site,
// with both the one seen here before the last visit elsewhere.
void ShowPrevSearchResult(Command& command) {
  const std::vector<StoredEntry>& visits = Lists.prevURLs.entries;
  if (visits.size() < 2) return;
  const auto show = [](const std::string& url) { ShowUrl(UsualPane(), url); };
  if (!WithKeys(command)) {
    const std::string& engine = Settings.prevServerURLForSearch;
    const size_t mark = engine.find('?');
    if (mark == engine.npos) return;
    const auto found = std::ranges::find_if(
        visits, [&](const StoredEntry& visit) { return visit.key.starts_with(engine.substr(0, mark + 1)); });
    if (found != visits.end()) show(found->key);
    return;
  }
  const std::string site(GetSiteRootUrl(visits.front().key));
  if (site.empty()) return;
  const auto isHere = [&](const StoredEntry& visit) { return Contains(visit.key, site); };
  auto found = std::find_if_not(visits.begin() + 1, visits.end(), isHere);
  if (command.ctrl && command.shift) found = std::find_if(found, visits.end(), isHere);
  if (found != visits.end()) show(std::string(found->key));
}

void ShowPageAsPicture(Command&) {
  const std::string& file = LastPage().url;
  if (file.empty()) return;
  AddRecentImageFile(file, FileNameOf(file));
  Higher().showInPage("ChartPanel", file);
}

const CommandEntry commands[] = {
    {"GoBack", GoBack},
    {"GoForward", GoForward},
    {"ReloadPage", ReloadPage},
    {"StopLoading", StopLoading},
    {"OpenAddress", OpenAddress},
    {"OpenPageFile", OpenPageFile},
    {"ShowInOtherPane", ShowInOtherPane},
    {"TranslatePage", TranslatePage},
    {"SavePage", SavePage},
    {"ShowPageSource", ShowPageSource},
    {"OpenOutlineOfPage", OpenOutlineOfPage},
    {"PrintPage",
     [](Command&) {
       if (TabPage* pane = ActiveWebPage()) pane->browser->Print();
     }},
    {"CopyPageAddress", [](Command&) { SetClipboardText(LastPage().url); }},
    {"ClearAddressHistory", [](Command&) { Lists.prevURLs.entries.clear(); }},
    {"ClearPageFileHistory", [](Command&) { Lists.prevHTMLFiles.entries.clear(); }},
    {"ShowPageLinks", ShowPageLinks},
    {"ShowPageAsPicture", ShowPageAsPicture},
    {"ShowPrevSearchResult", ShowPrevSearchResult},
};

}  // namespace
