#include "editing/program/completion_entries.h"

#include "base/encoding.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "outline/completion.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/title.h"
#include "platform/files.h"

namespace {

// The lines below the entry, as an outline of their own.
std::string FindExpansion(const std::string& file, std::string_view word) {
  std::string outline;
  bool isEntry = false;
  for (const std::string& line : Lines(TextFromFile(ReadFile(file).value_or("")))) {
    if (!line.starts_with("\t\t")) {
      if (!outline.empty()) break;
      isEntry = line.starts_with('\t') && TrimLeft(SplitAt(line, " (").before).starts_with(word);
    } else if (isEntry) {
      const size_t tabs = line.find_first_not_of('\t');
      if (tabs == line.npos) continue;
      // A node without a name: "(in)".
      outline.append(line, 2, tabs - 2).append(line[tabs] == '(' ? " " : "").append(line, tabs).append("\n");
    }
  }
  return outline;
}

std::string ExpansionOf(const Document& document, std::string_view name) {
  if (name.empty()) return {};
  const std::string outline = FindExpansion(GetCompletionsFileName(document.language), name);
  return outline.empty() ? FindExpansion(GetCompletionsAllFileName(), name) : outline;
}

// A bar that is neither a sign nor an operator.
size_t FindMarker(const Node* node) {
  const std::string line = DisplayedTitle(node);
  const size_t title = GetTitleHead(line).size();
  for (size_t at = line.find('|'); at != line.npos; at = line.find('|', at + 1)) {
    const bool isOperator = (at > 0 && line[at - 1] == '|') || line.substr(at + 1).starts_with('|');
    const bool isSign = at < title && at > node->rec.name.size();
    if (!isOperator && !isSign) return at;
  }
  return line.npos;
}

void EditAtMarker(Document& document, Node* first, const Node* end) {
  for (Node* node = first; node != end; node = node->Next()) {
    const size_t caret = FindMarker(node);
    if (caret == std::string::npos) continue;
    std::string line = DisplayedTitle(node);
    line.erase(caret, 1);
    ApplyEditedTitle(document, node, line);
    EditTitle(document, node, caret);
    // The node keeps no " // " or " %% " that nothing follows, but that is where the user goes on.
    if (IsEditingTitle(document)) SetTitleEditorText(document, line.substr(0, caret), "", line.substr(caret));
    return;
  }
}

}  // namespace

bool GrowsIntoNodes(const Document& document, std::string_view name) { return !ExpansionOf(document, name).empty(); }

bool ExpandCompletionEntry(Document& document, Node* node) {
  if (node->HasChildren() || !node->text.empty()) return false;  // somebody's work
  const std::string outline = ExpansionOf(document, node->rec.name);
  if (outline.empty()) return false;
  std::vector<Node*> nodes;
  {
    const TreeEdit edit(document, Reason::Inserting);
    nodes = InsertTabbedText(Place::After, node, outline);
    if (nodes.empty()) return false;
    for (Node* each : nodes) FoldSubtree(each, true);
    document.tree.Select(nodes.front());
    EraseNode(node);
  }
  EditAtMarker(document, nodes.front(), nodes.back()->NextOutside());
  return true;
}
