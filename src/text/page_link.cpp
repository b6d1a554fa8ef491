#include "text/page_link.h"

#include "base/paths.h"
#include "outline/node_files.h"
#include "settings/panels.h"

namespace {

std::string TitleFromAddress(const std::string& url) {
  const size_t slash = url.rfind('/');
  return slash == url.npos ? std::string() : BaseNameOf(DecodeUrl(url.substr(slash + 1, url.rfind('#') - slash - 1)));
}

}  // namespace

std::string MakeLinkToCurrentPage(LinkForm form, const std::string& folder, std::string title) {
  const CurrentPage& page = LastPage();
  if (page.url.empty()) return {};
  std::string url = page.url;
  if (!folder.empty() && url.starts_with(folder + "/")) url.erase(0, folder.size() + 1);
  if (title.empty())
    title = page.title.empty() || page.title.starts_with("http") ? TitleFromAddress(page.url) : page.title;
  title += GetFileTypeLabel(page.url);
  switch (form) {
    case LinkForm::Anchor:
      return "<a href=\"" + url + "\">" + title + "</a>";
    case LinkForm::Node:
      return title + " ()  %% " + url;
    case LinkForm::Lines:
      return title + "\n" + url + "\n";
    default:
      return "[[" + title + "!" + url + "]]";
  }
}
