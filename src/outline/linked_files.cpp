#include "outline/linked_files.h"

#include <algorithm>
#include <functional>
#include <set>
#include <utility>
#include <vector>

#include "base/html_source.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "outline/file_names.h"
#include "outline/moved_names.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "platform/files.h"

namespace {

std::string SrcValue(std::string_view head) {
  static const AttributePattern src("src");
  return src.ValueIn(head);
}

std::string DocTypeFile(std::string_view head) {
  std::string_view file = TrimLeft(SplitAt(head, "\"").after);
  if (file.ends_with('"')) file.remove_suffix(1);
  return std::string(file);
}

std::string StyleSheetFile(std::string_view head) {
  TextPair pair = SplitAt(head, "href=");
  if (!pair.found) pair = SplitAt(head, "href =");
  return std::string(StripQuotes(SplitAt(TrimLeft(pair.after), " ").before));
}

std::string AfterEquals(std::string_view head) { return std::string(GetValueAfterEquals(head)); }
std::string IncludedFile(std::string_view head) { return std::string(StripQuotes(head)); }

// How a node's head holds the name of a file. A linked part and a linked file are told differently in scripts.
struct ReferenceRule {
  std::string_view nodeName;
  std::string (*linkedFile)(std::string_view head);
  std::string (*partFile)(std::string_view head);
};
constexpr ReferenceRule kReferences[] = {
    {"a", AfterEquals, AfterEquals},
    {"script", AfterEquals, SrcValue},
    {"frame", SrcValue, SrcValue},
    {"!doctype", DocTypeFile, nullptr},
    {"#include", IncludedFile, IncludedFile},
    {"?xml-stylesheet", nullptr, StyleSheetFile},
};

const ReferenceRule* RuleOf(const Node* node) {
  for (const ReferenceRule& rule : kReferences) {
    if (EqualsNoCase(node->rec.name, rule.nodeName)) return &rule;
  }
  return nullptr;
}

// A document includes its own header without linking to it.
bool IsOwnHeader(const Node* node, std::string_view file) {
  return EqualsNoCase(node->rec.name, "#include") &&
         EqualsNoCase(file, ChangeExtension(FileNameOf(DocumentOf(node).fileName), ".h"));
}

}  // namespace

LinkedFile GetNodeLinkedFile(const Node* node) {
  const int language = GetTreeLanguage(node);
  std::string name = GetNodeHeadText(node);
  if (name.empty()) return {};
  const ReferenceRule* rule = RuleOf(node);
  if (rule && rule->linkedFile) {
    name = rule->linkedFile(name);
  } else if (language == kVRML && EqualsNoCase(node->rec.name, "url")) {
    name = StripQuotes(TrimLeft(GetNodeBodyText(node)));
  }
  if (name.empty() || (IsCppFamilyLanguage(language) && IsOwnHeader(node, name))) return {};

  const std::string_view own = IsPascalLanguage(language) ? ".pai" : Languages[language].extension;
  if (HasExtension(name, ".pat")) {
    if (own.empty()) return {};
    name = ChangeExtension(name, own);
  } else if (LacksExtension(name)) {
    name += Languages[language].extension;
  }
  LinkedFile linked{ResolveBeside(DocumentOf(node), name)};
  linked.exists = !IsTextBlockNode(node) && FileExists(linked.file);
  return linked;
}

std::string GetReferencedPartFile(const Node* node, bool requireExisting) {
  const std::string head = GetNodeHeadText(node);
  const ReferenceRule* rule = RuleOf(node);
  if (head.empty() || !rule || !rule->partFile) return {};
  const std::string name = rule->partFile(head);
  if (ExtensionOf(name).empty() || (IsCOrCppLanguage(GetTreeLanguage(node)) && IsOwnHeader(node, name))) return {};
  const std::string file = ResolveBeside(DocumentOf(node), ChangeExtension(name, ".pat"));
  return requireExisting && !FileExists(file) ? std::string() : file;
}

bool NodeBodyFileExists(const Node* node) {
  const std::string body = GetNodeBodyText(node);
  return !body.empty() && FileExists(ResolveBeside(DocumentOf(node), body));
}

bool IsIncludedFileNewer(const Node* node, const std::string& generatedFile) {
  const std::string file = IsPartNode(node) ? GetNodeLinkedFile(node).file : "";
  if (file.empty()) return false;
  const auto generated = FileTime(generatedFile);
  return FileTime(file) > generated || FileTime(ChangeExtension(file, ".pat")) > generated;
}

LinkedPlace PlaceOfLink(std::string_view page, std::string_view given) {
  const std::string link = FileUrlToPath(given), folder(FolderOf(page));
  const auto from = [&](size_t name, std::string file) -> LinkedPlace {
    const std::string rest = link.substr(name);
    return {std::move(file), std::string(SplitAt(rest, "#").after), rest};
  };
  if (link.find_first_of("#?") == 0 || link.empty()) return from(0, std::string(page));
  // A name can stand there as it is, "C#.html", or as a page writes it.
  const size_t end = PlaceInPage(link);
  const std::set<size_t, std::greater<>> ends = {link.size(), end, std::min(link.find('#'), link.size()),
                                                 std::min(link.find('?'), link.size())};
  std::string missing;
  for (const size_t each : ends) {
    std::vector<std::string> names = {link.substr(0, each)};
    if (std::string decoded = DecodeUrl(names[0]); decoded != names[0]) names.push_back(std::move(decoded));
    for (const std::string& name : names) {
      const std::string file = ResolveFile(folder, name), index = CombinePath(file, "index.html");
      if (FileExists(file)) return from(each, file);
      if (FileExists(index)) return from(each, index);
      if (each == end) missing = file;
    }
  }
  return from(end, missing);
}

std::string ContentOfPart(const Node* part, const std::string& file, std::string_view source, const std::string& page,
                          const std::function<bool(const std::string&)>& isWritten) {
  const std::string content = ContentOfPage(source);
  // What the outline holds itself was written for this page.
  if (part->HasChildren() || FolderOf(file) == FolderOf(page)) return content;
  return MovedNames(file, page, isWritten).Links(content);
}
