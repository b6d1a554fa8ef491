#include "entry/rows/source_reader.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/branches.h"
#include "entry/rows/list_rows.h"
#include "entry/rows/source_rows.h"
#include "entry/rows/written_rows.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/parts.h"

constexpr size_t npos = std::string_view::npos;

bool SourceReader::GoesOnAt(LinePlace at) const {
  if (!at.anchor || !Top() || !rows_.AreThere()) return false;
  const LinePlace next = Next();
  return next.anchor && at.Parent() == next.Parent() && at.Before() == next.Before();  // else its row is gone
}

// "?>", "%>" and "</script>", where the element around this text holds it in another language.
bool SourceReader::EndsCode(std::string_view line) const {
  if (IsWithinStatement() || Text().LevelOfNext() > 0 || !Top()->Parent()) return false;
  if (line.starts_with("%>")) return HoldsSourceLines(Top()) && GetNodeBodyText(Top()).starts_with("<%");
  return (line.starts_with("?>") || line.starts_with("</")) && !IsMarkupLanguage(Text().Language()) &&
         IsMarkupLanguage(GetNodeLanguage(Top()));
}

bool SourceReader::IsBehindOpen(std::string_view end) const {
  const Node* const before = Next().Before();
  if (!before || HasEnded(before)) return false;
  return end.starts_with('#') ? before->rec.name.starts_with("#if") : before->awaits == Awaits::Lines;
}

std::vector<SourceLine> SourceReader::EndsAround(std::string_view line) const {
  if (EndsCode(line)) {
    const size_t end = std::min(line.find('>'), line.size() - 1) + 1;
    std::vector<SourceLine> lines{{.text = std::string(line.substr(0, end)), .end = end, .endsBlock = true}};
    if (const size_t next = line.find_first_not_of(' ', end); next != npos) lines.push_back({.begin = next});
    return lines;
  }
  // The text of a page can always go on, but not with the end of an element that stands around it.
  const bool isEndTag = IsMarkupLanguage(Text().Language()) && line.starts_with("</");
  const bool isInText = IsWithinStatement() && isEndTag && !IsWithinBrackets();
  // Below a label, which has no end of its own, or behind a "<p>" that another element ended.
  const bool isInside = Text().LevelOfNext() > 0 || isInText || (isEndTag && !IsWithinStatement());
  if ((IsWithinStatement() && !isInText) || (isInside && !EndsBlock(line, Text().Language()))) return {};
  std::vector<SourceLine> lines = Text().LinesOfEnd(line, isInside);
  if (lines.empty()) return {};
  const bool endsType = IsCOrCppLanguage(Text().Language()) && lines[0].text == "}" && IsClassNode(OwnerOfLines(Top()));
  const bool endsCall = lines.size() > 1 && Contains(")]", lines[1].text.substr(0, 1));
  if (endsCall || (endsType && lines.size() > 1)) {  // "});" and "} Point;" end what holds the block, too
    lines[0].text += (endsCall ? "" : " ") + lines[1].text;
    lines[0].lacksEndSign = lines[1].lacksEndSign;
    lines.erase(lines.begin() + 1);
  }
  const bool endsBranch = isInside && lines[0].level == 0 && lines[0].endsBlock && EndsWithBlockAround(First());
  const bool isDirective = line.starts_with('#') && !Top()->rec.name.starts_with('#') && !IsBehindOpen(line);
  if ((lines[0].level >= 0 && !endsBranch) || isDirective) return {};
  if (lines[0].lacksEndSign) lines[0].text = WithEndSign(lines[0].text, Text().Language());
  return lines;
}

void SourceReader::Read(std::string_view source) {
  Text().StandsIn(ListAround(rows_.Top(), source, Text().Language()));
  Text().Read(source);
  rows_.Enter(0);
  if (Text().Count() > 0) CompareRows(rows_, 0, right_);
}

static bool IsSame(const SourceLine& a, const SourceLine& b) {
  return a.text == b.text && a.level == b.level && a.opensBlock == b.opensBlock && a.endsBlock == b.endsBlock &&
         a.isElement == b.isElement && a.endsList == b.endsList && a.isKept == b.isKept;
}

void SourceReader::GiveChosenSigns(uint32_t signs) {
  if (rows_.Count() == 0 || !signs) return;
  const TextRows::Row& last = rows_[rows_.Count() - 1];
  if (last.node) GiveSigns(last.node, last.last, signs);
}

void SourceReader::Remember() {
  rows_.Remember();
  state_ = TreeState(Top()->Owner());
}

void SourceReader::TakeChanges() {
  if (rows_.Count() == 0 || (Top() && state_.IsThatOf(Top()->Owner()))) return;
  if (!Top() || !rows_.TakeChanges()) {
    *this = {};
    return;
  }
  state_ = TreeState(Top()->Owner());
}

// The text of the row alone, as it was typed.
SourceReader SourceReader::Of(Node* row) {
  SourceReader taken({Place::Before, row});
  taken.Text().Append(SourceToGoOn(row));
  taken.rows_.TakeUp(row);
  taken.Remember();
  return taken;
}

bool SourceReader::TakeUp(Node* row) {
  if (!row || !HoldsSourceLines(row) || row->HasChildren() || !GetNodeHeadText(row).empty()) return false;
  SourceReader taken = Of(row);
  if (!taken.IsWithinStatement()) return false;
  *this = std::move(taken);
  return true;
}

bool SourceReader::GoesOnWith(std::string_view line) const {
  if (IsWithinStatement()) return true;
  SourceText behind = Text();
  const std::vector<SourceLine> former = behind.Append(line);
  return !std::ranges::equal(former, behind.Lines() | std::views::take(former.size()), IsSame);
}

bool SourceReader::TakeUpFor(std::string_view line, Node* row) {
  const bool isLink = line.find_first_of(".-?:+*&|=<,[") == 0;  // which begins no statement
  if (!row || !(row->awaits == Awaits::Rest || (row->awaits == Awaits::Ended && isLink))) return false;
  SourceReader taken = Of(row);
  if (!taken.GoesOnWith(line)) return false;
  *this = std::move(taken);
  return true;
}

void SourceReader::MayGoOn(std::string_view line, Node* last) {
  if (last->awaits != Awaits::Nothing || IsWithinStatement() || !rows_.MayGoOn()) return;
  const std::vector<std::string> code = TokensOf(line, Text().Language()).code;
  last->awaits = !code.empty() && code.back() == ")" ? Awaits::Ended : Awaits::Rest;  // "show()" is no name
}

// How many of the former lines say the same as before, so that their rows can stay.
size_t SourceReader::CountKept(const std::vector<SourceLine>& former) const {
  size_t same = 0;
  while (same < former.size() && same < Text().Count() && IsSame(former[same], Text().Lines()[same])) ++same;
  // What "public int Size {" of C# is, the first line below it tells.
  const bool keptHead = same > 0 && same == former.size() && former.back().opensBlock && rows_[same - 1].node &&
                        HoldsSourceLines(rows_[same - 1].node);
  if (keptHead) --same;
  // The end of a block changed its head, which goes with it.
  for (size_t at = same; at < former.size(); ++at) {
    if (!former[at].endsBlock) continue;
    size_t head = at;
    while (head > 0 && (former[head].level > former[at].level || !former[head].opensBlock || head == at)) --head;
    same = std::min(same, head);
  }
  // A row that holds several lines as they stand stays with all of them or goes.
  for (size_t at = 0; at < same && at < rows_.Count(); ++at) {
    if (rows_[at].end >= same && rows_[at].end > at + 1) same = at;
  }
  return same;
}

// Says in the rows where the next line stands that is typed behind the last one.
void SourceReader::NoteAwaited(Node* last) {
  const LinePlace next = Next();
  for (Node* block = next.Parent(); block != Top() && block != last; block = block->Parent()) {
    if (block->awaits == Awaits::Nothing) block->awaits = Awaits::Lines;  // several lines came at once
  }
  if (IsWithinStatement()) {
    last->awaits = Awaits::Rest;
  } else if (next.Parent() == last) {
    last->awaits = Text().AwaitsOneStatement() ? Awaits::Statement : Awaits::Lines;
  } else if (rows_.AwaitsBody(Text().Count() - 1)) {
    last->awaits = Awaits::Block;
  }
  // "if (a) b();" has its one statement already.
  if (last->IsInside(next.Parent())) {
    for (Node* each = last; each != next.Parent() && each->Parent() != next.Parent(); each = each->Parent())
      each->endsParent = true;
  }
  if (Top()->awaits == Awaits::Statement && First()) Last()->endsParent = true;
}

// What the last line became. Where it ends a block, it is about that; where it is kept with others, about their row.
EnteredLine SourceReader::LastEntered() const {
  size_t shown = Text().Count() - 1;
  if (const size_t head = Text().Lines().back().endsBlock ? Text().HeadOf(shown) : npos;
      !rows_[shown].node && head != npos)
    shown = head;
  while (shown > 0 && !rows_[shown].node) --shown;
  Node* const node = rows_[shown].node ? rows_[shown].node.Get() : Last() ? Last() : Top();
  Node* const last = rows_[rows_.Count() - 1].last ? rows_[rows_.Count() - 1].last.Get() : node;
  return {node, last, Text().LevelOfNext() > Text().Lines().back().level};
}

EnteredLine SourceReader::Type(std::string_view line) {
  if (Text().IsEmpty()) Text().StandsIn(ListAround(Top(), line, Text().Language()));
  std::vector<TextRows::Given> given = rows_.TakeGiven();
  rows_.TakeAway(given);
  const size_t kept = CountKept(Text().Append(line));
  rows_.EraseFrom(kept);
  rows_.Enter(kept);
  if (!IsWithinText()) CompareRows(rows_, std::min(kept, Text().Count() - 1), right_);
  const EnteredLine entered = LastEntered();
  NoteAwaited(entered.last);
  Remember();
  rows_.GiveBack(given);
  DropDone();
  return entered;
}

// Forgets the statements before the last one: they are whole, and no line that is typed from now on changes them.
void SourceReader::DropDone() {
  if (IsWithinStatement() || Text().LevelOfNext() > 0 || Text().Count() == 0) return;
  const std::vector<SourceLine>& lines = Text().Lines();
  const auto belongsToNext = [&](size_t line) {  // remarks, "@property"
    const std::vector<std::string> code = TokensOf(lines[line].text, Text().LanguageOf(line)).code;
    return code.empty() || (code[0] == "@" && !lines[line].opensBlock);
  };
  size_t last = lines.size() - 1;
  while (last > 0 && (lines[last].level > 0 || Text().GoesOnPiece(last) || !rows_[last].first || belongsToNext(last)))
    --last;
  last = std::min(last, Text().FirstOpen());
  if (last > 0) rows_.Drop(last);
}
