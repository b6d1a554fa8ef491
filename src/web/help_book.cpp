#include "web/help_book.h"

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "document/new_document.h"
#include "document/save.h"
#include "document/save_as.h"
#include "editing/edit.h"
#include "editing/sort.h"
#include "outline/file_names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "text/compile.h"
#include "web/fetcher.h"
#include "web/link_import.h"
#include "web/pages/pages.h"
#include "web/site_clone.h"
#include "web/site_commands.h"

namespace {

Node* FirstPage() { return MainDocument().tree.Root()->FirstChild(); }

std::vector<Node*> PagesBelow(const std::vector<Node*>& tops) {
  std::vector<Node*> pages;
  for (const Node* top : tops) {
    for (Node* child = top->FirstChild(); child; child = child->NextSibling()) {
      if (IsHtmlFileName(GetNodeBodyText(child))) pages.push_back(child);
    }
  }
  return pages;
}

bool ClearOutline(const BookRequest&) {
  Document& main = MainDocument();
  if (!CanReplaceDocument(main)) return false;
  NewDocument(main, NewFileNameFor(main));
  return true;
}

bool GatherLinks(const BookRequest& request) {
  const std::string url = GetActiveBrowserLastUrl();
  const auto filterOf = [&](int level) {
    return !request.presets         ? UserLinkFilter()
           : level < request.levels ? IntermediateLinkFilter()
                                    : TerminalLinkFilter();
  };
  Node* page = nullptr;
  if (url.empty() || !AddPageWithLinks(MainDocument(), url, filterOf(1), &page)) return false;
  std::vector<Node*> tops = {page};
  for (int level = 2; level <= request.levels; ++level) {
    if (level == 2 && !page->HasChildren()) return false;
    tops = PagesBelow(tops);
    if (!tops.empty() && !ExtendLinks(MainDocument(), tops, filterOf(level))) return false;
  }
  return true;
}

// A book takes only what lies below its outline's folder.
bool CloneForBook(const LinkFilter& filter) {
  Document& main = MainDocument();
  std::string root;
  if (FileExists(main.fileName)) {
    const std::string_view folder = FolderOf(main.fileName);
    root = IsWithin(folder, Settings.currentDirToMakeClone) ? Settings.currentDirToMakeClone : folder;
  }
  return CloneSite(main, {.filter = filter, .root = root});
}

bool ClonePages(const BookRequest& request) {
  Document& main = MainDocument();
  if (!FirstPage() || !SaveTreeAs(main)) return false;
  main.tree.Select(FirstPage());
  return CloneForBook(request.presets ? PresetCloneFilter() : UserCloneFilter());
}

// A book is made where its pages lie, whatever outline they were copied for.
bool SavePages(const BookRequest& request) {
  if (request.first <= BookStep::Clone) return SaveDocument();
  for (const Node* node = FirstPage(); node; node = node->Next()) {
    const std::string page = GetNodeBodyText(node);
    if (!IsAbsolutePath(page) || !IsHtmlFileName(page) || !FileExists(page)) continue;
    return SaveTreeAs(MainDocument(), {.folder = std::string(FolderOf(page))});
  }
  return SaveTreeAs(MainDocument());
}

bool SortPages(const BookRequest&) {
  Document& main = MainDocument();
  const TreeEdit edit(main, Reason::Sorting);
  SortChildNodes(main.tree.Selected(), {.key = NodeKey::Name});
  return true;
}

// --- The project

// A page, or what shows a world.
bool LeadsToPage(const Node* node) {
  const std::string body(StripUrlFragment(GetNodeBodyText(node)));
  return (IsHtmlFileName(body) || HasExtension(body, ".wrl")) && !IsImageFileName(node->rec.name);
}

bool HasPages(const Tree& tree) {
  for (const Node* node = tree.Root()->Next(); node; node = node->Next()) {
    if (LeadsToPage(node)) return true;
  }
  return false;
}

void PruneToPages(Document& document) {
  std::vector<Node*> others;
  for (Node* node = document.tree.Root()->LastDescendant(); node->Parent(); node = node->Prev()) {
    if (!LeadsToPage(node)) others.push_back(node);
  }
  // From the last one up, so that what stands below has gone before.
  for (Node* node : others) {
    if (!node->HasChildren()) EraseNode(node);
  }
}

// Pictures in names give way to what they say, tags and the marks of repeated links go.
void CleanNames(const Tree& tree) {
  static const Regex kAlt("alt[ \\t]*=[ \\t]*(\"[^\"]*\"|[^ \\t>]+)", Case::Ignore), kTag("<[^>]*>");
  for (Node* node = tree.Root()->Next(); node; node = node->Next()) {
    const std::string whole = node->rec.name;
    std::string name(option::MarkDuplicatedLink ? StripTrailingStar(whole) : std::string_view(whole));
    if (StartsWithNoCase(name, "<img ")) {
      const RegexMatch alt = kAlt.Find(name);
      name = alt ? std::string(GetValueAfterEquals(alt.In(name))) : "img";
    } else if (!kTag.MatchesWhole(name)) {
      name = kTag.ReplaceAll(name, "");
    }
    if (!name.empty() && name != whole) SetNodeName(node, name);
  }
}

bool MakeProject(const BookRequest&) {
  Document& main = MainDocument();
  if (!FirstPage()) {
    const std::string url = WebPanel().url;
    if (url.empty() || !AddPageWithLinks(main, url, UserLinkFilter())) return false;
  }
  // Pages on this disk come along with all that they show.
  const bool isOnServer = GetNodeHeadText(FirstPage()).empty() && IsUrl(GetNodeBodyText(FirstPage()));
  if (isOnServer && !CloneForBook(UserCloneFilter())) return false;
  if (!HasPages(main.tree)) {  // nothing would be left of the outline
    ShowMessageLang("ﾍﾟｰｼﾞへのﾘﾝｸがありません", "No row here leads to a page");
    return false;
  }
  {
    const TreeEdit edit(main, Reason::Replacing);
    PruneToPages(main);
    CleanNames(main.tree);
  }
  MainDocument().pageStyle = PageStyle::HelpFromLink;
  return FirstPage() && WriteDocumentPages(main);
}

struct Stage {
  std::string_view japanese, english;
  bool (*run)(const BookRequest&);  // false: the book ends here
};
constexpr Stage kStages[] = {
    {"ｸﾘﾔ ...", "Clear ...", ClearOutline},
    {"Web -> ﾘﾝｸ(今のﾍﾟｰｼﾞも含む) -> ﾂﾘｰ ...", "Web -> link(including current) -> tree ...", GatherLinks},
    {"ﾂﾘｰ -> URL -> ﾌｧｲﾙ ...", "tree -> URL -> file ...", ClonePages},
    {"ﾌｧｲﾙ -> 相対ﾘﾝｸ化 -> ...", "file -> to relative link -> ...",
     [](const BookRequest&) { return MakeFilesRelative(MainDocument()); }},
    {"保存...", "Save...", SavePages},
    {"子をﾉｰﾄﾞ名で再帰的にｿｰﾄ...", "Sort child with name recursively...", SortPages},
    {"ﾂﾘｰ -> .hhc/.hhp...", "tree -> .hhc/.hhp...", MakeProject},
    {".hhc/.hhp -> HTML ﾍﾙﾌﾟ...", ".hhc/.hhp -> HTML Help...", [](const BookRequest&) { return CompileHelpBook(); }},
    {"HTML Help を見る...", "View HTML Help...",
     [](const BookRequest& request) {
       if (request.presets) MainDocument().SetModified(false);
       const std::string book = ChangeExtension(MainDocument().fileName, ".chm");
       return FileExists(book) && OpenFor(MainDocument(), book);
     }},
};

// What a page links to, and no words of the user's.
bool HoldsLink(const Node* node) {
  const std::string body = GetNodeBodyText(node);
  const bool isAddress = !LeadsToFile(body) && !Contains(body, " ");  // unlike "Mind: it closes at six"
  return body.empty() || isAddress || IsAbsolutePath(body) || HasKnownExtension(StripUrlFragment(body));
}

// Before anything changes. The menu that has these commands opens with Shift as well: who saves or sorts any other
// outline there wants no book.
bool HasWhatItNeeds(BookStep first) {
  if (first == BookStep::Sort || first == BookStep::Project) {
    const Node* node = FirstPage();
    if (!node || (!IsUrl(GetNodeBodyText(node)) && !LeadsToPage(node))) return false;
    for (; node; node = node->Next()) {
      if (!HoldsLink(node)) return false;
    }
  }
  return (first != BookStep::NewOutline && first != BookStep::Sort) || HasHelpCompiler();
}

// What is given up before there are other rows or another file leaves the language as it was, too.
bool Run(BookStep step, const BookRequest& request) {
  Document& main = MainDocument();
  const size_t rows = main.tree.Count();
  const std::string file = main.fileName;
  const int before = main.language;
  if (step != BookStep::NewOutline) main.language = kText;
  if (kStages[static_cast<size_t>(step)].run(request)) return true;
  if (main.tree.Count() == rows && main.fileName == file) main.language = before;
  return false;
}

}  // namespace

void MakeHelpBook(const BookRequest& request) {
  if (!HasWhatItNeeds(request.first)) return;
  const KeepsPages keep;
  for (size_t step = static_cast<size_t>(request.first); step < std::size(kStages); ++step) {
    ShowTitleMessage(kStages[step].japanese, kStages[step].english);
    if (!Run(static_cast<BookStep>(step), request)) break;
  }
  UpdateWindowTitle();
}

namespace {

void GenSimpleHTMLHelp(Command& command) {
  const int levels = command.variant.empty() ? 1 : ToNumber(command.variant).value_or(1);
  MakeHelpBook({BookStep::NewOutline, levels, true});
}

void GenHelpProjectFromLinks(Command& command) {
  if (Run(BookStep::Project, {}) && command.shift) MakeHelpBook({BookStep::Compile});
}

// Commands of others, which go on as a book when a key is held.
void RunAndGoOn(Command& command, std::string_view name, BookStep next) {
  const bool isMain = &FocusedDocument() == &MainDocument();
  if (const CommandBody body = FindCommand(name)) body(command);
  if (command.shift && isMain) MakeHelpBook({next});
}
void NewOutlineForBook(Command& command) {
  RunAndGoOn(command, "NewFileCommand", BookStep::Links);
  if (command.ctrl && !command.shift) MakeHelpBook({BookStep::Links});
}
void CompileForBook(Command& command) {
  if (command.shift) return MakeHelpBook({BookStep::Compile});
  RunAndGoOn(command, "CompileCommand", BookStep::View);
}
void SaveForBook(Command& command) { RunAndGoOn(command, "SaveWithName", BookStep::Sort); }

const CommandEntry commands[] = {
    {"GenSimpleHTMLHelp", GenSimpleHTMLHelp},
    {"GenHelpProjectFromLinks", GenHelpProjectFromLinks},
    {"NewOutlineForBook", NewOutlineForBook},
    {"SaveForBook", SaveForBook},
    {"CompileForBook", CompileForBook},
    {"SortForBook", [](Command& command) { RunAndGoOn(command, "DoSortByText", BookStep::Project); }},
};

}  // namespace
