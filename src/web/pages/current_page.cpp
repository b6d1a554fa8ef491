// Generating again only what the selected node belongs to: the page of its folder, the file of its part, or the lines
// of a part that stand within the source.
#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "document/generate/generate_command.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/declarations.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/written_files.h"
#include "platform/browser.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/toolkit.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/panel_text.h"
#include "srcgen/driver.h"
#include "srcgen/output_files.h"
#include "srcgen/part_files.h"
#include "srcgen/whole_document.h"
#include "text/memo_files.h"
#include "web/browsing.h"
#include "web/pages/pages.h"

namespace {

void ShowResult(const std::string& file) {
  TabPage& slot = SrcPanel();
  if (ConfirmSaveMemo(slot)) LoadFileIntoMemo(file, slot, false);
}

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
  ShowResult(page);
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
  ShowResult(written);
  if (ActivePage() == WebPanel().name) ShowUrl(WebPanel(), written);
}

// --- Lines within the source

// The smallest node around this one whose lines stand together and mean something by themselves.
Node* FindUnit(Node* node, int language) {
  const auto hasLines = [](const Node* each) { return !each || each->rec.srcFirstLine >= 0; };
  const auto isIncomplete = [&](Node* each) {
    const int level = each->Level();
    return (!each->NextSibling() && level > 1) || !hasLines(each) || (language == kLex && level > 1) ||
           (language == kYacc && level > 2) || !hasLines(each->PrevSibling()) || !hasLines(each->NextSibling()) ||
           IsInNoteNode(each) || IsArgumentLeafNode(each) || (IsCppFamilyLanguage(language) && IsTemplateNode(each)) ||
           IsDeclarationNode(each);
  };
  while (node->Parent() && isIncomplete(node)) node = node->Parent();
  if (language == kStyleSheet && IsOutNode(node)) node = node->Parent();
  return node;
}

struct LineRange {
  int first = -1, last = -1;
};
LineRange LinesOf(const Node* top) {
  LineRange lines;
  const Node* end = top->NextOutside();
  for (const Node* node = top; node != end; node = node->Next()) {
    const int first = node->rec.srcFirstLine;
    if (first < 0) continue;
    lines.first = lines.first < 0 ? first : std::min(lines.first, first);
    lines.last = std::max({lines.last, first, node->rec.srcLastLine});
  }
  return lines;
}

// The lines of all other nodes follow when those of the unit have become more or fewer.
void ShiftLines(Tree& tree, const Node* unit, int behind, int delta) {
  for (Node* node = tree.Root(); node; node = node == unit ? node->NextOutside() : node->Next()) {
    if (node == unit) continue;
    if (node->rec.srcFirstLine > behind) node->rec.srcFirstLine += delta;
    if (node->rec.srcLastLine >= behind) node->rec.srcLastLine += delta;
  }
}

std::string GenerateUnit(Document& document, Node* unit, int firstLine) {
  const Busy busy(Reason::Generating);
  WholeDocument whole(document);
  const SourceRange rows = whole.Of({unit, unit->LastDescendant()});
  const Node* end = rows.last->Next();
  for (Node* node = rows.first; node != end; node = node->Next()) node->rec.srcFirstLine = node->rec.srcLastLine = -1;
  GenerationRun run(whole, Target::Text);
  run.out.lineOffset = firstLine - 1;
  run.out.SkipBlankLine();
  GenerateNodeRange(run, rows.first, rows.last);
  return run.out.TakeText();
}

// False when the whole source has to be generated.
bool RegenerateLines(Document& document, Node* node) {
  Node* unit = FindUnit(node, document.language);
  const LineRange old = LinesOf(unit);
  const std::string file = GetSrcFileName(document);
  const auto bytes = ReadFile(file);
  if (!unit->Parent() || old.first < 1 || !bytes || !IsGenerated(file)) return false;  // lines of others count apart
  std::vector<std::string> lines = Lines(TextOfFile(file, *bytes));
  if (static_cast<size_t>(old.last) > lines.size()) return false;
  const std::vector<std::string> unitLines = Lines(GenerateUnit(document, unit, old.first));
  const auto from = lines.begin() + old.first - 1;
  const auto at = lines.erase(from, lines.begin() + old.last);
  lines.insert(at, unitLines.begin(), unitLines.end());
  const int delta = static_cast<int>(unitLines.size()) - (old.last - old.first + 1);
  if (delta != 0) ShiftLines(document.tree, unit, old.last, delta);
  if (!WriteSource(document, file, Join(lines, "\n") + "\n")) return true;
  LoadFileIntoMemo(file, SrcPanel(), false);
  RefreshPage(ChangeExtension(document.fileName, ".html"), node);
  if (option::PlaySoundAfterSrcGen) Beep();
  return true;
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
    if (!ConfirmSaveMemo(SrcPanel())) return;
    if (!RegenerateLines(document, node)) RegenerateWhole(document);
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
