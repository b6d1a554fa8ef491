#include "base/html_text.h"

#include "base/html_tags.h"
#include "base/regex.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "base/text_fields.h"

namespace {
constexpr size_t npos = std::string_view::npos;
}

std::string StripHtmlTags(std::string_view text) {
  std::string result;
  for (size_t at = 0; at < text.size();) {
    const size_t open = text.find('<', at);
    const size_t close = open == npos ? npos : text.find('>', open);
    result.append(text.substr(at, close == npos ? npos : open - at));
    if (close == npos) break;
    at = close + 1;
  }
  return result;
}

std::string StripTagsAndNoteMarks(std::string_view text) {
  static const Regex mark("<[^>]*>\\*</[^>]*>");
  return WithoutTags(mark.ReplaceAll(text, ""));
}

std::string DecodeHtmlEntities(std::string_view text) {
  std::string result(text);
  constexpr std::string_view kEntities[][2] = {{"&amp;", "&"}, {"&gt;", ">"}, {"&lt;", "<"}, {"&quot;", "\""}};
  for (const auto& [entity, character] : kEntities) {
    if (Contains(result, entity)) result = ReplaceAll(result, entity, character);
  }
  static const Regex kNumber("&#([0-9]+|[xX][0-9a-fA-F]+);");
  for (RegexMatch match = kNumber.Find(result); match; match = kNumber.Find(result, match.start + 1)) {
    const std::string digits(match.In(result).substr(2, match.length - 3));
    const bool isHex = digits[0] == 'x' || digits[0] == 'X';
    const unsigned long code = strtoul(digits.c_str() + isHex, nullptr, isHex ? 16 : 10);
    if (code < ' ' || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000)) continue;
    std::string character;
    AppendChar(character, static_cast<char32_t>(code));
    result.replace(match.start, match.length, character);
  }
  return result;
}

std::string GetElementText(std::string_view html, std::string_view name) {
  const Regex start(std::string("<").append(name).append("([ \t\n][^>]*)?>"), Case::Ignore);
  const RegexMatch open = start.Find(html);
  if (!open) return {};
  const size_t close = FindNoCase(html, std::string("</").append(name), open.End());
  if (close == html.npos) return {};
  return DecodeHtmlEntities(JoinLinesWithSpaces(Trim(html.substr(open.End(), close - open.End()))));
}

std::string StripEnclosingTag(std::string_view text) {
  const size_t end = text.starts_with('<') ? text.find('>') : npos;
  if (end == npos) return std::string(text);
  text.remove_prefix(end + 1);
  const size_t closing = text.find("</");
  return std::string(closing != npos && text.find('>', closing) != npos ? text.substr(0, closing) : text);
}

std::string CleanLinkText(std::string_view html) {
  static const Regex blankEntities("&(nbsp|quot);"), start("^( |　)+"), end("( |　)+$"), wide("　+"), narrow(" +");
  std::string text = blankEntities.ReplaceAll(JoinLinesWithSpaces(html), " ");
  text = end.ReplaceAll(start.ReplaceAll(text, ""), "");
  text = narrow.ReplaceAll(wide.ReplaceAll(text, "　"), " ");
  return text.starts_with('<') ? text : StripHtmlTags(text);
}

std::string EscapeMarkup(std::string_view text) { return ReplaceAll(ReplaceAll(text, "&", "&amp;"), "<", "&lt;"); }
std::string EscapeAttribute(std::string_view value) { return ReplaceAll(EscapeMarkup(value), "\"", "&quot;"); }

std::string NodeTextToXhtml(std::string_view nodeText) {
  constexpr std::string_view kBreak = "<br/>";
  std::string text = ReplaceAll(EscapeMarkup(nodeText), ">", "&gt;");  // "]]>" would end the file for a reader
  text = ReplaceAll(text, kLineMark, kBreak);
  if (text.starts_with(kBreak)) text.erase(0, kBreak.size());
  return text;
}

std::string JoinLinesWithSpaces(std::string_view text) {
  if (!Contains(text, "\n")) return std::string(text);
  const std::vector<std::string> lines = Split(text, "\n");
  std::string result = lines.front() + " ";
  for (size_t i = 1; i + 1 < lines.size(); ++i) result.append("  ").append(lines[i]).append(" ");
  return result + lines.back();
}

// What a pattern found to the end of its value, which can hold templates.
static std::string_view WithWholeValue(std::string_view text, const RegexMatch& match) {
  const size_t quote = match.In(text).find_first_of("\"'");
  const size_t end =
      quote == npos || match.In(text).back() != match.In(text)[quote] ? npos : BehindQuoted(text, match.start + quote);
  return end == npos ? match.In(text) : text.substr(match.start, end - match.start);
}

AttributePattern::AttributePattern(std::string_view names)
    : pattern_(std::string("(").append(names).append(R"x()[ \t]*=[ \t]*("[^"]*"|)x").append(kAddressRun).append(")"),
               Case::Ignore) {}

std::string AttributePattern::ValueIn(std::string_view text) const {
  const RegexMatch match = pattern_.Find(text);
  return match ? std::string(GetValueAfterEquals(WithWholeValue(text, match))) : std::string();
}

std::string ExtractLinkUrl(std::string_view line) {
  static const Regex wiki(R"(\[\[([^\]]|\[[^\[\]]*\]|\[\[[^\]]*\]\])+\]\])"), anchor(R"(href="[^"]*")");
  if (const RegexMatch match = wiki.Find(line)) {
    const std::string_view link = line.substr(match.start + 2, match.length - 4);
    const size_t mark = link.rfind('!');
    return std::string(mark == npos ? "" : link.substr(mark + 1));
  }
  if (const RegexMatch match = anchor.Find(line)) return std::string(GetValueAfterEquals(match.In(line)));
  return std::string(line.starts_with("http://") ? line : "");
}

namespace {

// Where the link stands in what the pattern has found, without quotes.
std::string_view LinkIn(std::string_view found) {
  if (found.starts_with("[[")) {
    found = found.substr(2, found.size() - 4);
    const size_t mark = found.rfind('!');
    return found.substr(mark == npos ? found.size() : mark + 1);
  }
  const bool isStyle = StartsWithNoCase(found, "url") && !Contains(found, "=");
  const size_t mark = found[0] == '@' ? found.find_first_of("\"'") : found.find(isStyle ? '(' : '=') + 1;
  std::string_view link = Trim(found.substr(mark));
  if (link.size() > 1 && (link[0] == '"' || link[0] == '\'')) link = link.substr(1, link.size() - 2);
  return link;
}

}  // namespace

std::string ChangeLinks(std::string_view markup, const std::function<std::string(const std::string& link)>& change) {
  static const Regex kLinks(
      R"x((action|background|cite|data|formaction|href|longdesc|poster|src|srcset)[ \t\r\n]*=[ \t\r\n]*)x"
      R"x(("[^"]*"|'[^']*'|[^"' \t\r\n<>]+)|url\([ \t]*("[^"]*"|'[^']*'|[^"' \t\r\n()]+)|)x"
      R"x(@import[ \t]+("[^"]*"|'[^']*')|\[\[([^\]]|\[[^\[\]]*\])+\]\])x",
      Case::Ignore);
  std::string result;
  size_t from = 0, next = 0;
  while (const RegexMatch match = kLinks.Find(markup, next)) {
    const std::string_view found = WithWholeValue(markup, match), written = LinkIn(found);
    next = match.start + found.size();
    if (match.start > 0 && isalnum(static_cast<unsigned char>(markup[match.start - 1]))) continue;  // "mysrc="
    const bool isSet = StartsWithNoCase(found, "srcset");  // "a.png 2x, b.png 3x"
    const bool isFilledIn = HoldsTemplate(written);        // whose code has no characters to decode
    std::vector<std::string> links = {isFilledIn ? std::string(written) : DecodeHtmlEntities(written)};
    if (isSet) links = Split(links[0], ", ");
    bool isChanged = false;
    for (std::string& each : links) {
      const std::string link = each.substr(0, isSet ? each.find(' ') : npos), changed = change(link);
      isChanged |= changed != link;
      each.replace(0, link.size(), changed);
    }
    if (!isChanged) continue;
    const auto at = static_cast<size_t>(written.data() - markup.data());
    const std::string link = Join(links, ", ");
    result.append(markup.substr(from, at - from)).append(isFilledIn ? link : EscapeAttribute(link));
    from = at + written.size();
  }
  return result.append(markup.substr(from));
}
