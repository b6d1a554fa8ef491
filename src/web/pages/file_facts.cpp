#include "web/pages/file_facts.h"

#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/file_names.h"
#include "outline/placeholders.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/lists.h"
#include "web/link_checks.h"

namespace {

// Before the tags that close it: "<h2><a>here</a></h2>".
size_t EndOfWords(std::string_view text) {
  while (text.ends_with('>')) {
    const size_t tag = text.rfind('<');
    if (tag == text.npos || !text.substr(tag).starts_with("</")) break;
    text = text.substr(0, tag);
  }
  return text.size();
}

std::string SizeOf(uint64_t bytes) { return std::to_string((bytes + 1023) / 1024); }

}  // namespace

std::string DateAndTime(const DateTime& time) {
  return FormatDate(time, Lists.dateFormatOfWeblogs.Current(), JapaneseUI()) + " " +
         FormatDate(time, Lists.timeFormatOfWeblogs.Current());
}

std::string LinkedFileOf(const Page& page, std::string_view link) {
  if (link.empty() || !LeadsToFile(link)) return {};
  return PlaceOfLink(page.file, DecodeHtmlEntities(ExpandMacros(page.site.document, link))).file;
}

std::string WithFileSize(PageSite& site, const std::string& text, const std::string& file) {
  if (file.empty()) return text;
  const auto size = FileSize(file);
  if (!size) {
    site.missing.push_back(file);
    return text;
  }
  if (Contains(text, kSizeMark)) return ReplaceAll(text, kSizeMark, SizeOf(*size));
  const size_t end = EndOfWords(text);
  return text.substr(0, end) + " - " + SizeOf(*size) + "KB" + text.substr(end);
}

std::string WithFileDate(const std::string& text, const std::string& file) {
  constexpr std::string_view kMark = "[[LastUpdate]]";
  const auto nanoseconds = file.empty() ? std::nullopt : FileTime(file);
  if (!nanoseconds) return text;
  const std::string date = DateAndTime(LocalTime(*nanoseconds / 1'000'000'000));
  if (Contains(text, kMark)) return ReplaceAll(text, kMark, date);
  return text + "<div class=\"lastupdate\">(" + date + ")</div>";
}
