#include "web/page_titles.h"

#include "base/encoding.h"
#include "base/html_text.h"
#include "base/paths.h"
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
  constexpr std::string_view kKey = "URL=";
  constexpr size_t kLines = 10;
  const auto bytes = ReadFile(file);
  if (!bytes) return {};
  const std::vector<std::string> lines = Lines(TextFromFile(*bytes));
  bool inSection = false;
  for (size_t i = 0; i < std::min(lines.size(), kLines); ++i) {
    if (lines[i] == "[InternetShortcut]") inSection = true;
    if (inSection && lines[i].starts_with(kKey)) return lines[i].substr(kKey.size());
  }
  return {};
}
