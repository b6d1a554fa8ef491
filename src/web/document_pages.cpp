// The pages and sources that a document has generated, and addresses that stand in the status bar.
#include "base/paths.h"
#include "base/text.h"
#include "outline/dated_entries.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "settings/command.h"
#include "settings/settings.h"
#include "settings/tool_paths.h"
#include "text/memo_files.h"
#include "web/browsing.h"
#include "web/page_names.h"

namespace {

// Where the node stands in its page: an entry of a day by its time, anything else by the anchor at it.
std::string AnchorOf(Node* node) {
  if (const auto date = FindDateNumber(node->Parent())) {
    const EntryTimeStamp stamp = GetNodeTextTimeStamp(node);
    if (!stamp.digits.empty()) return "#" + Settings.prefixOfTimeLabel + date->twoDigits + stamp.digits;
  }
  for (const Node* each : {static_cast<const Node*>(node), static_cast<const Node*>(node->PrevSibling())}) {
    if (const auto name = each ? AnchorNameOf(each) : std::nullopt) return "#" + *name;
  }
  return {};
}

std::string PageOf(const Document& document, Node* node, int language) {
  return language == kStyleSheet ? ChangeExtension(document.fileName, ".html") : PageNames(document).Around(node);
}

void ShowInSourcePanel(const std::string& file) { ShowFileInMemo(file, SrcPanel(), false); }

void ViewCurrentPage(Command& command) {
  const Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  const int language = GetNodeLanguage(node);
  const bool hasPages = language == kHTML || language == kStyleSheet || language == kText;
  if (command.variant == "page") {
    TabPage* pane = hasPages ? ActiveWebPage() : nullptr;
    const std::string page = hasPages ? PageOf(document, node, language) : ChangeExtension(document.fileName, ".html");
    const std::string anchor = hasPages && node->Parent() ? AnchorOf(node) : std::string();
    return ShowUrl(pane ? *pane : WebPanel(), page + anchor);
  }
  const Node* part = FindPart(node, true).part;
  ShowInSourcePanel(hasPages ? PageOf(document, node, language)
                    : part   ? ResolveNodeFileName(part)
                             : ChangeExtension(document.fileName, Languages[document.language].extension));
}

void ViewNodeAddress(Command&) {
  const Node* node = FocusedDocument().tree.Selected();
  const std::string head = GetNodeHeadText(node), body = GetNodeBodyText(node);
  const std::string url = IsUrl(head) ? head : IsUrl(body) ? body : std::string();
  if (!url.empty()) ShowInChosenBrowser(url);
}

void ShowNamedSource(Command&) {
  const Document& document = FocusedDocument();
  const std::string name = GetNodeBodyText(document.tree.Selected());
  const std::string file = ResolveBeside(document, name);
  if (!name.empty() && FileExists(file)) ShowInSourcePanel(file);
}

void ShowParentSource(Command&) {
  const Document& main = MainDocument();
  if (main.role.parentFile.empty()) return;
  const std::string outline = ResolveBeside(main, main.role.parentFile);
  const std::string file = ChangeExtension(outline, Languages[main.language].extension);
  if (!FileExists(file)) return;
  if (HasTool("Editor")) {
    StartTool("Editor", file);
  } else {
    OpenFor(main, file);
  }
}

void ShowStatusAddress(Command&) { ShowUrl(UsualPane(), std::string(Trim(FindControl("StatusBar1")->Text()))); }

const CommandEntry commands[] = {
    {"ViewCurrentPage", ViewCurrentPage},
    {"ViewNodeAddress", ViewNodeAddress},
    {"ShowNamedSource", ShowNamedSource},
    {"ShowParentSource", ShowParentSource},
    {"ShowStatusAddress", ShowStatusAddress},
    {"CopyStatus", [](Command&) { SetClipboardText(FindControl("StatusBar1")->Text()); }},
};

}  // namespace
