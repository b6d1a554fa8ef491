#include "web/page_names.h"

#include <algorithm>
#include <array>

#include "base/html_tags.h"
#include "base/letter_case.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/moved_names.h"
#include "outline/node_files.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_lines.h"
#include "outline/parts.h"
#include "outline/written_files.h"
#include "platform/files.h"

namespace {

// In the help of links a page is where the first text below a node leads to.
std::string FirstLinkBelow(const Node* node) {
  const auto isLink = [](const Node* each) {
    return !IsLinkTagNode(each) && !IsTransNode(each) && !IsCommentLikeNode(each) && !IsDirectiveNode(each);
  };
  std::string page = GetNodeBodyText(node);
  while (page.empty() && (node = FindChild(node, isLink))) {
    page = IsPatPartFuncNode(node)
               ? ReadFirstNodeTextOfFile(CombinePath(FolderOf(DocumentOf(node).fileName), GetNodeHeadText(node)))
               : GetNodeBodyText(node);
  }
  return page;
}

// What a folder can name besides a page.
bool IsOtherFile(std::string_view name) {
  constexpr ExtensionSet kPacked{".7z",  ".bz2", ".deb", ".docx", ".exe", ".gz", ".pptx",
                                 ".rpm", ".tar", ".tgz", ".xlsx", ".xz",  ".zip"};
  const bool isPlaceInPage = IsHtmlFileName(StripUrlFragment(name));
  return isPlaceInPage || (IsBrowsableFileName(name) || IsPictureOrMediaFileName(name) || IsVrmlFileName(name) ||
                           IsSourceExtension(ExtensionOf(name)) || kPacked(name));
}

// These are written as texts of their own, with all that stands in the folder.
constexpr ExtensionSet IsWrittenAsText{".css", ".js", ".svg", ".txt"};

bool HasContent(const Node* node) { return node->HasChildren() || !Trim(GetNodeBodyText(node)).empty(); }

// The dot of "Release 3.10" begins no extension.
std::string AsPage(std::string_view name) {
  if (IsHtmlFileName(name)) return std::string(name);
  if (name.ends_with('/')) return std::string(name) + "index.html";
  return std::string(HasExtension(name, ".pat") ? WithoutExtension(name) : name) + ".html";
}

std::string SourceOfFrame(const Node* frame) {
  const std::string head = GetNodeHeadText(frame);
  return std::string(SplitAt(SplitAt(head, "src=\"").after, "\"").before);
}

std::string CaptionOf(const Node* node) {
  if (!IsFrameNode(node)) return IsPartNode(node) ? GetNodeBodyText(node) : node->rec.name;
  const Node* child = node->FirstChild();
  if (child && child->HasChildren() && EqualsNoCase(child->rec.name, "div")) child = child->FirstChild();
  return child ? child->rec.name : std::string();
}

// A page that was dropped on a text document stands on the page around it.
bool IsOnPageAround(const Node* part) {
  const bool isPage = IsHtmlFileName(GetNodeHeadText(part)) && IsTextLanguage(DocumentOf(part).language);
  return isPage && DroppedTextOf(part);
}

// Notes stay in the outline, and the "/" in a program means a function.
bool HasNoPages(const Node* node) {
  return IsExcludedNode(node) || IsForReaders(node) || IsGlossaryNode(node) ||
         (IsPartOrProgNode(node) && !HasPatOrNoExtHead(node)) || IsTestProgNode(node);
}

}  // namespace

std::string TopicPage(std::string_view book, size_t number) {
  return std::string(WithoutExtension(book)).append("_").append(std::to_string(number)).append(".html");
}

std::vector<Node*> GlossaryTerms(const Tree& tree) {
  std::vector<Node*> terms;
  const Node* glossary = FindChild(tree.Root(), IsGlossaryNode);
  for (Node* term = glossary ? glossary->FirstChild() : nullptr; term; term = term->NextSibling()) {
    if (term->HasChildren() && !IsExcludedNode(term)) terms.push_back(term);
  }
  return terms;
}

PageLink GetSplitPageFileName(const Node* node) {
  if (DocumentOf(node).pageStyle == PageStyle::HelpFromLink) return {FirstLinkBelow(node), node->rec.name};
  const Tree& tree = node->Owner();
  const size_t number = tree.IndexOf(node) - GetContentNodeRange(tree).first;
  return {TopicPage(DocumentOf(node).fileName, number), WithoutTags(node->rec.name)};
}

PageNames::PageNames(const Document& document, const Taken& taken, const Rows& without, const Rows& alone)
    : document_(document), taken_(taken) {
  if (alone.empty()) Claim(ChangeExtension(document.fileName, ".html"));
  const bool isBook = document.pageStyle == PageStyle::HelpFromOutline;
  for (size_t i = 0; isBook && i < document.tree.Count(); ++i) Claim(TopicPage(document.fileName, i));
  for (const auto& [page, name] : document.topics.inParts) Claim(page);
  // Who names a file gets it, who has something to write comes before those who only refer to a page.
  std::array<std::vector<Node*>, 4> folders;
  for (Node* node = document.tree.Root()->Next(); node;) {
    if (HasNoPages(node) || without.contains(node)) {
      node = node->NextOutside();
      continue;
    }
    if (!alone.empty() && !AncestorWhere(node, [&](const Node* each) { return alone.contains(each); })) {
      node = node->Next();
      continue;
    }
    if (IsFrameNode(node)) {
      const std::string source = SourceOfFrame(node);
      if (node->HasChildren() && !source.empty() && !IsUrl(source))
        Write(node, ResolveFile(FolderOfPage(node), source));
    } else if (IsFolderNode(node)) {
      folders[(GetNodeHeadText(node).empty() ? 2 : 0) + (HasContent(node) ? 0 : 1)].push_back(node);
    } else if (IsCopyNode(node)) {
      Claim(ResolveNodeFileName(node));
    } else if (IsPartNode(node) && node->HasChildren()) {
      Claim(ChangeExtension(GetNodeFilePath(node), ".html"));
    }
    node = node->Next();
  }
  for (const std::vector<Node*>& group : folders) {
    for (Node* node : group) GetNodeHeadText(node).empty() ? AddByName(node) : AddByHead(node);
  }
  for (Node* term : isBook ? GlossaryTerms(document.tree) : std::vector<Node*>()) {
    const std::string file = CombinePath(FolderOf(document.fileName), "./" + PageNameOf(term->rec.name) + ".html");
    links_[term] = {Claim(file), term->rec.name};
  }
  std::ranges::sort(written_, {}, [&](const Node* node) { return document.tree.IndexOf(node); });
}

PageLink PageNames::Of(const Node* node) const {
  const auto found = links_.find(node);
  return found == links_.end() ? PageLink() : found->second;
}

bool PageNames::Writes(const std::string& file) const { return taken_.contains(LowerLetters(file)); }

std::string PageNames::Around(const Node* node) const {
  const Node* part = FindSourcePart(node).part;
  for (; node; node = node->Parent()) {
    std::string page = node == part && !IsOnPageAround(part) ? ResolveNodeFileName(node) : Of(node).page;
    if (!page.empty()) return page;
  }
  return ChangeExtension(document_.fileName, ".html");
}

std::string PageNames::Claim(const std::string& wanted) {
  std::string file = wanted;
  const auto [entry, isNew] = taken_.try_emplace(LowerLetters(wanted), 2);
  int& number = entry->second;
  for (bool isFree = isNew; !isFree; isFree = taken_.try_emplace(LowerLetters(file), 2).second) {
    file = std::string(WithoutExtension(wanted)) + "_" + std::to_string(number++) + std::string(ExtensionOf(wanted));
  }
  return file;
}

void PageNames::Write(Node* node, const std::string& wanted) {
  links_[node] = {Claim(wanted), CaptionOf(node), true};
  written_.push_back(node);
}

std::string PageNames::FolderOfPage(const Node* node) const {
  return CombinePath(FolderOf(document_.fileName), GetNodeFolderPath(node));
}

void PageNames::AddByHead(Node* node) {
  const std::string head = GetNodeHeadText(node);
  // An outline is named from this one on, a page from the one around it.
  const std::string outline = HasExtension(head, ".pat") && !HasContent(node) ? ResolveBeside(document_, head) : "";
  const bool isOutline = !outline.empty() && FileExists(outline);
  const std::string file = isOutline ? outline : CombinePath(FolderOfPage(node), head);
  const bool isOther = !ExtensionOf(head).empty() && !IsHtmlFileName(head) && !HasExtension(head, ".pat");
  const bool leadsToFile = isOther && (IsWrittenAsText(head) || (!HasContent(node) && IsOtherFile(head)) ||
                                       (!node->HasChildren() && FileExists(file)));
  if (IsUrl(head) || leadsToFile) {
    links_[node] = {IsUrl(head) ? head : file, CaptionOf(node)};
    return;
  }
  const std::string page = AsPage(file);
  const auto isOwn = [&] { return HasWritten(document_, page) && IsGenerated(page); };  // from when it had content
  if (HasContent(node) || (!taken_.contains(LowerLetters(page)) && (isOutline || !FileExists(page) || isOwn()))) {
    Write(node, page);
    if (isOutline) links_[node].outline = outline;
  } else {
    links_[node] = {page, CaptionOf(node)};
  }
}

// A page beside the document that somebody else has made is the folder's, as long as that has nothing to say itself.
void PageNames::AddByName(Node* node) {
  if (IsUrl(node->rec.name)) {
    links_[node] = {node->rec.name, node->rec.name};
    return;
  }
  const std::string folder = FolderOfPage(node), name = PageNameOf(node->rec.name);
  const std::string file = CombinePath(folder, "./" + name);  // "A: first" is no drive
  const std::string page = AsPage(file);
  const bool isFree = !HasContent(node) && !taken_.contains(LowerLetters(page));
  const bool isMade = FileExists(page) && (!IsGenerated(page) || FileExists(ChangeExtension(page, ".pat")));
  if (isFree && !ExtensionOf(name).empty() && FileExists(file) && !IsHtmlFileName(name)) {
    links_[node] = {file, CaptionOf(node)};
  } else if (isFree && isMade) {
    links_[node] = {Claim(page), CaptionOf(node)};
  } else {
    Write(node, page);
  }
}
