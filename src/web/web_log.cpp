#include "web/web_log.h"

#include <algorithm>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/outside_text.h"
#include "platform/files.h"
#include "settings/app_info.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"

namespace {

std::string LineOf(const LoggedPage& page) {
  return OutsideTitle(page.title, "page") + " () //  %% " + OutsideAddress(page.url);
}

// Without the query and the page itself.
std::string_view SiteFolder(std::string_view url) {
  url = url.substr(0, url.find('?'));
  return url.substr(0, std::min(url.rfind('/'), url.size()));
}

bool IsSearchPage(const std::string& url) {
  const std::string site(GetSiteRootUrl(Lists.serverURLForSearchs.Current()));
  return !site.empty() && url.starts_with(site);
}

size_t DepthOf(std::string_view line) { return std::min(line.find_first_not_of('\t'), line.size()); }

}  // namespace

std::string WithStep(std::string_view log, const LoggedPage& from, const LoggedPage& to) {
  std::vector<std::string> lines = Lines(log);
  if (lines.empty()) lines.emplace_back("root ()");
  const std::string ends[] = {LineOf(from), LineOf(to)};
  const auto known = std::ranges::find_if(lines, [&](const std::string& line) {
    const std::string_view text = std::string_view(line).substr(DepthOf(line));
    return text == ends[0] || text == ends[1];
  });
  if (known == lines.end()) {
    lines.push_back("\t" + ends[0]);
    lines.push_back("\t\t" + ends[1]);
    return Join(lines, "\n") + "\n";
  }
  const size_t depth = DepthOf(*known);
  const std::string added = std::string(depth + 1, '\t') + (known->ends_with(ends[0]) ? ends[1] : ends[0]);
  const auto end =
      std::find_if(known + 1, lines.end(), [&](const std::string& line) { return DepthOf(line) <= depth; });
  if (std::find(known + 1, end, added) != end) return std::string(log);
  lines.insert(end, added);
  return Join(lines, "\n") + "\n";
}

// Steps within a folder of a site, searches and pages of the link list are no news.
void AppendWebLog(const LoggedPage& from, const LoggedPage& to) {
  const bool isStep = from.url != to.url && !to.title.empty() && to.title != from.title;
  if (!option::RecordLog || App().copy != 1 || !isStep) return;
  if (!from.url.starts_with("http") || !to.url.starts_with("http") || IsSearchPage(from.url) || IsSearchPage(to.url))
    return;
  const std::string_view folders[] = {SiteFolder(from.url), SiteFolder(to.url)};
  const std::string links = TextFromFile(ReadFile(TemplatePath("Link.pat")).value_or(""));
  if (folders[0] == folders[1] || Contains(links, folders[0]) || Contains(links, folders[1])) return;
  const std::string path = TemplatePath("WebLog.pat");
  const std::string log = TextFromFile(ReadFile(path).value_or(""));
  const std::string changed = WithStep(log, from, to);
  if (changed != log) WriteFile(path, TextToFile(changed));
}
