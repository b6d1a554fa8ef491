// Generating again only what the selected node belongs to: the page of its folder, or the file of its part.
#include "base/paths.h"
#include "document/generate/generate_command.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/browser.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "srcgen/driver.h"
#include "srcgen/part_files.h"
#include "text/memo_files.h"
#include "web/browsing.h"
#include "web/pages/pages.h"

namespace {

void RefreshPage(const std::string& page, const Node* node) {
  TabPage& pane = WebPanel();
  if (pane.url != page && !pane.url.starts_with(page + "#")) return;
  pane.browser->Reload();
  for (const Node* each : {node, static_cast<const Node*>(node->PrevSibling())}) {
    const auto anchor = each ? AnchorNameOf(each) : std::nullopt;
    if (!anchor) continue;
    pane.browser->Navigate(page + "#" + *anchor);
    return;
  }
}

void RegenerateFolder(Document& document, Node* folder) {
  const NodeRef selected = document.tree.Selected();
  const std::string page = WriteCurrentPage(document, folder);
  if (page.empty()) return;
  if (selected) RefreshPage(page, selected);
  LoadFileIntoMemo(page, SrcPanel(), false);
}

void RegenerateWhole(Document& document) {
  if (!IsTextLanguage(document.language)) {
    GenerateSource(document);
    return;
  }
  RegenerateFolder(document, document.tree.Root());
  CopyToTargets(document.tree.Root(), ChangeExtension(document.fileName, ".html"));
}

void RegeneratePart(Document& document, Node* part) {
  if (IsPartOfOwnSource(part)) return RegenerateWhole(document);
  const std::string file = GetNodeFilePath(part);
  if (ExtensionOf(file).empty()) return;
  if (HasExtension(file, ".pat")) {
    if (IsTextLanguage(document.language)) {
      WriteCurrentPart(document, part, ChangeExtension(file, ".html"));
    } else {
      GeneratePartFile(document, file, part);
    }
    return RegenerateWhole(document);
  }
  const std::string written = GeneratePartFile(document, file, part);
  if (written.empty()) return;
  LoadFileIntoMemo(written, SrcPanel(), false);
  if (ActivePage() == WebPanel().name) ShowUrl(WebPanel(), written);
}

// --- Commands

void Regenerate(Document& document, bool exits) {
  Node* node = document.tree.Selected();
  const bool isText = IsTextLanguage(document.language);
  Node *folder = FindFolderNode(node), *part = FindPart(node, true).part;
  if (isText && folder && (!part || part->Level() < folder->Level())) {
    if (&document == &MainDocument() && node == folder && node->Parent()) {
      GenerateMissingCssParts(document, document.tree.Root());
    }
    RegenerateFolder(document, folder);
  } else if (part && part->HasChildren()) {
    RegeneratePart(document, part);
  } else if (isText || !IsPartNode(node)) {
    RegenerateWhole(document);
  } else if (HasExtension(GetNodeHeadText(node), ".pat")) {
    const NodeRef held = node;
    RegenerateWhole(document);
    if (held) RefreshPage(ChangeExtension(document.fileName, ".html"), held);
    if (exits && SaveDocument()) RunItem("ExitButton");
  }
  UpdateWindowTitle();
}

void RegenerateCurrentSource(Command& command) {
  Document& document = FocusedDocument();
  CommitEdits();
  if (document.language == kVRML) {
    RunItem("GenHtmlFromText");
    return;
  }
  Regenerate(document, command.variant == "exit");
}

void GenCurrentPageAndView(Command&) {
  CommitEdits();
  Regenerate(FocusedDocument(), false);
  RunItem("ViewCurrentPage");
}

void GenSrcToSrcTab(Command&) {
  CommitEdits();
  Document& document = MainDocument();
  const SourceResult result =
      GenerateSourceFile(document, {.fileName = GetSrcFileName(document), .target = Target::Text});
  if (!result.done) return;
  PutText(Edit2Panel(), result.text);
  ActivatePage("MemoPanel");
}

const CommandEntry commands[] = {
    {"RegenerateCurrentSource", RegenerateCurrentSource},
    {"GenCurrentPageAndView", GenCurrentPageAndView},
    {"GenSrcToSrcTab", GenSrcToSrcTab},
};

}  // namespace
