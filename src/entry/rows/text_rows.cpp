#include "entry/rows/text_rows.h"

#include <map>

#include "base/language_facts.h"
#include "editing/edit.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/source_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/why.h"
#include "outline/node_kinds.h"
#include "outline/parts.h"
#include "srcgen/written_source.h"

TextRows::TextRows(LinePlace at) : text(LanguageOfLine(at)), top_(at.Parent()), before_(BeforeGlossary(at).Before()) {
  behind_ = before_ ? before_->NextSibling() : top_->FirstChild();
}

// --- Places

Node* TextRows::First() const {
  Node* const first = before_ ? before_->NextSibling() : top_ ? top_->FirstChild() : nullptr;
  return first == behind_ ? nullptr : first;
}

// The last place in the block that a line opens; npos: in none of this source.
LinePlace TextRows::PlaceBelow(size_t head) const {
  if (head != npos) {
    if (rows_[head].node) return {Place::LastChild, rows_[head].node};
    while (head > 0 && !rows_[head].node) --head;  // it is among the lines that this one holds
    return {Place::After, rows_[head].node};
  }
  if (Node* const last = LastAtTop()) return {Place::After, last};
  return behind_ ? LinePlace{Place::Before, behind_} : LinePlace{Place::LastChild, top_};
}

LinePlace TextRows::Next() const {
  for (size_t at = text.IsWithinStatement() ? rows_.size() : 0; at-- > 0;) {
    if (!rows_[at].node && Lines()[at].endsBlock && text.HeadOf(at) != npos) at = text.HeadOf(at);
    if (rows_[at].node) return {Place::After, rows_[at].node};
  }
  return PlaceBelow(text.HeadOfNext());
}

Node* TextRows::LastNodeOf(size_t begin, size_t end) const {
  const Node* const parent = rows_[begin].first->Parent();
  for (size_t at = end; at < rows_.size(); ++at) {
    Node* const next = rows_[at].first;
    if (next && next->Parent() == parent) return next->PrevSibling();
    if (next) break;
  }
  return parent == top_ ? LastAtTop() : parent->LastChild();  // not the rows behind this source
}

// --- From lines to rows

// Other rows can have come and gone beside them.
void TextRows::StandWhereTheyAre() {
  Node *first = nullptr, *last = nullptr;
  for (const Row& row : rows_) {
    if (!first) first = row.first;
    if (row.node && row.node->Parent() == first->Parent()) last = row.node;
  }
  if (!first) return;
  top_ = first->Parent();
  before_ = first->PrevSibling();
  behind_ = (last ? last : first)->NextSibling();
}

void TextRows::Enter(size_t from) {
  StandWhereTheyAre();
  for (size_t at = rows_.size(); at-- > from;) EraseRows(rows_[at].first, rows_[at].node);
  rows_.resize(from);
  rows_.resize(Lines().size());
  std::map<int, size_t> heads;  // the last line of each level that opens a block
  for (size_t i = 0; i < Lines().size(); ++i) {
    const SourceLine& line = Lines()[i];
    const auto owner = heads.find(line.level - 1);
    if (line.opensBlock) heads[line.level] = i;
    if (i < from) continue;
    const size_t head = line.endsBlock ? text.HeadOf(i) : npos;
    if (head != npos && !line.opensBlock) {
      EndBlock(head, i);
      continue;
    }
    const LinePlace at = PlaceBelow(owner == heads.end() ? npos : owner->second);
    const NodeRef before = at.Before(), parent = at.Parent();
    Node* const row = line.endsBlock && head == npos ? KeepVerbatim(at, line.text) : EnterRow(at, line);
    rows_[i] = {before ? before->NextSibling() : parent->FirstChild(), row};
    const bool isWhole = !line.opensBlock && PlaceBehind(row).IsBelow();
    if (isWhole) row->awaits = Awaits::Ended;  // "for (;;);", "Select n" of a query in Basic
  }
}

void TextRows::EndBlock(size_t head, size_t line) {
  Node* const block = rows_[head].node;
  if (!block) return;
  const int language = text.LanguageOf(Lines()[line]);
  const std::string end = HasListRows(language) ? WithoutListComma(Lines()[line], language) : Lines()[line].text;
  block->awaits = Awaits::Ended;
  if (!HoldsSourceLines(block)) {
    if (Node* const last = GiveEnd(block, end, language)) {
      if (last != block) rows_[line] = {last, last};
      return;
    }
    size_t first = head;
    while (text.GoesOnPiece(first) && text.HeadOf(first) != npos) first = text.HeadOf(first);
    KeepHeads(first, line);
  }
  EndVerbatim(block, Lines()[line].text);
}

// --- Rows that stand as they were typed

// Keeps the line of a head as it was typed, around the rows of its block; the nodes that said parts of the line go.
void TextRows::KeepHead(size_t line) {
  Node* const head = rows_[line].node;
  if (!head || HoldsSourceLines(head) || rows_[line].end > line + 1) return;
  Node* inner = nullptr;
  for (size_t at = line + 1; at < Lines().size() && Lines()[at].level > Lines()[line].level && !inner; ++at) {
    if (Lines()[at].level == Lines()[line].level + 1) inner = rows_[at].first;
  }
  if (rows_[line].first != head) EraseRows(rows_[line].first, head->PrevSibling());
  if (why::IsAsked()) why::Note("kept", Lines()[line].text, "with its end the row writes " + WrittenBy(head, head));
  BecomeVerbatim(head, Lines()[line].text, inner);
  rows_[line] = {head, head};
}

void TextRows::KeepHeads(size_t begin, size_t end) {
  const int level = Lines()[begin].level;
  NodeRef last;
  for (size_t at = begin; at < end; ++at) {
    if (Lines()[at].level != level) continue;
    const bool endsLast = last && Lines()[at].endsBlock && !Lines()[at].opensBlock;  // ")" in front ends nothing here
    if (endsLast) {
      if (rows_[at].node) EraseNode(rows_[at].node);
      EndVerbatim(last, Lines()[at].text);
      rows_[at] = {};
    } else {
      KeepHead(at);
    }
    if (rows_[at].node) last = rows_[at].node;
  }
}

void TextRows::KeepPiece(size_t begin, size_t end) {
  Node *const first = rows_[begin].first, *const last = LastNodeOf(begin, end);
  if (why::IsAsked()) why::Note("kept", text.SourceOf(begin, end), "its rows together write " + WrittenBy(first, last));
  Node* const kept = KeepVerbatim({Place::Before, first}, text.TextOfPiece(begin, end));
  EraseRows(first, last);
  for (size_t at = begin; at < end; ++at) rows_[at] = {};
  rows_[begin] = {kept, kept, end};
}

// --- The first and the last lines

// "class A" and "int f(int a)", typed without a ";": the next line can open the block.
bool TextRows::AwaitsBody(size_t line) const {
  const Node* const node = rows_[line].node;
  const bool isLast = text.IsTyped() && !text.IsWithinStatement() && line + 1 == Lines().size();
  if (!isLast || !node || IsLeafNode(node) || HoldsSourceLines(node)) return false;
  return MayOpenBlock(PlaceInsteadOf(node), Lines()[line]);
}

bool TextRows::MayGoOn() const {
  const Row& row = rows_.back();
  return row.node && row.first == row.node && (Lines().back().lacksEndSign || IsRubyLanguage(text.Language()));
}

void TextRows::Hold(Node* first, Node* last) {
  behind_ = last->NextSibling();
  rows_.assign(text.Count(), {});
  rows_[0] = {first, last, text.Count()};
}
