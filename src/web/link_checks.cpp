#include "web/link_checks.h"

#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_lines.h"
#include "platform/download.h"
#include "platform/files.h"
#include "settings/lists.h"
#include "settings/own_files.h"
#include "web/html_source.h"

namespace {

bool HasAnchor(std::string_view page, std::string_view anchor) {
  const std::string decoded = DecodeUrl(anchor);
  return anchor.empty() || std::ranges::any_of(ReadElements(page), [&](const HtmlElement& element) {
           const std::string id = element.Value("id"), name = element.name == "a" ? element.Value("name") : "";
           return id == anchor || id == decoded || name == anchor || name == decoded;
         });
}

// A name can stand there as it is, or as a page writes it.
std::string FindLinkedFile(std::string_view link) {
  for (const std::string& name : {std::string(link), DecodeUrl(link.substr(0, link.find('?')))}) {
    const std::string file = ResolveBeside(MainDocument(), name);
    if (FileExists(file)) return file;
  }
  return {};
}

}  // namespace

bool IsOwnSiteUrl(std::string_view url) {
  for (const StoredList* services : {&Lists.serverURLForSearchs, &Lists.serverURLForSearch2s,
                                     &Lists.serverURLForSearch3s, &Lists.serverURLForSearch4s}) {
    const std::string& address = services->Current();
    if (!address.starts_with("http")) return false;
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

bool IsValidLinkTarget(std::string_view url, const PageReader& read) {
  if (url.starts_with("javascript:") || url.starts_with("mailto:")) return true;
  const TextPair target = SplitAt(url, "#");
  if (IsUrl(target.before)) {
    const auto page = read ? read(std::string(target.before)) : FetchUrlText(target.before);
    return page && HasAnchor(*page, target.after);
  }
  if (!FindLinkedFile(url).empty()) return true;  // "C#.html"
  const std::string own = ChangeExtension(MainDocument().fileName, ".html");
  const auto bytes = ReadFile(target.before.empty() ? own : FindLinkedFile(target.before));
  return bytes && HasAnchor(DecodePage(*bytes).text, target.after);
}
