// Pages in the three browser panes.
#pragma once

#include <optional>
#include <string>

#include "settings/panels.h"

void ConnectBrowsers();

// Loads an address or a file and brings the pane to the front. The page that is there already is loaded anew.
void ShowUrl(TabPage& pane, const std::string& url);
// In the first pane or in the desktop's own browser, as the option says.
void ShowInChosenBrowser(const std::string& url);
// The pane in front; on a page without one the second pane, which comes to the front.
TabPage& UsualPane();

// Puts a page into the history, unless the options leave it out.
void RememberVisit(const std::string& url, const std::string& title);

// An address without the place in the page. A file also loses what a form or a link tells it: "found.html?q=tea".
std::string PageBehind(const std::string& address);

// The bytes of a page or file, fetched while the user can abort it.
std::optional<std::string> ReadPage(const std::string& url);
