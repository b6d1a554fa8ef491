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
  return WithoutTags(mark.ReplaceAll(text, ""), '\n');
}

namespace {

// Those of the characters from U+00A0 to U+00FF, in their order.
constexpr std::string_view kLatinNames =
    "nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 sup3 "
    "acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc Atilde "
    "Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc "
    "Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml "
    "aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc "
    "otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml";
constexpr std::pair<std::string_view, unsigned long> kOtherNames[] = {
    {"ndash", 0x2013}, {"mdash", 0x2014}, {"lsquo", 0x2018},  {"rsquo", 0x2019}, {"ldquo", 0x201C},
    {"rdquo", 0x201D}, {"bull", 0x2022},  {"hellip", 0x2026}, {"euro", 0x20AC},
};

// The character that "#233", "#xE9" or "eacute" stands for; 0 when it is none.
unsigned long CodeOfEntity(const std::string& name) {
  if (name.starts_with('#')) {
    const bool isHex = name[1] == 'x' || name[1] == 'X';
    return strtoul(name.c_str() + (isHex ? 2 : 1), nullptr, isHex ? 16 : 10);
  }
  for (const auto& [other, code] : kOtherNames) {
    if (name == other) return code;
  }
  unsigned long code = 0xA0;
  for (const std::string& latin : Split(kLatinNames, " ")) {
    if (name == latin) return code;
    ++code;
  }
  return 0;
}

}  // namespace

std::string DecodeHtmlEntities(std::string_view text) {
  std::string result(text);
  constexpr std::string_view kEntities[][2] = {{"&amp;", "&"}, {"&gt;", ">"}, {"&lt;", "<"}, {"&quot;", "\""}};
  for (const auto& [entity, character] : kEntities) {
    if (Contains(result, entity)) result = ReplaceAll(result, entity, character);
  }
  static const Regex kNamed("&(#[0-9]+|#[xX][0-9a-fA-F]+|[A-Za-z]+[0-9]*);");
  for (RegexMatch match = kNamed.Find(result); match; match = kNamed.Find(result, match.start + 1)) {
    const unsigned long code = CodeOfEntity(std::string(match.In(result).substr(1, match.length - 2)));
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
    : pattern_(
          std::string("(").append(names).append(R"x()[ \t]*=[ \t]*("[^"]*"|'[^']*'|)x").append(kAddressRun).append(")"),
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

// Where the name stands in what the pattern has found, without quotes.
std::string_view NameIn(std::string_view found) {
  if (found.starts_with("[[")) {
    const size_t mark = found.rfind('!');
    return mark == npos ? found.substr(found.size()) : found.substr(mark + 1, found.size() - mark - 3);
  }
  const size_t mark = found.find_first_of("=(\"'`");
  const std::string_view name = Trim(found.substr(mark + (found[mark] == '=' || found[mark] == '(')));
  if (name.starts_with("\\\"")) return name.substr(2, name.size() - 4);
  return name.size() > 1 && Contains("\"'`", name.substr(0, 1)) ? Trim(name.substr(1, name.size() - 2)) : name;
}

}  // namespace

std::string ChangePictureSet(std::string_view set, const std::function<std::string(const std::string&)>& change) {
  constexpr std::string_view kBlanks = " \t\r\n", kBetween = " \t\r\n,";
  std::string result;
  for (size_t from = 0; from < set.size();) {
    const size_t start = std::min(set.find_first_not_of(kBetween, from), set.size());
    const std::string_view word = set.substr(start, set.find_first_of(kBlanks, start) - start);
    const std::string_view name = word.substr(0, word.find_last_not_of(',') + 1);
    const size_t end =
        name.size() < word.size() ? start + word.size() : std::min(set.find(',', start + word.size()), set.size());
    result.append(set.substr(from, start - from)).append(name.empty() ? "" : change(std::string(name)));
    result.append(set.substr(start + name.size(), end - start - name.size()));
    from = end;
  }
  return result;
}

std::string ChangeLinks(std::string_view text, const LinkChange& change) {
  static const Regex kLinks(
      R"x((action|background|cite|data|formaction|href|longdesc|poster|src|srcset|url)(=[^"' \t\r\n<>]+|)x"
      R"x([ \t\r\n]*=[ \t\r\n]*(\\"[^"\\]+\\"|"[^"]*"|'[^']*'))|url\([ \t]*("[^"]*"|'[^']*'|[^"' \t\r\n()]+)|)x"
      R"x((@?import|from|#?include|include_once|require|require_once|require_relative)[ \t]*[=(]?[ \t]*)x"
      R"x(("[^"]*"|'[^']*'|`[^`]*`)|\[\[([^\]]|\[[^\[\]]*\])+\]\])x",
      Case::Ignore);
  std::string result;
  size_t from = 0, next = 0;
  while (const RegexMatch match = kLinks.Find(text, next)) {
    const std::string_view found = WithWholeValue(text, match), name = NameIn(found);
    const auto at = static_cast<size_t>(name.data() - text.data());
    next = std::max(at, match.start + 1);  // a value can hold others: background=url(a.png)
    const bool isWithin = match.start > 0 && isalnum(static_cast<unsigned char>(text[match.start - 1]));  // "mysrc="
    if (name.empty() || isWithin) continue;
    const std::string word = LowerCase(found.substr(0, found.find_first_of(" \t\r\n=(\"'`")));
    const auto changeOne = [&](const std::string& each) { return change(each, word); };
    const std::string changed = word == "srcset" ? ChangePictureSet(name, changeOne) : changeOne(std::string(name));
    if (changed == name) continue;
    result.append(text.substr(from, at - from)).append(changed);
    from = next = at + name.size();
  }
  return result.append(text.substr(from));
}

bool IsModuleWord(std::string_view word) { return HasWord(" from import require require_relative ", word); }
bool LeadsFromPage(std::string_view word) { return !IsModuleWord(word) && !Contains(word, "include"); }
