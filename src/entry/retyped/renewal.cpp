#include "entry/retyped/renewal.h"

#include <algorithm>

#include "base/modifiers.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/rows/verbatim.h"
#include "entry/words/line_place.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_titles.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/shown_rows.h"
#include "outline/title.h"

bool MayHaveNote(const Node* row) {
  const bool isText =
      IsMarkupLanguage(GetNodeLanguage(row)) &&  // but not that of "<style>"
      (!row->HasChildren() || IsMarkupLanguage(LanguageOfLine({Place::LastChild, const_cast<Node*>(row)})));
  const bool isQuoted = row->rec.name.ends_with("\"\"\"") || row->rec.name.ends_with("'''");  // its lines
  return !isText && !isQuoted && !HoldsSourceLines(row) && !OpensPhp(row) && !IsCommentLikeNode(row) &&
         !IsTextBlockNode(row);
}

bool SaysSame(const Node* a, const Node* b) {
  const bool isText = HoldsSourceLines(a) || IsCommentLikeNode(a) || IsTextBlockNode(a);
  return a->title == b->title && (isText ? a->text == b->text : GetNodeHeadText(a) == GetNodeHeadText(b));
}

static Node* Find(const RowPairs& pairs, const Node* row) {
  const auto found = pairs.find(row);
  return found == pairs.end() ? nullptr : found->second;
}

RowsHere::RowsHere(const Reading& was, const Node* edited) : edited_(edited), here_(was.context) {
  for (const auto& [read, row] : here_) read_[row] = const_cast<Node*>(read);
  PairBelow(was.Root());
}

Node* RowsHere::Here(const Node* read) const { return Find(here_, read); }
Node* RowsHere::Read(const Node* row) const { return Find(read_, row); }

// What stands around the lines and before them is known.
void RowsHere::PairBelow(const Node* block) {
  const Node* known = nullptr;
  for (const Node* each = block->FirstChild(); each; each = each->NextSibling()) known = Here(each) ? each : known;
  Pair(SiblingsFrom(known ? known->NextSibling() : block->FirstChild()),
       SiblingsFrom(known ? Here(known)->NextSibling() : Here(block)->FirstChild()));
  if (known) PairBelow(known);
}

// Rows that say the same, in their order, and between them those that were given other words.
void RowsHere::Pair(const std::vector<Node*>& read, const std::vector<Node*>& rows) {
  auto row = rows.begin(), last = row;
  auto each = read.begin();
  for (; each != read.end() && row != rows.end(); ++each) {
    const auto next = std::find_if(row, rows.end(), [&](const Node* other) { return SaysSame(*each, other); });
    const auto same = std::find_if(each, read.end(), [&](const Node* other) { return SaysSame(other, *row); });
    const bool isGone = same != read.end() && same != each && (next == rows.end() || same - each <= next - row);
    const auto saysRow = [&](const Node* part) { return SaysSame(part, *row); };
    const auto saysEach = [&](const Node* part) { return SaysSame(part, *each); };
    // Its block stands in its place, or it stands in the block of another one there.
    const bool isMoved = next == rows.end() && *row != edited_ &&
                         (FindChild(*each, saysRow) || (!saysEach(*row) && FindBelow(*row, saysEach)));
    hasGone_ = hasGone_ || isGone || isMoved;
    if (isGone || isMoved) continue;
    if (next != rows.end() && same != each) row = next;
    hasOthers_ = hasOthers_ || row != last;
    hasOtherWords_ = hasOtherWords_ || !SaysSame(*each, *row);
    here_[*each] = *row;
    read_[*row] = *each;
    const auto partsOf = [&](const Node* of) { return *row == edited_ ? FirstLineOf(of) : of->FirstChild(); };
    Pair(SiblingsFrom(partsOf(*each)), SiblingsFrom(partsOf(*row)));
    last = ++row;
  }
  hasGone_ = hasGone_ || each != read.end();
}

Renewal::Renewal(const Reading& was, const Reading& now, const RowsHere& rows, const Node* edited, bool dropsNote,
                 bool keepsBlock)
    : rows_(rows), edited_(edited), dropsNote_(dropsNote), keepsBlock_(keepsBlock) {
  for (const auto& [each, row] : now.context) Pair(each, rows.Read(row));
  for (size_t at = 0; at < std::min(was.lines.size(), now.lines.size()); ++at)
    Pair(now.lines[at].row, was.lines[at].row);
  for (const Reading::Line& line : now.lines) PairPartsOf(line.row);
  BuildBelow(now.Root(), rows.Here(was.Root()));
  EraseRest();
}

Node* Renewal::Here(const Node* now) const { return Find(here_, now); }

void Renewal::Pair(const Node* now, Node* was) {  // each serves once
  if (now && was && !was_.contains(now) && taken_.insert(was).second) was_[now] = was;
}

// What a line says below its row: "int a" of "f(int a) {".
void Renewal::PairPartsOf(const Node* row) {
  const Node* const former = row ? Find(was_, row) : nullptr;
  if (!former) return;
  for (const Node* part = row->FirstChild(); part; part = part->NextSibling()) {
    if (Find(was_, part)) continue;  // it has a line of its own
    const auto isSame = [&](const Node* each) { return each->rec.name == part->rec.name && !taken_.contains(each); };
    Pair(part, FindChild(former, isSame));
    PairPartsOf(part);  // "return a" of "int Size { get { return a; } }"
  }
}

// Rows that came in another way between two of them stay behind the first.
Node* Renewal::LastBehind(Node* row) const {
  Node* const next = NextSiblingWhere(row->NextSibling(), [&](const Node* each) { return !IsOther(each); });
  return next ? next->PrevSibling() : row;
}
Node* Renewal::Before(const Node* row) const {
  return PrevSiblingWhere(row->PrevSibling(), [&](const Node* each) { return !IsOther(each); });
}

void Renewal::KeepBelow(const Node* read, const Node* row) {
  for (const Node* each = read->FirstChild(); each != read->NextOutside(); each = each->Next()) {
    if (const Node* const was = Find(was_, each)) here_[each] = rows_.Here(was);
  }
  for (const Node* each = FirstLineOf(row); each && each != row->NextOutside(); each = each->Next())
    stays_.insert(each);
}

void Renewal::BuildBelow(const Node* read, Node* block) {
  here_[read] = block;
  Node* before = nullptr;
  bool isPart = block == edited_;  // which the new line says
  const Node *const line = isPart ? FirstLineOf(read) : nullptr, *const end = keepsBlock_ ? line : nullptr;
  if (end) KeepBelow(read, block);
  for (const Node* each = read->FirstChild(); each != end; each = each->NextSibling()) {
    isPart = isPart && each != line;
    Node *const was = Find(was_, each), *row = was ? rows_.Here(was) : nullptr;
    if (was && !row && !isPart) continue;  // the user took it out
    const LinePlace at = before ? LinePlace{Place::After, LastBehind(before)} : LinePlace{Place::FirstChild, block};
    if (!row) {
      row = CreateNode(at.place, at.anchor, each->title, each->text);
      row->awaits = each->awaits;
    } else {
      const bool isThere = row->Parent() == block && Before(row) == before;
      if (!isThere) MoveNodes(SiblingsBetween(row, LastBehind(row)), at.place, at.anchor);
      TakeOver(row, was, each);
    }
    stays_.insert(row);
    const bool isFirst = !row->HasChildren() && each->HasChildren();
    BuildBelow(each, row);
    if (isFirst) SetExpanded(row, true);
    before = row;
  }
}

// Notes and signs that the user gave the row stay. Whatever else he made of the edited one, its line says it anew.
void Renewal::TakeOver(Node* row, const Node* was, const Node* now) const {
  const bool isEdited = row == edited_;
  const Node* const former = isEdited ? row : was;
  if (was->awaits != now->awaits) row->awaits = now->awaits;
  if (HoldsSourceLines(row) && !HoldsSourceLines(was) && !isEdited) return;  // it was made so since
  const std::string head = GetNodeHeadText(row);  // "public int" says a sign, which the line gives the row
  const uint32_t said = BehindModifiers(head, GetNodeLanguage(row)) == head ? 0 : now->rec.signs,
                 own = HoldsSourceLines(row) ? 0 : (row->rec.signs ^ was->rec.signs) & ~said,
                 signs = (now->rec.signs & ~own) | (row->rec.signs & own);
  const std::string note = HoldsSourceLines(row) || IsCommentLikeNode(row) ||
                                   (isEdited && !MayHaveNote(row) && GetNodeBodyText(row) == GetNodeBodyText(was))
                               ? ""
                               : GetNodeBodyText(row);
  const bool keepsNote = !note.empty() && (isEdited ? !dropsNote_ : Trim(note).empty() || note != GetNodeBodyText(was));
  if (former->title != now->title) SetNodeTitle(row, now->title);
  if (row->rec.signs != signs) SetNodeSigns(row, GetItemDlgSignSuffix(signs));
  if (former->text == now->text) return;
  SetNodeText(row, now->text);
  if (keepsNote) KeepNote(row, note);
}

// Rows that no line gives any more. What others put below them stays.
void Renewal::EraseRest() {
  std::vector<NodeRef> rest;
  const Node* const line = edited_ ? FirstLineOf(edited_) : nullptr;
  bool isInHead = true;  // of which the line says all
  for (Node* part = edited_ ? edited_->FirstChild() : nullptr; part; part = part->NextSibling()) {
    isInHead = isInHead && part != line;
    const bool isGiven = IsInNode(part) && !HoldsNames(edited_);  // to a call
    if (IsOther(part) && (isInHead || isGiven)) rest.emplace_back(part);
  }
  for (const auto& [row, read] : rows_.All()) {
    if (!stays_.contains(row) && row->Parent()) rest.emplace_back(const_cast<Node*>(row));
  }
  for (const NodeRef& row : rest) {
    std::vector<Node*> others = SiblingsFrom(row->FirstChild());
    std::erase_if(others, [&](const Node* each) { return !IsOther(each) && !stays_.contains(each); });
    MoveNodes(others, Place::Before, row);
  }
  for (const NodeRef& row : rest) {
    if (row) EraseNode(row);
  }
}
