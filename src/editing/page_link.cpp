#include "editing/page_link.h"

#include "base/html_tags.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "outline/node_files.h"
#include "outline/outside_text.h"
#include "settings/panels.h"

// A title that ends the link, or holds one, would lead to a place of its own.
static std::string WithoutLinks(const std::string& text) {
  static const Regex kHarmless(R"(([^\[\]]|\[[^\[\]]*\])*)");
  return kHarmless.MatchesWhole(text) ? text : ReplaceAll(ReplaceAll(text, "[", "&#91;"), "]", "&#93;");
}

std::string LinkedPage::Anchor() const { return ::Anchor(EncodeLink(url), WithoutLinks(EscapeMarkup(title))); }
std::string LinkedPage::InBrackets() const {
  return "[[" + WithoutLinks(EscapeTags(title)) + "!" + ReplaceAll(EncodeLink(url), "!", "%21") + "]]";
}
std::string LinkedPage::NodeTitle(const Document& document) const {
  return OutsideTitleIn(document, title, "page") + " ()";
}
std::string LinkedPage::NodeLine(const Document& document) const {
  return NodeTitle(document) + "  %% " + OutsideAddress(url);
}
std::string LinkedPage::Lines() const { return WithoutLinks(EscapeTags(title)) + "\n" + url + "\n"; }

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
