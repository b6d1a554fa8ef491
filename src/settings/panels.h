// The tables of the text panels, pages and browser panes, with what the program remembers of each.
#pragma once

#include <array>
#include <deque>
#include <string>
#include <string_view>

class Memo;
class Browser;

struct MemoSlot {
  const char* memoName;  // "Memo1"
  const char* pageName;  // "TextPanel"
  const char* japanese;
  const char* english;
  const char* treeName;          // the tree whose node texts it shows, or null
  const char* templateBaseName;  // "_Text"
  bool namesItsFile;             // the status bar shows it
  Memo* memo = nullptr;
  std::string fileName;
  bool modified = false;
};
extern std::array<MemoSlot, 8> MemoSlots;  // Memo1, 2, 3, 4, 5, 6, 8, 9

MemoSlot* FindMemoSlot(std::string_view memoOrPageName);
MemoSlot* FindMemoSlot(const Memo* memo);
MemoSlot* ActiveMemo();     // of the page shown; null for a page without a text
Memo* GetMemo(int number);  // Memo1 is 1; null before the window exists

struct BrowserPane {
  const char* browserName;  // "WebBrowser1"
  const char* pageName;     // "WebPanel"
  Browser* browser = nullptr;
  std::string url, title, previousUrl, previousTitle;
  std::string anchorBase, anchor;  // of the last address with an anchor that was typed
  bool loaded = false;
};
extern std::array<BrowserPane, 3> BrowserPanes;

// The page that any pane completed last.
struct CurrentPage {
  std::string url, title;
  BrowserPane* pane = nullptr;
};
CurrentPage& LastPage();

BrowserPane* FindBrowserPane(std::string_view browserOrPageName);
BrowserPane* GetActiveBrowserPane();   // on the page shown; null for a page without one
BrowserPane* GetCurrentBrowserPane();  // that one, else the one that completed a page last
// The address as it was typed: an engine may leave its anchor out. A local page is its file name.
std::string GetBrowserUrl(const BrowserPane& pane);
std::string GetActiveBrowserUrl();      // of the last page when no browser is shown
std::string GetActiveBrowserLastUrl();  // without an anchor
std::string GetActiveBrowserTitle();

std::string ActivePage();  // the name of the page shown, "TextPanel"
// Brings a page to the front, remembers it and shows its file in the status bar. Runs no event.
void ActivatePage(std::string_view page);

// The pages shown before, the newest first.
struct PageVisit {
  std::string page;
  std::string url;  // of the browser page that was left for it
};
std::deque<PageVisit>& PageHistory();
void NotePage(std::string_view page, std::string_view url = {});
void ShowFileOfPage();  // in the status bar
