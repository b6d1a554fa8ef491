// Commands for outlines of programs: the libraries that one needs, prints that watch it, its parts put together.
#include "base/paths.h"
#include "document/load.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "outline/document.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "srcgen/debug_prints.h"
#include "srcgen/document_features.h"
#include "srcgen/generator.h"

namespace {

void InsertIncludes(Command&) {
  Document& document = FocusedDocument();
  const TreeEdit edit(document, Reason::Inserting);
  const Generator* generator = GetTreeGenerator(document);
  if (generator && document.tree.Count() > 1) generator->WriteIncludes(document);
}
const CommandEntry insertIncludes{"InsertIncludes", InsertIncludes};

// The "#include" of a C document's own header: put in, and taken out again.
void ToggleOwnHeader(Command&) {
  Document& document = FocusedDocument();
  const std::string_view name = FileNameOf(document.fileName);
  const std::string header = name.empty() ? std::string() : ChangeExtension(name, ".h");
  const TreeEdit edit(document, Reason::Inserting);
  if (Node* included = FindOwnHeaderInclude(document)) {
    EraseNode(included);
  } else {
    CreateNode(Place::FirstChild, document.tree.Root(), "#include ()", header);
  }
}
const CommandEntry toggleOwnHeader{"ToggleOwnHeader", ToggleOwnHeader};

void AddEmptyPrint(Document& document, Node* node) {
  if (!node->Parent()) return;
  const EmptyPrint print = InsertDebugPrintNode(node);
  NotifyTreeChanged(document);
  EditTitle(document, print.node, print.caret);
}

void DoInsertDebugPrint(Command& command) {
  Document& document = FocusedDocument();
  if (command.variant == "empty") return AddEmptyPrint(document, document.tree.Selected());
  const MenuItem* item = FindItem("InsertDebugPrint");
  if (item && item->hidden) return;

  const std::string expression = SelectedInTitle(document);
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  Node* selected = document.tree.Selected();
  const bool isSingle = nodes.size() == 1, isTrace = command.variant == "trace";
  if (!selected->Parent() || !IsProgrammingLanguage(GetNodeLanguage(selected))) return;
  if (!isTrace && isSingle && expression.empty() && !SaysWhatToPrint(selected))
    return AddEmptyPrint(document, selected);

  const TreeEdit edit(document, Reason::Inserting);
  Node* print = isTrace                           ? InsertEntryTrace(selected)
                : isSingle && !expression.empty() ? InsertDebugPrintFor(selected, expression)
                                                  : InsertDebugPrints(nodes);
  if (print) document.tree.Select(print);
}
const CommandEntry doInsertDebugPrint{"DoInsertDebugPrint", DoInsertDebugPrint};

// The parts of the document that are programs of one language, in the second tree: each under the name of the node that
// it belongs to, where there is a part of that name.
void ExtractProgram(Command&) {
  Document& target = WorkDocument();
  int language = kNone;
  const TreeEdit edit(target, Reason::Inserting);
  for (Node* node = MainDocument().tree.Root()->Next(); node;) {
    if (!NodeNamed{"_part"}(node) || !node->HasChildren()) {
      node = node->Next();
      continue;
    }
    const int found = GetFileLanguage(GetNodeHeadText(node));
    if (IsProgrammingLanguage(found) && (language == kNone || language == found)) {
      language = found;
      std::string text;
      for (const Node* child = node->FirstChild(); child != node->NextOutside(); child = child->Next())
        AppendNodeLine(text, child, child->Level() - node->Level() - 1);
      Node* replaced = target.tree.Root()->Next();
      while (replaced && !(NodeNamed{"_part"}(replaced) && GetNodeHeadText(replaced) == node->Parent()->rec.name))
        replaced = replaced->Next();
      NoteTextTakenIn(target, text, StrangersIn(MainDocument()));
      InsertTabbedText(replaced ? Place::Before : Place::LastChild, replaced ? replaced : target.tree.Root(), text);
      if (replaced) EraseNode(replaced);
    }
    node = node->NextOutside();
  }
  if (language == kNone) return;
  target.language = language;
  ApplyExpandState(target.tree.Root());
}
const CommandEntry extractProgram{"ExtractProgram", ExtractProgram};

}  // namespace
