#include "document/tree/page_link.h"

#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "settings/panels.h"

std::string PageLink::Anchor() const { return "<a href=\"" + url + "\">" + title + "</a>"; }
std::string PageLink::NodeLine() const { return title + " ()  %% " + url; }

PageLink LinkToCurrentPage(const TreeContext& context, std::string_view title) {
  const BrowserPane& pane = BrowserPanes[0];
  PageLink link{pane.url, pane.title};
  if (link.title.empty() || link.title.starts_with("http")) link.title = BaseNameOf(StripUrlFragment(link.url));
  if (!title.empty()) link.title = title;
  const std::string folder = std::string(FolderOf(context.fileName)) + "/";
  for (const std::string& start : {"file://" + folder, folder}) {
    if (folder.size() > 1 && link.url.starts_with(start)) link.url.erase(0, start.size());
  }
  return link;
}
