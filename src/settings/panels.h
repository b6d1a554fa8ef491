// The pages of the tabs: what stands on each, and what the program remembers of it.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <string_view>

#include "base/languages.h"

class Memo;
class Browser;

inline constexpr const char* kAddressBox = "Edit5";  // the control beside the buttons

// Which file a text belongs to. It goes where the text goes: outline/panel_text.h.
struct TextFile {
  std::string fileName = {};
  const char* charset = nullptr;  // that the user chose for it
  int language = kNone;           // likewise, where the ending stands for several: "C++/h"
  uint64_t bytes = 0;             // HashOf the file that the text is from; 0: it only bears the name
};

struct PageRow {
  const char* name;  // "TextPanel"
  const char* japanese;
  const char* english;
  const char* content;               // the component that fills it: "Memo1", "WebBrowser1", "TreeView3", "Image1"
  const char* popup;                 // the menu of that component
  const char* treeName = nullptr;    // the tree whose node texts a text page shows
  const char* backupName = nullptr;  // of a text page, without its folder and extension
  bool namesItsFile = false;         // the status bar shows it
};

struct TabPage : PageRow, TextFile {
  Memo* memo = nullptr;                       // of a text page
  int textNumber = 0;                         // of the text that the file belongs to
  std::map<int, TextFile> earlierFiles = {};  // of the texts that undo can bring back

  Browser* browser = nullptr;  // of a web page
  std::string url = {}, title = {}, previousUrl = {}, previousTitle = {};
  std::string anchorBase = {}, anchor = {};  // of the last address with an anchor that was typed
  bool loaded = false;
};
extern std::array<TabPage, 14> TabPageTable;  // in the order of the tabs

constexpr TabPage& TextPanel() { return TabPageTable[0]; }  // the text of the selected node
constexpr TabPage& SrcPanel() { return TabPageTable[1]; }
constexpr TabPage& Src2Panel() { return TabPageTable[2]; }
constexpr TabPage& ImagePanel() { return TabPageTable[3]; }
constexpr TabPage& WebPanel() { return TabPageTable[4]; }
constexpr TabPage& Web2Panel() { return TabPageTable[5]; }
constexpr TabPage& Web3Panel() { return TabPageTable[6]; }
constexpr TabPage& LinkPanel() { return TabPageTable[7]; }   // the third tree
constexpr TabPage& Text3Panel() { return TabPageTable[8]; }  // and its texts
constexpr TabPage& EditPanel() { return TabPageTable[9]; }
constexpr TabPage& Edit2Panel() { return TabPageTable[10]; }
constexpr TabPage& ResultPanel() { return TabPageTable[11]; }
constexpr TabPage& PlayPanel() { return TabPageTable[12]; }   // the second tree
constexpr TabPage& Text2Panel() { return TabPageTable[13]; }  // and its texts

// In the order in which the settings file numbers them: Memo1, 2, 3, 4, 5, 6, 8, 9.
extern const std::array<std::reference_wrapper<TabPage>, 8> TextPages;
extern const std::array<std::reference_wrapper<TabPage>, 3> WebPages;

// By the name of the page or of what stands there; null for any other.
TabPage* FindPage(std::string_view name);
TabPage* FindTextPage(std::string_view name);
TabPage* FindTextPage(const Memo* memo);
TabPage* FindWebPage(std::string_view name);

std::string ActivePage();   // the name of the page shown, "TextPanel"
TabPage* ActiveTextPage();  // null while a page without a text is shown
TabPage* ActiveWebPage();
TabPage* CurrentWebPage();  // that one, else the one that completed a page last

// What any browser completed last.
struct CurrentPage {
  std::string url, title;
  TabPage* pane = nullptr;
};
CurrentPage& LastPage();

// The address as it was typed: an engine may leave its anchor out. A local page is its file name.
std::string GetBrowserUrl(const TabPage& page);
std::string GetActiveBrowserUrl();      // of the last page when no browser is shown
std::string GetActiveBrowserLastUrl();  // without an anchor
std::string GetActiveBrowserTitle();

// Brings a page to the front, remembers it and shows its file in the status bar. Runs no event.
void ActivatePage(std::string_view page);

// The pages shown before, the newest first.
struct PageVisit {
  std::string page;
  std::string url;  // of the browser page that was left for it
};
std::deque<PageVisit>& PageHistory();
void NotePage(std::string_view page, std::string_view url = {});
void ShowFileOfPage();                    // in the status bar
void ShowStatus(std::string_view text);   // there, until another page is turned to
void ShowSaved(const std::string& file);  // there, until it is no longer true
void EndSaved();
