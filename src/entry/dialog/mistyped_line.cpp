#include "entry/dialog/mistyped_line.h"

#include <algorithm>
#include <string>

#include "base/block_words.h"
#include "base/modifiers.h"
#include "base/same_source.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/dialog/corrected_row.h"
#include "entry/lines/source_lines.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/branches.h"
#include "entry/rows/verbatim.h"
#include "entry/typed/source_line_entry.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "srcgen/source_lines.h"
#include "srcgen/written_rows.h"

namespace {

// Their blocks stand between words.
constexpr LanguageSet kLanguages = IsBasicLanguage | IsRubyLanguage | LanguageSet::Of(kSQL);

// "Show n" outside of all routines of Basic is a title with its argument, which declares one.
std::string SourceOf(Node* row) {
  const auto isWord = [](const Node* each) { return IsArgumentNode(each) && each->text.empty(); };
  const bool isCall = IsBasicLanguage(GetNodeLanguage(row)) && row->text.empty() && row->HasChildren() &&
                      std::ranges::all_of(SiblingsFrom(row->FirstChild()), isWord);
  if (!isCall) return std::string(Trim(WrittenBy(row, row)));
  std::string line = row->rec.name;
  for (const Node* each = row->FirstChild(); each; each = each->NextSibling()) line += " " + each->rec.name;
  return line;
}
std::string FirstLine(Node* row) { return std::string(SplitAt(SourceOf(row), "\n").before); }

// "Next", "Case 2" and "Get" say something else where their block is open.
bool IsLoose(Node* row) {
  if (row->HasChildren()) return false;
  const int language = GetNodeLanguage(row);
  const std::string word = FirstWordOf(SourceOf(row));
  return HoldsSourceLines(row) || IsBranchWord(word, language) || IsAccessorWord(word, language);
}

bool EndsAlone(Node* row) {
  return !row->HasChildren() && HoldsSourceLines(row) && EndsBlock(SourceOf(row), GetNodeLanguage(row));
}

// One line can have been meant as the end of a block, or as "else".
bool IsOneLine(Node* row) {
  const bool isLong = HoldsSourceLines(row) && Contains(SourceOf(row), "\n");
  return kLanguages(GetNodeLanguage(row)) && !row->HasChildren() && !isLong && row->Parent() && row->Parent()->Parent();
}

bool IsAlmost(std::string_view line, std::string_view former) {
  const size_t end = EndOfMistyped(line, former);
  return end != former.npos && former.size() - end < 2;  // "Loopp" says "Loop" and a letter more
}

// "Edn If" and "End Sub" were meant as "End If".
bool IsSlipOf(std::string_view line, std::string_view former, int language) {
  return EndsBlock(former, language) || IsAlmost(line, former);
}

// The end of the block wasn't typed.
bool LacksEnd(const Node* block) {
  if (!block->Parent()) return false;
  return HoldsSourceLines(block) ? GetNodeHeadText(block).empty() : block->awaits == Awaits::Lines;
}

// "Next i" in the row of a loop, which another end takes the place of. Nothing: its end says no more than others.
std::string TakeEndOf(Node* loop) {
  const std::string head = GetNodeHeadText(loop);
  const size_t end = IsBasicLanguage(GetNodeLanguage(loop)) ? head.rfind(": Next ") : head.npos;
  if (end == head.npos) return "";
  SetNodeHead(loop, head.substr(0, end));
  return head.substr(end + 2);
}

// A head that stood as it was typed, since it had no end, gets its row. Its lines are read again, too.
void GiveRow(Node* block) {
  if (!block || !HoldsSourceLines(block) || !block->HasChildren()) return;
  CorrectRow(block, GetNodeBodyText(block), 0);
  block->awaits = Awaits::Ended;
}

// Moves rows to where typing goes on. What says something else there is typed again, and so are loose lines.
void MoveTo(LinePlace at, const std::vector<Node*>& rows, bool typesLoose = false) {
  const std::vector<NodeRef> all(rows.begin(), rows.end());  // a typed line can take the place of others
  for (const NodeRef& row : all) {
    if (!row) continue;
    const std::string lines = SourceOf(row);
    const bool isTyped = typesLoose && IsLoose(row);
    if (!isTyped) {
      MoveNodes({row}, at.place, at.anchor);
      at = {Place::After, row};
      const int language = GetNodeLanguage(row);  // "show()" is no call in a class
      if (TokensOf(SourceOf(row), language).code == TokensOf(lines, language).code) continue;
      at = PlaceInsteadOf(row);
    }
    EraseNode(row);
    for (const std::string& line : Lines(lines)) at = EnterSourceLine(at, line).Next();
  }
}

}  // namespace

LinesElsewhere FindLines(Node* row, std::string_view line) {
  const int language = GetNodeLanguage(row);
  if (!kLanguages(language) || FirstLineOf(row)) return {};
  LinesElsewhere found{SiblingsFrom(row->NextSibling())};
  std::string source = std::string(line) + "\n";
  std::vector<size_t> ends;
  for (Node* const each : found.behind) ends.push_back((source += SourceOf(each) + "\n").size());
  const std::vector<SourceLine> lines = SplitIntoLines(source, language, true);
  if (lines.empty() || !lines[0].opensBlock) return {};
  const auto end = std::find_if(lines.begin() + 1, lines.end(),
                                [](const SourceLine& each) { return each.endsBlock && each.level <= 0; });
  if (end != lines.end()) {
    found.behind.resize(size_t(std::ranges::upper_bound(ends, end->begin) - ends.begin()) + 1);
    Node* const last = found.behind.back();
    if (EndsAlone(last)) return found;
    for (Node* each = last->Next(); each && each->IsInside(last) && !found.inner; each = each->Next())
      if (EndsAlone(each) && SourceOf(each) == Trim(end->text)) found.inner = each;
    return found.inner ? found : LinesElsewhere();
  }
  const auto endsIt = [&](Node* each) {
    if (!EndsAlone(each)) return false;
    const std::vector<SourceLine> both = SplitIntoLines(std::string(line) + "\n" + SourceOf(each), language, true);
    return both.size() == 2 && both[1].endsBlock && both[1].level == 0;
  };
  for (Node* outer = row->Parent(); outer->Parent() && !found.end; outer = outer->Parent())
    found.end = NextSiblingWhere(outer->NextSibling(), endsIt);
  if (found.end) return found;
  // Its end was mistyped, too, or is still to come.
  const std::string former = SourceOf(row);
  if (!IsAlmost(line, former)) return {};
  const auto isApart = [&](Node* each) { return DeclaresApart(SourceOf(each), language); };
  found.behind.erase(std::ranges::find_if(found.behind, isApart), found.behind.end());
  return found;
}

void TakeIn(Node* block, const LinesElsewhere& lines) {
  const NodeRef inner = lines.inner, end = lines.end;
  block->awaits = Awaits::Lines;
  StandWhereChosen();
  MoveTo({Place::LastChild, block}, lines.behind, true);
  if (inner) return EnterBehindBlock(inner, SourceOf(inner));
  if (!end) return;
  block->awaits = Awaits::Ended;
  for (Node* outer = block->Parent(); outer != end->Parent(); outer = outer->Parent()) {
    for (Node* const each : SiblingsFrom(outer->NextSibling())) {
      if (each == end) return EraseNode(each);
      MoveNodes({each}, Place::LastChild, outer);
    }
  }
}

bool BeginsBody(Node* row, std::string_view line) {
  Node* const property = row->PrevSibling();
  const int language = GetNodeLanguage(row);
  if (!IsBasicLanguage(language) || !property || !IsAccessorWord(FirstWordOf(line), language)) return false;
  const std::string head = LineOf(property);
  if (!Contains(LowerCase(head), "property ")) return false;
  const LinesElsewhere lines = FindLines(property, head + "\n" + std::string(line));
  if (lines.behind.empty()) return false;
  BecomeVerbatim(row, line);
  TakeIn(property, lines);
  return true;
}

bool IsMistypedEnd(Node* row, std::string_view end) {
  return IsOneLine(row) && IsSlipOf(end, SourceOf(row), GetNodeLanguage(row));
}

bool LeavesBlock(Node* row, std::string_view line) {
  const int language = GetNodeLanguage(row);
  if (!IsOneLine(row)) return false;
  return EndsBlock(line, language) ||
         (IsBranchWord(FirstWordOf(line), language) && BlockOfBranch(row->Parent(), row, line) != row);
}

void EnterBehindBlock(Node* row, std::string_view line) {
  const std::vector<Node*> behind = SiblingsFrom(row->NextSibling());
  const NodeRef before = row->PrevSibling();
  Node *const block = row->Parent(), *const outer = block->Parent();
  // The end that the block had is that of the one around it, which lacked its own. In Basic "If" and "For" differ in
  // it.
  const int language = GetNodeLanguage(row);
  const bool endsOuter = EndsBlock(line, language) && LacksEnd(outer) && !LacksEnd(block) &&
                         (!IsBasicLanguage(language) || FirstWordOf(FirstLine(outer)) == FirstWordOf(FirstLine(block)));
  const NodeRef firstBehind = endsOuter ? block->NextSibling() : nullptr;
  const std::string former = endsOuter ? TakeEndOf(block) : "";
  EraseNode(row);
  StandWhereChosen();
  const LinePlace at = before ? LinePlace{Place::After, before} : LinePlace{Place::LastChild, block};
  const Awaits awaited = block->awaits;
  const EnteredLine entered = EnterSourceLine(at, line);
  const LinePlace next = entered.Next();
  const NodeRef around = outer, ended = entered.node;
  (entered.opensBlock ? entered.node : block)->awaits = entered.opensBlock ? awaited : Awaits::Ended;
  MoveTo(next, behind);
  if (firstBehind) MoveNodes(SiblingsFrom(firstBehind), Place::After, outer);
  GiveRow(ended);
  if (endsOuter && around) GiveRow(EnterSourceLine({Place::LastChild, around}, former.empty() ? line : former).node);
}

std::string LineOf(Node* row) {
  const bool mayBeMistyped = kLanguages(GetNodeLanguage(row)) && !row->HasChildren() && row->Parent();
  return mayBeMistyped ? FirstLine(row) : "";
}

void PutLinesInPlace(Node* row, const std::string& former) {
  const std::string line = LineOf(row);
  if (line == former || line.empty() || BeginsBody(row, std::string(row->rec.name)) ||
      !IsSlipOf(line, former, GetNodeLanguage(row)))
    return;
  if (LeavesBlock(row, line)) return EnterBehindBlock(row, line);
  const LinesElsewhere lines = FindLines(row, line);
  if (lines.end || !lines.behind.empty()) TakeIn(row, lines);
}
