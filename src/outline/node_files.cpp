#include "outline/node_files.h"

#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/placeholders.h"
#include "platform/files.h"
#include "platform/image_size.h"

namespace {

constexpr std::string_view kHtml = ".html";

std::string InDocumentFolder(const Node* node, std::string_view name) {
  return CombinePath(FolderOf(PlaceOf(DocumentOf(node))), name);
}

std::string PartFileName(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  const std::string_view extension = ExtensionOf(head), base = WithoutExtension(head);
  if (base == "_" || base.empty()) {
    return std::string(FileNameOf(ChangeExtension(GetNodeHtmlFileName(node), LowerCase(extension))));
  }
  if (LacksExtension(head)) return head + ".pat";
  return head.starts_with('_') ? BaseNameOf(DocumentOf(node).fileName) + head : head;
}

std::optional<int> QuotedNumber(std::string_view text, std::string_view attribute) {
  const TextPair pair = SplitAt(text, std::string(attribute).append("=\""));
  const TextPair value = SplitAt(pair.after, "\"");
  return pair.found && value.found ? ToNumber(value.before) : std::nullopt;
}

struct TypeLabel {
  std::string_view extension, label;
  bool longer = false;  // extensions that only begin so, too
};
constexpr TypeLabel kTypeLabels[] = {
    {".doc", " (Word)"},
    {".gif", " (GIF)"},
    {".jpg", " (JPG)"},
    {".jpeg", " (JPG)"},
    {".mov", " (QuickTime)", true},
    {".pdf", " (PDF)", true},
    {".png", " (PNG)"},
    {".ppt", " (PowerPoint)"},
    {".svg", " (SVG)"},
    {".swf", " (Flash)"},
    {".wrl", " (VRML)"},
    {".xls", " (Excel)"},
};

}  // namespace

std::string ResolveNodeFileName(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  if (head.empty()) return {};
  const Document& document = DocumentOf(node);
  if (IsExtensionAlone(head)) return ChangeExtension(document.fileName, head);
  return ResolvePathRelativeTo(PlaceOf(document), ExpandMacros(document, head, true));
}

std::string GetNodeFileInDocFolder(const Node* node) {
  return CombinePath(FolderOf(PlaceOf(DocumentOf(node))), GetNodeHeadText(node));
}

std::string GetNodeFilePath(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  if (IsPageFolder(node)) {
    return head.empty() ? std::string() : CombinePath(InDocumentFolder(node, GetNodeFolderPath(node)), head);
  }
  if (IsPartNode(node) && !IsInlineNode(node)) return ResolveBeside(DocumentOf(node), PartFileName(node));
  using Reader = std::optional<std::string> (*)(const Node*);
  for (const Reader read : {DtdFileOf, HtmlLinkTargetOf, IncludeFileOf, SrcAttributeFileOf}) {
    if (const auto file = read(node)) return file->empty() ? std::string() : ResolveBeside(DocumentOf(node), *file);
  }
  return {};
}

bool IsPartOfOwnSource(const Node* node) {
  if (!IsPartNode(node) || HasPatOrNoExtHead(node)) return false;
  const Document& document = DocumentOf(node);
  return ResolveBeside(document, PartFileName(node)) == ResolveBeside(document, FileNameOf(GetSrcFileName(document)));
}

std::string GetNodeHtmlFileName(const Node* node) {
  for (const Node* each = node; each; each = each->Parent()) {
    if (!IsFolderNode(each)) continue;
    const std::string head = GetNodeHeadText(each);
    if (!head.empty()) return InDocumentFolder(node, std::string(TrimRight(head)).append(kHtml));
  }
  return ChangeExtension(DocumentOf(node).fileName, kHtml);
}

std::string GetNodeFolderPath(const Node* node) {
  std::string path;
  for (const Node* each = node->Parent(); each; each = each->Parent()) {
    const std::string head = IsFolderNode(each) ? GetNodeHeadText(each) : std::string();
    const size_t slash = head.rfind('/');
    if (slash == std::string::npos) continue;
    const bool separated = path.empty() || path.starts_with('/');
    path.insert(0, head.substr(0, slash) + (separated ? "" : "/"));
  }
  return WithoutWaysBack(path);
}

Node* FindCssPartNode(const Node* node) {
  Node* child = node->LastChild();
  while (child && !(IsPartNode(child) && ExtensionOf(GetNodeHeadText(child)) == ".css")) child = child->PrevSibling();
  return child;
}

std::string FindCssForNode(const Node* node) {
  const auto isCss = [](const Node* each) { return IsPartNode(each) && ExtensionOf(GetNodeHeadText(each)) == ".css"; };
  for (; node; node = node->Parent()) {
    if (const Node* part = FindChild(node, isCss)) return PartFileName(part);
  }
  return {};
}

NodeRange GetContentNodeRange(const Tree& tree) {
  NodeRange range{1, tree.Count() - 1};
  // A style sheet behind the first content takes none of that away.
  const Node *first = tree.Root()->FirstChild(), *css = nullptr;
  for (; first && IsNonContentNode(first); first = first->NextSibling()) {
    if (IsPartNode(first) && ExtensionOf(GetNodeHeadText(first)) == ".css") css = first;
  }
  if (css) range.first = first ? tree.IndexOf(first) : tree.IndexOf(css->LastDescendant()) + 1;
  if (const Node* glossary = FindChild(tree.Root(), IsGlossaryNode)) range.last = tree.IndexOf(glossary) - 1;
  return range;
}

std::string GetHtmlHelpProjectFileName(const Document& document) {
  const std::string own = ChangeExtension(document.fileName, ".hhp");
  const Node* first = document.tree.Root()->Next();
  if (FileExists(own) || !first || !NodeBodyFileExists(first)) return own;
  return ChangeExtension(ResolveBeside(document, GetNodeBodyText(first)), ".hhp");
}

std::string_view GetFileTypeLabel(std::string_view file) {
  const std::string extension = LowerCase(ExtensionOf(file));
  for (const TypeLabel& type : kTypeLabels) {
    if (type.longer ? extension.starts_with(type.extension) : extension == type.extension) return type.label;
  }
  return {};
}

std::string ExtractLinkAttribute(const Node* node) {
  static const AttributePattern links("action|href|src|url");
  const std::string head = GetNodeHeadText(node);
  for (const std::string_view text : {std::string_view(node->rec.name), std::string_view(head)}) {
    const std::string value = links.ValueIn(text);
    if (value.empty() || Contains(value, "http")) continue;
    const std::string part = ResolveBeside(DocumentOf(node), ChangeExtension(value, ".pat"));
    if (FileExists(part)) return part;
  }
  return GetNodeBodyText(node);
}

std::string ExtractSrcOrHrefValue(std::string_view text) {
  static const Regex pattern(R"((src|href)="[^"]*")");
  const RegexMatch match = pattern.Find(text);
  if (!match) return {};
  const std::string_view value = SplitAt(match.In(text), "\"").after;
  return std::string(value.substr(0, value.size() - 1));
}

std::optional<PictureSize> GetNodeImageDimensions(const Node* node, bool readFile) {
  const std::string body = GetNodeBodyText(node);
  const auto width = QuotedNumber(body, "width"), height = QuotedNumber(body, "height");
  if (width && height) return PictureSize{*width, *height};
  if (!readFile) return std::nullopt;
  const std::string file = ResolveNodeFileName(node);
  const auto size = FileExists(file) ? GetImageFileSize(file) : std::nullopt;
  return size ? std::optional(PictureSize{size->width, size->height}) : std::nullopt;
}
