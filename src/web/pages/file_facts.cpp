#include "web/pages/file_facts.h"

#include "base/html_text.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/linked_files.h"
#include "outline/placeholders.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/lists.h"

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

// No page holds these characters otherwise.
std::string MarkOf(size_t fact) { return "\x02" + std::to_string(fact) + "\x03"; }

// The fact stands where the text asks for it, else in its own form at the place that is given.
std::string WithFact(PageSite& site, const std::string& text, std::string_view wanted, size_t place, FileFact fact) {
  if (fact.file.empty()) return text;
  const std::string mark = MarkOf(site.facts.size());
  const bool isWanted = Contains(text, wanted);
  if (isWanted) fact.form = "%", fact.missing = wanted;
  site.facts.push_back(std::move(fact));
  return isWanted ? ReplaceAll(text, wanted, mark) : text.substr(0, place) + mark + text.substr(place);
}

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
  return WithFact(site, text, kSizeMark, EndOfWords(text), {.file = file, .form = " - %KB"});
}

std::string WithFileDate(PageSite& site, const std::string& text, const std::string& file) {
  constexpr std::string_view kForm = "<div class=\"lastupdate\">(%)</div>";
  return WithFact(site, text, "[[LastUpdate]]", text.size(),
                  {.file = file, .form = std::string(kForm), .isDate = true});
}

bool HasOpenFacts(std::string_view text) { return Contains(text, "\x02"); }

std::vector<std::string> LookUpFacts(PageSite& site) {
  std::vector<std::string> found;
  for (const FileFact& fact : site.facts) {
    std::string value;
    if (const auto size = FileSize(fact.file); size && !fact.isDate) value = std::to_string((*size + 1023) / 1024);
    if (!fact.isDate && value.empty()) site.missing.push_back(fact.file);
    const auto nanoseconds = fact.isDate ? FileTime(fact.file) : std::nullopt;
    if (nanoseconds) value = DateAndTime(LocalTime(*nanoseconds / 1'000'000'000));
    found.push_back(value.empty() ? fact.missing : ReplaceAll(fact.form, "%", value));
  }
  return found;
}

std::string FillInFacts(std::string text, const std::vector<std::string>& facts) {
  for (size_t i = 0; i < facts.size(); ++i) {
    if (const std::string mark = MarkOf(i); Contains(text, mark)) text = ReplaceAll(text, mark, facts[i]);
  }
  return text;
}
