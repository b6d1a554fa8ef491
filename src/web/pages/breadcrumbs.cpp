#include "web/pages/breadcrumbs.h"

#include "document/page_path.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "web/page_names.h"
#include "web/pages/page_text.h"
#include "web/url.h"

namespace {

constexpr std::string_view kNext = " > ";

std::string Link(std::string_view target, std::string_view text) {
  return "<a href=\"" + std::string(target) + "\">" + std::string(text) + "</a>";
}

}  // namespace

std::string MakePathLine(const Page& page, Node* node, bool linkLast, std::string_view title) {
  Node* start = node;
  if (IsFolderNode(node)) {
    if (Node* own = FindChild(node, IsPathNode)) start = own;
  }
  std::string path;
  const Node* topmost = nullptr;
  for (const Node* each = start; each && each->Parent(); each = each->Parent()) {
    if (!IsFolderNode(each)) continue;
    topmost = each;
    const PageLink link = GetNodeLinkAndCaption(each);
    const std::string caption = EscapePlainText(link.caption);
    if (path.empty() && !linkLast) {
      path = caption;
    } else {
      const std::string step = Link(RelativeLink(page.file, link.page), caption);
      path = path.empty() ? step : step + std::string(kNext) + path;
    }
  }
  if (path.empty()) path = EscapePlainText(title);
  if (topmost && IsSyncNode(topmost)) return path;
  const std::string own = IsPathNode(start) ? GetNodeBodyText(start) : "";
  const std::string document =
      !own.empty() ? own : GetPagePathText(start, topmost != nullptr, EscapePlainText(page.site.title));
  return document.empty() || path.empty() ? document + path : document + std::string(kNext) + path;
}
