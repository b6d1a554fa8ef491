#include "document/page_path.h"

#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "document/document_title.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"

namespace {

std::string GetParentPageLink(const Document& document, std::string_view page) {
  const Node* comment = FindChild(document.tree.Root(), [](const Node* node) {
    const std::string head = GetNodeHeadText(node);
    return IsCommentNode(node) && (Contains(head, ".htm") || Contains(head, ".shtml"));
  });
  if (!comment) return {};
  const std::string body = GetNodeBodyText(comment);
  const std::string head = GetNodeHeadText(comment);
  return Contains(body, "<a ") ? body : LinkTo(page, ResolvePathRelativeTo(document.fileName, head), body);
}

}  // namespace

std::string GetPagePathText(const Node* node, std::string_view page, bool linked, std::string title) {
  const Document& document = DocumentOf(node);
  const Node* root = document.tree.Root();
  for (const Node* each : {node, root}) {
    const Node* path = FindChild(each, IsPathNode);
    if (std::string text = path ? GetNodeBodyText(path) : std::string(); !text.empty()) return text;
  }
  const std::string parent = GetParentPageLink(document, page);
  const std::string above = parent + (parent.empty() ? "" : " > ");
  if (title.empty()) title = GetTreeTitle(document);
  if (!linked) return parent.empty() ? parent : above + title;
  const Node* copy = FindChild(root, IsCopyNode);
  const std::string target = copy ? GetNodeHeadText(copy) : std::string();
  const std::string own(FileNameOf(target.empty() ? ChangeExtension(document.fileName, ".html") : target));
  return above + LinkTo(page, CombinePath(FolderOf(document.fileName), own), title);
}
