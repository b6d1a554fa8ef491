#include "document/page_path.h"

#include "base/paths.h"
#include "base/text.h"
#include "document/document_title.h"
#include "outline/node_files.h"
#include "outline/node_tests.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_tests.h"

namespace {

std::string Link(std::string_view target, std::string_view caption) {
  return std::string("<a href=\"").append(target).append("\">").append(caption).append("</a>");
}

std::string GetParentPageLink(const Tree& tree) {
  const Node* comment = FindChild(tree.Root(), [](const Node* node) {
    const std::string head = GetNodeHeadText(node);
    return IsCommentNode(node) && (Contains(head, ".htm") || Contains(head, ".shtml"));
  });
  if (!comment) return {};
  const std::string body = GetNodeBodyText(comment);
  return Contains(body, "<a ") ? body : Link(GetNodeHeadText(comment), body);
}

}  // namespace

std::string GetPagePathText(const Node* node) {
  const TreeContext& context = ContextOf(node);
  const Node* root = context.tree.Root();
  for (const Node* each : {node, root}) {
    const Node* path = FindChild(each, IsPathNode);
    if (std::string text = path ? GetNodeBodyText(path) : std::string(); !text.empty()) return text;
  }
  const Node* copy = FindChild(root, IsCopyNode);
  const std::string target = copy ? GetNodeHeadText(copy) : std::string();
  const std::string page(FileNameOf(target.empty() ? ChangeExtension(context.fileName, ".html") : target));
  const std::string parent = GetParentPageLink(context.tree);
  return parent + (parent.empty() ? "" : " > ") + Link(GetRelativePathToRoot(node) + page, GetTreeTitle(context));
}
