#include "web/site_commands.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/worker.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "web/fetcher.h"
#include "web/help_book.h"
#include "web/link_checks.h"
#include "web/local_links.h"
#include "web/page_names.h"

namespace {

// --- Links that work where the pages lie now

struct CopiedSite {
  std::vector<LocalPage> pages;
  CopiedPages files;
};

CopiedSite FindCopies(const Document& document) {
  CopiedSite site;
  std::unordered_set<std::string> known;
  for (const Node* node = document.tree.Root()->Next(); node; node = node->Next()) {
    const std::string body = GetNodeBodyText(node), head = GetNodeHeadText(node);
    if (body.empty() || IsUrl(body)) continue;
    const std::string file = ResolveBeside(document, body);
    // A PDF can have stayed on its server.
    if (!FileExists(file) && !(IsUrl(head) && HasExtension(file, ".pdf"))) continue;
    const std::string address(IsUrl(head) ? StripUrlFragment(head) : std::string_view());
    site.files.emplace(address.empty() ? file : address, file);
    // Many nodes can stand for places on one page.
    if (IsHtmlFileName(file) && known.insert(file).second) site.pages.push_back({file, address, document.fileName});
  }
  return site;
}

struct RewrittenPage {
  std::string failure;               // what went wrong, empty when nothing did
  std::optional<std::string> bytes;  // none: they stay as they are
};

// The page keeps its character set.
RewrittenPage RewritePage(const LocalPage& page, const CopiedPages& files, const LocalLinkRules& rules) {
  const auto bytes = ReadFile(page.file);
  if (!bytes) return {NotFoundLine(page.file)};
  PageSource source = DecodePage(*bytes);
  std::string written;
  if (!EncodePageSource(source, written) || written != *bytes) {
    return {">>>>> " + page.file + Say(" の文字ｺｰﾄﾞが不明です <<<<<", " is in an unknown character set <<<<<")};
  }
  std::string text = MakeLinksLocal(source.text, page, files, rules);
  if (text == source.text) return {};
  source.text = std::move(text);
  if (!EncodePageSource(source, written)) return {">>>>> " + page.file + " is not created <<<<<"};
  return {.bytes = std::move(written)};
}

// --- Whether links lead anywhere

std::vector<std::string> LinksIn(std::string_view markup, std::string_view attribute = "href") {
  std::vector<std::string> links;
  for (const HtmlElement& element : ReadElements(markup)) {
    if (const std::string link = element.Value(attribute); !link.empty()) links.push_back(link);
  }
  return links;
}

std::vector<std::string> TargetsOf(const Node* node) {
  static const Regex kBracketLink(R"(\[\[([^\]]|\[[^\[\]]*\]|\[\[[^\]]*\]\])+\]\])");
  const std::string& name = node->rec.name;
  const std::string body = GetNodeBodyText(node);
  std::vector<std::string> targets;
  if (StartsWithNoCase(name, "<a ")) targets = LinksIn(name);
  if (EqualsNoCase(name, "a")) targets = LinksIn("<a " + AttributesOf(node) + ">");
  if (EqualsNoCase(name, "option")) {
    targets = LinksIn("<a " + AttributesOf(node) + ">", "value");
    if (targets.empty() || (!Contains(targets[0], ".htm") && !Contains(targets[0], ".shtm"))) return {};
  }
  if (Contains(body, "<")) std::ranges::copy(LinksIn(body), std::back_inserter(targets));
  if (const RegexMatch match = kBracketLink.Find(body)) {  // the one that the node itself leads to
    const std::string_view link = match.In(body).substr(2, match.length - 4);
    if (const size_t mark = link.rfind('!'); mark != link.npos)
      targets.push_back(EncodeTypedLink(link.substr(mark + 1)));
  }
  return targets;
}

// They were written for rows that are gone or have other names now, and still say what those said.
std::vector<std::string> OldPages(const Document& document, const PageNames& pages) {
  std::vector<std::string> files = FilesWrittenFor(document);
  const bool hasPages = IsTextLanguage(document.language);
  std::erase_if(files, [&](const std::string& file) {
    return !hasPages || !IsHtmlFileName(file) || pages.Writes(file) || !IsGenerated(file);
  });
  return files;
}

void CheckLinks(Command&) {
  struct Target {
    std::string page, link;
  };
  std::vector<Target> targets;
  std::vector<std::string> lines;
  const PageNames names(MainDocument());
  for (const Node* node = MainDocument().tree.Root()->Next(); node; node = node->Next()) {
    for (std::string& link : TargetsOf(node)) targets.push_back({names.Around(node), std::move(link)});
  }
  WorkerRun::WithAbortBox(Say("ﾘﾝｸのﾁｪｯｸ", "Check links"), [&](WorkerRun& run) {
    Fetcher fetcher(run);
    std::map<std::string, std::optional<std::string>> pages;
    const PageReader read = [&](const std::string& url) {
      const auto known = pages.find(url);
      if (known != pages.end()) return known->second;
      const SourceOfPage page = ReadSource(fetcher, url);
      return pages[url] = page.found ? std::optional(page.source.text) : std::nullopt;
    };
    for (size_t i = 0; i < targets.size() && run.Go(); ++i) {
      ShowProgress({.done = i,
                    .count = targets.size(),
                    .japanese = "ﾘﾝｸのﾁｪｯｸ中... ",
                    .english = "Checking links... ",
                    .file = targets[i].link});
      const auto& [page, link] = targets[i];
      const bool found = IsValidLinkTarget(page, link, read);
      if (run.Go()) lines.push_back(found ? link + " is found" : NotFoundLine(link));
    }
  });
  for (const std::string& page : OldPages(MainDocument(), names)) {
    lines.push_back(">>>>> " + RelativePath(MainDocument().fileName, page) + " is an old page <<<<<");
  }
  ShowResultLines(lines);
  UpdateWindowTitle();
}

void ToRelative(Command& command) {
  Document& main = MainDocument();
  if (main.tree.Count() < 2) return;
  if (!command.ctrl) main.tree.Select(main.tree.Root()->FirstChild());
  if (MakeFilesRelative(main) && command.shift) MakeHelpBook({BookStep::Save});
}

const CommandEntry commands[] = {
    {"CheckLinks", CheckLinks},
    {"ToRelative", ToRelative},
    {"FilesToRelative", [](Command&) { MakeFilesRelative(MainDocument()); }},
};

}  // namespace

bool MakeFilesRelative(Document& document) {
  CopiedSite site = FindCopies(document);
  const LocalLinkRules rules = UserLinkRules();
  // Beside copies the outline may name pages that somebody wrote by hand.
  std::erase_if(site.pages, [&](const LocalPage& page) {
    bool wasAsked = false;
    if (!HasWritten(document, page.file) && !MayWrite(document, page.file, &wasAsked)) return true;
    if (wasAsked || IsGenerated(page.file)) return false;
    const auto bytes = RewritePage(page, site.files, rules).bytes;
    return bytes && !MayReplace(document, page.file, *bytes);
  });
  std::vector<std::string> generated;  // they stay this program's own
  for (const LocalPage& page : site.pages) {
    if (IsGenerated(page.file)) generated.push_back(page.file);
  }
  std::vector<std::string> lines;
  const bool whole = WorkerRun::WithAbortBox(Say("ﾌｧｲﾙ -> 相対ﾘﾝｸ化", "file -> to relative link"), [&](WorkerRun& run) {
    for (size_t i = 0; i < site.pages.size() && run.Go(); ++i) {
      ShowProgress({.done = i,
                    .count = site.pages.size(),
                    .japanese = "ﾌｧｲﾙ -> 相対ﾘﾝｸ化 -> ... ",
                    .english = "file -> to relative link -> ... ",
                    .file = site.pages[i].file,
                    .reading = false});
      const auto [failure, bytes] = RewritePage(site.pages[i], site.files, rules);
      if (!failure.empty()) lines.push_back(failure);
      const std::string problem = bytes ? WriteFile(site.pages[i].file, *bytes) : "";
      if (!problem.empty()) lines.push_back(">>>>> " + site.pages[i].file + ": " + problem + " <<<<<");
    }
  });
  for (const std::string& file : generated) NoteCopied(document, file, file);
  if (!lines.empty()) ShowResultLines(lines);
  UpdateWindowTitle();
  return whole;
}

void ShowResultLines(const std::vector<std::string>& lines) {
  TabPage& slot = ResultPanel();
  ShowText(slot, lines.empty() ? "" : Join(lines, "\n") + "\n");
  if (!lines.empty()) ActivatePage(slot.name);
}

std::string NotFoundLine(const std::string& target) { return ">>>>> " + target + " is not found <<<<<"; }
