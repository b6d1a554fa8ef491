// Joining the texts of nodes.
#include <algorithm>
#include <utility>

#include "base/paths.h"
#include "base/text.h"
#include "document/higher_folders.h"
#include "editing/edit.h"
#include "outline/markup.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "settings/command.h"
#include "settings/option.h"

namespace {

std::string LineBetween() { return option::ConcatWithSpaceLine ? "\n\n" : "\n"; }

std::string Between(const Node* node, bool& separator) {
  if (NodeNamed{"p"}(node)) return "\n\n";
  return std::exchange(separator, false) ? "\n\n-----\n\n" : LineBetween();
}

// Behind "//" the title names the page that its row writes, and no other place.
bool NamesOwnPage(const Node* node) {
  if (!IsPageFolder(node) || HasExtension(GetNodeHeadText(node), ".pat") || !Higher().pagesOf) return false;
  const std::vector<FormerPage> pages = Higher().pagesOf(DocumentOf(node));
  return std::ranges::any_of(pages, [node](const FormerPage& page) { return page.row == node; });
}
std::string WordsBeside(const Node* node) { return NamesOwnPage(node) ? std::string() : GetNodeHeadText(node); }

std::string ShownTitle(const Node* node) {
  const std::string words = WordsBeside(node);
  return node->rec.name + (words.empty() ? "" : " // " + words);
}

// Files, tables, settings, the glossary and what is commented out say nothing that could stand in another row.
bool HasNoText(const Node* node) {
  const bool isCommentedOut = IsNoteNode(node) && node->HasChildren();
  const bool isMarkup = IsMarkupOfPage(node) && GetNodeBodyText(node).empty();  // a table
  return isCommentedOut || isMarkup || IsPartNode(node) || IsProgNode(node) || IsGlossaryNode(node) ||
         (IsDirectiveNode(node) && !IsCommentLikeNode(node));
}

// The row above, unless it is one of those or stands in one. A picture takes words below it.
Node* RowToJoin(const Node* row) {
  Node* const above = row->Prev();
  for (const Node* each = above; each && (each == above || !row->IsInside(each)); each = each->Parent()) {
    if (HasNoText(each) && !IsPictureOrMediaPartNode(each)) return nullptr;
  }
  return above;
}

// The texts up to the end in one. Where another title begins it stands above its text.
std::string JoinTexts(const Node* first, const Node* end, bool& separator, bool arePlain) {
  std::string joined;
  const Node* previous = first->Prev();
  for (const Node* node = first; node != end; node = HasNoText(node) ? node->NextOutside() : node->Next()) {
    if (HasNoText(node)) continue;
    const Node* const before = std::exchange(previous, node);
    std::string piece = DecodeLineBreaks(arePlain ? GetNodeBodyText(node) : BodyElsewhere(node));
    const std::string words = WordsBeside(node);
    const bool isParagraph = NodeNamed{"p"}(node) && first->Next() == end;
    const bool isOther = node->rec.name != before->rec.name || (!words.empty() && words != WordsBeside(before));
    const bool isNamed = !IsTextBlockNode(node) && !isParagraph && !IsMarkupOfPage(node) && isOther;
    if (isNamed) piece = TitleAsText(ShownTitle(node)) + (piece.empty() ? "" : "\n" + piece);
    if (piece.empty()) continue;
    if (!joined.empty()) joined += isNamed ? LineBetween() : Between(node, separator);
    joined += piece;
  }
  return joined;
}

// Those below a row that goes take its place.
void LiftRowsWithoutText(Node* row) {
  std::vector<Node*> lifted;
  const Node* const end = row->NextOutside();
  for (Node* node = row; node != end; node = HasNoText(node) ? node->NextOutside() : node->Next()) {
    if (HasNoText(node)) lifted.push_back(node);
  }
  MoveNodes(lifted, Place::Before, row);
}

void AppendTextToPrevNode(Command& command) {
  Document& document = FocusedDocument();
  if (!document.tree.Selected()->Parent()) return;
  std::vector<Node*> nodes = TakeOperand(document).nodes;
  const bool alone = nodes.size() == 1;
  const Node* const end = alone ? nodes.front()->Next() : nodes.back()->NextOutside();
  std::erase_if(nodes, HasNoText);
  Node* target = nodes.empty() ? nullptr : RowToJoin(nodes.front());
  if (!target) return;
  bool separator = command.variant == "ruler";
  const auto saysNothing = [](const Node* node) { return Trim(GetNodeBodyText(node)).empty(); };
  if (alone && saysNothing(target) && saysNothing(nodes.front())) return;
  bool arePlain = IsPlainText(target);
  for (const Node* node = nodes.front(); node != end; node = node->Next()) arePlain = arePlain && IsPlainText(node);
  std::string text = DecodeLineBreaks(arePlain ? GetNodeBodyText(target) : BodyElsewhere(target));
  std::string added = JoinTexts(nodes.front(), end, separator, arePlain);
  if (alone && added.empty()) added = TitleAsText(nodes.front()->rec.name);
  if (!text.empty()) text += alone ? Between(nodes.front(), separator) : LineBetween();
  text += added;
  const TreeEdit edit(document, Reason::Replacing);
  KeepLinksIn(target, nodes.front(), end);
  if (IsMarkedPlain(target) && !arePlain) SetNodeText(target, "");
  SetNodeBodyWithPreview(target, text);
  target->rec.memoCaret = static_cast<uint32_t>(text.size());
  document.tree.Select(target);
  if (alone) LiftChildren(nodes.front());  // they have texts of their own
  std::ranges::for_each(nodes, LiftRowsWithoutText);
  EraseNodes(nodes);
}
const CommandEntry appendTextToPrevNode{"AppendTextToPrevNode", AppendTextToPrevNode};

}  // namespace
