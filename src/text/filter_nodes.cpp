#include "text/filter_nodes.h"

#include "base/text.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "editing/program/operand.h"
#include "editing/search/tree_search.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/memo.h"
#include "text/memo_files.h"

namespace {

void ReplaceOutline(Document& document, const Filter& filter, const std::string& arguments) {
  Node* root = document.tree.Root();
  std::vector<Node*> children;
  for (Node* child = root->FirstChild(); child; child = child->NextSibling()) children.push_back(child);
  const auto output = RunFilter(document, filter, arguments, TextOfNodes(children));
  if (!output || Trim(*output).empty()) return;  // a program that failed takes nothing away
  const TreeEdit edit(document, Reason::Replacing);
  EraseNodes({root});
  InsertTabbedText(Place::LastChild, root, "root ()\n" + *output);  // so that every line finds its place
  document.tree.Select(root);
}

void ApplyToNode(const std::vector<FilterRule>& rules, Node* node) {
  if (!IsOwnRow(node)) {
    const std::string name = ApplyRules(rules, node->rec.name);
    if (name != node->rec.name) SetNodeName(node, name);
    const std::string head = GetNodeHeadText(node), newHead = ApplyRules(rules, head);
    if (newHead != head) SetNodeHead(node, newHead);
  }
  const std::string body = DecodeLineBreaks(BodyOfText(node->text)), newBody = ApplyRules(rules, body);
  if (newBody != body) SetNodeBodyWithPreview(node, newBody);
}

}  // namespace

void FilterPanelToNodes(const Filter& filter, const FilterEntry& entry) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string selected = slot->memo->SelectedText();
  Document& document = FocusedDocument();
  const auto output = RunFilter(document, filter, entry.argument, selected.empty() ? slot->memo->Text() : selected);
  if (!output || Trim(*output).empty()) return;
  NoteTextTakenIn(document, *output, OriginsOf(*slot));
  const TreeEdit edit(document, Reason::Inserting);
  Node* anchor = document.tree.Selected();
  InsertTabbedText(anchor->Parent() ? Place::After : Place::LastChild, anchor, *output);
}

void FilterTree(const Filter& filter, const FilterEntry& entry) {
  Document& document = MainDocument();
  if (!filter.program.empty()) return ReplaceOutline(document, filter, entry.argument);
  std::vector<FilterRule> rules = ReadFilterRules(filter.outline);
  for (FilterRule& rule : rules) rule.firstOnEachLine = true;
  const TreeEdit edit(document, Reason::Replacing);
  for (Node* top : TakeOperand(document).nodes) {
    const Node* end = top->NextOutside();
    for (Node* node = top; node != end;) {
      const bool isNote = IsNoteNode(node);
      if (!isNote && node->Parent()) ApplyToNode(rules, node);
      node = isNote ? node->NextOutside() : NextSearched(node, {.styleSheets = true});
    }
  }
}
