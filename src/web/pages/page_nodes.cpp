#include "web/pages/page_nodes.h"

#include <utility>

#include "base/html_elements.h"
#include "base/paths.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "base/words.h"
#include "editing/convert/text_nodes.h"
#include "outline/captions.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/label.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/placeholders.h"
#include "outline/trust.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "srcgen/node_comments.h"
#include "srcgen/tag_attributes.h"
#include "web/pages/file_facts.h"
#include "web/pages/headings.h"
#include "web/pages/page_parts.h"
#include "web/pages/page_text.h"

namespace {

constexpr std::string_view kBlankLine = " CRLF  CRLF ";

// A star marks a link that the outline has twice.
std::string NameOf(const Node* element) { return std::string(StripTrailingStar(element->rec.name)); }
bool IsNamed(const Node* node, std::string_view name) { return IsElementNamed(node, name); }
bool HasPart(const Node* node) {
  return (IsPartNode(node) && !GetNodeHeadText(node).empty()) || IsProgNode(node) || IsTestProgNode(node);
}
// Whose lines are numbered.
bool HoldsCodeLines(const Page& page, const Node* node) {
  return page.site.run.isNumberedOutline && IsNumeric(node->rec.name);
}

void WriteLastUpdate(Page& page, Node* node) {
  const std::string head = GetNodeHeadText(node);
  const std::string date = Trim(head).empty() ? DateAndTime(Now()) : std::string(Trim(head));
  page.Line(node, "<div class=\"lastupdate\">Last update: " + date + "</div>");
}

void EndItemTable(Page& page) {
  if (page.itemTable) page.Line(nullptr, "</table>");
  page.itemTable = false;
}

void WriteItemRow(Page& page, Node* node) {
  if (!page.itemTable) page.Line(nullptr, "<table>");
  page.itemTable = true;
  page.Line(node, "<tr>");
  for (Node* cell = node->FirstChild(); cell; cell = cell->NextSibling()) {
    page.Line(cell, "<td>" + EscapeTitle(TextSaysTitle(cell) ? GetNodeBodyFirstLine(cell) : cell->rec.name) + "</td>");
  }
  page.Line(node, "</tr>");
}

// What a browser would show before the table: a picture that was dropped on a cell stands behind that.
bool NeedsCell(const Node* node) {
  const bool isWritten = IsTrunkNode(node) && !IsExcludedNode(node) && !IsCommentLikeNode(node) && !IsForReaders(node);
  return isWritten && IsNamed(node->Parent(), "tr") &&
         (HasPart(node) || !(IsWrittenAsTag(node) || IsDirectiveNode(node)));
}

bool WriteChild(Page& page, Node* node) {
  if (!NeedsCell(node)) return WriteNode(page, node);
  page.Line(nullptr, "<td>");
  const bool whole = WriteNode(page, node);
  if (std::exchange(page.At(node).paragraph, false)) page.Line(nullptr, "</p>");
  page.Line(nullptr, "</td>");
  return whole;
}

bool WriteChildren(Page& page, Node* node, size_t skip) {
  if (node->rec.name == "body" && !page.path.empty()) {
    page.Line(nullptr, page.path);
    page.path.clear();
  }
  if (!node->HasChildren()) return true;
  page.At(node->FirstChild()) = {};
  for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (skip > 0) {
      --skip;
    } else if (!WriteChild(page, child)) {
      return false;
    }
  }
  if (page.At(node->FirstChild()).paragraph) page.Line(nullptr, "</p>");
  return true;
}

bool WritePart(Page& page, Node* node) {
  const std::string head = GetNodeHeadText(node);
  if (head == "head.pat" || head == "_head") return true;
  const PartHtml part = RenderPart(page, node);
  if (part.file.empty()) {
    if (!part.text.empty()) page.Line(node, part.text);
    if (const std::string caption = CaptionOf(node); !caption.empty()) {
      WriteText(page, node, IsInlineNode(node) ? "<br/>" + caption : caption);
    }
    return part.taken == std::string::npos || WriteChildren(page, node, part.taken);
  }
  std::optional<std::string> text = PageOfOutline(page, node, part.file);
  if (!text) {
    // A text that was dropped on the outline stands below the row with its name.
    const bool isThere = FileExists(part.file);
    if (!isThere && node->HasChildren() && HasExtension(head, ".txt")) return WriteChildren(page, node, 0);
    if (!isThere) page.site.missing.push_back(part.file);
    if (!isThere || !MayRead(page.site.document, part.file)) return true;
    const auto bytes = ReadFile(part.file);
    if (!bytes) {
      page.site.messages.push_back(Say(part.file + " は開けません", "can not open " + part.file));
      return false;
    }
    text = TextOfFile(part.file, *bytes);
  }
  const std::string content = ContentOfPart(node, part.file, *text, page.file, page.site.KnowsPages());
  for (const std::string& line : Lines(content)) page.Line(node, line);
  return true;
}

void WriteFolderLink(Page& page, Node* node) {
  const std::string link =
      LinkTo(page.file, page.site.pages.Of(node).page, NumberedTitle(page, node, EscapeTitle(node->rec.name)));
  const Node* parent = node->Parent();
  const int level = HeadingLevel(page, node);
  if (NodeNamed{"ol"}(parent) || NodeNamed{"ul"}(parent)) {
    page.Line(nullptr, "<li>" + link + "</li>");
  } else if (IsDivNode(node)) {
    page.Line(nullptr, "<div>" + link + "</div>");
  } else {
    page.Line(nullptr,
              "<" + std::string(page.site.Tag(level)) + ">" + link + "</" + std::string(page.site.EndTag(level)) + ">");
  }
}

// --- Texts

bool IsPreformatted(const Page& page, const Node* node, std::string_view text) {
  const bool bySign =
      IsConstNode(node) && (page.site.style == PageStyle::Html || page.site.style == PageStyle::HelpFromOutline);
  return bySign || text.starts_with('>');
}

void WriteNodeText(Page& page, Node* node, const std::string& text) {
  page.isPre = IsPreformatted(page, node, text);
  const std::string_view edge = Contains(text, "\n") ? "\n" : "";
  WriteText(page, node, page.isPre ? "<pre>" + std::string(edge).append(text).append(edge) + "</pre>" : text);
}

std::string CommentOf(const Node* node) {
  const std::string text = ComposeNodeComment(node).value_or("");
  return IsPlainText(node) ? EscapeWords(text) : EscapePlainText(text);
}

void SplitTitleFromText(std::string& title, std::string& text) {
  if (title != "_" && !title.ends_with(" _")) return;
  std::string encoded = EncodeLineBreaks(text);
  if (ExpandUnderscoreTitle(title, encoded)) text = DecodeLineBreaks(encoded);
}

// --- Elements

void WriteBodyStart(Page& page) {
  if (!page.header.empty()) page.Line(nullptr, page.header);
}

std::string CellText(const std::string& body, const Node* node) {
  const bool breaks = DocumentOf(node).settings.noParagraph || (IsTextNode(node) && IsArgumentNode(node));
  return DecodeLineBreaks(ReplaceAll(body, kBlankLine, breaks ? "<br/>" : "</p><p>"));
}

// A picture with a link inside is written the other way round, and each takes its file from its own body.
std::string LinkedPicture(Page& page, Node* picture, Node* link) {
  const auto element = [&](Node* node, std::string_view attribute) {
    std::string text = "<" + NameOf(node);
    const std::string attributes = MakeTagAttributes(page.site.run, node).text, body = GetNodeBodyText(node);
    if (!attributes.empty()) text += " " + attributes;
    if (const std::string file = ResolveBeside(page.site.document, body); !body.empty() && FileExists(file)) {
      text += " " + std::string(attribute) + "=\"" + RelativeLink(page.file, file) + "\"";
    }
    return text + ">";
  };
  return element(link, "href") + element(picture, "src") + "</" + NameOf(picture) + "></" + NameOf(link) + ">";
}

bool WriteElement(Page& page, Node* node) {
  const std::string tag = NameOf(node), name = LowerCase(tag);
  const Node* parent = node->Parent();
  if (name == "!doctype" || (name == "head" && !IsPartNode(parent)) || (name == "link" && !IsHeadNode(parent))) {
    return true;
  }
  // Of a whole page that was taken in stands here what its body holds.
  if (name == "html" || (name == "body" && IsNamed(parent, "html"))) return WriteChildren(page, node, 0);
  const std::string attributes = MakeTagAttributes(page.site.run, node).text;
  const std::string body = GetNodeBodyText(node);
  const std::string start = "<" + tag + (attributes.empty() ? "" : " " + attributes) + ">";
  const std::string end = "</" + tag + ">";
  Node* only = node->FirstChild() == node->LastChild() ? node->FirstChild() : nullptr;
  if (name == "a" && only && IsNamed(only, "img") && body.empty() && GetNodeBodyText(only).empty()) {
    page.Line(node, start + std::string(TrimRight(MarkupOf(page.site, only))) + end);
    return true;
  }
  if (name == "img" && only && IsNamed(only, "a")) {
    page.Line(node, LinkedPicture(page, node, only));
    return true;
  }
  const bool isCell = name == "td";
  const std::string text = EscapePlainText(isCell ? CellText(body, node) : DecodeLineBreaks(body));
  page.Line(node, start + (isCell && !text.empty() ? "<p>" : "") + text);
  if (name == "body") WriteBodyStart(page);
  if (name == "frame") return true;
  const bool whole = WriteChildren(page, node, 0);
  if (!IsHtmlElement(name, HtmlTrait::Empty)) page.Line(nullptr, (isCell && !text.empty() ? "</p>" : "") + end);
  return whole;
}

// --- Leaves

bool IsLeafElement(const Page& page, const Node* node) {
  if (IsCommentLikeNode(node) || IsTextBlockNode(node) || !IsWrittenAsTag(node) || IsNamed(node, "!doctype")) {
    return false;
  }
  const bool inHead = IsHeadNode(node->Parent());
  if (IsNamed(node, "head")) return IsPartNode(node->Parent());
  if (IsNamed(node, "link") || IsNamed(node, "meta") || IsNamed(node, "title")) return inHead;
  return page.charset.node != node;
}

void WriteLeafElement(Page& page, Node* node) {
  const std::string name = NameOf(node), head = GetNodeHeadText(node);
  std::string body = GetNodeBodyText(node);
  if (IsNamed(node, "td")) {
    const bool hasBlankLine = Contains(body, kBlankLine);
    body = CellText(body, node);
    if (hasBlankLine || (!body.empty() && !IsInlineNode(node))) body = "<p>" + body + "</p>";
  } else {
    body = DecodeLineBreaks(body);
  }
  body = EscapePlainText(body);
  const std::string source = ExtractSrcOrHrefValue(head);
  const std::string target = LinkedFileOf(page, source);
  if (IsNamed(node, "a") && (IsThrowsNode(node) || Contains(body, kSizeMark))) {
    body = WithFileSize(page.site, body, target);
  }
  const bool isDiv = IsDivNode(node);
  const bool endsItself = name.ends_with('/') || IsNamed(node, "br");  // a browser takes "</br>" for another one
  std::string line = (isDiv ? "<div><" : "<") + name + (head.empty() ? "" : " " + std::string(Trim(head))) + ">" +
                     body + (endsItself ? "" : "</" + name + ">") + (isDiv ? "</div>" : "");
  if (IsFinalNode(node)) line = WithFileDate(page.site, line, target);
  page.Line(node, ExpandMacros(page.site.document, line));
}

void WriteTextBlock(Page& page, Node* node) {
  const std::string comment = CommentOf(node);
  if (comment.empty()) {
    const std::string output = Programs().run ? Programs().run(node) : std::string();
    if (!Trim(output).empty()) page.Line(node, TrimRight(output));
    return;
  }
  if (IsPreformatted(page, node, comment)) return page.Line(node, "<pre>" + comment + "</pre>");
  if (IsDivNode(node)) return page.Line(node, "<div>" + comment + "</div>");
  const std::string text = AddPermalink(page, node, comment);
  if (Programs().filter) {
    const std::string filtered =
        Programs().filter(node, BracketLinksToAnchors(text, page.site.document.settings.linkTargetAttribute));
    if (!filtered.empty()) return page.Line(node, filtered);
  }
  WriteText(page, node, text);
}

void WriteComment(Page& page, Node* node) {
  const std::string text = ReplaceAll(ComposeNodeComment(node).value_or(""), "--", "- -");
  if (!Contains(text, "\n")) return page.Line(node, "<!-- " + text + " -->");
  page.Line(node, "<!--");
  page.Line(node, text);
  page.Line(node, "-->");
}

// The text of what a node numbered "1" holds is code.
void WriteCode(Page& page, Node* node) {
  const std::string text = EscapeCode(DecodeLineBreaks(GetNodeBodyText(node)));
  page.Line(node, "<pre class=\"prog\">\n" + ReplaceAll(TrimRight(text), "\n", "<br/>") + "\n</pre>");
}

void WriteLeaf(Page& page, Node* node) {
  page.wrapper.clear();
  if (IsExcludedNode(node) || IsFolderNode(node) || EqualsNoCase(node->rec.name, "!doctype")) return;
  if (IsPathNode(node)) {
    if (!IsFolderNode(node->Parent())) {
      const std::string path = MakePathLine(page, node, page.site.title);
      page.Line(node, "<div class=\"path\">" + path + "</div>");
    }
    return;
  }
  if (node->rec.name == "_") return WriteComment(page, node);
  if (IsTextBlockNode(node)) return WriteTextBlock(page, node);
  if (IsLeafElement(page, node)) return WriteLeafElement(page, node);
  if (IsWrittenAsTag(node)) return;  // what belongs to the head of the page

  const auto comment = [&] { return node->rec.name == "_url" ? "" : ComposeNodeComment(node).value_or(""); };
  std::string title = node->rec.name, text;
  const bool takesTitle = title.ends_with('_');
  if (takesTitle) SplitTitleFromText(title, text = comment());
  std::string line = MakeHeading(page, node, title);
  text = EscapePlainText(takesTitle ? text : comment());  // which may have got its time just now
  if (title.starts_with("<a ") || title.starts_with("<img ")) {
    const std::string target = LinkedFileOf(page, ExtractSrcOrHrefValue(title));
    if (IsThrowsNode(node) || Contains(line, kSizeMark)) line = WithFileSize(page.site, line, target);
    if (IsFinalNode(node)) line = WithFileDate(page.site, line, target);
  }
  if (!line.empty()) page.Line(node, line);
  if (Trim(text).empty()) return;
  if (HoldsCodeLines(page, node->Parent())) return WriteCode(page, node);
  if (IsClassNode(node)) text = "<strike>" + text + "</strike>";
  text = WrapItemText(page.wrapper, text);
  if (IsPreformatted(page, node, text)) return page.Line(node, "<pre>" + text + "</pre>");
  if (IsDivNode(node)) return page.Line(node, "<div>" + text + "</div>");
  WriteText(page, node, AddPermalink(page, node, text));
}

// --- Headings with something below them

// Parts and texts that go on within the paragraph of their parent; gives their number.
size_t TakeInlineParts(Page& page, Node* node, std::string& text) {
  size_t count = 0;
  bool behindPart = false;
  for (Node* child = node->FirstChild(); child; child = child->NextSibling(), ++count) {
    const std::string file = GetNodeHeadText(child);
    const bool hasWords = child->HasChildren() && IsFilmOrDrawing(file);  // which stand behind it
    const bool isPart = HasPart(child) && IsInlineNode(child) && !IsImageFileName(file) && !hasWords;
    if (isPart) {
      text += RenderInlinePart(page, child);
    } else if (IsTextBlockNode(child) && behindPart) {
      text += "<p>" + EscapeCode(ComposeNodeComment(child).value_or(""));
    } else {
      break;
    }
    behindPart = isPart;
  }
  return count;
}

// Of rows that were split from those above. It can have words of its own, and no title.
bool IsGroup(const Node* node) { return node->rec.name == "_continued" && node->HasChildren(); }

bool WriteHeadingAndChildren(Page& page, Node* node) {
  const bool hasHeading = node->Parent() && (!IsFolderNode(node) || IsFolderPageNode(node));
  if (!hasHeading) return WriteChildren(page, node, 0);
  const bool hasTitle = !IsTextBlockNode(node) && !IsGroup(node), isLink = hasTitle && IsUrlBodyNode(node);
  std::string title = hasTitle ? node->rec.name : "";
  std::string text = isLink || HoldsCodeLines(page, node) ? "" : ComposeNodeComment(node).value_or("");
  if (!text.empty()) SplitTitleFromText(title, text);
  std::string heading;
  if (isLink) {
    heading = MakeHeadingLink(page, node);
  } else if (title != "_") {
    heading = MakeHeading(page, node, title);
  }
  size_t taken = 0;
  if (text.empty()) {
    if (!heading.empty() && !page.path.empty()) {
      page.path += "\n" + heading;
    } else if (!heading.empty()) {
      page.Line(node, heading);
    }
  } else {
    text = IsPlainText(node) ? EscapeWords(text) : EscapePlainText(text);
    if (!HasPart(node) && !IsForReaders(node)) taken = TakeInlineParts(page, node, text);
    if (!heading.empty()) page.Line(node, heading);
    WriteNodeText(page, node, AddPermalink(page, node, WrapItemText(page.wrapper, text)));
  }
  const bool whole = WriteChildren(page, node, taken);
  // The paragraph went on into what stands below.
  Page::Level& level = page.At(node);
  if (level.paragraph && !(node->NextSibling() && IsInlineNode(node->NextSibling()))) {
    page.Line(nullptr, "</p>");
    level.paragraph = false;
  }
  return whole;
}

bool WriteOneNode(Page& page, Node* node) {
  if (IsExcludedNode(node)) return true;
  page.wrapper.clear();
  if (IsImageFrameNode(node)) return true;
  if (IsLastUpdateNode(node)) return EndItemTable(page), WriteLastUpdate(page, node), true;
  if (page.site.style == PageStyle::Label && IsTextNode(node)) return true;
  if ((IsDirectiveNode(node) || IsForReaders(node)) && node->rec.name != "_") return true;
  if (IsItemNode(node)) return WriteItemRow(page, node), true;
  EndItemTable(page);
  if (IsGroup(node)) return WriteHeadingAndChildren(page, node);
  if (IsCategoryNode(node)) {
    page.Line(node, MakeHeading(page, node, node->rec.name));
    return WriteChildren(page, node, 0);
  }
  if (HasPart(node)) return WritePart(page, node);
  if (IsFolderNode(node) && node != page.node) return WriteFolderLink(page, node), true;
  const bool isScript = IsEmbeddedScriptNode(node);
  if (isScript && (node->Level() == 1 || IsFolderNode(node->Parent()))) return true;
  if (HoldsSourceLines(node)) {  // of a page or a program that was taken in
    const bool isMarkup = !IsProgrammingLanguage(GetTreeLanguage(node)) && BeginsElement(Trim(GetNodeBodyText(node)));
    if (isMarkup) return page.Line(node, TrimRight(MarkupOf(page.site, node))), true;
    WriteText(page, node, CommentOf(node));
    return WriteChildren(page, node, 0);
  }
  if (!node->HasChildren() && node != page.node) {
    if (!node->Parent() || !IsTrunkNode(node)) return true;
    if (IsUrlBodyNode(node) && !IsWrittenAsTag(node) && !IsTextBlockNode(node)) {
      return page.Line(node, MakeHeadingLink(page, node)), true;
    }
    return WriteLeaf(page, node), true;
  }
  if (IsCommentLikeNode(node) || IsGlossaryNode(node) || NodeNamed{"_part"}(node)) return true;
  if (isScript) return page.Line(node, TrimRight(MarkupOf(page.site, node))), true;
  if (IsWrittenAsTag(node) && page.charset.node != node) return WriteElement(page, node);
  return WriteHeadingAndChildren(page, node);
}

}  // namespace

bool WriteNode(Page& page, Node* node) {
  const bool whole = WriteOneNode(page, node);
  if (page.openEntry == node) {
    page.Line(node, "</div>");
    page.openEntry = nullptr;
  }
  return whole;
}
