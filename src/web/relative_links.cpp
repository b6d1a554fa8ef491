#include "web/relative_links.h"

#include "base/paths.h"
#include "base/text.h"
#include "editing/edit.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "text/panel_edit.h"

namespace {

constexpr size_t kHost = 8;  // behind "http://" something must be left

// A page whose address is on the clipboard becomes what the node leads to.
void LinkNodeToClipboardUrl(Command&) {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  const std::string copied = FileUrlToPath(Trim(ClipboardText()));
  // A page on the disk is named without its ending, which its link gets again.
  const std::string url(IsUrl(copied) || !copied.ends_with(".html") ? copied : WithoutExtension(copied));
  if (url.empty() || !node->Parent()) return;
  const TreeEdit edit(document, Reason::Replacing);
  if (!IsStaticNode(node)) AddNodeSign(node, 4);  // "/"
  if (node->rec.name == "_text") {
    SetNodeName(node, GetNodeBodyText(node));
    SetNodeBody(node, "");
  }
  SetNodeHead(node, url);
}

bool MakeTextRelative(PanelText& panel, Command&) {
  const std::string text = MakeUrlsRelative(panel.text, GetNodeHeadText(MainDocument().tree.Selected()));
  panel.text = text;
  panel.PlaceCaret(std::min(panel.start, text.size()));
  return true;
}

const CommandEntry commands[] = {
    {"LinkNodeToClipboardUrl", LinkNodeToClipboardUrl},
    {"MakeTextRelative", Edits<MakeTextRelative>},
};

}  // namespace

std::string MakeUrlsRelative(std::string_view text, std::string_view baseUrl) {
  std::string result(text), up;
  std::string_view folder = baseUrl;
  for (int level = 0; level < 3; ++level) {
    const size_t slash = folder.rfind('/');
    if (slash == folder.npos || slash < kHost) break;
    result = ReplaceAll(result, folder.substr(0, slash + 1), up);
    up += "../";
    folder = folder.substr(0, slash);
  }
  return result;
}
