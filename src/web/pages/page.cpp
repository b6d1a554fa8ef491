#include "web/pages/page.h"

#include <algorithm>
#include <utility>

#include "base/encoding.h"
#include "base/html_tags.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "document/document_title.h"
#include "outline/description.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/navigation.h"
#include "outline/node_files.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/placeholders.h"
#include "outline/setting_nodes.h"
#include "platform/messages.h"
#include "settings/option.h"
#include "srcgen/driver.h"
#include "srcgen/generator.h"
#include "srcgen/node_comments.h"
#include "srcgen/style_sheet_generator.h"
#include "web/pages/page_nodes.h"
#include "web/pages/page_text.h"

namespace {

constexpr std::string_view kCharsets[] = {"iso-8859-1", "Shift_JIS", "utf-8"};
constexpr int kUtf8 = 2;

std::string_view CharsetName(int index) { return index <= kUtf8 ? kCharsets[index] : kCharsets[JapaneseUI() ? 1 : 0]; }

int CharsetIndex(std::string_view name) {
  for (int i = 0; i <= kUtf8; ++i) {
    if (EqualsNoCase(name, kCharsets[i])) return i;
  }
  return kUtf8 + 1;
}

void WriteMarkup(Page& page, Node* node) {
  const std::string text = MarkupOf(page.site, node);
  if (!text.empty()) page.Line(nullptr, TrimRight(text));
}

void WriteStyleSheetLinks(Page& page) {
  const PageSite* site = &page.site;
  std::string sheet = FindCssForNode(page.node);
  for (; sheet.empty() && site->around; sheet = FindCssForNode(site->document.tree.Root())) site = site->around;
  if (sheet.empty()) return;
  const auto fromPage = [&](const std::string& name) {
    return RelativeLink(page.file, ResolveBeside(site->document, name));
  };
  page.Line(nullptr, "<meta http-equiv=\"content-style-type\" content=\"text/css\" />");
  page.Line(nullptr, "<link rel=\"stylesheet\" type=\"text/css\" href=\"" + fromPage(sheet) + "\" />");
  if (IsFuncOrVirtualNode(page.node)) {
    const Node* end = page.node->NextOutside();
    const std::string known = "href=\"" + fromPage(sheet) + "\"";  // which a page that was taken in may have, too
    for (const std::string_view name : {"link", "meta"}) {
      for (Node* node = page.node; node != end; node = node->Next()) {
        const bool isOther = node != page.charset.node && !Contains(AttributesOf(node), known);
        if (node->rec.name == name && IsWrittenAsTag(node) && isOther) WriteMarkup(page, node);
      }
    }
  }
  const Node* owner = page.node;
  while (owner && !FindChild(owner, IsStyleSheetPartNode)) owner = owner->Parent();
  if (!owner || !option::GenAlternativeStyleSheet) return;
  std::vector<std::string> sheets;
  for (const Node* node = owner->FirstChild(); node; node = node->NextSibling()) {
    if (const auto file = StyleSheetPartFileOf(node)) sheets.push_back(*file);
  }
  for (const std::string& each : sheets) {
    if (sheets.size() < 2) break;
    page.Line(nullptr, "<link rel=\"alternative stylesheet\" type=\"text/css\" href=\"" + fromPage(each) +
                           "\" title=\"" + std::string(WithoutExtension(each)) + "\" />");
  }
}

// In any case.
Node* ChildNamed(const Node* node, std::string_view name) {
  return FindChild(node, [&](const Node* child) { return IsElementNamed(child, name); });
}

void WriteHead(Page& page, const std::string& title) {
  Node* own = FindChild(page.node, [](const Node* child) {
    const std::string head = IsPartNode(child) ? GetNodeHeadText(child) : std::string();
    return IsHeadNode(child) || head == "head.pat" || head == "_head";
  });
  if (own) return WriteMarkup(page, own);
  page.Line(nullptr, "<head>");
  if (page.charset.isElement) {
    WriteMarkup(page, page.charset.node);
  } else {
    page.Line(nullptr, "<meta http-equiv=\"content-type\" content=\"text/html;charset=" +
                           std::string(CharsetName(page.charset.index)) + "\" />");
  }
  if (Node* element = ChildNamed(page.node, "title")) {
    WriteMarkup(page, element);
  } else if (!title.empty()) {
    page.Line(nullptr, "<title>" + EscapeMarkup(WithoutTags(title)) + "</title>");
  }
  WriteStyleSheetLinks(page);
  Node* script =
      FindChild(page.node, [](const Node* child) { return IsElementNamed(child, "script") || IsPhpBlockNode(child); });
  if (script) WriteMarkup(page, script);
  page.Line(nullptr, "</head>");
}

// Of a "_header" or "_footer": its source, else its text.
std::string TextOf(PageSite& site, Node* node) {
  if (!node) return {};
  if (!node->HasChildren()) return ExpandMacros(site.document, DecodeLineBreaks(GetNodeBodyText(node)));
  ScopedCapture capture(site.run.out);
  GenerateNodeRange(site.run, node->FirstChild(), node->LastDescendant(), node->Level());
  return std::string(TrimRight(capture.Take()));
}

void WritePathLine(Page& page, const std::string& title, bool hasOwnBody, bool isSubPage) {
  if (ChildNamed(page.site.document.tree.Root(), "frameset") || page.site.document.settings.noBreadcrumbing ||
      !IsFolderPageNode(page.node)) {
    return;
  }
  const std::string path = MakePathLine(page, page.node, title);
  if (path.empty()) return;
  const std::string line = "<div class=\"path\">" + path + "</div>";
  if (isSubPage && hasOwnBody) {
    page.path = line;
  } else {
    page.Line(nullptr, line);
  }
}

// What the document says of itself, above its own page.
void WriteDescription(Page& page, const std::string& title) {
  PageSite& site = page.site;
  Node* root = page.node;
  if (!site.byCommand) return;
  if (option::OutTitleForHtml && !title.empty()) {
    page.Line(root,
              "<" + std::string(site.Tag(1)) + ">" + EscapeTitle(title) + "</" + std::string(site.EndTag(1)) + ">");
    if (!site.description.empty()) page.Line(root, "<pre>\n" + EscapeCode(site.description) + "\n</pre>");
  }
  if (!option::OutFileCommentForHtml) return;
  const std::string comment = ComposeNodeComment(root).value_or("");
  const std::string text = EscapeCode(TrimRight(SplitAt(comment, "\n\n").before));
  if (!text.empty()) page.Line(root, "<pre class=\"prog\">\n" + text + "\n</pre>");
}

int BaseLevelOf(const Page& page) {
  const Node* node = page.node;
  if (option::OutputLevelFromFolder) return 0;
  if (!node->Parent() || page.site.document.role.isPart || page.site.style == PageStyle::HelpFromOutline)
    return page.site.baseLevel;
  return GetNodeOutputLevel(node) - (IsFolderPageNode(node) ? 1 : 0) - (IsWrittenAsTag(node) ? 1 : 0);
}

// A picture that was dropped on the row of a topic stands behind that, and belongs to its text.
bool WriteWhatGoesOn(Page& page) {
  bool whole = true;
  for (Node* next = page.node->NextSibling(); next && IsInlineNode(next); next = next->NextSibling()) {
    whole = WriteNode(page, next) && whole;
  }
  if (std::exchange(page.At(page.node).paragraph, false)) page.Line(nullptr, "</p>");
  return whole;
}

}  // namespace

PageSite::PageSite(Document& document, bool ownCommand, const PageNames::Taken& taken)
    : document(document),
      title(GetTreeTitle(document)),
      description(GetDocumentDescription(document.tree).rest),
      mainPage(ChangeExtension(document.fileName, ".html")),
      style(document.pageStyle),
      byCommand(ownCommand),
      run(document, Target::Page),
      pages(document, taken) {
  run.isNumberedOutline = IsNumberedOutlineTree(document.tree);
  FindHeadingTags();
}

// Those that the style sheet knows come first.
void PageSite::FindHeadingTags() {
  const Node* sheet = FindCssPartNode(document.tree.Root());
  const std::array<bool, 10> styled = sheet ? FindStyledHeadings(sheet) : std::array<bool, 10>{};
  size_t next = style == PageStyle::Html && option::UseH2AsBaseForHtml ? 1 : 0, level = 0;
  for (size_t i = 0; i < styled.size(); ++i) {
    if (!styled[i]) continue;
    tags[level++] = kHeadingTags[i];
    next = i + 1;
  }
  for (; level < tags.size(); ++next) tags[level++] = kHeadingTags[std::min(next, tags.size() - 1)];
  for (size_t i = 0; i < tags.size(); ++i) endTags[i] = SplitAt(tags[i], " ").before;
}

PageCharset FindPageCharset(const Node* node) {
  const int usual = DocumentOf(node).settings.charset;
  for (; node; node = node->Parent()) {
    for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
      if (IsCharsetNode(child)) return {child, CharsetIndex(GetNodeHeadText(child)), false};
      if (!IsElementNamed(child, "meta")) continue;
      const std::string head = GetNodeHeadText(child);
      if (FindNoCase(head, "content-type") != head.npos) return {child, CharsetIndex(NamedCharset(head)), true};
    }
  }
  return {.index = usual};
}

std::vector<std::string> DocumentTypeLines(const Document& document, const PageCharset& charset) {
  if (const Node* own = ChildNamed(document.tree.Root(), "!doctype")) {
    return {"<!DOCTYPE " + GetNodeHeadText(own) + ">"};
  }
  if (option::GenXHTML) {
    const std::string name(CharsetName(charset.index));
    return {"<?xml version=\"1.0\" encoding=\"" + name + "\" ?>",
            "<!DOCTYPE html PUBLIC \"-//W3C//DTD XHTML 1.0 Strict//EN\" "
            "\"http://www.w3.org/TR/xhtml1/DTD/xhtml1-strict.dtd\">"};
  }
  if (option::GenDOCTYPE) return {"<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Strict//EN\">"};
  return {};
}

std::string MarkupOf(PageSite& site, Node* node) {
  RunScope scope(site.run, kHTML);
  if (!site.run.generator) return {};
  ScopedCapture capture(site.run.out);
  site.run.baseLevel = node->Level() - 1;
  const bool isAlone = NodeNamed{"_part"}(node) && node->HasChildren();
  site.run.generator->GenerateNodes(site.run, node, isAlone ? node : node->LastDescendant());
  return capture.Take();
}

bool WritePage(Page& page, const std::string& title, bool isSubPage) {
  const bool isPart = page.site.document.role.isPart && !page.node->Parent();  // which another page takes in
  const bool hasOwnBody = ChildNamed(page.node, "body") || ChildNamed(page.node, "frameset");
  page.charset = FindPageCharset(page.node);
  if (!isPart) {
    for (const std::string& line : DocumentTypeLines(page.site.document, page.charset)) page.Line(nullptr, line);
    page.Line(nullptr, "<html>");
    WriteHead(page, title);
    if (!hasOwnBody) page.Line(nullptr, "<body>");
  }
  const HeaderAndFooter around = FindHeaderAndFooter(page.node);
  page.header = TextOf(page.site, around.header);
  const std::string footer = TextOf(page.site, around.footer);
  if (!hasOwnBody && !page.header.empty()) page.Line(around.header, page.header);
  if (!isPart) WritePathLine(page, title, hasOwnBody, isSubPage);
  if (!isPart && !page.node->Parent()) WriteDescription(page, title);

  page.baseLevel = BaseLevelOf(page);
  bool whole = WriteNode(page, page.node);
  if (isSubPage && page.site.style == PageStyle::HelpFromOutline) whole = WriteWhatGoesOn(page) && whole;
  if (page.itemTable) page.Line(nullptr, "</table>");
  if (!footer.empty()) page.Line(around.footer, footer);
  if (!isPart) {
    if (!hasOwnBody) page.Line(nullptr, "</body>");
    page.Line(nullptr, "</html>");
  }
  page.node->rec.srcFirstLine = 1;
  page.node->rec.srcLastLine = page.site.run.out.HighestNodeLine();
  return whole;
}
