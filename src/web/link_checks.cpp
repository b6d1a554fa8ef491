#include "web/link_checks.h"

#include <algorithm>

#include "base/html_source.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/file_names.h"
#include "outline/part_lines.h"
#include "platform/download.h"
#include "platform/files.h"
#include "settings/lists.h"
#include "settings/own_files.h"

namespace {

bool HasAnchor(std::string_view page, std::string_view anchor) {
  const std::string decoded = DecodeUrl(anchor);
  return anchor.empty() || EqualsNoCase(anchor, "top") ||
         std::ranges::any_of(ReadElements(page), [&](const HtmlElement& element) {
           const std::string id = element.Value("id"), name = element.name == "a" ? element.Value("name") : "";
           return id == anchor || id == decoded || name == anchor || name == decoded;
         });
}

}  // namespace

bool IsOwnSiteUrl(std::string_view url) {
  for (const StoredList* services : {&Lists.serverURLForSearchs, &Lists.serverURLForSearch2s,
                                     &Lists.serverURLForSearch3s, &Lists.serverURLForSearch4s}) {
    const std::string& address = services->Current();
    if (!address.starts_with("http")) continue;
    const std::string root(GetSiteRootUrl(address));
    if (url.starts_with(root.empty() ? address : root + "/")) return true;
  }
  return false;
}

bool IsKnownSiteUrl(std::string_view url) {
  constexpr size_t kShortest = 7;
  for (const PartLine& line : ReadTopLines(TemplatePath("Link.pat"))) {
    const size_t slash = line.text.rfind('/');
    if (slash != std::string::npos && slash >= kShortest && url.starts_with(line.text.substr(0, slash))) return true;
  }
  return false;
}

bool IsValidLinkTarget(std::string_view page, std::string_view link, const PageReader& read) {
  if (IsUrl(link)) {
    const TextPair target = SplitAt(link, "#");
    const auto text = read ? read(std::string(target.before)) : FetchUrlText(target.before);
    return text && HasAnchor(*text, target.after);
  }
  if (!LeadsToFile(link)) return true;  // "mailto:", "tel:": nobody can look there
  // To a browser "C#.html" is a place in "C".
  const std::string file = PlaceOfLink(page, link.substr(0, link.find_first_of("#?"))).file;
  const auto bytes = FileExists(file) ? ReadFile(file) : std::nullopt;
  return bytes && (!IsHtmlFileName(file) || HasAnchor(DecodePage(*bytes).text, SplitAt(link, "#").after));
}
