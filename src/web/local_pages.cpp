// What pages may do that can be a stranger's: the scripts in them run.
#include <algorithm>
#include <unordered_map>

#include "base/at_start.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/written_files.h"
#include "platform/browser.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/command.h"

namespace {

// The pages of a document share the pictures and scripts of its folder.
std::string SiteOf(const std::string& page) {
  std::string folder(FolderOf(page));
  const std::string home(FolderOf(MainDocument().fileName));
  return IsGenerated(page) && IsWithin(home, folder) ? home : folder;
}

// An address that stands in the page as it is can't tell what the page has read since.
bool IsWrittenIn(const std::string& page, std::string_view url) {
  constexpr std::string_view kEnds = "\"'<> \t\r\n)";
  const std::string text = DecodeUrl(ReplaceAll(ReadFile(page).value_or(""), "&amp;", "&"));
  std::string address = DecodeUrl(url);
  while (address.ends_with('/')) address.pop_back();
  for (size_t at = text.find(address); at != text.npos; at = text.find(address, at + 1)) {
    size_t end = at + address.size();
    if (end < text.size() && text[end] == '/') ++end;
    if (end < text.size() && Contains(kEnds, text.substr(end, 1))) return true;
  }
  return false;
}

// Each yes is kept, by a fingerprint of the page and the place that it may open.
std::string AnswersPath() { return SettingsFolder() + "/pages"; }
bool IsAllowed(const std::string& wish) {
  return Contains("\n" + ReadFile(AnswersPath()).value_or(""), "\n" + wish + "\n");
}

// A no holds until the user's command has ended. Nobody reads the fortieth question before he answers it.
bool Ask(const std::string& wish, const std::string& question) {
  static std::unordered_map<std::string, int> refused;  // in which command
  constexpr int kPatience = 5;
  const int now = CommandsBegun();
  if (IsAllowed(wish)) return true;
  if (const auto known = refused.find(wish); known != refused.end() && known->second == now) return false;
  const auto refusals = std::ranges::count(refused, now, [](const auto& entry) { return entry.second; });
  if (refusals == kPatience) ShowMessageLang("残りの要求は省きました", "All further requests are left out");
  const bool may =
      refusals < kPatience && ShowMessageDlg(question, MessageKind::Question, Buttons::YesNo, true) == Answer::Yes;
  may ? void(AppendToFile(AnswersPath(), wish + "\n")) : void(refused[wish] = now);
  return may;
}

bool MayOpen(const std::string& name, const std::string& url, bool isClick, const std::function<void()>& open) {
  const std::string site(GetSiteRootUrl(name)), page = site.empty() ? name : site;
  if (isClick && site.empty() && IsWrittenIn(page, url)) return true;
  std::string place(GetSiteRootUrl(url));
  if (place.empty()) place = url;
  const std::string wish = Fingerprint(page + "\n" + place), shown = WithoutControls(CutToWidth(url, 100));
  if (IsAllowed(wish)) return true;
  ui::Post([=] {
    const std::string name = WithoutControls(page);
    const std::string question = Say(name + " が " + shown + " を開こうとしています\n許可しますか?",
                                     name + " wants to open " + shown + ".\nAllow it?");
    if (Ask(wish, question)) open();
  });
  return false;
}

const AtStart rules{[] { LocalPages() = {SiteOf, MayOpen}; }};

}  // namespace
