#include "web/pages/page_files.h"

#include <cctype>
#include <utility>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/generate/generate_command.h"
#include "outline/markup.h"
#include "outline/moved_names.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "web/page_names.h"
#include "web/pages/file_facts.h"
#include "web/pages/page_nodes.h"
#include "web/pages/page_parts.h"

namespace {

// Most letters of a page tell where its lines begin. Those of Hebrew and Arabic are 0xD6 to 0xDF with another byte.
void SetDirection(std::string& text) {
  constexpr std::string_view kBody = "\n<body>\n";
  const size_t body = text.find(kBody);
  if (body == text.npos) return;
  long rightToLeft = 0;
  bool isTag = false;
  for (size_t at = body + kBody.size(); at < text.size(); ++at) {
    const auto byte = static_cast<unsigned char>(text[at]);
    isTag = byte == '<' || (isTag && byte != '>');
    if (!isTag && (std::isalpha(byte) || byte >= 0xC3)) rightToLeft += byte >= 0xD6 && byte < 0xE0 ? 1 : -1;
  }
  if (rightToLeft > 0) text.insert(body + kBody.find('>'), " dir=\"rtl\"");
}

bool Store(PageSite& site, const std::string& file, std::string text, int charset) {
  SetDirection(text);
  const bool whole = StorePage(site.document, file, text, charset);
  if (whole && HasOpenFacts(text)) site.openPages.push_back({file, std::move(text), charset});
  return whole;
}

// In a character set by its number among the documents'; what that lacks becomes "&#12354;".
std::string EncodePage(std::string_view text, int charset) {
  constexpr const char* kNames[] = {"ISO-8859-1", "CP932"};
  if (charset == 2 || IsAscii(text)) return std::string(text);
  const std::string name = kNames[charset > 2 ? JapaneseUI() : charset];
  std::string bytes;
  if (EncodeAs(text, name, bytes)) return bytes;
  std::string result, character;
  for (size_t at = 0; at < text.size();) {
    const size_t length = CharLength(text, at);
    if (length == 1) {
      result += text[at];
    } else if (EncodeAs(text.substr(at, length), name, character = {})) {
      result += character;
    } else {
      result += "&#" + std::to_string(static_cast<uint32_t>(CharAt(text, at))) + ";";
    }
    at += length;
  }
  return result;
}

}  // namespace

bool StorePage(const Document& document, const std::string& file, std::string_view text, int charset) {
  return WriteGenerated(document, file, EncodePage(ReplaceAll(text, "\n", "\r\n"), charset), true) || IsKept(file);
}

bool WritePageFile(PageSite& site, Node* node, const std::string& file, const std::string& title, bool isSubPage) {
  site.run.out = {};
  // The topics of a book lie beside it, and what they say leads on from the page of their chapter.
  const std::string around = site.pages.Around(node);
  const bool isElsewhere = site.style == PageStyle::HelpFromOutline && FolderOf(around) != FolderOf(file);
  Page page{.site = site, .node = node, .file = isElsewhere ? around : file};
  const bool whole = WritePage(page, title, isSubPage);
  std::string text = site.run.out.TakeText();
  if (isElsewhere) text = MovedNames(around, file, site.KnowsPages()).Links(text);
  return Store(site, file, std::move(text), page.charset.index) && whole;
}

std::string WriteFolderPage(PageSite& site, Node* folder) {
  if (!folder->Parent()) {
    return WritePageFile(site, folder, site.mainPage, site.title, false) ? site.mainPage : std::string();
  }
  const PageLink link = site.pages.Of(folder);
  Node* shown = IsFrameNode(folder) && folder->HasChildren() ? folder->FirstChild() : folder;
  const bool whole = !link.outline.empty()
                         ? WritePagesOfOutline(site, folder)
                         : link.isWritten && WritePageFile(site, shown, link.page, link.caption, true);
  if (!whole) return {};
  CopyToTargets(folder, link.page);
  return link.page;
}

bool WriteFolderPages(PageSite& site) {
  const std::vector<Node*>& folders = site.pages.Written();
  for (size_t left = folders.size(); left-- > 0;) {
    ShowProgress({.done = folders.size() - left - 1,
                  .count = folders.size(),
                  .japanese = "ﾘﾝｸ先 html 生成中... ",
                  .english = "Generating html to be linked... "});
    if (!MayWrite(site.document, site.pages.Of(folders[left]).page)) continue;
    if (WriteFolderPage(site, folders[left]).empty()) return false;
  }
  return true;
}

std::vector<std::string> CompletePages(PageSite& site) {
  std::vector<std::string> facts = LookUpFacts(site);
  for (const OpenPage& page : std::exchange(site.openPages, {})) {
    Store(site, page.file, FillInFacts(page.text, facts), page.charset);
    for (const Node* folder : site.pages.Written()) {
      if (site.pages.Of(folder).page == page.file) CopyToTargets(folder, page.file);
    }
  }
  return facts;
}

std::string WritePartPage(PageSite& site, Node* part, const std::string& file) {
  site.run.out = {};
  const std::string around = site.pages.Around(part);  // that takes it in
  Page page{.site = site, .node = part, .file = around, .charset = FindPageCharset(part)};
  page.baseLevel = 0;
  for (Node* node = IsFolderNode(part) ? part : part->FirstChild(); node; node = node->NextSibling()) {
    if (!WriteNode(page, node)) return {};
    if (node == part) break;
  }
  if (page.itemTable) page.Line(nullptr, "</table>");
  return Store(site, file, site.run.out.TakeText(), page.charset.index) ? file : std::string();
}
