#include "web/pages/help_project.h"

#include <algorithm>
#include <functional>
#include <iterator>

#include "base/encoding.h"
#include "base/html_source.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/glossary_places.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/option.h"
#include "web/page_names.h"
#include "web/pages/book_files.h"
#include "web/pages/page_files.h"
#include "web/pages/page_parts.h"
#include "web/pages/page_text.h"

namespace {

constexpr int kShiftJis = 1, kUtf8 = 2;
constexpr int kTopicLevels = 3;  // of an outline that are listed

struct Range {
  Node *first = nullptr, *last = nullptr;
  explicit Range(const Tree& tree) {
    const NodeRange range = GetContentNodeRange(tree);
    if (range.first > range.last) return;
    first = tree.At(range.first);
    last = tree.At(range.last);
  }
};

bool IsTopic(const Node* node, PageStyle style) {
  const bool fromLinks = style == PageStyle::HelpFromLink;
  return !IsDirectiveNode(node) && !IsTextBlockNode(node) && !IsCommentLikeNode(node) && !IsPartNode(node) &&
         !IsTransNode(node) && !IsForReaders(node) && !IsGlossaryNode(node) && !IsPathNode(node) &&
         (fromLinks ? !IsLinkTagNode(node) : IsTrunkNode(node) && !IsWrittenAsTag(node));
}

// A chapter that has an outline of its own. One with a page can stand below another, parts there are taken in.
bool IsChapterWithPage(const PageSite& site, const Node* node) {
  return site.style == PageStyle::HelpFromOutline && !site.pages.Of(node).outline.empty();
}
bool IsBook(const PageSite& site, const Node* node) {
  return (IsPatPartFuncNode(node) && !IsExcludedNode(node)) || IsChapterWithPage(site, node);
}

// Compilers look for the name as it is, readers take it for an address.
std::string LocalName(std::string_view page) {
  const std::string_view name = page.substr(0, IsUrl(page) ? 0 : PlaceInPage(page));
  std::string result;
  for (const char c : name) result += c == '%' ? "%25" : c == '#' ? "%23" : c == '?' ? "%3F" : std::string(1, c);
  return EscapeAttribute(result.append(page.substr(name.size())));
}

constexpr std::string_view kPage = "\"Local\" value=\"";

// What the run of a part has written for this book, whose pages are named from here. A part that was a book of its own
// has the same within its page.
std::string LinesOfPart(const PageSite& site, const Node* part, std::string_view extension,
                        const std::string& indent = {}) {
  const std::string name = ChangeExtension(GetNodeHeadText(part), extension), folder(FolderOf(name));
  const auto bytes = ReadFor(site.document, ResolveBeside(site.document, name));
  std::string list = TextOfFile(name, bytes.value_or("")), text;
  const size_t begin = list.find("<ul>\n"), end = list.rfind("</ul>");
  if (list.starts_with("<!DOCTYPE") && end != list.npos && begin < end) list = list.substr(begin + 5, end - begin - 5);
  for (const std::string& line : Lines(TrimRight(list))) text += indent + line + "\n";
  if (!folder.empty()) text = ReplaceAll(text, kPage, std::string(kPage) + EscapeAttribute(folder) + "/");
  return std::string(TrimRight(text));
}

// The same with the names that the project has for these pages: those that lie elsewhere are copied.
std::string EntriesOfPart(const PageSite& site, const BookFiles& files, const Node* part, std::string_view extension,
                          const std::string& indent = {}) {
  const std::string lines = LinesOfPart(site, part, extension, indent);
  std::string entries;
  size_t done = 0;
  for (size_t at = lines.find(kPage); at != lines.npos; at = lines.find(kPage, done)) {
    const size_t start = at + kPage.size(), end = std::min(lines.find('"', start), lines.size());
    const std::string written = lines.substr(start, end - start), page = DecodeHtmlEntities(written);
    const std::string name = files.NameOf(page);
    entries.append(lines, done, start - done).append(name == page ? written : LocalName(name));
    done = end;
  }
  return entries.append(lines, done);
}

class Writer {
 public:
  Writer(const PageSite& site, std::string file) : document_(site.document), file_(std::move(file)) {}
  void Line(std::string_view text) { text_.append(text).append("\n"); }
  void Entry(const std::string& indent, std::string_view name, std::string_view page, std::string_view end) {
    Line(indent + "<li> <object type=\"text/sitemap\">");
    Line(indent + "\t<param name=\"Name\" value=\"" + EscapeAttribute(name) + "\">");
    Line(indent + "\t<param name=\"Local\" value=\"" + LocalName(page) + "\">");
    Line(indent + "\t" + std::string(end));
  }
  std::string Store(int charset) { return StorePage(document_, file_, text_, charset) ? file_ : std::string(); }
  // Nothing when a letter doesn't fit: no reader of plain lines knows "&#321;".
  std::optional<std::string> StoreAs(const std::string& codePage) {
    std::string bytes;
    if (!EncodeAs(ReplaceAll(text_, "\n", "\r\n"), codePage, bytes)) return std::nullopt;
    return WriteGenerated(document_, file_, bytes, true) || IsKept(file_) ? file_ : std::string();
  }

 private:
  const Document& document_;
  std::string file_, text_;
};

void WriteSitemapHead(Writer& out) {
  for (const char* line : {"<!DOCTYPE HTML PUBLIC \"-//IETF//DTD HTML//EN\">", "<html>", "<head>",
                           "<meta name=\"GENERATOR\" content=\"QZ\">", "<!-- Sitemap 1.0 -->", "</head><body>"}) {
    out.Line(line);
  }
}

void WriteSitemapEnd(Writer& out) {
  out.Line("</ul>");
  out.Line("</body></html>");
}

// Topics below a node. The indentation is that of the list's entries; the list itself begins a tab before, in a book
// from an outline.
void WriteTopics(const PageSite& site, const BookFiles& files, Writer& out, const Node* node,
                 const std::string& indent) {
  const bool fromLinks = site.style == PageStyle::HelpFromLink;
  if (!fromLinks && node->Level() >= kTopicLevels) return;
  const std::string list = fromLinks ? indent : indent.substr(1);
  bool isOpen = false;
  const auto open = [&] {
    if (!isOpen) out.Line(list + "<ul>");
    isOpen = true;
  };
  for (const Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (fromLinks ? IsBook(site, child) : IsChapterWithPage(site, child)) {
      const std::string lines = EntriesOfPart(site, files, child, ".hhc", indent.substr(1));
      if (lines.empty()) continue;
      open();
      out.Line(lines);
    } else if (IsTopic(child, site.style)) {
      open();
      const PageLink link = GetSplitPageFileName(child);
      out.Entry(indent, link.caption, files.NameOf(link.page), "</object>");
      WriteTopics(site, files, out, child, indent + "\t");
    }
  }
  if (isOpen) out.Line(list + "</ul>");
}

std::string WriteContents(PageSite& site, const BookFiles& files, int charset) {
  const Range range(site.document.tree);
  Writer out(site, ChangeExtension(site.document.fileName, ".hhc"));
  bool isOpen = false;
  const bool isPart = site.document.role.isPart;
  const size_t count = site.document.tree.Count();
  for (const Node* node = range.first; node; node = node->NextSibling()) {
    ShowProgress({.done = site.document.tree.IndexOf(node),
                  .count = count,
                  .japanese = "ﾂﾘｰ -> .hhc... ",
                  .english = "tree -> .hhc... "});
    const bool isBook = IsBook(site, node);
    if (!isBook && !IsTopic(node, site.style)) continue;
    const std::string lines = isBook ? EntriesOfPart(site, files, node, ".hhc") : "";
    if (isBook && lines.empty()) continue;
    if (!isOpen && !isPart) {
      WriteSitemapHead(out);
      out.Line("<object type=\"text/site properties\">");
      out.Line(option::UseFolderInsteadOfBook ? "\t<param name=\"ImageType\" value=\"Folder\">"
                                              : "\t<param name=\"Window Styles\" value=\"0x800025\">");
      out.Line("</object>");
      out.Line("<ul>");
    }
    isOpen = true;
    if (isBook) {
      out.Line(lines);
      continue;
    }
    const PageLink link = GetSplitPageFileName(node);
    out.Entry("\t", link.caption, files.NameOf(link.page), "</object>");
    WriteTopics(site, files, out, node, "\t\t");
  }
  if (!isOpen) return {};
  if (!isPart) WriteSitemapEnd(out);
  return out.Store(charset);
}

// --- Index

std::string TermPage(const PageSite& site, const Node* term) {
  return site.style == PageStyle::HelpFromLink ? GetSplitPageFileName(term).page : site.pages.Of(term).page;
}

std::string WriteIndex(PageSite& site, const BookFiles& files, int charset) {
  const std::vector<Node*> terms = GlossaryTerms(site.document.tree);
  if (terms.empty()) return {};
  const bool isPart = site.document.role.isPart;
  Writer out(site, ChangeExtension(site.document.fileName, ".hhk"));
  if (!isPart) {
    WriteSitemapHead(out);
    out.Line("<ul>");
  }
  for (const Node* term : terms) out.Entry("\t", term->rec.name, files.NameOf(TermPage(site, term)), "</object></li>");
  if (!isPart) {
    const Range range(site.document.tree);
    for (const Node* node = range.first; node; node = node->NextSibling()) {
      const std::string lines = IsBook(site, node) ? EntriesOfPart(site, files, node, ".hhk") : "";
      if (!lines.empty()) out.Line(lines);
    }
    WriteSitemapEnd(out);
  }
  return out.Store(charset);
}

// --- Project

// In the order of the contents.
std::vector<Node*> TopicsOf(const PageSite& site) {
  std::vector<Node*> topics;
  const std::function<void(Node*)> add = [&](Node* first) {
    for (Node* node = first; node; node = node->NextSibling()) {
      if (!IsTopic(node, site.style) || IsChapterWithPage(site, node)) continue;
      topics.push_back(node);
      if (site.style == PageStyle::HelpFromLink || node->Level() < kTopicLevels) add(node->FirstChild());
    }
  };
  add(Range(site.document.tree).first);
  return topics;
}

const Node* FirstTopic(const PageSite& site) {
  const std::vector<Node*> topics = TopicsOf(site);
  return topics.empty() ? nullptr : topics.front();
}

std::string StartPage(const PageSite& site) {
  const Node* first = FirstTopic(site);
  return site.style == PageStyle::HelpFromLink && first ? GetSplitPageFileName(first).page : site.mainPage;
}

// All that the contents and the index name, and what the outline marks for the book alone.
std::vector<std::string> PagesOf(const PageSite& site) {
  std::vector<std::string> pages;
  if (!site.document.role.isPart) pages.push_back(StartPage(site));  // a chapter has none
  for (const Node* topic : TopicsOf(site)) pages.push_back(GetSplitPageFileName(topic).page);
  const Range range(site.document.tree);
  const Node* end = range.last ? range.last->Next() : nullptr;
  const bool fromLinks = site.style == PageStyle::HelpFromLink;
  for (const Node* node = range.first; node != end; node = node->Next()) {
    if (fromLinks && IsTransNode(node) && !IsForReaders(node)) pages.push_back(GetSplitPageFileName(node).page);
    for (const char* extension : {".hhc", ".hhk"}) {
      if (!IsBook(site, node)) break;
      for (const HtmlElement& each : ReadElements(LinesOfPart(site, node, extension))) {
        if (each.Value("name") == "Local") pages.push_back(each.Value("value"));
      }
    }
  }
  for (const Node* term : GlossaryTerms(site.document.tree)) pages.push_back(TermPage(site, term));
  return pages;
}

std::string WriteProject(PageSite& site, const BookFiles& files, bool withIndex) {
  const Document& document = site.document;
  const Node* first = FirstTopic(site);
  const std::string base = BaseNameOf(document.fileName);
  Writer out(site, ChangeExtension(document.fileName, ".hhp"));
  const PageCharset charset = FindPageCharset(document.tree.Root());
  const bool isJapanese = charset.node ? charset.index == kShiftJis : JapaneseUI();

  out.Line("[OPTIONS]");
  out.Line("Compatibility=1.1");
  out.Line("Compiled file=" + base + ".chm");
  out.Line("Contents file=" + base + ".hhc");
  out.Line("Default topic=" + files.NameOf(StartPage(site)));
  out.Line("Display compile progress=No");
  out.Line("Full-text search=Yes");
  if (withIndex) out.Line("Index file=" + base + ".hhk");
  out.Line(isJapanese ? "Language=0x411 日本語" : "Language=0x409 English (U.S.)");
  out.Line("Title=" + (first ? GetSplitPageFileName(first).caption : site.title));
  out.Line("");
  out.Line("");
  out.Line("[FILES]");
  for (const std::string& name : files.Names()) out.Line(name);
  // Readers expect the title in the character set of the language, but the compiler needs names as the disk has them.
  const bool isPlain = IsAscii(base) && std::ranges::all_of(files.Names(), IsAscii);
  std::optional<std::string> stored;
  if (isPlain && !isJapanese) stored = out.StoreAs("CP1252");
  if (isPlain && !stored) stored = out.StoreAs("CP932");
  return stored ? *stored : out.Store(kUtf8);
}

// Whose page holds the row; null for a row that is left out.
const Node* TopicAround(const Node* row, PageStyle style) {
  const Node* topic = nullptr;
  for (; row && row->Parent(); row = row->Parent()) {
    if (IsExcludedNode(row) || IsForReaders(row)) return nullptr;
    if (!topic && row->Level() <= kTopicLevels && IsTopic(row, style)) topic = row;
  }
  return topic;
}

// The places where a term stands, as links to their topics.
bool WriteTermPage(PageSite& site, const RowsOfGlossary& rows, Node* term) {
  const std::string file = TermPage(site, term);
  const std::string title = EscapeMarkup(term->rec.name);
  const std::string charset = site.document.settings.charset == 2   ? "utf-8"
                              : site.document.settings.charset == 0 ? "iso-8859-1"
                                                                    : "Shift_JIS";
  Writer out(site, file);
  out.Line("<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Strict//EN\">");
  out.Line("<html>\n<head>");
  out.Line("<meta http-equiv=\"content-type\" content=\"text/html;charset=" + charset + "\" />");
  out.Line("<title>" + title + "</title>\n</head>\n<body>\n<h1>" + title + "</h1>");
  if (const std::string text = DecodeLineBreaks(GetNodeBodyText(term)); !text.empty())
    out.Line("<p>\n" + EscapePlainText(text) + "\n</p>");
  std::string places;
  for (const Node* each = term->FirstChild(); each; each = each->NextSibling()) {
    const Node* topic = TopicAround(rows.Of(each), site.style);
    if (!topic) continue;
    const PageLink link = GetSplitPageFileName(topic);
    const std::string place = "<li>" + LinkTo(file, link.page, EscapeMarkup(link.caption)) + "</li>\n";
    if (!Contains(places, place)) places += place;
  }
  if (!places.empty()) out.Line("<ul>\n" + places + "</ul>");
  out.Line("</body>\n</html>");
  return !out.Store(site.document.settings.charset).empty();
}

}  // namespace

HelpProject WriteHelpProject(PageSite& site) {
  const int charset = FindPageCharset(site.document.tree.Root()).index;
  const BookFiles files(site.document, PagesOf(site));
  std::ranges::copy(files.Missing(), std::back_inserter(site.missing));
  HelpProject project;
  project.index = WriteIndex(site, files, charset);
  if (!site.document.role.isPart) project.project = WriteProject(site, files, !project.index.empty());
  project.contents = WriteContents(site, files, charset);
  return project;
}

bool WriteTopicPages(PageSite& site) {
  for (Node* topic : TopicsOf(site)) {
    const PageLink link = GetSplitPageFileName(topic);
    if (!WritePageFile(site, topic, link.page, link.caption, true)) return false;
  }
  const Range range(site.document.tree);
  const Node* const end = range.last ? range.last->Next() : nullptr;
  for (const Node* node = range.first; node != end; node = node->Next()) {
    const bool isBook = node->Level() == 1 ? IsBook(site, node) : IsChapterWithPage(site, node);
    if (isBook && !WriteBookOfOutline(site, node)) return false;
  }
  const RowsOfGlossary rows(site.document.tree);
  return std::ranges::all_of(GlossaryTerms(site.document.tree),
                             [&](Node* term) { return WriteTermPage(site, rows, term); });
}
