#include "outline/moved_names.h"

#include <algorithm>

#include "base/html_tags.h"
#include "base/html_text.h"
#include "base/languages.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/media_nodes.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/title.h"
#include "platform/files.h"

namespace {

constexpr std::string_view kIncludes = " #include include include_once load require require_once require_relative ";

constexpr std::string_view kCommands =
    " _args _args2compile _opt _opt2compile _opt2doc _opt2execute _opt2prof _postscript _postscript_after_copy "
    "_prescript _script ";

// Their heads name what is made of them.
bool IsWritten(const Node* node) {
  if (IsTextLanguage(GetTreeLanguage(node)) && IsFolderNode(node)) {
    return node->HasChildren() || !Trim(GetNodeBodyText(node)).empty();
  }
  return IsCopyNode(node) || (IsPartNode(node) && node->HasChildren() && !IsPictureOrMediaPartNode(node));
}

bool IsInMarkup(const Node* node) {
  const int language = GetTreeLanguage(node);
  const Node* element = IsOutNode(node) ? node->Parent() : node;  // a script's own attributes are no script
  return IsTextLanguage(language) ||
         (IsWebDocumentLanguage(language) && (!IsScriptContext(node) || IsElementNamed(element, "script")));
}

// "Mr. Miller" is no name of a file, and neither is ".css", which means the document's own.
bool CanBeFileName(std::string_view name) {
  constexpr size_t kLongest = 250, kLongestExtension = 6;
  const std::string_view extension = ExtensionOf(name);
  return !name.empty() && name.size() <= kLongest && !Contains(name, kLineMark) && LeadsToFile(name) &&
         !IsAbsolutePath(name) && name.size() > extension.size() && extension.size() > 1 &&
         extension.size() <= kLongestExtension &&
         std::ranges::all_of(extension.substr(1), [](char c) { return isalnum(static_cast<unsigned char>(c)); });
}

bool IsSameFile(const std::string& one, const std::string& other) {
  const auto size = FileSize(one);
  return size && size == FileSize(other) && ReadFile(one) == ReadFile(other);
}

// The folder from which the links on the node's page lead on.
std::string FolderOfPage(const Node* node) {
  if (!IsTextLanguage(GetTreeLanguage(node))) return {};
  std::string folder = GetNodeFolderPath(node);
  const std::string head = IsFolderNode(node) ? GetNodeHeadText(node) : std::string();
  return folder.empty() || head.empty() ? folder.append(FolderOf(head)) : folder.append("/").append(FolderOf(head));
}

}  // namespace

MovedNames::MovedNames(const Document& document, const std::string& from, const std::string& to)
    : document_(document), from_(FolderOf(from)), to_(FolderOf(to)), areNew_(!document.hasFolder) {
  if (AreSame()) return;
  AddWritten(document.tree.Root());
  if (FileNameOf(from) != FileNameOf(to)) return;
  for (const std::string& own : {GetHtmlFileName(to), GetSrcFileName(document), ChangeExtension(to, ".h")}) {
    written_.insert(CombinePath(from_, FileNameOf(own)));
  }
}

MovedNames::MovedNames(const std::vector<Node*>& nodes, const std::string& from, const std::string& to, bool areRead)
    : document_(DocumentOf(nodes.front())),
      from_(FolderOf(from)),
      to_(FolderOf(to)),
      areRead_(areRead),
      areNew_(!document_.hasFolder && from == document_.fileName) {
  if (AreSame() || areRead) return;
  for (const Node* node : nodes) AddWritten(node);
}

void MovedNames::AddWritten(const Node* top) {
  const Node* end = top->NextOutside();
  for (const Node* node = top; node != end; node = node->Next()) {
    if (!IsWritten(node) || IsCopyNode(node)) continue;
    const std::string head = GetNodeHeadText(node);
    const std::string file =
        CombinePath(CombinePath(from_, GetNodeFolderPath(node)), head.empty() ? node->rec.name : head);
    written_.insert({file, ChangeExtension(file, ".html"), file + ".html"});
  }
}

bool MovedNames::StaysBehind(const std::string& file) {
  if (written_.contains(file)) return false;
  if (!IsWithin(from_, file)) return true;
  const auto [known, isNew] = staysBehind_.try_emplace(file, false);
  if (!isNew) return known->second;
  // A page that nobody has written yet will stand beside its outline. A copied folder has what it needs.
  const bool exists = FileExists(file) || (IsHtmlFileName(file) && FileExists(ChangeExtension(file, ".pat")));
  return known->second = exists && !IsSameFile(file, to_ + file.substr(from_.size()));
}

// A text that is a name as a whole, "rose.png" or "zoo.html#lions"; any other comes back as it is.
std::string MovedNames::Name(std::string_view text, const NameUse& use) {
  const size_t end = PlaceInPage(text);
  const bool isShort = !use.extension.empty() && ExtensionOf(text).empty();  // "chapter" is the part "chapter.pat"
  const std::string name = std::string(text.substr(0, end)).append(isShort ? use.extension : "");
  if (!CanBeFileName(name)) return std::string(text);
  const std::string file = ResolveFile(CombinePath(from_, use.folder), name);
  const bool canBeWords = !use.isWritten && Contains(name, " ");  // "../a.txt or ../b.txt"
  if ((canBeWords || areNew_) && !FileExists(file)) return std::string(text);
  if (use.isWritten ? IsWithin(from_, file) : !StaysBehind(file)) return std::string(text);
  const std::string moved = RelativePath(CombinePath(to_, use.folder) + "/", file);
  return std::string(isShort ? WithoutExtension(moved) : moved).append(text.substr(end));
}

std::string MovedNames::Link(const std::string& link, const std::string& folder) {
  // A page outside the outline's folder stays where it is.
  if (!IsRelativeLink(link) || folder.starts_with("..")) return link;
  const LinkedPlace place = PlaceOfLink(CombinePath(from_, folder) + "/", link);
  if (!areRead_ && !StaysBehind(place.file)) return link;
  const std::string moved = RelativeLink(CombinePath(to_, folder) + "/", place.file);
  return (Contains(link, " ") ? ReplaceAll(moved, "%20", " ") : moved) + place.rest;  // as it was written
}

// In programs "src = x" is no attribute.
std::string MovedNames::Links(const Node* node, std::string_view text) {
  if (areNew_ || text.find_first_of("=([") == text.npos) return std::string(text);
  const std::string folder = FolderOfPage(node);
  const auto change = [&](std::string_view markup) {
    return ChangeLinks(markup, [&](const std::string& link) { return Link(link, folder); });
  };
  if (IsInMarkup(node)) return change(text);
  std::string result;
  for (size_t at = 0; at < text.size();) {
    const bool isBracket = text.substr(at).starts_with("[[");
    size_t end = isBracket ? text.find("]]", at) : text[at] == '<' ? FindTagEnd(text, at) : text.npos;
    if (end == text.npos) {
      result += text[at++];
      continue;
    }
    end += isBracket ? 2 : 0;
    result += change(text.substr(at, end - at));
    at = end;
  }
  return result;
}

// A page of its own that a folder only leads to: "chapter.pat" for the folder "chapter".
std::string MovedNames::HeadByName(const Node* node) {
  if (!IsTextLanguage(GetTreeLanguage(node)) || !IsFolderNode(node) || IsWritten(node)) return {};
  for (const std::string_view extension : {".pat", ".html"}) {
    const std::string name = node->rec.name + std::string(extension), moved = Name(name);
    if (moved != name) return moved;
  }
  return {};
}

// "./Format_Perl all.txt" and "-O2 -I../include": a script's name has no extension.
std::string MovedNames::Command(const std::string& command) const {
  const auto exists = [](const std::string& file, bool isScript) {
    return FileExists(file) || FolderExists(file) ||
           (isScript && std::ranges::any_of(Languages, [&](const LanguageRow& row) {
              return !row.extension.empty() && FileExists(file + std::string(row.extension));
            }));
  };
  std::vector<std::string> words = Split(command, " ");
  for (std::string& word : words) {
    const size_t option = word.starts_with("-I") || word.starts_with("-L") ? 2 : 0;
    const std::string name = word.substr(option);
    if (name.empty() || name[0] == '-' || IsAbsolutePath(name)) continue;
    const std::string file = ResolveFile(from_, name), moved = RelativePath(to_ + "/", file);
    if (IsWithin(from_, file) && !exists(file, name[0] == '.')) continue;
    word.replace(option, word.npos, (name[0] == '.' && moved[0] != '.' ? "./" : "") + moved);
  }
  return Join(words, " ");
}

// "import x from './mod.js'" and "require('../mod')".
std::string MovedNames::Modules(const std::string& source) {
  static const Regex kPath(R"(["'`]\.\.?/[^"'`\n]+["'`])");
  std::string result;
  size_t from = 0;
  for (RegexMatch match = kPath.Find(source); match; match = kPath.Find(source, match.End())) {
    const std::string name = source.substr(match.start + 1, match.End() - match.start - 2);
    const std::string moved = Name(name, {.extension = ".js"});
    result.append(source, from, match.start + 1 - from);
    result.append(moved[0] == '.' ? "" : "./").append(moved);
    from = match.End() - 1;
  }
  return result.append(source, from);
}

// An attribute in a row of its own, 'src (out) //  "rose.png"', also without the quotes.
std::string MovedNames::Value(const Node* node, const std::string& head) {
  if (FindNoCase(head, "url(") != head.npos) return Links(node, head);  // of a style
  const std::string value(Trim(head));
  const bool isQuoted = value.size() > 1 && value.starts_with('"') && value.ends_with('"');
  const std::string name = EqualsNoCase(node->rec.name, "url") ? "src" : node->rec.name;  // of a world
  const std::string before = name + (isQuoted ? "=" : "=\""), after = isQuoted ? "" : "\"";
  const std::string moved = Links(node, before + value + after);
  return head.substr(0, head.find(value)) + moved.substr(before.size(), moved.size() - before.size() - after.size());
}

std::string MovedNames::Head(const Node* node, const std::string& head) {
  if (areNew_) return IsPartNode(node) || IsFolderNode(node) ? Name(head) : head;
  if (Trim(head).empty()) return head + HeadByName(node);
  if (const auto definitions = DtdFileOf(node)) return ReplaceAll(head, *definitions, Name(*definitions));
  if (IsOutNode(node) && IsInMarkup(node)) return Value(node, head);
  if (HasWord(kCommands, node->rec.name)) return Command(head);
  const bool isInclude = HasWord(kIncludes, LowerCase(node->rec.name));
  if (!IsInMarkup(node) && !isInclude && !node->rec.name.starts_with('_')) {
    return IsJavaScriptLanguage(GetNodeLanguage(node)) ? Modules(Links(node, head)) : Links(node, head);
  }
  const std::string value(Trim(head));
  if (value.size() > 2 && Contains("\"'", value.substr(0, 1)) && value.find(value[0], 1) == value.size() - 1) {
    const std::string inside = value.substr(1, value.size() - 2);
    const std::string_view extension = IsRubyLanguage(document_.language) ? ".rb" : "";
    const std::string moved = isInclude ? Name(inside, {.extension = extension}) : Link(inside, FolderOfPage(node));
    return head.substr(0, head.find(value) + 1) + moved + value.back();
  }
  // "book.pat 3 func" tells a chapter where it belongs.
  const size_t outline = head.find(".pat ");
  const std::string name = head.substr(0, outline == head.npos ? outline : outline + 4);
  const bool isFolder = IsTextLanguage(GetTreeLanguage(node)) && IsFolderNode(node);
  const std::string moved = Name(name, {.folder = isFolder ? GetNodeFolderPath(node) : "",
                                        .extension = IsPartNode(node) ? ".pat" : "",
                                        .isWritten = IsWritten(node)});
  return moved == name ? Links(node, head) : moved + head.substr(name.size());
}

NodeLine MovedNames::Of(const Node* node) {
  if (AreSame()) return {node->title, node->text};
  const std::string head = GetNodeHeadText(node), body = GetNodeBodyText(node);
  std::string text = Name(body);
  if (text == body) text = Links(node, body);
  const std::string_view between =
      std::string_view(node->text).substr(head.size(), node->text.size() - head.size() - body.size());
  const bool isTag = node->title.starts_with('<') || node->title.starts_with('@');  // "@import"
  return {isTag ? Links(node, node->title) : node->title, Head(node, head).append(between).append(text)};
}

static void SetNodeLine(Node* node, const NodeLine& line) {
  SetNodeTitle(node, line.title);
  SetNodeText(node, line.text);
  UpdateNodeImage(node);
}

std::vector<RenamedNode> MoveNames(MovedNames names, const std::vector<Node*>& nodes) {
  const KeptElsewhere kept;  // the old file has the old names
  std::vector<RenamedNode> renamed;
  for (Node* top : names.AreSame() ? std::vector<Node*>() : nodes) {
    const Node* end = top->NextOutside();
    for (Node* node = top; node != end; node = node->Next()) {
      const NodeLine line = names.Of(node);
      if (line.title == node->title && line.text == node->text) continue;
      renamed.push_back({node, {node->title, node->text}});
      SetNodeLine(node, line);
    }
  }
  return renamed;
}

void UndoMove(const std::vector<RenamedNode>& renamed) {
  const KeptElsewhere kept;
  for (const auto& [node, before] : renamed) {
    if (node) SetNodeLine(node, before);
  }
}
