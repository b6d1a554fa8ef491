// What pages on the disk may do: they can be a stranger's, and the scripts in them run.
#include "base/at_start.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/document.h"
#include "platform/browser.h"
#include "platform/files.h"
#include "platform/toolkit.h"
#include "settings/permissions.h"
#include "settings/written_files.h"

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

bool MayOpen(const std::string& page, const std::string& url, bool isClick, const std::function<void()>& open) {
  if (isClick && IsWrittenIn(page, url)) return true;
  std::string place(GetSiteRootUrl(url));
  if (place.empty()) place = url;
  const Request request{
      .matter = "open\n" + page + "\n" + place,
      .subject = url,
      .japanese = page + " が " + std::string(CutToWidth(url, 100)) + " を開こうとしています\n許可しますか?",
      .english = page + " wants to open " + std::string(CutToWidth(url, 100)) + ".\nAllow it?"};
  if (IsAllowed(request)) return true;
  ui::Post([=] {
    if (MayDo(request)) open();
  });
  return false;
}

const AtStart rules{[] { LocalPages() = {SiteOf, MayOpen}; }};

}  // namespace
