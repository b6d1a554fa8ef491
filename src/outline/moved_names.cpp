#include "outline/moved_names.h"

#include <optional>

#include "base/html_tags.h"
#include "base/html_text.h"
#include "base/languages.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/title.h"
#include "platform/files.h"

namespace {

using FileNames = std::unordered_set<std::string>;

// Their heads name what is made of them.
bool IsWritten(const Node* node) {
  if (IsPageFolder(node)) return node->HasChildren() || !Trim(GetNodeBodyText(node)).empty();
  return IsCopyNode(node) || (IsPartNode(node) && node->HasChildren() && !IsPictureOrMediaPartNode(node));
}

using FolderOfNode = std::function<std::string(const Node* node)>;
void AddWritten(FileNames& files, const Node* top, const std::string& folder, const FolderOfNode& folderOf) {
  const Node* end = top->NextOutside();
  for (const Node* node = top; node != end; node = node->Next()) {
    if (!IsWritten(node)) continue;
    const std::string head = GetNodeHeadText(node), page = IsPageFolder(node) ? folderOf(node) : "";
    const std::string& name = node->rec.name;
    const std::string own = !head.empty() ? head : IsPageFolder(node) ? PageNameOf(name) : name;
    const std::string file = CombinePath(CombinePath(folder, page), own);
    const bool isKnown = IsPageFolder(node) || IsWithin(folder, file);  // pages elsewhere stay there, copies don't
    if (!isKnown) continue;
    const std::string title = IsHtmlFileName(file) ? std::string(WithoutExtension(file)) : file;
    int number = 2;  // pages with one title have numbers
    while (IsPageFolder(node) && files.contains(title + ".html") &&
           !files.insert(title + "_" + std::to_string(number) + ".html").second) {
      ++number;
    }
    files.insert({file, ChangeExtension(file, ".html"), file + ".html"});
  }
}

bool IsSameFile(const std::string& one, const std::string& other) {
  const auto size = FileSize(other);
  return size && size == FileSize(one) && ReadFile(one) == ReadFile(other);
}

bool IsCommand(std::string_view name) {
  return name.starts_with("_opt") || name.starts_with("_args") || (name.starts_with('_') && Contains(name, "script"));
}

// The row that writes the page, or the style sheet, of those below the node.
const Node* PageRowAt(const Node* node) {
  return AncestorWhere(const_cast<Node*>(node), [](const Node* each) {
    return IsPartNode(each) && !IsInlineNode(each) && IsWebDocumentLanguage(GetFileLanguage(GetNodeHeadText(each)));
  });
}

}  // namespace

std::function<NewPages(const std::vector<Node*>&)>& PagesOfGuests() {
  static std::function<NewPages(const std::vector<Node*>&)> pages;
  return pages;
}

std::string PageNameOf(std::string_view title) {
  constexpr size_t kLongest = 200;
  std::string name = ReplaceAll(ReplaceAll(Trim(WithoutTags(title)), "/", " "), "\\", " ");
  if (name.starts_with('.')) name[0] = '_';
  size_t length = 0;
  while (length < name.size() && length + CharLength(name, length) <= kLongest) length += CharLength(name, length);
  name.resize(length);
  return name;
}

std::string FolderOfLinks(const Node* parent) {
  if (!parent) return {};
  if (!IsTextLanguage(DocumentOf(parent).language)) {
    const Node* page = PageRowAt(parent);
    return page ? std::string(FolderOf(GetNodeHeadText(page))) : std::string();
  }
  const std::string around = GetNodeFolderPath(parent);
  const std::string own(IsFolderNode(parent) ? FolderOf(GetNodeHeadText(parent)) : "");
  return own.empty() ? around : WithoutWaysBack(CombinePath(around, own));
}

std::string FolderOfPage(const Node* node) {
  return FolderOfLinks(IsTextLanguage(DocumentOf(node).language) ? node : node->Parent());
}

MovedNames::MovedNames(std::string_view from, std::string_view to, FileTest isWrittenThere)
    : from_(FolderOf(from)), to_(FolderOf(to)), isWrittenThere_(std::move(isWrittenThere)) {}

MovedNames::MovedNames(const std::vector<Node*>& nodes, const std::string& from, const std::string& to, bool arePasted,
                       const std::string& page)
    : MovedNames(from, to) {
  if (nodes.empty()) return;
  const Document& document = DocumentOf(nodes.front());
  const bool isWhole = !nodes.front()->Parent(), isText = IsTextLanguage(document.language);
  arePasted_ = arePasted;
  areNew_ = !document.hasFolder && (isWhole || from == document.fileName);
  areTakenIn_ = !isWhole && (from != document.fileName || from == to);
  takePages_ = isText;
  if (!isWhole) {
    const bool losesHead = isText && !areTakenIn_ && nodes.size() == 1;  // of a folder, the new outline's page
    const std::string here = losesHead ? FolderOfPage(nodes.front()) : FolderOfLinks(nodes.front()->Parent());
    around_ = areTakenIn_ ? Way{page, here} : Way{here, page};
    pageRow_ = PageRowAt(nodes.front()->Parent());
  }
  if (isWhole && isText && !areNew_ && FileNameOf(from) != FileNameOf(to)) {
    ownPage_ = GetHtmlFileName(from);
    newPage_ = FileNameOf(GetHtmlFileName(to));
    written_.insert(ownPage_);
  }
  if (areTakenIn_ && isText && from != to && PagesOfGuests()) newPages_ = PagesOfGuests()(nodes);
  if (AreSame()) return;
  for (const Node* node : nodes) {
    AddWritten(written_, node, from_, [&](const Node* each) { return WayOf(each, GetNodeFolderPath(each)).was; });
  }
  if (!isWhole && (isText || IsWebDocumentLanguage(document.language))) {
    isWrittenThere_ = [&document, pages = std::optional<FileNames>()](const std::string& file) mutable {
      if (!pages) {
        pages.emplace().insert({GetHtmlFileName(document.fileName), GetSrcFileName(document)});
        AddWritten(*pages, document.tree.Root(), std::string(FolderOf(document.fileName)), GetNodeFolderPath);
      }
      return pages->contains(file);
    };
  }
  if (isWhole && FileNameOf(from) == FileNameOf(to)) {
    for (const std::string& own : {GetHtmlFileName(to), GetSrcFileName(document), ChangeExtension(to, ".h")}) {
      written_.insert(CombinePath(from_, FileNameOf(own)));
    }
  }
}

// As it is called below the outline's own, in any case. Each name is looked for, so a folder is read once.
const MovedNames::Folder& MovedNames::FolderAt(const std::string& name) {
  const auto [known, isNew] = folders_.try_emplace(name);
  Folder& folder = known->second;
  if (!isNew) return folder;
  const std::string own(FileNameOf(name));
  if (name.empty()) {
    folder.path = from_;
  } else if (const Folder& around = FolderAt(std::string(FolderOf(name))); own.empty() || own == ".") {
    return folder = around;
  } else if (own == "..") {
    folder.path = FolderOf(around.path);
  } else {
    const auto found = around.files.find(LowerCase(own));
    folder.path = CombinePath(around.path, found == around.files.end() ? own : found->second);
    if (found == around.files.end()) return folder;
  }
  for (const FolderEntry& each : ListFolder(folder.path)) folder.files.emplace(LowerCase(each.name), each.name);
  return folder;
}

MovedNames::Way MovedNames::WayOf(const Node* node, const std::string& folder) const {
  // Parts are named as seen from their outline, folders of a text from the page around them.
  if (!takePages_) return PageRowAt(node->Parent()) == pageRow_ ? around_ : Way{folder, folder};
  const std::string& here = areTakenIn_ ? around_.is : around_.was;
  if (!here.empty() && !IsWithin(here, folder)) return {folder, folder};
  const std::string inner = folder.substr(std::min(folder.size(), here.size() + !here.empty()));
  return {CombinePath(around_.was, inner), CombinePath(around_.is, inner)};
}

std::string MovedNames::FolderOfMovedPage(const std::string& folder) const {
  const auto within = [](const std::string& outline, const std::string& page) {
    return page.empty() ? outline : CombinePath(outline, page);
  };
  const std::string was = within(from_, around_.was);
  return IsWithin(was, folder) ? within(to_, around_.is) + folder.substr(was.size())
                               : to_ + folder.substr(from_.size());
}

// A page beside the outline's folder stays there. Names lead on from it.
MovedNames::Use MovedNames::FromPage(const Way& page) const {
  Use use{.page = page};
  use.pageStays = page.was == page.is && page.is.starts_with("..") && page.is != around_.is;
  if (use.pageStays) use.page.is = RelativePath(to_ + "/page", CombinePath(from_, page.was));
  return use;
}

// The new folder has or gets it as well.
bool MovedNames::GoesAlong(const std::string& file) const {
  if (!IsWithin(from_, file)) return false;
  if (from_ == to_ || written_.contains(file)) return true;
  const std::string there = to_ + file.substr(from_.size());
  if (!arePasted_) return IsSameFile(file, there);
  return FileExists(there) || (isWrittenThere_ && isWrittenThere_(there));
}

// Empty when the name leads nowhere.
std::string MovedNames::FileIn(const Folder& folder, const std::string& name, bool isShort) const {
  const std::string wanted = CombinePath(folder.path, name.empty() ? "index.html" : name);
  if (written_.contains(wanted)) return wanted;
  std::vector<std::string> names = {std::string(FileNameOf(wanted))};
  if (ExtensionOf(wanted).empty()) {
    if (!isShort) return {};
    names.push_back(name + ".pat");
    for (const LanguageRow& row : Languages) names.push_back(name + std::string(row.extension));
  }
  if (IsHtmlFileName(wanted)) names.push_back(ChangeExtension(names[0], ".pat"));  // which will write it
  for (const std::string& each : names) {
    const auto found = folder.files.find(LowerCase(each));
    if (found != folder.files.end()) return CombinePath(folder.path, found->second);
  }
  return isWrittenThere_ && isWrittenThere_(wanted) ? wanted : std::string();
}

// Empty: it keeps its own.
std::string MovedNames::NewPageName(const std::string& file, const std::string& folder, bool isOwn) const {
  const auto& pages = isOwn ? newPages_.own : newPages_.others;
  const auto found = pages.find(CombinePath(folder, FileNameOf(file)));
  return found == pages.end() || found->first == found->second ? std::string() : std::string(FileNameOf(found->second));
}

// Only the way to the file changes: its own name stays as it was written, with all behind it.
std::string MovedNames::Name(std::string_view name, const Use& use) {
  constexpr size_t kLongest = 1000;
  if (name.size() <= kLongest && HasDrive(name)) {  // from another machine, "C:\\work\\rose.png"
    const std::string file = ResolveFile(from_, name);
    const std::string here = IsWithin(from_, file) && FileExists(file) ? RelativePath(from_ + "/", file) : "";
    const std::string moved = here.empty() ? here : Name(here, use);
    return moved == here ? std::string(name) : moved;
  }
  bool canLead = !Trim(name).empty() && name.size() <= kLongest && !Contains(name, "\n") &&
                 !Contains(name, kLineMark) && !IsAbsolutePath(name) && LeadsToFile(name);
  // No way leads back out of words: "Hot! See [[steam!../safety.html]]."
  const size_t back =
      use.isAddress ? name.npos : name.find("/../", std::min(name.find_first_not_of("./"), name.size()));
  canLead = canLead && (back == name.npos || FolderExists(CombinePath(from_, name.substr(0, back))));
  const auto& [was, is] = use.page;
  // "C#.html" is a name, "a.html#top" and "a.html?page=2" begin with one.
  for (size_t end = 0; canLead && end != name.npos;) {
    end = name.find_first_of("#?", end + 1);
    const std::string_view written = name.substr(0, end);
    std::vector<std::string> names = {std::string(written)};
    if (written.find_first_of("%&") != written.npos) names.push_back(DecodeUrl(DecodeHtmlEntities(written)));
    for (const std::string& each : names) {
      const std::string place = CombinePath(was, FolderOf(each));
      const Folder& folder = FolderAt(place);
      const std::string file = FileIn(folder, std::string(FileNameOf(each)), use.isShort || name[0] == '.');
      if (file.empty()) continue;
      const size_t own = written.size() - FileNameOf(written).size();
      const bool goesAlong = GoesAlong(file), isPage = takePages_ && written_.contains(file);
      const std::string there = !goesAlong ? folder.path
                                : isPage   ? FolderOfMovedPage(folder.path)
                                           : to_ + folder.path.substr(from_.size());
      const std::string newPage = file == ownPage_ ? newPage_ : use.isAddress ? NewPageName(file, there, isPage) : "";
      const std::string rest =
          newPage.empty() ? std::string(name.substr(own)) : EncodeLink(newPage).append(name.substr(written.size()));
      const bool isByName =
          !was.starts_with("..") && WithoutWaysBack(place).starts_with("..");  // "../web/a", from "web"
      const bool isSameWay = use.pageStays ? !goesAlong : goesAlong && !isByName && (was == is || isPage);
      if (isSameWay || (from_ == to_ && was == is)) return std::string(name.substr(0, own)).append(rest);
      std::string way = RelativePath(CombinePath(to_, is) + "/", there) + "/";
      if (way == "./") way.clear();
      if (use.beginsByDot && name[0] == '.' && !way.starts_with('.')) way.insert(0, "./");
      return (use.isAddress ? EncodeLink(way) : way).append(rest);
    }
  }
  return std::string(name);
}

std::string MovedNames::Links(std::string_view text, const Way& page) {
  if (areNew_) return std::string(text);
  Use use = FromPage(page);
  use.isAddress = true;
  return ChangeLinks(text, [&](const std::string& link, std::string_view word) {
    if (!LeadsFromPage(word))
      return Name(link, {.isShort = word == "require_relative", .beginsByDot = IsModuleWord(word)});
    return Name(link, use);
  });
}

std::string MovedNames::Head(const Node* node, const std::string& head, const Way& page) {
  const int language = GetTreeLanguage(node);
  const std::string& name = node->rec.name;
  const bool isFolder = IsPageFolder(node), isPart = IsPartNode(node);
  if (areNew_ && !isFolder && !isPart) return head;
  if (const auto definitions = DtdFileOf(node)) return ReplaceAll(head, *definitions, Name(*definitions, {}));
  if (IsCommand(name)) {  // "./Format_Perl all.txt", "-O2 -I../include"
    std::vector<std::string> words = Split(head, " ");
    for (std::string& word : words) {
      const size_t option = word.starts_with("-I") || word.starts_with("-L") ? 2 : 0;
      word.replace(option, word.npos, Name(word.substr(option), {.isShort = option > 0, .beginsByDot = true}));
    }
    return Join(words, " ");
  }
  if (isFolder && Trim(head).empty() && !IsWritten(node)) {  // "chapter" leads to "chapter.pat"
    const std::string own = name + ".html", moved = Name(own, {WayOf(node, GetNodeFolderPath(node))});
    return moved == own ? head : head + moved;
  }
  if (!IsOutNode(node) && (name.starts_with('_') || IsTextLanguage(language))) {
    const size_t outline = head.find(".pat ");  // "book.pat 3 func" tells a chapter where it belongs
    const std::string file = head.substr(0, outline == head.npos ? outline : outline + 4);
    // The outline of a chapter is named from this one on, a page from the one around it.
    const bool isOutline = HasExtension(file, ".pat") && !IsWritten(node) && FileExists(CombinePath(from_, file));
    Use use = isFolder && !isOutline ? FromPage(WayOf(node, GetNodeFolderPath(node))) : Use();
    use.isShort = isPart;
    const std::string moved = Name(file, use);
    if (moved != file) return moved + head.substr(file.size());
  }
  // As the row is written: src="rose.png", include "util.h".
  const bool isAttribute = IsTextLanguage(language) || IsWebDocumentLanguage(language);
  const std::string quote = isAttribute && head.find_first_of("\"'(") == head.npos ? "\"" : "";
  const std::string before = name + (isAttribute ? "=" : " ") + quote;
  const std::string moved = Links(before + head + quote, page);
  const size_t begin = Links(before, page).size();  // the name may hold a link, too
  return moved.substr(begin, moved.size() - begin - quote.size());
}

NodeLine MovedNames::Of(const Node* node) {
  if (AreSame() || IsLetter(node)) return {node->title, node->text};
  const std::string head = GetNodeHeadText(node), body = GetNodeBodyText(node);
  const Way page = WayOf(node, FolderOfPage(node));
  std::string text = Name(body, {});
  if (text == body) text = Links(body, page);
  const std::string_view between =
      std::string_view(node->text).substr(head.size(), node->text.size() - head.size() - body.size());
  return {Links(node->title, page), Head(node, head, page).append(between).append(text)};
}

std::string TakeInPage(const Node* parent, const std::string& page, const std::string& text) {
  Document& document = DocumentOf(parent);
  const std::string folder = CombinePath(FolderOf(document.fileName), FolderOfLinks(parent));
  MovedNames names(page, CombinePath(folder, FileNameOf(document.fileName)));
  const std::string moved = IsHtmlFileName(page) && !IsUrl(page) && !names.AreSame() ? names.Links(text) : text;
  document.hasFolder |= moved != text;
  return moved;
}

static void SetNodeLine(Node* node, const NodeLine& line) {
  SetNodeTitle(node, line.title);
  SetNodeText(node, line.text);
  UpdateNodeImage(node);
}

std::vector<RenamedNode> MoveNames(const std::vector<Node*>& nodes, const std::string& from, const std::string& to,
                                   bool arePasted, const std::string& page) {
  const KeptElsewhere kept;  // the old file has the old names
  std::vector<RenamedNode> renamed;
  std::vector<NodeLine> lines;  // set at the end: the pages below a row have their folder from its text
  MovedNames names(nodes, from, to, arePasted, page);
  for (Node* top : names.AreSame() ? std::vector<Node*>() : nodes) {
    const Node* end = top->NextOutside();
    for (Node* node = top; node != end; node = node->Next()) {
      NodeLine line = names.Of(node);
      if (line.title == node->title && line.text == node->text) continue;
      renamed.push_back({node, {node->title, node->text}});
      lines.push_back(std::move(line));
    }
  }
  for (size_t i = 0; i < lines.size(); ++i) SetNodeLine(renamed[i].node, lines[i]);
  return renamed;
}

void UndoMove(const std::vector<RenamedNode>& renamed) {
  const KeptElsewhere kept;
  for (const auto& [node, before] : renamed) {
    if (node) SetNodeLine(node, before);
  }
}
