#include "editing/page_link.h"

#include "base/html_tags.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "outline/node_files.h"
#include "outline/outside_text.h"
#include "settings/panels.h"

std::string LinkedPage::Anchor() const { return ::Anchor(EncodeLink(url), EscapeMarkup(title)); }
std::string LinkedPage::InBrackets() const {
  return "[[" + EscapeTags(title) + "!" + ReplaceAll(EncodeLink(url), "!", "%21") + "]]";
}
std::string LinkedPage::NodeTitle(const Document& document) const {
  return OutsideTitleIn(document, title, "page") + " ()";
}
std::string LinkedPage::NodeLine(const Document& document) const {
  return NodeTitle(document) + "  %% " + OutsideAddress(url);
}
std::string LinkedPage::Lines() const { return title + "\n" + url + "\n"; }

LinkedPage LinkToCurrentPage(std::string_view documentFile, std::string_view title) {
  const CurrentPage& page = LastPage();
  LinkedPage link{page.url, std::string(title.empty() ? page.title : title)};
  if (link.url.empty()) return link;
  if (link.title.empty() || link.title.starts_with("http"))
    link.title = DecodeUrl(BaseNameOf(StripUrlFragment(link.url)));
  link.title += GetFileTypeLabel(link.url);
  const std::string folder = std::string(FolderOf(documentFile)) + "/";
  if (folder.size() > 1 && link.url.starts_with(folder)) link.url.erase(0, folder.size());
  return link;
}
