#include "outline/outside_text.h"

#include <algorithm>

#include "base/html_elements.h"
#include "base/html_tags.h"
#include "base/languages.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/source_scan.h"

constexpr size_t kWidestName = 240;

std::string OutsideTitle(std::string_view name, std::string_view missing) {
  std::string title = WithoutControls(name);
  while (Contains(title, "%%")) title = ReplaceAll(title, "%%", "%");
  for (size_t at; (at = FindLineCommentPos(title)) != title.npos;) title.erase(at, 1);
  while (Contains(title, "  ")) title = ReplaceAll(title, "  ", " ");
  const size_t first = std::min(title.find_first_not_of(" _"), title.size());
  title = TrimRight(CutToWidth(std::string_view(title).substr(first), kWidestName));
  if (title.ends_with("CRLF")) title += '.';
  // In a page of the user's a picture would tell its server who looks at it.
  for (size_t at = title.find('<'); at != title.npos; at = title.find('<', at + 1)) {
    const size_t end = FindTagEnd(title, at, TagsIn::Title);
    if (end != title.npos && Contains(title.substr(at, end - at), "=")) title.replace(at, 1, "&lt;");
  }
  return title.empty() ? std::string(missing) : title;
}

std::string OutsideTitleIn(const Document& document, std::string_view name, std::string_view missing) {
  std::string title = OutsideTitle(name, missing);
  if (!IsMarkupLanguage(document.language)) return title == "script" ? "script." : title;
  std::ranges::replace_if(
      title,
      [](char c) {
        return Contains("<>=[%?!/:\"'", {&c, 1});
      },
      '_');
  const size_t end = title.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789.-");
  return end == 0 || IsHtmlElement(title.substr(0, end)) ? std::string(missing) + "." + title : title;
}

std::string NameInTitle(std::string_view name) {
  return ReplaceAll(ReplaceAll(name, " // ", " / / "), kHeadBodySeparator, " % % ");
}

std::string OutsideText(std::string_view text) {
  std::string result = EncodeLineBreaks(text);
  std::ranges::replace_if(
      result, [](char c) { return static_cast<unsigned char>(c) < ' ' && c != '\t'; }, ' ');
  return result;
}

std::string OutsideHead(std::string_view text) {
  std::string head = ReplaceAll(OutsideText(text), kLineMark, " ");
  while (Contains(head, "%%")) head = ReplaceAll(head, "%%", "%");
  return head;
}

std::string OutsideWords(std::string_view text) { return ReplaceAll(OutsideText(EscapeTags(text)), "[[", "[&#91;"); }

std::string TitleAsText(std::string_view title) {
  return EscapeText(title, TagsIn::Title) == EscapeText(title, TagsIn::Text) ? std::string(title) : EscapeTags(title);
}

std::string OutsideAttributes(std::string_view attributes) {
  const std::string text = OutsideText(attributes), tag = "<br " + text + ">";
  return Contains(text, "[[") || FindTagEnd(tag, 0, TagsIn::Title) != tag.size() ? "" : text;
}

std::string OutsideAddress(std::string_view address) {
  const std::string text = OutsideText(address);
  static const Regex kTag("<[A-Za-z/!?%]");  // elements take any for one
  if (!Contains(text, "[[") && !kTag.Matches(text)) return text;
  if (LeadsToFile(text)) return {};
  return ReplaceAll(ReplaceAll(ReplaceAll(text, "<", "%3C"), ">", "%3E"), "[", "%5B");
}
