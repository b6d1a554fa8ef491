#include "web/pages/breadcrumbs.h"

#include "base/url.h"
#include "document/page_path.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "web/pages/page_text.h"

namespace {

constexpr std::string_view kNext = " > ";

}  // namespace

std::string MakePathLine(const Page& page, Node* node, std::string_view title) {
  Node* start = node;
  if (IsFolderNode(node)) {
    if (Node* own = FindChild(node, IsPathNode)) start = own;
  }
  std::string path;
  const Node* topmost = nullptr;
  for (const Node* each = start; each && each->Parent(); each = each->Parent()) {
    if (!IsFolderNode(each)) continue;
    topmost = each;
    const PageLink link = page.site.pages.Of(each);
    const std::string caption = EscapeTitle(link.caption);
    if (path.empty()) {
      path = caption;
    } else {
      path = LinkTo(page.file, link.page, caption) + std::string(kNext) + path;
    }
  }
  if (path.empty()) path = EscapeTitle(title);
  if (topmost && IsSyncNode(topmost)) return path;
  const std::string own = IsPathNode(start) ? GetNodeBodyText(start) : "";
  const std::string document =
      !own.empty() ? own : GetPagePathText(start, page.file, topmost != nullptr, EscapeTitle(page.site.title));
  return document.empty() || path.empty() ? document + path : document + std::string(kNext) + path;
}
