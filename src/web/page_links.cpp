#include "web/page_links.h"

#include <algorithm>

#include "base/html_text.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/file_names.h"

namespace {

constexpr size_t kLongestName = 500;

std::string InOneLine(std::string_view text) {
  static const Regex kBreaks("(\\n|\\t|\\r)+");
  return kBreaks.ReplaceAll(text, " ");
}

std::string AnchorName(std::string_view source, const HtmlElement& anchor, const std::string& target) {
  const size_t end = anchor.close.IsEmpty() ? anchor.open.end : anchor.close.start;
  const std::string_view inside = source.substr(anchor.open.end, std::max(end, anchor.open.end) - anchor.open.end);
  std::string name = InOneLine(anchor.text);
  if (Trim(inside).empty() || inside.size() > kLongestName) name = target;
  for (const std::string_view scheme : {"http://", "https://"}) {
    if (name.starts_with(scheme)) name.erase(0, scheme.size());
  }
  if (!Trim(name).empty()) return name;
  // A picture whose tag takes several lines is named by its file.
  const std::string_view tag = SplitAt(TrimLeft(inside), ">").before;
  static const AttributePattern kFile("action|content|href|src|url");
  const std::string file = StartsWithNoCase(tag, "<img") && Contains(tag, "\n") ? kFile.ValueIn(tag) : "";
  return file.empty() ? anchor.name : file;
}

// "5; url=next.html" sends the reader on.
std::string RefreshTarget(std::string_view content) {
  const size_t at = FindNoCase(content, "url=");
  if (at == content.npos) return {};
  std::string_view target = Trim(content.substr(at + 4));
  if (target.size() > 1 && (target.front() == '"' || target.front() == '\'')) {
    target = target.substr(1, target.find(target.front(), 1) - 1);
  }
  return std::string(target);
}

std::vector<PageLinkEntry> LinksOfWorld(std::string_view address, std::string_view source) {
  static const Regex kFile("\"[^\".]+\\.(jpg|wav|wrl)\"");
  std::vector<PageLinkEntry> links;
  for (RegexMatch match = kFile.Find(source); match; match = kFile.Find(source, match.End())) {
    const std::string name(source.substr(match.start + 1, match.length - 2));
    links.push_back({name, {}, {}, ResolveUrl(address, name), true});
  }
  return links;
}

}  // namespace

bool IsOfKind(const PageLinkEntry& link, LinkKind kind) {
  if (kind == LinkKind::Any) return true;
  if (kind == LinkKind::Pictures) return link.element == "img";
  return link.isAnchor && (kind == LinkKind::Links || IsImageFileName(link.target));
}

std::string BaseOfLinks(const std::vector<HtmlElement>& elements, std::string_view address) {
  const auto base = std::ranges::find_if(
      elements, [](const HtmlElement& each) { return each.name == "base" && !each.Value("href").empty(); });
  return base == elements.end() ? std::string(address) : ResolveUrl(address, base->Value("href"));
}

std::vector<PageLinkEntry> FindPageLinks(std::string_view address, std::string_view source) {
  if (HasExtension(address, ".wrl")) return LinksOfWorld(address, source);
  const std::vector<HtmlElement> elements = ReadElements(source);
  const std::string base = BaseOfLinks(elements, address);
  std::vector<PageLinkEntry> links;
  for (const HtmlElement& element : elements) {
    if (element.name == "base") continue;
    for (const HtmlAttribute& attribute : element.attributes) {
      if (!HasWord(" action content href src url ", attribute.name)) continue;
      const std::string target = attribute.name == "content" ? RefreshTarget(attribute.value) : attribute.value;
      if (Trim(target).empty()) continue;
      PageLinkEntry link{.element = element.name, .target = ResolveUrl(base, target)};
      link.isAnchor = element.name == "a" && attribute.name == "href";
      link.name = link.isAnchor ? AnchorName(source, element, target) : element.name;
      const std::string_view tag = source.substr(element.open.start, element.open.end - element.open.start);
      const size_t first = tag.find_first_of(" \t\n\r");
      if (first != tag.npos) link.attributes = Trim(InOneLine(tag.substr(first, tag.rfind('>') - first)));
      links.push_back(std::move(link));
    }
  }
  return links;
}
