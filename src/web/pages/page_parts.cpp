#include "web/pages/page_parts.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>

#include "base/at_start.h"
#include "base/html_source.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "diagram/diagram_file.h"
#include "outline/captions.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/navigation.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/setting_nodes.h"
#include "outline/styles.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "srcgen/driver.h"
#include "srcgen/node_comments.h"
#include "srcgen/output_files.h"
#include "srcgen/part_files.h"
#include "srcgen/part_source.h"
#include "srcgen/tag_attributes.h"
#include "web/pages/file_facts.h"
#include "web/pages/help_project.h"
#include "web/pages/page_files.h"
#include "web/pages/page_text.h"

namespace {

constexpr ExtensionSet IsPageFile{".htm", ".html", ".shtml", ".smil", ".svg", ".xml", ".xsl"};
constexpr ExtensionSet IsOtherDocument{".pat", ".txt"};

// The attribute children alone: the head of a part names its file.
std::string AttributesOf(Page& page, Node* node) {
  const std::string text = MakeTagAttributes(page.site.run, node).text;
  return text.empty() ? text : " " + text;
}

// A file is named from the document's folder on; what is none may be a link already.
std::string SourceIn(const Page& page, const std::string& name) {
  const std::string file = IsUrl(name) ? std::string() : ResolveBeside(page.site.document, name);
  return FileExists(file) ? RelativeLink(page.file, file) : ReplaceAll(name, "\"", "%22");
}

std::string WithSize(std::string attributes, int width, int height) {
  if (!Contains(attributes, "width=")) attributes += " width=\"" + std::to_string(width) + "\"";
  if (!Contains(attributes, "height=")) attributes += " height=\"" + std::to_string(height) + "\"";
  return attributes;
}

std::string Embed(const Node* node, const std::string& file, const std::string& attributes) {
  const std::string element = "<embed src=\"" + file + "\"" + attributes + "></embed>";
  return IsInlineNode(node) ? element : "<p>" + element + "</p>";
}

// Words below a picture are none.
bool IsAddress(const Page& page, const std::string& text) {
  const bool isWord = text.find_first_of(" \t\n") == text.npos;
  return !text.empty() &&
         ((isWord && text.find_first_of("./#:") != text.npos) || FileExists(ResolveBeside(page.site.document, text)));
}

PartHtml MakeImage(Page& page, Node* node, std::string source) {
  const std::string own = PictureNoteOf(node).attributes;
  if (!page.site.document.settings.baseImageUrl.empty())
    source = JoinUrl(page.site.document.settings.baseImageUrl, source);
  std::string image = "<img src=\"" + source + "\"" + AttributesOf(page, node) + (own.empty() ? "" : " " + own) + "/>";
  const Node* child = node->FirstChild();
  while (child && IsOutNode(child)) child = child->NextSibling();
  const std::string link = child ? GetNodeHeadText(child) : std::string();
  const size_t taken = IsAddress(page, link) ? child->SiblingIndex() + 1 : 0;
  if (taken > 0) image = "<a href=\"" + SourceIn(page, link) + "\">" + image + "</a>";
  if (!page.site.document.settings.dropDownShadowClass.empty()) {
    image = "<div class=\"" + page.site.document.settings.dropDownShadowClass + "\">" + image + "</div>";
  }
  const bool isParagraph = !IsInlineNode(node) && child && IsPartNode(child);
  if (isParagraph ? !page.site.document.settings.noParagraphImg : IsDivNode(node)) {
    image = isParagraph ? "<p>" + image + "</p>" : "<div>" + image + "</div>";
  }
  return {.text = image, .taken = taken};
}

// A diagram that this program has drawn names no size, and a browser would show one corner of it.
std::string SizeOfDiagram(const std::string& source) {
  int width = 0, height = 0;
  for (const HtmlElement& each : ReadElements(source)) {
    if (each.name == "svg" && (each.Find("width") || each.Find("viewbox"))) return {};
    const size_t letters = each.name == "text" ? each.close.start - each.open.end : 0;
    for (const HtmlAttribute& place : each.attributes) {
      const int at = std::clamp(ToNumber(place.value).value_or(0), 0, 1 << 16);  // it may be a stranger's
      if (HasWord(" x x1 x2 ", place.name)) width = std::max(width, at + 8 * static_cast<int>(letters));
      if (HasWord(" y y1 y2 ", place.name)) height = std::max(height, at);
    }
  }
  return width == 0 ? "" : WithSize("", width + 15, height + 15);
}

std::string MakeDrawing(Page& page, Node* node, std::string file) {
  if (IsExtensionAlone(file)) file.insert(0, GetDocumentBaseName(page.site.document));
  std::string attributes = AttributesOf(page, node);
  if (attributes.empty()) {
    const std::string own = PictureNoteOf(node).attributes;
    if (!own.empty()) attributes = " " + own;
  }
  if (IsVrmlFileName(file)) attributes = WithSize(attributes, 300, 200);
  if (attributes.empty()) {
    attributes = SizeOfDiagram(ReadFor(page.site.document, ResolveBeside(page.site.document, file)).value_or(""));
  }
  return Embed(node, SourceIn(page, file), attributes);
}

std::string EmbedDiagram(const Page& page, Node* node) {
  if (page.site.style != PageStyle::Html || !option::OutSvgForHtml) return {};
  const auto diagram = WriteDiagramFile(node, {.embedded = true});
  if (!diagram) return {};
  return "<embed src=\"" + RelativeLink(page.file, ResolveBeside(page.site.document, diagram->name)) + "\" height=\"" +
         std::to_string(diagram->height) + "\" width=\"" + std::to_string(diagram->width) + "\"></embed>\n";
}

std::string MakeProgram(Page& page, Node* node) {
  GenerationRun& run = page.site.run;
  ScopedCapture capture(run.out);
  GenerateNodeRange(run, node->FirstChild(), node->LastDescendant(), node->Level());
  const std::string program = capture.Take();
  const size_t first = program.find_first_not_of('\n');
  return first == program.npos ? "" : EscapeCode(TrimRight(std::string_view(program).substr(first)));
}

// A document about programs shows the texts of each file below its name.
std::string MakeListing(const Page& page, const Node* part) {
  std::string texts;
  for (const Node* child = part->FirstChild(); child; child = child->NextSibling()) {
    const std::string text = IsTextBlockNode(child) ? ComposeNodeComment(child).value_or("") : "";
    if (!text.empty()) texts += "\n<pre class=\"prog\">\n" + EscapeCode(text) + "\n</pre>";
  }
  if (texts.empty()) return texts;
  const int level = part->Level() - page.baseLevel;
  return "<" + std::string(page.site.Tag(level)) + " id=\"" + std::to_string(part->Owner().IndexOf(part)) + "\">" +
         EscapePlainText(GetNodeHeadText(part)) + "</" + std::string(page.site.EndTag(level)) + ">" + texts;
}

int CountTitles(Document& texts, const Inclusions& all);

// How many titles the outlines stand for that a document takes in.
void CountParts(TitleNumbers& numbers, Document& document, const Inclusions& all) {
  for (Node* node = document.tree.Root(); node; node = node->Next()) {
    if (!IsPatPartFuncNode(node) || node->HasChildren() || IsExcludedNode(node)) continue;
    Inclusions trial{.open = all.open, .isTrial = true};
    ReadPart(document, ResolveBeside(document, GetNodeHeadText(node)), trial, [&](Document& own) {
      if (IsTextLanguage(own.language)) numbers.Count(node, CountTitles(own, trial));
    });
  }
}

int CountTitles(Document& texts, const Inclusions& all) {
  TitleNumbers numbers;
  CountParts(numbers, texts, all);
  Node* const end = CreateNode(Place::LastChild, texts.tree.Root(), "end ()");
  const int titles = numbers.PlaceOf(end) - 1;
  texts.tree.Delete(end);
  return titles;
}

// Where an outline is taken in.
struct PlaceOfPart {
  PageSite* site = nullptr;
  const Node* part = nullptr;  // null for a folder, which leads to a page of its own
  int baseLevel = 0;
  const Node* folder = nullptr;
};

// The page of an outline that another one takes in, or leads to: then it is a file. The pages below it are written with
// those of that one, under names that no other page has.
struct WrittenAside {
  std::string text;
  std::vector<std::string> messages, missing;
};
WrittenAside WriteAside(Document& texts, Inclusions& all, const PlaceOfPart& place, bool withFiles,
                        const std::function<void(PageSite&)>& write) {
  PageSite* const around = place.site;
  LoadColours(texts, Settings.defaultColorScheme);
  const bool isOwnStyle = !around || FindSettingNode(texts.tree, "_itemnumber");
  std::vector<ItemNumberLevel> levels = isOwnStyle ? ReadItemNumberSetting(texts, false) : around->run.items.Levels();
  ReadPageSettingNodes(texts.tree);
  PageSite* top = around;
  while (top && top->around) top = top->around;
  const bool isFirst = top ? top->parts.try_emplace(texts.fileName, around->pages.AllTaken()).second : withFiles;
  PageSite site(texts, around && around->byCommand, top ? top->parts[texts.fileName] : PageNames::Taken());
  site.around = around;
  if (around) LeadToPages(texts, site.pages);
  NumberTitles(site, std::move(levels));
  if (place.part) {
    site.run.items.GoOnFrom(around->run.items, place.part);
    if (around->style != PageStyle::HelpFromOutline) site.mainPage = around->mainPage;  // it has no page of its own
    site.baseLevel = place.baseLevel + 1 - GetNodeOutputLevel(place.part);
  }
  // A chapter on a page of its own has the number that stands before the link to it.
  if (place.folder && CountTitles(texts, all) == 1) site.run.items.GoOnFrom(around->run.items, place.folder);
  if (around) around->pages.AddTaken(site.pages);
  std::swap(site.run.inclusions, all);
  if (isFirst) {
    GenerateMissingCssParts(texts, texts.tree.Root());
    WriteFolderPages(site);
  }
  site.run.out = {};
  write(site);
  std::swap(site.run.inclusions, all);
  std::string text = site.run.out.TakeText();
  text = FillInFacts(std::move(text), CompletePages(site));
  return {std::move(text), std::move(site.messages), std::move(site.missing)};
}
void Report(PageSite& site, WrittenAside&& part) {
  std::ranges::move(part.messages, std::back_inserter(site.messages));
  std::ranges::move(part.missing, std::back_inserter(site.missing));
}
std::function<void(PageSite&)> TextOf(const std::string& file) {
  return [file](PageSite& site) {
    Page page{.site = site, .node = site.document.tree.Root(), .file = file};
    WritePage(page, site.title, false);
  };
}
const AtStart writesPages{[] {
  PageWriter() = [](Document& texts, const std::string& file, Inclusions& all, bool withFiles) {
    return WriteAside(texts, all, {}, withFiles, TextOf(file)).text;
  };
}};

}  // namespace

void NumberTitles(PageSite& site, std::vector<ItemNumberLevel> levels) {
  const bool isNumbered = !levels.empty();
  site.run.items = TitleNumbers(std::move(levels));
  if (isNumbered) CountParts(site.run.items, site.document, site.run.inclusions);
}

std::string CaptionOf(const Node* part) {
  const std::string file = GetNodeHeadText(part);
  return IsImageFileName(file) || IsFilmOrDrawing(file) ? EscapePlainText(PictureNoteOf(part).caption) : "";
}

PartHtml RenderPart(Page& page, Node* node) {
  const std::string head = GetNodeHeadText(node);
  const std::string_view extension = ExtensionOf(head);
  const bool isProgram = IsProgNode(node) || IsTestProgNode(node);
  if (IsImageFileName(head)) return MakeImage(page, node, SourceIn(page, head));
  if (IsMovFileName(head)) {
    return {.text = Embed(node, SourceIn(page, head), WithSize(AttributesOf(page, node), 480, 240)), .taken = 0};
  }
  // Words below a drawing stand behind it, and its own source is no words.
  if (IsDrawing(head)) {
    const bool isSource = IsVrmlFileName(head) || DroppedTextOf(node) || FindChild(node, NodeNamed{"svg"});  // of it
    return {.text = MakeDrawing(page, node, head), .taken = isSource ? std::string::npos : 0};
  }
  if (const Node* page = IsHtmlFileName(head) ? DroppedTextOf(node) : nullptr) {
    return {ContentOfPage(DecodeLineBreaks(GetNodeBodyText(page)))};
  }
  if (IsPageFile(head) || IsCssFileName(head)) return {};
  if (!isProgram && (extension.empty() || IsOtherDocument(head))) {
    return {.file = ResolveBeside(page.site.document, ChangeExtension(head, ".html"))};
  }
  if (node->HasChildren()) {
    if (EqualsNoCase(extension, ".js")) return {};
    if (page.site.style == PageStyle::Program && !isProgram) {
      if (const std::string listing = MakeListing(page, node); !listing.empty()) return {listing};
    }
    const std::string diagram = EmbedDiagram(page, node), program = MakeProgram(page, node);
    if (IsInlineNode(node)) return {diagram + program};
    return {diagram + (IsTestProgNode(node) ? "<pre class=\"testprog\">" : "<pre class=\"prog\">") + "\n" + program +
                "\n</pre>",
            {}};
  }
  if (isProgram && head.empty()) return {};
  const std::string body = GetNodeBodyText(node);
  return {"<a href=\"" + SourceIn(page, head) + "\"" + AttributesOf(page, node) + ">" +
          EscapePlainText(body.empty() ? head : body) + "</a>"};
}

std::optional<std::string> PageOfOutline(Page& page, const Node* part, const std::string& file) {
  const std::string outline = ChangeExtension(file, ".pat");
  if (part->HasChildren() || !FileExists(outline)) return std::nullopt;
  Inclusions& all = page.site.run.inclusions;
  WrittenAside written;
  SourceOfPart source = ChooseSource(page.site.document, file, outline, all, [&](Document& own) {
    if (IsMarkupLanguage(own.language)) return GenerateAside(own, file, all);
    written = WriteAside(own, all, {&page.site, part, page.baseLevel}, false, TextOf(file));
    return std::move(written.text);
  });
  SayBesides(source.news);
  if (source.isByHand) return std::nullopt;
  Report(page.site, std::move(written));
  return std::move(source.rows);
}

bool WritePagesOfOutline(PageSite& site, const Node* folder) {
  const PageLink link = site.pages.Of(folder);
  Inclusions& all = site.run.inclusions;
  bool whole = true;
  ReadPart(site.document, link.outline, all, [&](Document& own) {
    if (IsMarkupLanguage(own.language)) {
      whole = WriteSource(own, link.page, GenerateAside(own, link.page, all));
    } else if (IsTextLanguage(own.language)) {
      Report(site, WriteAside(own, all, {.site = &site, .folder = folder}, false, [&](PageSite& its) {
               WritePageFile(its, own.tree.Root(), link.page, its.title, false);
             }));
    }
  });
  return whole;
}

bool WriteBookOfOutline(PageSite& site, const Node* part) {
  const std::string outline = ResolveBeside(site.document, GetNodeHeadText(part));
  const std::string contents = ChangeExtension(outline, ".hhc");
  if (FileExists(contents) && !IsReplaceable(contents)) return true;
  Inclusions& all = site.run.inclusions;
  bool whole = true;
  ReadPart(site.document, outline, all, [&](Document& own) {
    if (!IsTextLanguage(own.language)) return;
    own.pageStyle = site.style;
    own.role.isPart = true;
    Report(site, WriteAside(own, all, {&site, part}, false, [&](PageSite& its) {
             whole = WriteTopicPages(its);
             if (whole) WriteHelpProject(its);
           }));
  });
  return whole;
}

std::string RenderInlinePart(Page& page, Node* node) {
  PartHtml part = RenderPart(page, node);
  if (part.file.empty()) {
    const std::string caption = CaptionOf(node);
    return caption.empty() ? part.text : part.text + " " + caption;
  }
  std::optional<std::string> text = PageOfOutline(page, node, part.file);
  if (!text) {
    const auto bytes = ReadFor(page.site.document, part.file);
    if (!bytes) return {};
    text = TextOfFile(part.file, *bytes);
  }
  return std::string(TrimRight(ContentOfPart(node, part.file, *text, page.file, page.site.KnowsPages())));
}
