#include "web/page_names.h"

#include "base/paths.h"
#include "base/text.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_lines.h"
#include "outline/parts.h"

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

}  // namespace

PageLink GetSplitPageFileName(const Node* node) {
  if (MainDocument().pageStyle == PageStyle::HelpFromLink) return {FirstLinkBelow(node), node->rec.name};
  const Tree& tree = node->Owner();
  const auto number = static_cast<long>(tree.IndexOf(node)) - static_cast<long>(GetContentNodeRange(tree).first);
  const std::string file(WithoutExtension(DocumentOf(node).fileName));
  return {file + "_" + std::to_string(number) + ".html", node->rec.name, true};
}

PageLink GetNodeLinkAndCaption(const Node* node) {
  if (!IsFrameNode(node)) {
    return {GetNodeLinkTarget(node).file, IsPartNode(node) ? GetNodeBodyText(node) : node->rec.name};
  }
  const std::string head = GetNodeHeadText(node);
  const TextPair source = SplitAt(head, "src=\"");
  PageLink link{std::string(SplitAt(source.after, "\"").before), {}};
  const Node* child = node->FirstChild();
  if (child && child->HasChildren() && EqualsNoCase(child->rec.name, "div")) child = child->FirstChild();
  if (child) link.caption = child->rec.name;
  return link;
}
