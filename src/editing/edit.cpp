#include "editing/edit.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <unordered_set>
#include <utility>

#include "base/at_start.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "document/generate/generate_command.h"
#include "document/higher_folders.h"
#include "editing/class_rows.h"
#include "editing/clipboard.h"
#include "editing/kinds.h"
#include "editing/title_editor.h"
#include "outline/declarations.h"
#include "outline/markup.h"
#include "outline/moved_names.h"
#include "outline/navigation.h"
#include "outline/next_line.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "platform/toolkit.h"
#include "platform/tree_view.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

namespace {

// The source follows the tree once the command has ended, since what generating has to tell would let another one in,
// and once nobody types a title, which it would end.
int commands = 0;
bool isSourceDue = false;

void GenerateWhenFree() {
  ui::Post([] {
    static bool generates = false;
    if (!isSourceDue || generates || commands > 0 || std::ranges::any_of(Documents, IsEditingTitle)) return;
    generates = true;
    const KeepsRefusals kept;
    GenerateSource(MainDocument(), false);
    generates = isSourceDue = false;
  });
}

const AtStart followsCommands{[] {
  BeforeEachCommand([](const Command&) { ++commands; });
  AfterEachCommand([](const Command&) {
    if (--commands == 0 && isSourceDue) GenerateWhenFree();
  });
}};

}  // namespace

void NotifyTreeChanged(Document& document) {
  if (!Busy::With(Reason::Loading)) document.SetModified();
  Tree& tree = document.tree;
  UpdateNodeImage(tree.Selected());
  tree.NoteChange();
  tree.RowChanged(tree.Selected());  // those that came, went or moved have told so themselves
  if (option::GenSrcOnChange && &document == &MainDocument()) {
    isSourceDue = true;
    GenerateWhenFree();
  }
  UpdateWindowTitle();
}

static bool MayHoldLink(const Node* row) {
  const auto holds = [](const std::string& text) {
    return Contains(text, "[[") || Contains(text, "=") || Contains(text, "url(");
  };
  const bool isValue = !row->text.empty() && !Contains(row->text, kHeadBodySeparator);  // "href () // steam.html"
  return isValue || holds(row->text) || holds(row->rec.name);
}

static FormerRow FormerAt(Node* row) { return {row, FolderOfPage(row), row->title, row->text}; }

void KeepLinksTo(const std::vector<Node*>& rows) {
  if (rows.empty()) return;
  Document& document = DocumentOf(rows.front());
  const bool isText = IsTextLanguage(document.language);
  if (!(isText || IsWebDocumentLanguage(document.language)) || !Higher().pagesOf) return;
  BeforeEdit& before = document.before;
  bool havePages = false;
  const Node* last = nullptr;
  for (Node* top : rows) {
    if (last && top->IsInside(last)) continue;
    last = top;
    const Node* const end = top->NextOutside();
    for (Node* row = top; row != end; row = row->Next()) {
      havePages |= isText && IsFolderNode(row);
      if (!MayHoldLink(row)) continue;
      FormerRow& former = before.rows[row];
      if (!former.row) former = FormerAt(row);
    }
  }
  if (havePages && before.pages.empty()) before.pages = Higher().pagesOf(document);
}

void KeepLinksTo(const std::vector<Node*>& rows, const std::string& folder) {
  KeepLinksTo(rows);
  Document& document = DocumentOf(rows.front());
  const std::string here = CombinePath(FolderOf(document.fileName), FolderOfLinks(rows.front()->Parent())) + "/page";
  for (FormerPage& page : document.before.pages) {
    const bool goes = std::ranges::any_of(rows, [&](const Node* row) { return page.row && page.row->IsInside(row); });
    if (goes) page.movedTo = CombinePath(folder, RelativePath(here, page.file));
  }
}

void KeepLinksIn(Node* row, Node* first, const Node* end) {
  Document& document = DocumentOf(row);
  if (!IsTextLanguage(document.language)) return;
  std::vector<Node*> rows = {row};
  for (Node* each = first; each != end; each = each->Next()) rows.push_back(each);
  KeepLinksTo(rows);
  FormerRow& former = document.before.rows[row];
  if (!former.row) former = FormerAt(row);
  for (Node* each : rows) former.joined.push_back(FormerAt(each));
  for (FormerPage& page : document.before.pages) {
    if (std::ranges::count(rows, page.row.Get()) > 0) page.row = row;
  }
  for (auto& [topic, name] : document.topics.rows) {
    if (std::ranges::count(rows, topic.Get()) > 0) topic = row;
  }
  NoteArrival({row});  // "#top" was that of their page
}

void NoteArrival(const std::vector<Node*>& rows, const std::string& formerFolder, bool areGuests) {
  if (rows.empty() || !IsTextLanguage(DocumentOf(rows.front()).language)) return;
  for (Node* row : rows) DocumentOf(row).before.arrived.push_back({row, formerFolder, areGuests});
  LeadLinksOn();
}

void LeadLinksOn() {
  if (TreeEdit::depth_ > 0 || !Higher().leadLinksOn) return;
  for (Document& document : Documents) Higher().leadLinksOn(document, std::exchange(document.before, {}));
}

void SetRow(Node* row, const NodeLine& line) {
  const bool hadPage = IsFolderNode(row);
  KeepLinksTo({row});
  SetNodeText(row, line.text);
  SetNodeTitle(row, line.title);
  if (IsFolderNode(row) != hadPage) NoteArrival({row});
  LeadLinksOn();
}

TreeEdit::~TreeEdit() {
  if (--depth_ == 0) {
    LeadLinksOn();
    FillEmptiedBlocks();
    TickGroups();
  }
  if (changed && document_.tree.Changes() != before_) NotifyTreeChanged(document_);
  document_.tree.MakeVisible(document_.tree.Selected());
  if (PaneOf(document_).view) PaneOf(document_).view->SelectionChanged();
}

std::string TextOfNodes(const std::vector<Node*>& nodes, bool visibleOnly, int shift) {
  std::string text;
  for (const Node* top : nodes) {
    const Node* end = top->NextOutside();
    for (const Node* node = top; node != end;) {
      AppendNodeLine(text, node, node->Level() + shift);
      node = visibleOnly && !node->expanded ? node->NextOutside() : node->Next();
    }
  }
  return text;
}

bool MoveNodes(const std::vector<Node*>& nodes, Place place, Node* anchor) {
  if (std::ranges::any_of(nodes, [&](const Node* node) { return !node->Parent() || anchor->IsInside(node); })) {
    return false;
  }
  if (nodes.empty()) return true;
  const LinePlace at = anchor->Parent() ? LinePlace{place, anchor} : BeforeGlossary({place, anchor});
  std::optional<LinePlace> target = TargetAmongBases(nodes.front(), {at.place, at.anchor});
  if (!target) return false;
  KeepLinksTo(nodes);
  std::vector<Node*> arrived;  // below another row, whose page may be another one
  for (Node* node : nodes) {
    const Node* const parent = node->Parent();
    NoteRowsChange(node->Parent());
    NoteRowsChange(LinePlace{target->place, target->anchor}.Parent());
    node->Owner().Move(node, target->place, target->anchor);
    if (node->Parent() != parent) arrived.push_back(node);
    target = {Place::After, node};
  }
  NoteArrival(arrived);
  LeadLinksOn();
  return true;
}

namespace {

Node* NearestSurvivor(Node* node, const std::unordered_set<const Node*>& dying) {
  for (Node* each = node; each->Parent(); each = each->Parent()) {
    if (dying.contains(each)) node = each;
  }
  if (!dying.contains(node)) return nullptr;
  Node* near = node;
  while (near && dying.contains(near)) near = near->NextSibling();
  if (near) return near;
  near = node;
  while (near && dying.contains(near)) near = near->PrevSibling();
  return near ? near : node->Parent();
}

}  // namespace

void EraseNodes(const std::vector<Node*>& nodes) {
  if (nodes.empty()) return;
  Tree& tree = nodes.front()->Owner();
  if (nodes.front() == tree.Root()) return EraseNodes(SiblingsFrom(tree.Root()->FirstChild()));
  KeepLinksTo(nodes);  // another page can have the name that one had
  const std::unordered_set<const Node*> dying(nodes.begin(), nodes.end());
  const std::vector<NodeRef> rest(nodes.begin(), nodes.end());
  if (Node* next = NearestSurvivor(tree.Selected(), dying)) tree.Select(next);
  for (const NodeRef& node : rest) {
    if (!node) continue;  // it was just being typed, and became other rows when the selection left it
    NoteRowsChange(node->Parent());
    tree.Delete(node);
  }
  LeadLinksOn();
}

void EraseRows(Node* first, Node* last) {
  std::vector<Node*> nodes;
  for (Node* node = first; node; node = node == last ? nullptr : node->NextSibling()) nodes.push_back(node);
  EraseNodes(nodes);
}

static Node* DissolveAlone(Node* node) {
  if (IsMarkupLanguage(GetNodeLanguage(node)) && !node->rec.name.starts_with('_')) {
    while (IsHtmlAttributeNode(node) && IsLeafNode(node->FirstChild())) EraseNode(node->FirstChild());
    const std::string words = GetNodeBodyText(node);
    if (!words.empty()) CreateNode(Place::FirstChild, node, "_text ()", std::string(kHeadBodySeparator) + words);
  }
  const std::vector<Node*> children = SiblingsFrom(node->FirstChild());
  Node* const first = node->FirstChild();
  LiftChildren(node);
  if (first && node == node->Owner().Selected()) node->Owner().Select(first);
  EraseNode(node);
  KeepBranchesTogether(children, Place::Before);
  return first;
}

Node* Dissolve(Node* node) {
  const std::vector<Node*> rows = WithBranches({node});
  Node* first = nullptr;
  for (auto each = rows.rbegin(); each != rows.rend(); ++each) {  // what stood in a branch stays before the next one
    if (Node* const child = DissolveAlone(*each)) first = child;
  }
  return first;
}

Node* LiftChildren(Node* node) {
  const std::vector<Node*> children = SiblingsFrom(node->FirstChild());
  if (children.empty()) return nullptr;
  NoteLoss(node->Owner());  // of what they belonged to
  MoveNodes(children, Place::Before, node);
  return children.back();
}

static bool IsDecorated(const Node* row) { return !IsDecorator(row) && !IsCommentLikeNode(row); }

// Also the "@Test" and "[Fact]" that stand before the first.
static std::vector<Node*> WithDecorators(const std::vector<Node*>& rows) {
  if (!IsDecorated(rows.front())) return rows;
  std::vector<Node*> all = SiblingsBetween(FirstDecoratorOf(rows.front()), rows.front());
  all.insert(all.end(), rows.begin() + 1, rows.end());
  return all;
}

std::vector<Node*> WithBranches(const std::vector<Node*>& rows) {
  std::vector<Node*> all = WithDecorators(rows);
  Node* const last = LastDependent(rows.front(), rows.back());
  while (all.back() != last) all.push_back(all.back()->NextSibling());
  return all;
}

std::vector<std::vector<Node*>> EachWithBranches(const std::vector<Node*>& rows) {
  std::vector<std::vector<Node*>> groups;
  for (Node* row : rows) {
    const bool isTaken = !groups.empty() && std::ranges::count(groups.back(), row) > 0;
    if (!isTaken) groups.push_back(WithBranches({DecoratedBy(row)}));
  }
  return groups;
}

void KeepBranchesTogether(const std::vector<Node*>& rows, Place place) {
  if (rows.empty()) return;
  Node* base = rows.back()->NextSibling();
  const Node* const first = rows.front()->PrevSibling();
  if (NamesBase(base) && !NamesBase(rows.front()) && (!first || NamesBase(first))) {
    while (NamesBase(base->NextSibling())) base = base->NextSibling();
    MoveNodes(rows, Place::After, base);
    return;
  }
  Node* const before = GetPrevCodeSibling(rows.front());
  Node* const next = GetNextCodeSibling(rows.back());
  // Tools look for documentation above "@Override" only.
  const bool isDocumentation = IsDocumentation(rows.back()) && !IsDocumentation(before);
  if (next && Decorates(before, next) && (IsDecorated(rows.back()) || (isDocumentation && place == Place::Before))) {
    MoveNodes(rows, place,
              place == Place::Before ? FirstDecoratorOf(GetPrevCodeSibling(rows.front())) : DecoratedBy(next));
    return;
  }
  const bool areRemarks = before && GetNextCodeSibling(before) == next;  // which may stand there
  if (!before || !next || areRemarks || !IsBranchOf(next, before) || IsBranchOf(rows.front(), before)) return;
  if (place == Place::Before && GetNodeLanguage(next) == kSQL && IsBranchOf(next, rows.back())) return;
  MoveNodes(rows, Place::After, LastBranchOf(next));
}

void MoveOverStatement(Node* row, bool up) {
  const Node* const before = GetPrevCodeSibling(row);
  const bool isBranch = kContinuations(KeywordOf(row)) || (before && IsBranchOf(row, before));
  const Place place = up ? Place::Before : Place::After;
  const auto withValue = [](Node* of) {
    return SiblingsBetween(BesideValue({Place::Before, of}).anchor, BesideValue({Place::After, of}).anchor);
  };
  const std::vector<Node*> rows = isBranch ? std::vector{row} : WithBranches(withValue(row));
  Node* over = up ? rows.front()->PrevSibling() : rows.back()->NextSibling();
  if (!over) return;
  if (!isBranch) over = up ? FirstDecoratorOf(FirstBranchOf(over)) : LastBranchOf(DecoratedBy(over));
  MoveNodes(rows, place, BesideValue({place, over}).anchor);
}

namespace {

std::vector<Node*> LevelBetween(Node* first, const Node* last) {
  std::vector<Node*> nodes;
  for (Node* node = first; node; node = node->Level() < first->Level() ? node->Next() : node->NextOutside()) {
    if (node->Level() == first->Level()) nodes.push_back(node);
    if (node == last) break;
  }
  return nodes;
}

std::vector<Node*> NodesBetween(Node* first, Node* last, Shape shape) {
  std::vector<Node*> nodes;
  switch (shape) {
    case Shape::One:
      return {last};
    case Shape::Siblings:
      return SiblingsBetween(first, last);
    case Shape::Line:
      for (Node* node = last; node != first->Parent(); node = node->Parent()) nodes.push_back(node);
      std::ranges::reverse(nodes);
      return nodes;
    case Shape::Level:
      return LevelBetween(first, last);
    case Shape::Counterparts:
      for (Node* node = first; node; node = FindNextNodeAtSamePosition(node, last)) nodes.push_back(node);
      return nodes;
  }
  return nodes;
}

}  // namespace

bool MarkFits(const Document& document, Shape shape) {
  const Node* mark = document.marked;
  const Node* selected = document.tree.Selected();
  if (!mark) return false;
  switch (shape) {
    case Shape::One:
      return mark == selected;
    case Shape::Siblings:
      return mark != selected && mark->Parent() && mark->Parent() == selected->Parent();
    case Shape::Line:
      return selected->IsInside(mark);
    case Shape::Level:
      return mark->Parent() && mark->Level() == selected->Level();
    case Shape::Counterparts:
      return mark->Parent() && mark->Parent() != selected->Parent() && mark->Level() == selected->Level() &&
             GetSiblingItemNumber(mark) == GetSiblingItemNumber(selected);
  }
  return false;
}

Operand TakeOperand(Document& document, std::initializer_list<Shape> shapes) {
  Node* selected = document.tree.Selected();
  if (document.marked == selected) {
    SetMark(document, nullptr);
    return {{selected}};
  }
  for (const Shape shape : shapes) {
    if (!MarkFits(document, shape)) continue;
    Node *first = document.marked, *last = document.tree.Selected();
    if (document.tree.IsBefore(last, first)) std::swap(first, last);
    SetMark(document, nullptr);
    return {NodesBetween(first, last, shape), shape};
  }
  return {{selected}};
}

std::vector<Node*> SiblingsFrom(Node* first) {
  std::vector<Node*> nodes;
  for (Node* node = first; node; node = node->NextSibling()) nodes.push_back(node);
  return nodes;
}

std::vector<Node*> SiblingsBetween(Node* a, Node* b) {
  if (a->Owner().IsBefore(b, a)) std::swap(a, b);
  std::vector<Node*> nodes;
  for (Node* node = a;; node = node->NextSibling()) {
    nodes.push_back(node);
    if (node == b) return nodes;
  }
}
