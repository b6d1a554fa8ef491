#include "text/lines_of_nodes.h"

#include <algorithm>

#include "base/paths.h"
#include "document/part_lookup.h"
#include "outline/declarations.h"
#include "outline/linked_files.h"
#include "outline/navigation.h"
#include "outline/node_files.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/settings_store.h"
#include "srcgen/whole_statement.h"
#include "text/memo_files.h"
#include "text/run_program.h"

namespace {

// The outline that the node only names shows the line in a window of its own, with the numbers of the whole source.
void OpenPartAtLine(const Node* node, int line) {
  if (!GetNodeLinkedFile(node)) return;
  const std::string file = GetPartFileName(node);
  if (!FileExists(file)) return;
  const int first = node->rec.srcFirstLine;
  OpenInOtherCopy({"/L", std::to_string(line - first + 1), std::to_string(first - 1), file});
}

// From a line of the source, or a message about one, to the node that made it.
void GoToCurrentLine(Command& command) {
  Document& main = MainDocument();
  const std::string page = ActivePage();
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  if (page == "TextPanel") {
    main.tree.MakeVisible(main.tree.Selected());
    slot->memo->Focus();
    return;
  }
  const size_t caret = slot->memo->SelectionStart();
  int source = static_cast<int>(slot->memo->LineOf(caret)) + 1;
  std::string file = slot->fileName;
  if (page == "ResultPanel") {
    const auto named = PlaceInMessage(slot->memo->Text(), caret);
    if (named && GoToOtherFile(*named, true)) return;
    source = named ? named->line : 0;
    file = named ? ResolveFile(TheLastRun().folder, named->file) : std::string();
  }
  Node* node = source > 0 ? FindNodeForSourceLine(source, FindTopOfSource(main, file)) : nullptr;
  if (!node) return;
  main.tree.MakeVisible(node);
  main.tree.Select(node);
  if (page == "EditPanel") ActivatePage("TextPanel");
  if (command.variant == "part" && option::OpenOnGoToLine) OpenPartAtLine(node, source);
}
const CommandEntry goToCurrentLine{"GoToCurrentLine", GoToCurrentLine};

// A part with nodes of its own here may be shown in a panel of its own.
TabPage& SourceSlotOf(const Node* node) {
  const Node* part = FindPart(node, true).part;
  const std::string file = part && part->HasChildren() ? GetNodeFilePath(part) : std::string();
  for (TabPage* page : {&Edit2Panel(), &ResultPanel()}) {
    if (!file.empty() && page->fileName == file) return *page;
  }
  return SrcPanel();
}

struct LineRange {
  int first = -1, last = -1;
  bool isOfNode = true;
};

// A node that generated nothing stands beside one that did. Those lines aren't selected: typing would replace them.
LineRange LinesOf(const Node* node) {
  if (node->rec.srcFirstLine < 0) {
    for (const Node* near : {node->PrevSibling(), node->NextSibling(), node->Parent()}) {
      if (near) return {.first = near->rec.srcFirstLine, .isOfNode = false};
    }
  }
  const bool isWhole = !node->expanded && (node->HasChildren() || !IsSuperClassChild(node));
  if (!isWhole) return {node->rec.srcFirstLine};
  return {FirstLineOfDefinition(node), node->rec.srcLastLine};
}

void SelectLines(Memo& memo, const LineRange& range) {
  if (range.first <= 0 || static_cast<size_t>(range.first) > memo.LineCount()) return;
  const size_t start = memo.LineStart(static_cast<size_t>(range.first - 1));
  if (!range.isOfNode) return memo.Select(start);
  const auto last = std::min(static_cast<size_t>(std::max(range.first, range.last)), memo.LineCount()) - 1;
  memo.Select(start, memo.LineStart(last) + memo.Line(last).size() - start);
}

// With a file for each class the page shows that of the row. False: it has none, or the user keeps another text there.
bool ShowsSourceOf(const Node* node) {
  const std::string& shown = SrcPanel().fileName;
  const Node* const top = FindTopOfSource(MainDocument(), shown);
  const Node* const part = AncestorWhere(const_cast<Node*>(node), HasOwnLines);
  if (part || HasOwnLines(top)) return part == top;
  if (node->IsInside(top)) return true;
  while (node->Level() > 1) node = node->Parent();
  const std::string file = CombinePath(FolderOf(shown), FileNameOfClass(node) + ".java");
  return FileExists(file) && ShowFileInMemo(file, SrcPanel());
}

void GoToGeneratedLines(Command& command) {
  Tree& tree = MainDocument().tree;
  Node* node = tree.Selected();
  if (command.variant != "node-only" && node->Parent()) {
    const TabPage& slot = SourceSlotOf(node);
    ActivatePage(slot.name);
    if (&slot != &SrcPanel() || ShowsSourceOf(node)) SelectLines(*slot.memo, LinesOf(ResolveStatementNode(node)));
  }
  tree.MakeVisible(tree.Selected());
}
const CommandEntry goToGeneratedLines{"GoToGeneratedLines", GoToGeneratedLines};

void ShowPartSourceCommand(Command&) { ShowPartDeclarationSource(FocusedDocument().tree.Selected()); }
const CommandEntry showPartSourceCommand{"ShowPartSourceCommand", ShowPartSourceCommand};

}  // namespace

bool ShowPartDeclarationSource(const Node* node) {
  const std::string file = node->HasChildren() ? GetNodeFilePath(node) : std::string();
  if (file.empty() || !FileExists(file)) return false;
  ShowFileInMemo(file, Edit2Panel());
  return true;
}
