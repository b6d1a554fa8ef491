#include "web/site_clone.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/encoding.h"
#include "base/html_source.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "document/load.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/moved_names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "web/fetcher.h"
#include "web/help_book.h"
#include "web/link_import.h"
#include "web/site_commands.h"

namespace {

enum class Outcome { Untouched, Kept, NotFound, NotCreated };

// What the worker knows of a node, and what became of its page.
struct Copy {
  std::string url, file;
  bool isFirst = false, isDerived = false;  // the node had no file yet
  Outcome outcome = Outcome::Untouched;
};

bool IsInside(const std::string& root, const std::string& file) {
  return LocalCopyPath("", file) == file && file.starts_with(root + "/");
}

// Among the copies, and in nothing else that lies below their folder: no project, and no place that programs obey.
bool IsPlaceForCopies(const std::string& root, const std::string& file) {
  const std::string path = RealPath(file);
  if (!IsWithin(root, path) || Contains(std::string_view(path).substr(root.size()), "/.")) return false;
  std::string folder(FolderOf(path));
  while (folder != root && !IsCheckout(folder)) folder = FolderOf(folder);
  return folder == root;
}

// What lies below the folder for copies and is called as a server can be, "http://work/": it may hold anything.
using OtherFolders = std::set<std::string>;
OtherFolders FoldersLikeServers(const std::string& root) {
  OtherFolders folders;
  for (const FolderEntry& entry : ListFolder(root)) {
    if (entry.isFolder && entry.name.find_first_of(".:") == entry.name.npos) folders.insert(root + "/" + entry.name);
  }
  return folders;
}
std::string ServerFolder(const std::string& root, const std::string& file) {
  return file.substr(0, file.find('/', root.size() + 1));
}

Copy PlanCopy(const Node* node, const std::string& root, bool isFirst) {
  const std::string head = GetNodeHeadText(node), body = GetNodeBodyText(node);
  Copy copy{.url = IsUrl(head) ? head : body, .isFirst = isFirst};
  if (!IsUrl(copy.url)) {
    const std::string file = copy.url.empty() ? "" : ResolveBeside(DocumentOf(node), copy.url);
    copy.url = IsAbsolutePath(copy.url) || FileExists(file) ? file : "";  // any other text leads nowhere
    if (FileExists(copy.url) && !MayRead(DocumentOf(node), copy.url)) copy.url.clear();
  }
  if (copy.url.empty()) return copy;
  copy.isDerived = !IsUrl(head) || !IsInside(root, body) || !IsTrusted(DocumentOf(node));
  copy.file = copy.isDerived ? LocalCopyPath(root, copy.url) : body;
  const bool hasPlace = copy.isDerived ? IsPlaceForCopies(root, copy.file) : IsWithin(root, RealPath(copy.file));
  if (!hasPlace) copy.file.clear();
  return copy;
}

// These stay where they are: help books show them by a button, or link them to their server.
bool StaysOutside(const Copy& copy) {
  if (!HasExtension(copy.url, ".pdf")) return false;
  return IsUrl(copy.url) ? option::ServerPDFToActiveXShortCutWithoutCloning || option::ServerPDFToServerURL
                         : option::LocalPDFToActiveXShortCutWithoutCloning || option::DeleteLocalPDF;
}

// Pages for programs that know no other code.
std::string AsShiftJis(std::string_view bytes, const std::string& hint) {
  static const Regex kCharset("charset[ \\t]*=[ \\t]*[\"']?[-_A-Za-z0-9]+", Case::Ignore);
  PageSource page = DecodePage(bytes, hint);
  const std::string text = ReplaceAll(ReplaceAll(page.text, "\r\n", "\n"), "\n", "\r\n");
  std::string result;
  return EncodeCp932(kCharset.ReplaceFirst(text, "charset=Shift_JIS"), result) ? result : std::string(bytes);
}

Outcome Store(const std::string& file, const std::string& bytes) {
  const std::string folder(FolderOf(file));
  if (!FolderExists(folder) && !MakeFolders(folder)) return Outcome::NotCreated;
  return WriteFile(file, bytes).empty() ? Outcome::Kept : Outcome::NotCreated;
}

// Its links are meant from the address that the server sent us to.
std::string WithAddress(const std::string& source, const std::string& asked, const std::string& address) {
  if (ResolveUrl(asked, "x") == ResolveUrl(address, "x") || FindNoCase(source, "<base") != source.npos) return source;
  const size_t head = FindNoCase(source, "<head");
  const size_t end = head == source.npos ? source.npos : source.find('>', head);
  if (end == source.npos) return source;
  return source.substr(0, end + 1) + "<base href=\"" + EncodeLink(address) + "\">" + source.substr(end + 1);
}

void MakeCopy(Fetcher& fetcher, Copy& copy, const LinkFilter& filter, bool converts) {
  bool isPage = IsHtmlFileName(copy.file);
  if (copy.url.empty()) return;
  if (!copy.isFirst && !filter.Accepts(copy.url)) return;
  if (copy.file.empty()) return void(copy.outcome = Outcome::NotCreated);
  if (!isPage && !option::RegetNonHtmlFileToGenClone && FileExists(copy.file)) return;
  if (StaysOutside(copy)) return;
  if (!IsUrl(copy.url)) {
    const auto bytes = ReadFile(copy.url);
    copy.outcome = bytes ? Store(copy.file, *bytes) : Outcome::NotFound;
    return;
  }
  const FetchedPage page = fetcher.Get(copy.url, kFileLimits);
  if (page.type == "text/html" && !isPage && copy.isDerived) {
    copy.file += ".html";
    if (IsLink(copy.file)) return void(copy.outcome = Outcome::NotCreated);
    isPage = true;
  }
  if (!page.complete) {
    copy.outcome = Outcome::NotFound;
    return;
  }
  const std::string bytes = isPage ? WithAddress(page.bytes, copy.url, page.address) : page.bytes;
  copy.outcome = Store(copy.file, isPage && converts ? AsShiftJis(bytes, page.charset) : bytes);
}

// What the styles of a copied page or sheet show has no node of its own, and neither have pictures in other sizes.
void CopyShownFiles(Fetcher& fetcher, const Copy& from, const LinkFilter& filter, const std::string& root,
                    const OtherFolders& others) {
  const bool isPage = IsHtmlFileName(from.file), isSheet = HasExtension(from.file, ".css");
  const auto bytes = IsUrl(from.url) && (isPage || isSheet) ? ReadFile(from.file) : std::nullopt;
  if (!bytes) return;
  const std::string text = DecodePage(*bytes).text;
  std::vector<std::string> links = isPage ? std::vector<std::string>() : LinksOfStyles(text);
  for (const HtmlElement& element : isPage ? ReadElements(text) : std::vector<HtmlElement>()) {
    std::ranges::move(LinksOfStyles(StylesOf(element)), std::back_inserter(links));
    std::ranges::move(OtherPicturesOf(element), std::back_inserter(links));
  }
  for (const std::string& link : links) {
    const std::string url = ResolveUrl(from.url, link);
    Copy copy{.url = url, .file = IsUrl(url) ? LocalCopyPath(root, url) : "", .isDerived = true};
    if (copy.file.empty() || !IsPlaceForCopies(root, copy.file) || FileExists(copy.file)) continue;
    if (others.contains(ServerFolder(root, copy.file))) continue;
    MakeCopy(fetcher, copy, filter, false);
    if (copy.outcome == Outcome::Kept) CopyShownFiles(fetcher, copy, filter, root, others);
  }
}

std::vector<Node*> NodesToCopy(Document& document, bool selectionOnly) {
  std::vector<Node*> nodes, tops;
  if (selectionOnly) tops = TakeOperand(document).nodes;
  if (tops.empty() || !tops.front()->Parent()) tops = {document.tree.Root()->FirstChild()};
  for (Node* top : tops) {
    const Node* end = top->NextOutside();
    for (Node* node = top; node != end; node = node->Next()) nodes.push_back(node);
  }
  return nodes;
}

std::string CloneRoot() {
  std::string& root = Settings.currentDirToMakeClone;
  if (root.empty()) {
    root = AskFolder(Say("ﾂﾘｰ -> URL -> ﾌｧｲﾙ 用ﾙｰﾄﾌｫﾙﾀﾞ", "Root folder to tree -> URL -> file"), DocumentsFolder())
               .value_or("");
  }
  std::string folder = root;
  while (folder.size() > 1 && (folder.ends_with('/') || folder.ends_with('\\'))) folder.pop_back();
  return folder.empty() || !MakeFolders(folder) ? folder : RealPath(folder);
}

// A text can name pages in the folder that the user has written there. One question is enough for all of them.
void KeepOwnPages(std::vector<Copy>& copies) {
  const auto isOwn = [](const Copy& copy) {
    const bool isReplaced = IsHtmlFileName(copy.file) || option::RegetNonHtmlFileToGenClone;
    return !copy.url.empty() && isReplaced && FileExists(copy.file) && !IsGenerated(copy.file);
  };
  const auto first = std::ranges::find_if(copies, isOwn);
  if (first == copies.end()) return;
  const std::string count = std::to_string(std::ranges::count_if(copies, isOwn));
  if (ConfirmLoss(first->file + " など " + count + " ﾌｧｲﾙは他で、または手で書かれています 上書きしますか?",
                  first->file + " was written by someone else or by hand (" + count + " in all). Overwrite?")) {
    return;
  }
  for (Copy& copy : copies) {
    if (isOwn(copy)) copy.url.clear();
  }
}

// A folder that holds a copy of one of the pages is that server's. The others stay as they are, unless the user agrees.
OtherFolders KeepOtherFolders(std::vector<Copy>& copies, const std::string& root) {
  OtherFolders others = FoldersLikeServers(root), asked;
  for (const Copy& copy : copies) {
    if (IsUrl(copy.url) && IsGenerated(copy.file)) others.erase(ServerFolder(root, copy.file));
  }
  for (Copy& copy : copies) {
    const std::string folder = ServerFolder(root, copy.file);
    if (!IsUrl(copy.url) || !copy.isDerived || !others.contains(folder)) continue;
    if (asked.insert(folder).second &&
        ConfirmLoss(folder + " は既にあります " + copy.url + " のｺﾋﾟｰをそこに書き込みますか?",
                    folder + " is there already. Write the copy of " + copy.url + " into it?")) {
      others.erase(folder);
    } else {
      copy = {.isFirst = copy.isFirst};
    }
  }
  return others;
}

// The outline follows its pages; one that can't be had leaves it, unless others stand below it.
std::vector<std::string> TakeOver(Document& document, const std::vector<NodeRef>& nodes,
                                  const std::vector<Copy>& copies) {
  std::vector<std::string> lines;
  const TreeEdit edit(document, Reason::Replacing);
  for (size_t i = copies.size(); i-- > 0;) {
    Node* node = nodes[i];
    const Copy& copy = copies[i];
    const bool failed = copy.outcome == Outcome::NotFound || copy.outcome == Outcome::NotCreated;
    if (copy.outcome == Outcome::Kept) NoteCopied(document, copy.url, copy.file);
    if (copy.outcome == Outcome::NotFound) lines.push_back(NotFoundLine(copy.url));
    if (copy.outcome == Outcome::NotCreated) lines.push_back(">>>>> " + copy.url + " is not created <<<<<");
    if (!node) continue;
    if (failed && !node->HasChildren()) {
      EraseNode(node);
    } else if (!failed && option::UpdateOutlineToReflectGenClone2 && !copy.file.empty()) {
      if (copy.isDerived && !copy.url.empty()) SetNodeHead(node, copy.url);
      SetNodeBodyWithPreview(node, copy.file);
    }
  }
  return lines;
}

}  // namespace

bool CloneSite(Document& document, const CloneRequest& request) {
  if (document.tree.Count() < 2) return false;
  const std::string root = request.root.empty() ? CloneRoot() : RealPath(request.root);
  if (root.empty()) return false;
  const std::vector<Node*> range = NodesToCopy(document, request.selectionOnly || document.marked);
  std::vector<Copy> copies;
  for (const Node* node : range) copies.push_back(PlanCopy(node, root, node == range.front()));
  const OtherFolders others = KeepOtherFolders(copies, root);
  const auto first = std::ranges::find_if(copies, [](const Copy& copy) { return !copy.file.empty(); });
  if (first == copies.end()) return false;
  const std::string folder(FolderOf(first->file));
  if (!FolderExists(folder) && !MakeFolders(folder)) {
    ShowMessageLang(folder + " を作成できません", "Can't create the folder " + folder);
    return false;
  }
  KeepOwnPages(copies);
  if (request.root.empty() && IsUnnamed(document)) {
    MoveTree(document, CombinePath(folder, FileNameOf(document.fileName)));
  }

  const std::vector<NodeRef> nodes(range.begin(), range.end());
  const bool converts = option::ConvertToSJISToGenHTMLHelp;
  size_t begun = copies.size();
  const bool whole = WorkerRun::WithAbortBox(Say("ﾂﾘｰ -> URL -> ﾌｧｲﾙ", "tree -> URL -> file"), [&](WorkerRun& run) {
    Fetcher fetcher(run);
    std::map<std::string_view, const Copy*> made;  // many pages link to the same one
    for (size_t i = copies.size(); i-- > 0 && run.Go();) {
      const auto known = made.find(StripUrlFragment(copies[i].url));
      if (known != made.end() && (copies[i].isDerived || copies[i].file == known->second->file)) {
        copies[i].file = known->second->file;
        copies[i].outcome = known->second->outcome;
      } else {
        ShowProgress({.done = copies.size() - i - 1,
                      .count = copies.size(),
                      .japanese = "ﾂﾘｰ -> URL -> ﾌｧｲﾙ... ",
                      .english = "tree -> URL -> file... ",
                      .file = copies[i].url});
        MakeCopy(fetcher, copies[i], request.filter, converts);
        if (copies[i].outcome == Outcome::Kept) CopyShownFiles(fetcher, copies[i], request.filter, root, others);
        if (copies[i].outcome != Outcome::Untouched) made.emplace(StripUrlFragment(copies[i].url), &copies[i]);
      }
      if (run.Go()) begun = i;
    }
  });
  // What the user stopped before stays as it was.
  ShowResultLines(TakeOver(document, {nodes.begin() + static_cast<long>(begun), nodes.end()},
                           {copies.begin() + static_cast<long>(begun), copies.end()}));
  UpdateWindowTitle();
  return whole;
}

namespace {

void StartSiteClone(Command& command) {
  Document& document = FocusedDocument();
  const std::string url = GetActiveBrowserLastUrl();
  if (document.tree.Count() < 2 && !url.empty() && !AddPageWithLinks(document, url, UserLinkFilter())) return;
  const bool done = CloneSite(document, {UserCloneFilter(), command.variant == "selection" || command.ctrl});
  if (done && command.shift) MakeHelpBook({BookStep::RelativeLinks});
}

void SetRootToGenClone(Command&) {
  const auto folder = AskFolder(Say("ﾂﾘｰ -> URL -> ﾌｧｲﾙ 用ﾙｰﾄﾌｫﾙﾀﾞ", "Root folder to tree -> URL -> file"),
                                Settings.currentDirToMakeClone);
  if (folder && !folder->empty()) Settings.currentDirToMakeClone = *folder;
}

const CommandEntry commands[] = {
    {"StartSiteClone", StartSiteClone},
    {"SetRootToGenClone", SetRootToGenClone},
};

}  // namespace
