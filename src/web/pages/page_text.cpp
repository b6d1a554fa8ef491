#include "web/pages/page_text.h"

#include "base/html_tags.h"
#include "base/html_text.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/url.h"
#include "document/document_title.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "platform/files.h"
#include "settings/option.h"
#include "web/list_markup.h"

namespace {

bool IsArgumentText(const Node* node) { return IsTextNode(node) && IsArgumentNode(node); }

bool HasParagraphs(const Page& page, const Node* node) {
  return !page.isPre && !IsNativeNode(node) && !page.site.document.settings.noParagraph && !IsArgumentText(node);
}

void BreakParagraph(Page& page, Node* node) {
  if (page.isPre) return page.Line(node, {});
  if (page.site.document.settings.noParagraph || IsArgumentText(node)) return page.Line(node, "<br/>");
  page.Line(node, "</p>");
  page.Line(node, "<p>");
}

void SetListDepth(Page& page, Node* node, int depth, bool numbered) {
  Page::Level& level = page.At(node);
  for (; level.listDepth < depth; page.Line(node, numbered ? "<ol>" : "<ul>")) {
    level.numbered[static_cast<size_t>(++level.listDepth)] = numbered;
  }
  for (; level.listDepth > depth; --level.listDepth) {
    page.Line(node, level.numbered[static_cast<size_t>(level.listDepth)] ? "</ol>" : "</ul>");
  }
}

// "[[Cat!C:\Pictures\CAT.JPG]]" leads to the file that is there.
std::string WithFoundFiles(const Page& page, std::string text) {
  static const Regex kOldName(R"(![^!\]]*\\[^!\]]*\]\])");
  size_t from = 0;
  for (RegexMatch link = kOldName.Find(text); link; link = kOldName.Find(text, from)) {
    const std::string file = ResolveBeside(page.site.document, text.substr(link.start + 1, link.length - 3));
    const bool isThere = FileExists(file);
    from = isThere ? link.start + 1 : link.End();
    if (isThere) text.replace(link.start + 1, link.length - 3, RelativePath(page.file, file));
  }
  return text;
}

void WriteTextLine(Page& page, Node* node, std::string_view text) {
  if (page.isPre) return page.Line(node, text);
  const ListLine line = ConvertListMarkupLine(node, text, page.At(node).listDepth);
  if (!line.plain) SetListDepth(page, node, line.depth, line.numbered);
  const std::string shown =
      BracketLinksToAnchors(WithFoundFiles(page, line.text), page.site.document.settings.linkTargetAttribute);
  if (!line.plain && line.depth > 0) return page.Line(node, "<li> " + shown);
  Trim(shown).empty() ? BreakParagraph(page, node) : page.Line(node, shown);
}

constexpr std::string_view kNext = " > ";

}  // namespace

std::string EscapePlainText(std::string_view text) {
  return EscapeText(text, TagsIn::Text, {option::CheckAmp, option::CheckLt});
}

std::string EscapeTitle(std::string_view title) {
  return EscapeText(title, TagsIn::Title, {option::CheckAmp, option::CheckLt});
}

std::string EscapeCode(std::string_view text) {
  const std::string result = option::CheckAmp ? ReplaceAll(text, "&", "&amp;") : std::string(text);
  return option::CheckLt ? ReplaceAll(result, "<", "&lt;") : result;
}

std::string EscapeWords(std::string_view text) { return ReplaceAll(EscapeMarkup(text), "[[", "[&#91;"); }

std::string WrapItemText(std::string_view wrapper, std::string_view text) {
  const TextPair parts = SplitAt(wrapper, "|");
  if (!parts.found) return std::string(text).append(wrapper);
  if (!parts.after.starts_with('|')) return std::string(text);
  return std::string(parts.before).append(text).append(parts.after.substr(1));
}

std::string BracketLinksToAnchors(std::string_view text, std::string_view targetAttribute) {
  if (!Contains(text, "[[")) return std::string(text);
  static const Regex kLink(R"(\[\[([^\]]|\[[^\[\]]*\]|\[\[[^\]]*\]\])+\]\])");
  const TextPair attribute = SplitAt(targetAttribute, "=");
  std::string target;
  if (!Trim(attribute.after).empty()) {
    target = " target=\"" + ReplaceAll(Trim(attribute.after), "\"", "") + "\"";
  }
  std::string result;
  size_t from = 0;
  for (RegexMatch match = kLink.Find(text); match; match = kLink.Find(text, from)) {
    const std::string_view inner = text.substr(match.start + 2, match.length - 4);
    const size_t mark = inner.rfind('!');
    result += text.substr(from, match.start - from);
    if (mark == inner.npos) {
      result += inner;
    } else {
      result.append("<a href=\"")
          .append(EncodeTypedLink(inner.substr(mark + 1)))
          .append("\"")
          .append(target)
          .append(">");
      result.append(inner.substr(0, mark)).append("</a>");
    }
    from = match.End();
  }
  return result.append(text.substr(from));
}

void WriteText(Page& page, Node* node, std::string_view text) {
  static const Regex kCommentLine("(\\n|^)<![^>]*>");
  const std::string kept =
      page.site.document.settings.noLineComment ? kCommentLine.ReplaceAll(text, "") : std::string(text);
  const bool isInline = IsInlineNode(node);
  const bool hasParagraphs = HasParagraphs(page, node);
  if (!isInline) {
    if (hasParagraphs) page.Line(node, "<p>");
    page.At(node).paragraph = hasParagraphs;
  }
  bool isScript = false;
  for (const std::string& line : Lines(kept)) {
    if (line == "<pre>") page.isPre = true;
    if (line == "</pre>") page.isPre = false;
    isScript = isScript || StartsWithNoCase(Trim(line), "<script") || StartsWithNoCase(Trim(line), "<style");
    isScript ? page.Line(node, line) : WriteTextLine(page, node, line);
    isScript = isScript && FindNoCase(line, "</script") == line.npos && FindNoCase(line, "</style") == line.npos;
  }
  page.isPre = false;
  SetListDepth(page, node, 0, false);
  const bool goesOn = (node->NextSibling() && IsInlineNode(node->NextSibling())) ||
                      (node->FirstChild() && IsInlineNode(node->FirstChild()));
  if (isInline || goesOn) return;
  if (hasParagraphs) page.Line(node, "</p>");
  page.At(node).paragraph = false;
}

std::string MakePathLine(const Page& page, Node* node, std::string_view title) {
  Node* start = node;
  if (IsFolderNode(node)) {
    if (Node* own = FindChild(node, IsPathNode)) start = own;
  }
  std::string path;
  const Node* topmost = nullptr;
  for (const Node* each = start; each && each->Parent(); each = each->Parent()) {
    if (!IsFolderNode(each)) continue;
    topmost = each;
    const PageLink link = page.site.pages.Of(each);
    const std::string caption = EscapeTitle(link.caption);
    if (path.empty()) {
      path = caption;
    } else {
      path = LinkTo(page.file, link.page, caption) + std::string(kNext) + path;
    }
  }
  if (path.empty()) path = EscapeTitle(title);
  if (topmost && IsSyncNode(topmost)) return path;
  const std::string own = IsPathNode(start) ? GetNodeBodyText(start) : "";
  const PageSite* whole = &page.site;
  while (whole->around && whole->around->mainPage == page.site.mainPage) whole = whole->around;
  const bool hasOwn = !own.empty() || FindChild(page.site.document.tree.Root(), IsPathNode);
  if (!hasOwn && whole != &page.site && topmost) {
    return LinkTo(page.file, whole->mainPage, EscapeTitle(whole->title)) + std::string(kNext) + path;
  }
  const std::string document =
      !own.empty() ? own : GetPagePathText(start, page.file, topmost != nullptr, EscapeTitle(page.site.title));
  return document.empty() || path.empty() ? document + path : document + std::string(kNext) + path;
}
