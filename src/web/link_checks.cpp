#include "web/link_checks.h"

#include "base/encoding.h"
#include "base/paths.h"
#include "base/regex.h"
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
#include "web/link_filter.h"

namespace {

bool HasAnchor(std::string_view page, std::string_view anchor) {
  const Regex pattern(std::string("(name|NAME) *= *\"?").append(Regex::Escape(anchor)).append("\"?"));
  return pattern.Matches(page);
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
    return page && (target.after.empty() || HasAnchor(*page, target.after));
  }
  const std::string file = ResolveBeside(MainDocument(), target.before);
  if (!FileExists(file)) return false;
  if (target.after.empty()) return true;
  const auto bytes = ReadFile(file);
  return bytes && HasAnchor(TextFromFile(*bytes), target.after);
}
