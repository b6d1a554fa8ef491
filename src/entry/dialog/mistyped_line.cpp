#include "entry/dialog/mistyped_line.h"

#include <algorithm>
#include <deque>
#include <optional>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "base/block_words.h"
#include "base/language_facts.h"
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
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

namespace {

// Their blocks stand between words.
constexpr LanguageSet kLanguages = IsBasicLanguage | IsRubyLanguage | LanguageSet::Of(kSQL);

// Outside of all routines of Basic "Show n" is a title with its argument, which declares one, and "Geet" a variable.
std::string LineSaidBy(Node* row) {
  if (HoldsSourceLines(row) && !row->HasChildren()) return HeadOf(row);  // without ends that nobody typed
  const std::vector<Node*> words = SiblingsFrom(row->FirstChild());
  const bool isName =
      IsBasicLanguage(GetNodeLanguage(row)) && row->text.empty() && (IsLeafNode(row) || !words.empty()) &&
      std::ranges::all_of(words, [](const Node* each) { return IsArgumentNode(each) && each->text.empty(); });
  std::string line = isName ? row->rec.name : std::string(Trim(WrittenBy(row, row)));
  for (const Node* each : isName ? words : std::vector<Node*>()) line += " " + each->rec.name;
  return line;
}

// "else" goes on with a block, and "get" with a property.
bool IsBranchLine(std::string_view line, int language) {
  const std::string word = FirstWordOf(line);
  return IsBranchWord(word, language) || IsAccessorWord(word, language);
}

// "else" behind "if", and not an end that stands there alone.
bool HasBranch(const Node* block) {
  const Node* const next = block->NextSibling();
  return next && IsBranchWord(FirstWordOf(next), GetNodeLanguage(next)) && IsBranchOf(next, block);
}

// The end of the block wasn't typed.
bool LacksEnd(const Node* block) {
  const bool isKept = HoldsSourceLines(block) && block->HasChildren() && IsBasicLanguage(GetNodeLanguage(block));
  return block->Parent() && !HasBranch(block) &&
         (block->awaits == Awaits::Lines || (isKept && GetNodeHeadText(block).empty()));
}

// The last line of a block, which ends its branches, too.
std::string EndOf(Node* block) {
  if (HoldsSourceLines(block) && !GetNodeHeadText(block).empty()) return GetNodeHeadText(block);
  if (HasBranch(block) || LacksEnd(block)) return "";
  Node* const first = FirstBranchOf(block);
  const std::optional<Frame> frame = FrameOf(first, block, {Place::LastChild, block});
  const int language = GetNodeLanguage(block);
  return frame ? std::string(Trim(frame->tail)) : EndOfBlock(TokensOf(HeadOf(first), language).code, language);
}

// That line ends another one.
void TakeEnd(Node* block, const std::string& end) {
  const std::string head = GetNodeHeadText(block);
  if (head.ends_with(end))
    SetNodeHead(block, head.substr(0, head.size() - end.size() - 2 * head.ends_with(": " + end)));
  block->awaits = Awaits::Lines;
}

// A head that stood as it was typed, since it had no end, gets its row.
void GiveRow(const EnteredLine& entered) {
  Node* const block = entered.node;
  const bool hasEnded = HoldsSourceLines(block) && block->HasChildren() && !entered.opensBlock;
  if (!hasEnded) return;
  const std::string end = GetNodeHeadText(block);
  CorrectRow(block, GetNodeBodyText(block), 0);
  if (HoldsSourceLines(block)) EndVerbatim(block, end);
  block->awaits = Awaits::Ended;
}

// Types the lines of a source, the next one behind the last.
LinePlace EnterLines(LinePlace at, std::string_view source) {
  for (const std::string& line : Lines(source)) {
    Node* const before = at.Before();
    if (before && HasEnded(before) && IsBranchWord(FirstWordOf(line), GetNodeLanguage(before)))
      at = {Place::After, BlockOfBranch(before->Parent(), before, line)};  // the "if" before "else" has its "end"
    const EnteredLine entered = EnterSourceLine(at, line);
    GiveRow(entered);
    at = entered.Next();
  }
  return at;
}

// What stands behind a line, in its order: rows, and the ends of the blocks around the line.
struct Item {
  NodeRef row = nullptr, block = nullptr;
  std::string source = {};  // where the row doesn't stand among the lines any more with which it says that
  std::string end = {};     // of a branch: "rescue" has one behind "begin", and none in a method
};
Item ItemOf(Node* row, std::string source = {}) {
  const bool isBranch = IsBranchLine(FirstWordOf(row), GetNodeLanguage(row));
  return {.row = row, .source = std::move(source), .end = isBranch ? EndOf(row) : ""};
}
std::deque<Item> AllBehind(Node* row) {
  std::deque<Item> all;
  for (; row->Parent(); row = row->Parent()) {
    for (Node* const each : SiblingsFrom(row->NextSibling())) all.push_back(ItemOf(each));
    if (row->Parent()->Parent()) all.push_back({.block = row->Parent(), .source = EndOf(row->Parent())});
  }
  return all;
}

// Moves a row to where typing goes on. Branches, ends, and what says something else there are typed again.
LinePlace PutRow(LinePlace at, Item item, std::deque<Item>& next) {
  const auto& [row, block, known, end] = item;
  const int language = GetNodeLanguage(row);
  std::string source = known.empty() ? LineSaidBy(row) : known;
  const bool isBranch = IsBranchLine(source, language), isOpen = LacksEnd(row) || isBranch;
  if (isOpen) {  // its lines may belong elsewhere, too
    const std::vector<Node*> lines = SiblingsFrom(FirstLineOf(row));
    source = lines.empty() ? std::string(SplitAt(source, "\n").before) : Trim(HeadOf(row));
    if (!lines.empty()) next.push_front({.source = end});
    for (Node* const line : std::views::reverse(lines)) next.push_front(ItemOf(line, LineSaidBy(line)));
    MoveNodes(lines, Place::After, row);
  }
  const bool isTyped = isBranch || (!row->HasChildren() && (HoldsSourceLines(row) || EndsBlock(source, language)));
  if (!isTyped) {
    at = PlaceOfStatement(at, source);
    MoveNodes({row}, at.place, at.anchor);
    const std::string now = isOpen ? HeadOf(row) : LineSaidBy(row);
    if (TokensOf(now, language).code == TokensOf(source, language).code) return PlaceBehind(row);
    at = PlaceInsteadOf(row);
  }
  EraseNode(row);
  return EnterLines(at, source);
}

// Puts all of it where typing goes on, up to a row that stands there already.
void GoOn(LinePlace at, std::deque<Item> all) {
  while (!all.empty()) {
    const Item item = std::move(all.front());
    const auto& [row, block, end, endOfBranch] = item;
    all.pop_front();
    if (row) {
      const Node* const before = row->PrevSibling();
      const bool isOfOther = before && IsBranchOf(row, before) && HasEnded(before);
      if (at.Parent() == row->Parent() && at.Before() == before && !isOfOther) return;
      at = PutRow(at, item, all);
    } else if (block && at.Parent() == block) {
      at = {Place::After, block};
    } else if (!block || HasEnded(block) || AncestorWhere(at.Parent(), LacksEnd)) {
      if (block && !end.empty() && at.Parent()->IsInside(block)) TakeEnd(block, end);
      at = EnterLines(at, end == "};" ? "}" : end);  // of a class, which nobody typed there
    }
  }
}

bool IsAlmost(std::string_view line, std::string_view former) {
  const size_t end = EndOfMistyped(line, former);
  const bool isLonger = line.size() == former.size() + 1 && line.starts_with(former);  // "end" over "en"
  return isLonger || (end != former.npos && former.size() - end < 2);  // "Loopp" says "Loop" and a letter more
}

// An end behind the row has no block: that wasn't begun.
bool IsEndAlone(const Node* row) {
  return row && HoldsSourceLines(row) && !row->HasChildren() && EndsBlock(GetNodeBodyText(row), GetNodeLanguage(row));
}
bool HasEndAlone(const std::deque<Item>& behind) { return std::ranges::any_of(behind, IsEndAlone, &Item::row); }

// The end of a block that the row begins stands behind it, or ends that around it, which has another one. It takes in
// no routines on the way.
bool EndsBehind(const Node* row) {
  const bool holdsRoutines = IsClassNode(row) || HasWord(" extern namespace ", FirstWordOf(row));
  for (const Node* each = row->NextSibling(); each; each = each->NextSibling()) {
    if (IsEndAlone(each)) return true;
    const bool isRoutine = IsFuncNode(each) && FirstLineOf(each) && !IsKeyword(FirstWordOf(each), GetNodeLanguage(row));
    if (isRoutine && !holdsRoutines) return false;
  }
  return row->Parent()->Parent() && EndsBehind(row->Parent());
}

// Whether the line begins, goes on with or ends a block, and the former one didn't.
bool ChangesBlocks(std::string_view line, std::string_view former, int language) {
  const auto effect = [&](std::string_view each) {
    const std::vector<SourceLine> lines = SplitIntoLines(each, language, true);
    const bool lacksQuote = TokensOf(each, language).isOpen;
    const bool opens = !lines.empty() && lines[0].opensBlock && !lacksQuote;
    return std::pair(opens, EndsBlock(each, language) || IsBranchLine(each, language));
  };
  const auto begun = [&](std::string_view each) {
    return std::ranges::count(RubyBlocksOf(TokensOf(each, language).code), 1);
  };
  const auto now = effect(line), before = effect(former);
  // "if a then b edn" over "if a then b end" is the slip itself.
  const auto blocks = IsRubyLanguage(language) && !before.first ? begun(former) : 0;
  const bool lacksEnd = now.first && blocks > 0 && begun(line) <= blocks;
  return now != std::pair(false, false) && now != before && !lacksEnd;
}

// "def size() 3 endd" took in the lines behind it, and the right line ends itself. "if a then b edn" has two rows.
bool TookInLines(Node* row, std::string_view line) {
  const int language = GetNodeLanguage(row);
  Node* const first = FirstLineOf(row);
  const bool mayHave = IsRubyLanguage(language) && row->Parent() && first && line.ends_with(" end");
  if (!mayHave || OpensBlock(TokensOf(line, language).code, language)) return false;
  const std::string head = HeadOf(row);
  if (IsAlmost(line, head)) return true;
  const bool saysFirst = !first->HasChildren() && IsAlmost(line, head + " " + LineSaidBy(first));
  if (saysFirst) EraseNode(first);
  return saysFirst;
}

}  // namespace

bool LacksBrace(Node* row, std::string_view line) {
  const int language = GetNodeLanguage(row);
  const Node* const first = FirstLineOf(row);
  const bool mayLack = (HasBraces | IsPerlLanguage)(language) && row->Parent() && line.ends_with('{');
  if (!mayLack || (first && first != row->LastChild()) || Contains(GetNodeHeadText(row), "\n")) return false;
  const std::string_view head = line.substr(line.starts_with('}'), line.size() - 1 - line.starts_with('}'));
  return HeadOf(row).starts_with(Trim(head)) && ChangesBlocks(line, "", language) && EndsBehind(row);
}

size_t CountOpen(std::string_view text, int language) {
  const SourceTokens tokens = TokensOf(text, language);
  return OpenBrackets(tokens.code).size() + tokens.isOpen;
}

std::string LineOf(Node* row) {
  return kLanguages(GetNodeLanguage(row)) && row->Parent() && !FirstLineOf(row) ? LineSaidBy(row) : "";
}

bool IsMistypedEnd(Node* row, std::string_view end) {
  const std::string source = LineOf(row);
  const std::string_view former = SplitAt(source, "\n").before;
  return !former.empty() && (EndsBlock(former, GetNodeLanguage(row)) || IsAlmost(end, former));
}

bool TypeAgain(Node* row, std::string_view line, const std::string& former) {
  const int language = GetNodeLanguage(row);
  const bool lacksBrace = LacksBrace(row, line), tookInLines = TookInLines(row, line);
  const std::string said = lacksBrace && HoldsSourceLines(row) ? HeadOf(row) : former;
  const auto [first, rest, hasMore] = SplitAt(said, "\n");             // which it took in
  const bool mayHaveMore = HoldsSourceLines(row) || language == kSQL;  // a query keeps its lines
  if (!lacksBrace && !tookInLines && (former.empty() || line == first || (hasMore && !mayHaveMore))) return false;
  const bool isOther = ChangesBlocks(line, first, language);  // "If a" lacked its "Then"
  const bool tookIn = hasMore && HoldsSourceLines(row) && CountOpen(line, language) < CountOpen(first, language);
  const bool isSlip = EndsBlock(first, language) || ((isOther || tookIn) && IsAlmost(line, first)) ||
                      (isOther && HasEndAlone(AllBehind(row)));
  if (!isSlip && !lacksBrace && !tookInLines) return false;
  const std::string note(HoldsSourceLines(row) ? "" : GetNodeBodyText(row));
  const std::vector<Node*> below = SiblingsFrom(FirstLineOf(row));
  const std::string end = tookInLines ? EndOf(row) : "";
  MoveNodes(below, Place::After, row);
  Node* const before = row->PrevSibling();
  const bool isOfProperty = before && IsAccessorWord(FirstWordOf(line), language) &&
                            Contains(LowerCase(HeadOf(before)), "property ");  // "Get", which gives that a body
  const std::string lines = (isOfProperty ? HeadOf(before) + "\n" : "") + std::string(line);
  std::deque<Item> behind = AllBehind(row);
  if (tookInLines) behind.insert(behind.begin() + ptrdiff_t(below.size()), {.source = end});
  if (!behind.empty() && behind[0].row)  // behind an empty "Type Article" it says something else
    behind[0].source = LineSaidBy(behind[0].row);
  Tree& tree = row->Owner();
  LinePlace at = PlaceInsteadOf(isOfProperty ? before : row);
  if (at.place == Place::Before || tookInLines) at = {Place::LastChild, row->Parent()};
  if (isOfProperty) EraseNode(before);
  EraseNode(row);
  StandWhereChosen();
  at = EnterLines(at, Trim(lines));
  const NodeRef typed = at.anchor;
  if (lacksBrace) KeepNote(typed, note);
  const bool hasSign = rest.ends_with(';') && !behind.empty() && EndsBlock(behind[0].source, language);
  GoOn(EnterLines(at, rest.substr(0, rest.size() - hasSign)), std::move(behind));  // ");" has no ";" before it
  tree.Select(typed);
  return true;
}
