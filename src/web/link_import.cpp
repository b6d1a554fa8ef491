#include "web/link_import.h"

#include <algorithm>
#include <unordered_set>

#include "base/html_source.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "document/lists/recent_documents.h"
#include "editing/edit.h"
#include "editing/sort.h"
#include "outline/file_names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "platform/browser.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "web/fetcher.h"
#include "web/help_book.h"
#include "web/page_links.h"

namespace {

constexpr size_t kLongestTitle = 50;

// Addresses that the outline has already, in lower case.
std::unordered_set<std::string> TargetsIn(const Node* first, bool below) {
  std::unordered_set<std::string> targets;
  for (const Node* node = first; node; node = below ? node->Next() : node->NextSibling()) {
    targets.insert(LowerCase(GetNodeBodyText(node)));
  }
  return targets;
}

std::string NodeNameOf(const PageLinkEntry& link, bool isKnown) {
  if (option::ShowTagOnly) return link.element;
  return link.name + (isKnown && option::MarkDuplicatedLink ? " *" : "");
}

void AddLinks(Node* page, std::string_view address, std::string_view source, const LinkFilter& filter) {
  Tree& tree = page->Owner();
  std::unordered_set<std::string> siblings = TargetsIn(page->FirstChild(), false);
  std::unordered_set<std::string> known;
  if (option::MarkDuplicatedLink) known = TargetsIn(tree.Root()->Next(), true);
  for (const PageLinkEntry& link : FindPageLinks(address, source)) {
    if (!IsOfKind(link, filter.kind)) continue;
    std::string target = link.target;
    if (const size_t mark = target.rfind('#'); option::ExtendLinkDeletingInFilePos2 && mark != target.npos) {
      target.resize(mark);
      if (target == StripUrlFragment(address)) continue;  // a place on this page
    }
    if (target.empty() || !filter.Accepts(StripUrlFragment(target)) || !siblings.insert(LowerCase(target)).second) {
      continue;
    }
    const bool isKnown = !known.insert(LowerCase(StripUrlFragment(target))).second;
    const Option& withAttributes =
        link.element == "meta" ? option::GenLinkWithAttribute2 : option::GenLinkWithAttribute;
    const std::string head = withAttributes && !link.isAnchor ? OutsideAttributes(link.attributes) : "";
    CreateNode(Place::LastChild, page,
               OutsideTitleIn(DocumentOf(page), NodeNameOf(link, isKnown), link.element) + " ()",
               head + std::string(kHeadBodySeparator) + OutsideAddress(target));
  }
}

std::string PageName(std::string_view source, const std::string& url) {
  constexpr size_t kLongestPageTitle = 43;
  const std::string title = GetElementText(source, "title");
  if (!title.empty() && CountChars(title) < kLongestPageTitle) return title;
  const size_t scheme = url.find("://");
  return scheme == url.npos ? (IsAbsolutePath(url) ? BaseNameOf(url) : url) : url.substr(scheme + 3);
}

Node* AddPageNode(Document& document, std::string_view source, const std::string& url) {
  Node* selected = document.tree.Selected();
  const bool isRoot = !selected || !selected->Parent();
  const std::string address = url.ends_with('/') ? url + "index.html" : url;
  return CreateNode(isRoot ? Place::LastChild : Place::After, isRoot ? document.tree.Root() : selected,
                    OutsideTitleIn(document, CleanLinkText(PageName(source, url)), "page") + " ()",
                    std::string(kHeadBodySeparator) + OutsideAddress(address));
}

void AddPage(Document& document, const std::string& address, const std::string& url, const std::string& source,
             const LinkFilter& filter, bool withPageNode, Node** page) {
  const TreeEdit edit(document, Reason::Inserting);
  Node* node = withPageNode ? AddPageNode(document, source, url) : document.tree.Selected();
  AddLinks(node, address, source, filter);
  document.tree.MakeVisible(node->HasChildren() ? node->FirstChild() : node);
  document.tree.Select(node);
  if (page) *page = node;
}

bool AddFromWeb(Document& document, const std::string& url, const LinkFilter& filter, bool withPageNode, Node** page) {
  SourceOfPage source;
  const bool whole = WorkerRun::WithAbortBox(url, [&](WorkerRun& run) {
    Fetcher fetcher(run);
    source = ReadSource(fetcher, url);
  });
  if (!whole || !source.found) return false;
  AddPage(document, source.address, url, source.source.text, filter, withPageNode, page);
  return true;
}

void ShowTree(const Document& document) {
  if (&document == &MainDocument()) MainDocument().linkList = true;
  UpdateWindowTitle();
  if (PaneOf(document).page) ActivatePage(PaneOf(document).page->name);
}

bool LeadsToPage(const Node* node) {
  if (!IsFuncNode(node) || node->HasChildren()) return false;
  const std::string body = GetNodeBodyText(node);
  constexpr ExtensionSet IsOther{".css", ".js", ".pdf", ".zip", ".ico"};
  if (IsPictureOrMediaFileName(body) || IsOther(body)) return false;
  return IsUrl(body) || (!body.empty() && FileExists(ResolveBeside(DocumentOf(node), body)));
}

void TakeTitle(Node* node, std::string_view source) {
  if (!option::TitleToNodeName || IsImageFileName(node->rec.name)) return;
  std::string title = GetElementText(source, "title");
  if (title.empty() || CountChars(title) > kLongestTitle) {
    if (!AskForTitle(title, &Lists.webTitles)) return;
  }
  if (!title.empty()) SetNodeName(node, OutsideTitleIn(DocumentOf(node), title, "page"));
}

// --- Tables of the page that is shown, as nodes: a table, its rows, their cells

// Blanks as a reader sees them.
std::string CellText(std::string_view text) {
  std::string result;
  for (const std::string& line : Split(text, "\n")) {
    std::string words;
    for (const std::string& word : Split(ReplaceAll(line, "\t", " "), " ")) {
      if (!Trim(word).empty()) words.append(words.empty() ? "" : " ").append(Trim(word));
    }
    if (!words.empty()) result.append(result.empty() ? "" : "\n").append(words);
  }
  return result;
}

void AddTables(Node* place, const std::vector<HtmlElement>& elements) {
  std::vector<Node*> nodes(elements.size());  // of the tables and rows
  for (size_t i = 0; i < elements.size(); ++i) {
    const std::string& name = elements[i].name;
    const auto around = [&](std::string_view wanted) -> Node* {
      int index = elements[i].parent;
      while (index >= 0 && elements[static_cast<size_t>(index)].name != wanted) {
        if (elements[static_cast<size_t>(index)].name == "table") return nullptr;  // a cell belongs to its own table
        index = elements[static_cast<size_t>(index)].parent;
      }
      return index < 0 ? nullptr : nodes[static_cast<size_t>(index)];
    };
    if (name == "table") {
      nodes[i] = CreateNode(Place::LastChild, place, "table ()");
    } else if (name == "tr") {
      if (Node* table = around("table")) nodes[i] = CreateNode(Place::LastChild, table, "tr ()");
    } else if (name == "td" || name == "th") {
      if (Node* row = around("tr")) {
        NoteWordsTakenIn(DocumentOf(place), elements[i].text);
        CreateNode(Place::LastChild, row, "td ()",
                   std::string(kHeadBodySeparator) + ReplaceAll(OutsideWords(CellText(elements[i].text)), ">", "&gt;"));
      }
    }
  }
}

void ExtractTablesFromWeb(Command&) {
  const TabPage* pane = ActiveWebPage() ? ActiveWebPage() : &WebPanel();
  if (pane->url.empty()) return;
  // The page answers when it has time; the node may have gone by then.
  pane->browser->ReadSource([place = NodeRef(MainDocument().tree.Selected())](const std::string& source) {
    if (!place) return;
    Document& document = DocumentOf(place);
    const std::vector<HtmlElement> elements = ReadElements(source);
    if (std::ranges::find(elements, "table", &HtmlElement::name) == elements.end()) return;
    const TreeEdit edit(document, Reason::Inserting);
    AddTables(place, elements);
    document.tree.ExpandAll(place);
  });
}
const CommandEntry extractTablesFromWeb{"ExtractTablesFromWeb", ExtractTablesFromWeb};

}  // namespace

bool AddPageWithLinks(Document& document, const std::string& url, const LinkFilter& filter, Node** page) {
  Node* added = nullptr;
  if (!AddFromWeb(document, url, filter, true, &added)) return false;
  const TreeEdit edit(document, Reason::Sorting);
  SortChildNodes(added, {.recursive = true});
  if (page) *page = added;
  return true;
}

bool ExtendLinks(Document& document, const std::vector<Node*>& tops, const LinkFilter& filter) {
  std::vector<NodeRef> leaves;
  std::vector<std::string> addresses;
  std::unordered_set<std::string> visited;
  for (Node* top : tops) {
    const Node* end = top->NextOutside();
    for (Node* node = top; node != end; node = node->Next()) {
      if (!LeadsToPage(node) || !visited.insert(GetNodeBodyText(node)).second) continue;
      const std::string body = GetNodeBodyText(node), address = IsUrl(body) ? body : ResolveBeside(document, body);
      if (!IsUrl(body) && !MayRead(document, address)) continue;
      leaves.push_back(node);
      addresses.push_back(address);
    }
  }
  std::vector<SourceOfPage> pages;
  const bool whole = WorkerRun::WithAbortBox(Say("ﾘﾝｸ抽出中", "Extracting link"), [&](WorkerRun& run) {
    Fetcher fetcher(run);
    for (size_t i = 0; i < addresses.size() && run.Go(); ++i) {
      ShowProgress({.done = i,
                    .count = addresses.size(),
                    .japanese = "ﾘﾝｸ抽出中... ",
                    .english = "Extracting link... ",
                    .file = addresses[i]});
      SourceOfPage page = ReadSource(fetcher, addresses[i]);
      if (run.Go()) pages.push_back(std::move(page));
    }
  });
  const TreeEdit edit(document, Reason::Inserting);
  for (size_t i = 0; i < pages.size(); ++i) {
    if (!pages[i].found || !leaves[i]) continue;
    TakeTitle(leaves[i], pages[i].source.text);
    AddLinks(leaves[i], pages[i].address, pages[i].source.text, filter);
  }
  UpdateWindowTitle();
  return whole;
}

namespace {

void GenLinksFromBrowserOrMemo(Command& command) {
  Document& document = FocusedDocument();
  if (command.variant == "memo") {
    const TabPage* slot = ActiveTextPage();
    if (!slot) return;
    const std::string source = slot->memo->Text();
    AddPage(document, slot->fileName, slot->fileName, source, UserLinkFilter(), true, nullptr);
  } else {
    const std::string url = GetActiveBrowserLastUrl();
    if (url.empty() || !AddFromWeb(document, url, UserLinkFilter(), command.variant != "links", nullptr)) return;
  }
  ShowTree(document);
}

// The page alone, as a child of the selected node.
void AddPageInFront(Document& document) {
  const TabPage& pane = ActiveWebPage() ? *ActiveWebPage() : WebPanel();
  if (pane.url.empty()) return;
  const TreeEdit edit(document, Reason::Inserting);
  Node* node =
      CreateNode(Place::LastChild, document.tree.Selected(), OutsideTitleIn(document, pane.title, "page") + " ()",
                 std::string(kHeadBodySeparator) + OutsideAddress(pane.url));
  document.tree.MakeVisible(node);
  document.tree.Select(node);
}

LinkKind KindNamed(std::string_view variant) {
  return variant == "links"           ? LinkKind::Links
         : variant == "pictures"      ? LinkKind::Pictures
         : variant == "picture-links" ? LinkKind::LinksToPictures
                                      : LinkKind::Any;
}

void ExtendLinksOfTree(Command& command) {
  Document& main = MainDocument();
  const bool isPlain = command.variant.empty();
  if (isPlain && command.ctrl) return AddPageInFront(main);
  LinkFilter filter = UserLinkFilter();
  filter.kind = KindNamed(command.variant);
  bool whole = false;
  if (main.tree.Count() > 1) {
    whole = ExtendLinks(main, TakeOperand(main).nodes, filter);
  } else if (const std::string url = GetActiveBrowserLastUrl(); !url.empty()) {
    whole = AddPageWithLinks(main, url, filter);
    if (whole) ShowTree(main);
  }
  if (whole && isPlain && command.shift) MakeHelpBook({BookStep::Clone});
}

// The links of a text that may be no page at all, below the selected node.
void AddLinksOfText(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  Document& document = FocusedDocument();
  const std::string selected = slot->memo->SelectedText();
  const std::string file = slot->fileName.empty() ? document.fileName : slot->fileName;
  AddPage(document, file, file, selected.empty() ? slot->memo->Text() : selected, UserLinkFilter(), false, nullptr);
}

const CommandEntry commands[] = {
    {"AddLinksOfText", AddLinksOfText},
    {"GenLinksFromBrowserOrMemo", GenLinksFromBrowserOrMemo},
    {"ExtendLinksOfTree", ExtendLinksOfTree},
};

}  // namespace
