#include "web/home_pages.h"

#include <algorithm>

#include "document/lists/recent_documents.h"
#include "platform/browser.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "web/browsing.h"

const std::array<HomePage, 6> HomePages = {{
    {Settings.home, Settings.homeTitle, "ToHome", "CurrentURLtoHome", "ﾎｰﾑ", "Home", "Home"},
    {Settings.home2, Settings.home2Title, "ToHome2", "CurrentURLtoHome2", "Ctrl + ﾎｰﾑ", "Ctrl + Home", "Ctrl + Home"},
    {Settings.home3, Settings.home3Title, "ToHome3", "CurrentURLtoHome3", "Shift + ﾎｰﾑ", "Shift + Home",
     "Shift + Home"},
    {Settings.home4, Settings.home4Title, "ToHome4", "CurrentURLtoHome4", "Shift + Ctrl + ﾎｰﾑ", "Shift + Ctrl + Home",
     "Shift + Ctrl + Home"},
    {Settings.startupHome, Settings.startupHomeTitle, "ToStartupHome", "CurrentURLtoStartupHome", "起動時ﾍﾟｰｼﾞ",
     "Startup Home", "Startup Page"},
    {Settings.closingHome, Settings.closingHomeTitle, "ToClosingHome", "CurrentURLtoClosingHome", "終了時ﾍﾟｰｼﾞ",
     "Closing Home", "Closing Page"},
}};

bool IsHomePage(const std::string& url) {
  return std::ranges::any_of(HomePages, [&](const HomePage& home) { return home.url == url; });
}

namespace {

const HomePage& HomeOf(const Command& command) { return HomePages[std::stoul(command.value) - 1]; }

void GoToHomePage(Command& command) {
  const bool isButton = command.variant == "button";
  const HomePage& home = isButton ? HomePages[(command.ctrl ? 1 : 0) + (command.shift ? 2 : 0)] : HomeOf(command);
  if (!isButton && command.ctrl && command.shift) return ShowStatus(home.url);
  if (!isButton && command.ctrl) {
    home.url.clear();
    return home.title.clear();
  }
  if (!isButton && command.shift) {
    AskForTitle(home.title, &Lists.webTitles);
    return;
  }
  if (home.url.empty()) return;
  TabPage& pane = UsualPane();
  ShowUrl(pane, home.url);
  pane.browser->Focus();
}

void KeepAsHome(Command& command) {
  const HomePage& home = HomeOf(command);
  home.url = command.ctrl ? "" : GetActiveBrowserLastUrl();
  home.title = command.ctrl ? "" : GetActiveBrowserTitle();
}

const CommandEntry commands[] = {{"GoToHomePage", GoToHomePage}, {"KeepAsHome", KeepAsHome}};

}  // namespace
