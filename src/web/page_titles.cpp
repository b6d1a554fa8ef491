#include "web/page_titles.h"

#include "base/encoding.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "platform/download.h"
#include "platform/files.h"

std::string GetTitleOrHeading(std::string_view page) {
  for (const std::string_view element : {"title", "h1", "h2", "h3"}) {
    std::string text = GetElementText(page, element);
    if (!text.empty()) return text;
  }
  return {};
}

std::string GetPageTitle(std::string_view urlOrFile) {
  if (IsImageFileName(urlOrFile) || IsVrmlOrSvgFileName(urlOrFile)) return {};
  if (!urlOrFile.starts_with("http")) return BaseNameOf(urlOrFile);
  const auto page = FetchUrlText(urlOrFile);
  return page ? GetTitleOrHeading(*page) : std::string();
}

std::string ReadUrlShortcut(const std::string& file) {
  static const Regex kUrl("^URL=.*");
  const std::string text = TextFromFile(ReadFile(file).value_or(""));
  const std::string_view section = SplitAt(text, "[InternetShortcut]\n").after;
  const RegexMatch url = kUrl.Find(section);
  return url ? std::string(SplitAt(url.In(section), "=").after) : "";
}
