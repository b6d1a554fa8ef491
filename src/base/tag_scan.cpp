#include "base/tag_scan.h"

#include <algorithm>

#include "base/source_tokens.h"
#include "base/text.h"

constexpr size_t npos = std::string_view::npos;

std::string_view CodeOfScript(std::string_view content) {
  const std::string_view lines = Trim(content);
  const size_t first = std::min(lines.find('\n'), lines.size()), last = lines.rfind('\n');
  const std::string_view open = TrimRight(lines.substr(0, first));
  const bool isFramed = (open == "<!--" || open == "<!-- <![CDATA[") && last != npos && lines.ends_with("-->");
  return isFramed ? lines.substr(first, last + 1 - first) : content;
}

size_t BehindTemplate(const TagText& text, size_t at) {
  constexpr std::string_view kMarks[][2] = {{"<%", "%>"}, {"{%", "%}"}, {"{{", "}}"}};
  const std::string_view page = text, begin = page.substr(at, 2);
  if (begin == "<?") {
    const size_t end = at < text.openCode_ ? EndOfPhp(page, at) : npos;
    if (end != npos && page.substr(0, end).ends_with("?>")) return end;
    text.openCode_ = std::min(text.openCode_, at);
    return at;
  }
  for (const auto& [open, close] : kMarks) {
    if (begin != open) continue;
    size_t end = at + 2;
    while (end < page.size() && page.substr(end, 2) != close && page.substr(end, 2) != open) ++end;
    return page.substr(end, 2) == close ? end + 2 : at;
  }
  return at;
}

size_t FindEndTag(std::string_view page, std::string_view name, size_t from) {
  int depth = 0;
  for (size_t at = from; (at = page.find('<', at)) != npos; ++at) {
    const bool isEnd = page.substr(at + 1).starts_with('/');
    const std::string_view tag = page.substr(at + 1 + isEnd);
    if (!StartsWithNoCase(tag, name) || !Contains(" \t\r\n/>", tag.substr(name.size(), 1))) continue;
    if (isEnd && depth-- == 0) return at;
    if (!isEnd) depth += page[FindInTag(page, ">", at + 1) - 1] != '/';
  }
  return page.size();
}

bool BeginsElement(std::string_view text) { return text.starts_with('<') && !Contains("!?%/", text.substr(1, 1)); }

bool HoldsLayout(std::string_view text) {
  constexpr std::string_view kTags[] = {"<pre", "<textarea", "<xsl:text"};
  const auto isIn = [&](std::string_view tag) { return FindNoCase(text, tag) < text.size(); };
  return Contains(text, "\n") && std::ranges::any_of(kTags, isIn);
}

bool IsListing(std::string_view element) {
  return HasWord(" literallayout programlisting screen synopsis verse ", element);
}

bool IsLaidOut(std::string_view element, std::string_view text) {
  if (!Contains(text, "\n")) return false;
  if (Contains(text, "<![CDATA[") || IsListing(element)) return true;
  size_t breaks = 0;
  for (size_t at = 0; (at = text.find('\n', at)) != npos; ++breaks) {
    if (++at < text.size() && Contains(" \t\n", text.substr(at, 1))) return true;
  }
  return breaks > 2 && text[0] == '\n';
}

bool HoldsTemplate(std::string_view text) {
  const TagText tags(text);
  for (size_t at = 0; (at = text.find_first_of("<{", at)) != npos; ++at) {
    if (BehindTemplate(tags, at) > at) return true;
  }
  return false;
}

size_t BehindQuoted(const TagText& text, size_t quote) {
  const std::string_view page = text;
  const char marks[] = {page[quote], '<', '{'};
  for (size_t at = quote + 1; (at = page.find_first_of({marks, 3}, at)) != npos;) {
    if (page[at] == page[quote]) return at + 1;
    at = std::max(at + 1, BehindTemplate(text, at));
  }
  return npos;
}

size_t FindInTag(const TagText& text, std::string_view characters, size_t from) {
  const std::string_view tag = text;
  for (size_t at = from; at < tag.size();) {
    const size_t behind = BehindTemplate(text, at);
    if (behind > at) {
      at = behind;
    } else if (characters.find(tag[at]) != npos) {
      return at;
    } else if (tag[at] == '"' || tag[at] == '\'') {
      at = std::min(BehindQuoted(text, at), tag.size());
    } else {
      ++at;
    }
  }
  return tag.size();
}
