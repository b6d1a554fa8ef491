// The commands that turn the clipboard's text into nodes, or write its lines over those that are there.
#include <algorithm>

#include "base/keywords.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "document/new_document.h"
#include "editing/clipboard.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "outline/declarations.h"
#include "outline/file_names.h"
#include "outline/next_line.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/title.h"
#include "platform/browser.h"
#include "platform/toolkit.h"
#include "settings/command.h"

namespace {

bool HoldsNodes(std::string_view text) {
  return std::ranges::any_of(Lines(text), [](std::string_view line) {
    line = Trim(line);
    return !line.empty() && !line.starts_with("root ()");
  });
}

// --- Beside, below and over the selected node

// The clipboard's outline becomes the document.
void ReplaceDocument(Document& document) {
  if (!CanReplaceDocument(document)) return;
  NewDocument(document, NewFileNameFor(document));
  const TreeEdit edit(document, Reason::Pasting);
  Node* root = document.tree.Root();
  PasteNodes(Place::LastChild, root);
  ApplyExpandState(root, true);
  document.tree.Select(root);
}

void PasteOver(Document& document) {
  if (!document.tree.Selected()->Parent()) return ReplaceDocument(document);
  const std::vector<Node*> chosen = TakeOperand(document).nodes;
  std::vector<Node*> old = WithBranches(chosen);
  const TreeEdit edit(document, Reason::Pasting);
  KeepLinksTo(old);
  document.before.replaced = old;
  const std::vector<Node*> pasted = PasteNodes(Place::After, old.back());
  if (pasted.empty()) return;
  document.tree.Select(pasted.front());
  // What has no documentation of its own is described by that of the old row.
  const bool isDescribed =
      IsDocumentation(old.front()) && old.front() != chosen.front() && std::ranges::none_of(pasted, IsDocumentation);
  while (isDescribed && IsDocumentation(old.front())) old.erase(old.begin());
  // An "if" that came without an "else" of its own goes on with that of the old one.
  Node* const last = chosen.back();
  const bool goesOn = pasted.size() == 1 && old.back() != last && KeywordOf(pasted[0]) == KeywordOf(last) &&
                      kContinuations(KeywordOf(GetNextCodeSibling(last)));
  if (goesOn) {
    const auto branches = std::ranges::find(old, last) + 1;
    MoveNodes({branches, old.end()}, Place::After, pasted[0]);
    old.erase(branches, old.end());
  }
  EraseNodes(old);
  if (!isDescribed && !goesOn) KeepBranchesTogether(pasted, Place::After);
}

// The first stays, the second goes to the next sibling, and so on. What they held before stays where it is.
void PasteToEach(Document& document) {
  Node* target = document.tree.Selected();
  const TreeEdit edit(document, Reason::Pasting);
  for (Node* row : PasteNodes(Place::LastChild, target)) {
    if (row->Parent() != target) MoveNodes({row}, Place::LastChild, target);
    document.tree.Expand(target);
    do target = target->NextSibling();
    while (IsNoteNode(target));
    if (!target) break;
  }
}

void PasteAt(Document& document, Place place) {
  const std::vector<Node*> targets = TakeOperand(document, {Shape::Counterparts}).nodes;
  if (place != Place::Before && targets.size() == 1 && GoOnWithClipboard(document, place)) return;
  const TreeEdit edit(document, Reason::Pasting);
  Node* first = nullptr;
  for (Node* target : targets) {
    const Place at = place == Place::After && IsBegun(target) ? Place::LastChild : place;  // "function setUp() {"
    const std::vector<Node*> pasted = PasteNodes(at, target);
    KeepBranchesTogether(pasted, at);
    if (at == Place::LastChild) document.tree.Expand(target);
    if (first || pasted.empty()) continue;
    const auto declared = std::ranges::find_if_not(pasted, IsDecorator);
    first = AncestorWhere(pasted[0]->Parent(), AwaitsLines) ? pasted.back()  // what is typed next goes on there
            : declared == pasted.end()                      ? pasted.front()
                                                            : *declared;
  }
  if (first) document.tree.Select(first);
}

void PasteIntoFocusedTree(Command& command) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) return PasteIntoTitle(document);
  if (RunInTextPanel("ComPaste2")) return;
  const std::string text = ClipboardText();
  if (auto* browser = dynamic_cast<Browser*>(FocusedControl())) return browser->Navigate(Trim(text));
  if (!HoldsNodes(text) || (&document != &MainDocument() && document.tree.Selected()->Parent())) return;

  if (command.variant == "over") return PasteOver(document);
  if (command.variant == "each") return PasteToEach(document);
  PasteAt(document, command.variant == "child"    ? Place::LastChild
                    : command.variant == "before" ? Place::Before
                                                  : Place::After);
}
const CommandEntry pasteIntoFocusedTree{"PasteIntoFocusedTree", PasteIntoFocusedTree};

// --- Above

// Into the last node of the block that was pasted before them.
void PasteAbove(const std::vector<Node*>& nodes) {
  const std::vector<Node*> pasted = PasteNodes(Place::Before, nodes.front());
  if (pasted.empty()) return;
  Node* parent = pasted.back()->LastDescendant();
  if (IsLeafNode(parent) && parent != pasted.back()) parent = parent->Parent();  // an attribute holds nothing
  MoveNodes(nodes, Place::LastChild, parent);
  parent->Owner().Expand(parent);
}

void PasteAsParent(Command& command) {
  Document& document = FocusedDocument();
  if (!document.tree.Selected()->Parent() || IsEditingTitle(document) || !HoldsNodes(ClipboardText())) return;
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Pasting);
  if (command.variant == "together") return PasteAbove(WithBranches(nodes));
  for (const std::vector<Node*>& rows : EachWithBranches(nodes)) PasteAbove(rows);
}
const CommandEntry pasteAsParent{"PasteAsParent", PasteAsParent};

// --- Lines of other programs

TextPair SplitFields(std::string_view line, std::string_view separator) {
  const TextPair fields = SplitAt(line, separator);
  if (separator != " ") return fields;
  const TextPair wide = SplitAt(line, kWideBlank);
  return wide.before.size() < fields.before.size() ? wide : fields;
}

void PasteLinesAsNameAndText(Document& document, std::string_view separator) {
  std::string text;
  size_t top = std::string::npos;  // the least level so far
  for (std::string_view line : Lines(TextToPaste(document))) {
    const size_t level = line.find_first_not_of('\t');
    if (level == line.npos) continue;
    top = std::min(top, level);
    text.append(level - top, '\t');
    line = TrimLeadingBlanks(line);
    if (separator == "\t") line = TrimLeft(line);
    const TextPair fields = SplitFields(line, separator);
    text.append(fields.found ? NameInTitle(fields.before) : fields.before);
    const bool isEmpty = fields.after.starts_with('\t');  // the second field, whose place the third doesn't take
    if (fields.found) text.append(" () // %% ").append(isEmpty ? fields.after : TrimLeadingBlanks(fields.after));
    text += '\n';
  }
  const TreeEdit edit(document, Reason::Pasting);
  const std::vector<Node*> pasted = InsertTabbedText(Place::After, document.tree.Selected(), text);
  KeepBranchesTogether(pasted, Place::After);
  if (!pasted.empty()) document.tree.Select(pasted.front());
}

// --- Over the visible nodes, one line each

using WriteLine = void (*)(Node* node, const std::string& line);

template <char separator>
void WriteNameAndText(Node* node, const std::string& line) {
  const TextPair fields = SplitAt(line, std::string(1, separator));
  SetNodeName(node, fields.before);
  SetNodeBody(node, fields.after);
}

// A whole line of an outline; one without a kind is none.
void WriteNode(Node* node, const std::string& line) {
  const NodeLine parts = SplitOutlineLine(TrimLeft(line));
  if (!ParseTitle(parts.title).hadKind) return;
  SetNodeText(node, parts.text);
  SetNodeTitle(node, parts.title);
}

struct LineItem {
  std::string_view variant;
  WriteLine write;
};
constexpr LineItem kLineItems[] = {
    {"names", [](Node* node, const std::string& line) { SetNodeName(node, line); }},
    {"types", [](Node* node, const std::string& line) { SetNodeHead(node, line); }},
    {"texts", [](Node* node, const std::string& line) { SetNodeBody(node, line); }},
    {"name-and-text", WriteNameAndText<' '>},
    {"name-comma-text", WriteNameAndText<','>},
    {"name-tab-text", WriteNameAndText<'\t'>},
    {"nodes", WriteNode},
    {"titles", [](Node* node, const std::string& line) { ApplyEditedTitle(DocumentOf(node), node, line); }},
};

void PasteLinesAsNodes(Command& command) {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  const std::vector<std::string> lines = Lines(TextToPaste(document));
  const auto* row = RowOf(kLineItems, command);
  if (!node->Parent() || lines.empty() || !row) return;
  const TreeEdit edit(document, Reason::Pasting);
  KeepLinksTo({document.tree.Root()});
  const int top = node->Level();
  for (std::string line : lines) {
    if (!node) break;
    const size_t depth = std::max(node->Level() - top, 0);  // rows are copied as lines with theirs
    line.erase(0, std::min(line.find_first_not_of('\t'), depth));
    row->write(node, line);
    UpdateNodeImage(node);
    node = node->expanded ? node->Next() : node->NextOutside();
    while (command.variant != "nodes" && IsNoteNode(node)) node = node->NextOutside();  // which no copied line is from
  }
}
const CommandEntry pasteLinesAsNodes{"PasteLinesAsNodes", PasteLinesAsNodes};

void PasteLines(Command& command) {
  if (command.ctrl || command.shift) return PasteLinesAsNodes(command);
  Document& document = FocusedDocument();
  if (IsEditingTitle(document) || (&document != &MainDocument() && document.tree.Selected()->Parent())) return;
  const std::string_view separator = command.variant == "name-tab-text"     ? "\t"
                                     : command.variant == "name-comma-text" ? ","
                                                                            : " ";
  if (HoldsNodes(ClipboardText())) PasteLinesAsNameAndText(document, separator);
}
const CommandEntry pasteLines{"PasteLines", PasteLines};

// The type of a copied node for the selected ones.
void PasteTypeOnNodes(Command&) {
  Document& document = FocusedDocument();
  const std::string text = TextToPaste(document);
  const TextPair type = SplitAt(SplitAt(text, " // ").after, kHeadBodySeparator);
  if (!type.found) return;
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Pasting);
  KeepLinksTo(nodes);
  for (Node* node : nodes) SetNodeHead(node, type.before);
}
const CommandEntry pasteTypeOnNodes{"PasteTypeOnNodes", PasteTypeOnNodes};

}  // namespace
