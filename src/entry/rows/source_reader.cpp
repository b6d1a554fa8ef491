#include "entry/rows/source_reader.h"

#include <algorithm>
#include <ranges>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/text.h"
#include "entry/rows/source_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "entry/words/entry_state.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/compiled/compiled_generator.h"
#include "srcgen/whole_statement.h"

// What the next line goes on with: the text of the row, its name, or what it writes. The sign at its end nobody typed.
static std::string SourceToGoOn(Node* first, Node* row) {
  const bool isText = HoldsSourceLines(row) && !row->HasChildren();
  if (!isText && row->awaits == Awaits::Rest && row->text.empty() && !row->HasChildren()) return row->rec.name;
  if (!isText && row->awaits == Awaits::Block) {  // "void f()" above its "{"
    const std::string head = HeadOf(row);
    return std::string(TrimRight(std::string_view(head).substr(0, head.rfind('{'))));
  }
  std::string source(isText ? DecodeLineBreaks(GetNodeBodyText(row)) : Trim(WrittenBy(first, row)));
  const auto open = isText && first != row ? FrameOf(first, row, {Place::LastChild, row}) : std::nullopt;
  if (open) source = Trim(open->head);
  const int language = LanguageOfLine({Place::Before, row});
  if (IsMarkupLanguage(language) && IsCommentNode(row)) return "<!--" + GetNodeBodyText(row);
  const SourceTokens tokens = TokensOf(source, language);
  const bool isWhole = row->awaits != Awaits::Nothing && !tokens.isOpen && OpenBrackets(tokens.code).empty();
  const bool hasSign = isWhole && !tokens.code.empty() && tokens.code.back() == ";";
  return hasSign ? source.erase(LastOfCode(source, language).begin, 1) : source;
}

// What the rows say, with or without what the user gives them beside it: notes and signs.
std::string SourceReader::Said(bool all) const {
  std::string said;
  const Node* around = nullptr;
  for (const auto& [first, last, held, isTorn] : rows_) {
    if (!around && first) around = first->Parent();
    if (!first || first->Parent() != around) continue;  // it stands in the block of another one
    const Node* const end = last ? last->NextOutside() : first.Get();
    for (const Node* node = first; node && node != end; node = node->Next()) {
      said.append(node->rec.name).append(NodeKindSuffixes[node->rec.kind]);
      said.append(all || HoldsSourceLines(node) ? node->text : GetNodeHeadText(node)).append("\n");
      if (all) said.append(node->title).append(1, char(node->mark));
    }
  }
  return said;
}

bool SourceReader::GoesOnAt(LinePlace at) const {
  if (!IsBehind(at, last_)) return false;
  const uint64_t changes = last_->Owner().Changes();
  if (changes == changes_) return true;
  if (Said() != said_) return false;
  hasMore_ = hasMore_ || ((rows_.size() > 1 || !text.IsWithinStatement()) && Said(true) != made_);
  changes_ = changes;
  return true;
}

// "RED(1)" in an enumeration of Java, but no field and no routine of that.
static bool NamesConstant(std::string_view line, const Node* enumeration) {
  const std::vector<std::string> code = TokensOf(line, kJava).code;
  return code.size() < 2 || code[0] == "@" || (HasWord(" ( { , ; ", code[1]) && code[0] != enumeration->rec.name);
}

// It is read behind the heads of the blocks around it, but "else" as a line of its own.
void SourceReader::BeginWith(std::string_view source) {
  const int language = text.Language();
  std::string around = IsBranchWord(FirstWordOf(source), language) ? "" : SourceAround(Top(), language).source;
  const LinePlace next = Next();
  const bool isLink =
      source.starts_with('.') && GoesOnWithCall(next.place == Place::Before ? next.anchor : next.Before());
  if (isLink && IsJavaScriptLanguage(language)) around = "calls = {\n";  // a call of a chain is an item of that
  const Node* before = next.Before();
  while (before && IsDecorator(before)) before = before->PrevSibling();
  const bool mayEndConstants = IsJavaLanguage(language) && before && HoldsNames(Top()) && !IsCommentLikeNode(before);
  if (mayEndConstants && !(IsEnumerator(before) && NamesConstant(source, Top()))) around += ";\n";
  text.StandsIn(std::move(around));
}

void SourceReader::Read(std::string_view source) {
  BeginWith(source);
  text.Read(source);
  EnterFrom(0);
}

Node* SourceReader::RowAt(size_t place) const {
  const std::vector<SourceLine>& lines = Lines();
  auto at = size_t(std::ranges::upper_bound(lines, place, {}, &SourceLine::begin) - lines.begin());
  if (at == 0 || lines[--at].end <= place) return nullptr;
  const size_t line = at;
  while (at > 0 && !rows_[at].node && (at == line || rows_[at].end <= line)) --at;
  return at == line || rows_[at].end > line ? rows_[at].node.Get() : nullptr;
}

static bool IsSame(const SourceLine& a, const SourceLine& b) {
  return a.text == b.text && a.level == b.level && a.opensBlock == b.opensBlock && a.endsBlock == b.endsBlock &&
         a.isElement == b.isElement && a.endsList == b.endsList && a.isKept == b.isKept;
}

void SourceReader::GiveChosenSigns(uint32_t signs) {
  Node* const row = rows_.empty() ? nullptr : rows_.back().node.Get();
  if (row && signs) GiveSigns(row, signs);
}

// The statement that the row ends, as it was typed.
SourceReader SourceReader::Of(Node* row) {
  // "}, b => {" is read behind "load(a => {".
  const bool endsOther = HoldsSourceLines(row) && GetNodeBodyText(row).find_first_of(")]}") == 0;
  Node* const first = endsOther ? FirstBranchOf(row) : row;
  return Of(first, row, SourceToGoOn(first, row));
}

// The source that the rows from first to last say.
SourceReader SourceReader::Of(Node* first, Node* last, const std::string& source) {
  SourceReader taken({Place::Before, first});
  taken.BeginWith(source);
  taken.text.Append(source);
  taken.Hold(first, last);
  taken.NoteSaid(last);
  return taken;
}

void SourceReader::NoteSaid(Node* last) {
  last_ = last;
  said_ = Said();
  made_ = Said(true);
  changes_ = last->Owner().Changes();
}

bool SourceReader::TakeUp(Node* row) {
  if (!row || !HoldsSourceLines(row) || row->HasChildren() || !GetNodeHeadText(row).empty()) return false;
  SourceReader taken = Of(row);
  const bool isOpen = taken.text.LevelOfNext() > 0 && taken.Lines()[0].text.starts_with("#if");
  if (!taken.text.IsWithinStatement() && !isOpen) return false;
  *this = std::move(taken);
  return true;
}

bool SourceReader::TakeUpDirective(LinePlace at) {
  Node* directive = at.Parent();
  const Node* last = at.Before();
  const auto isDirective = [](const Node* node) { return HasWord(" #if #el ", FirstWordOf(node).substr(0, 3)); };
  while (directive->Parent() && directive->LastChild() == last && !isDirective(directive))
    last = std::exchange(directive, directive->Parent());
  if (directive->LastChild() != last || directive->NextSibling() || !isDirective(directive)) return false;
  Node* const first = FirstBranchOf(directive);
  const std::optional<Frame> frame = FrameOf(first, directive, at);
  if (frame) *this = Of(first, directive, std::string(Trim(frame->head)));
  return frame.has_value();
}

const SourceText& SourceReader::With(std::string_view line) const {
  if (next_.second.IsEmpty() || next_.first != line) {
    next_ = {std::string(line), text};
    next_.second.Append(line);
  }
  return next_.second;
}

bool SourceReader::GoesOnWith(std::string_view line) const {
  if (text.IsEmpty()) return false;
  const bool isBranch =  // "when 1"
      IsRubyLanguage(text.Language()) && IsBranchWord(FirstWordOf(Lines()[0].text), text.Language());
  if (text.LevelOfNext() > 0 && !HasNoEndsOfBlocks(text.Language()) && !isBranch)
    return FindEndAround(line) != 0 && (!hasMore_ || LeavesRows(line));
  // The text of a page and a query can always go on, but not with the end of what stands around them.
  const bool isEndTag = IsMarkupLanguage(text.Language()) && line.starts_with("</");
  const bool endsAround = FindEndAround(line) == 0;
  const bool endsTable = text.Language() == kSQL && (line.starts_with(')') || endsAround);
  if (text.IsWithinStatement() && (text.IsWithinBrackets() || !(isEndTag || endsTable))) return true;
  // Above "else" of Python a remark would stand as deep as that.
  const bool isBranchBelow = IsPythonLanguage(text.Language()) && IsBranchWord(FirstWordOf(line), kPython);
  if (endsTable || endsAround || isBranchBelow) return false;
  const bool isRemark = TokensOf(line, text.Language()).code.empty() && !IsPythonLanguage(text.Language());
  return text.IsWithinStatement() || text.TakesBrace(line) || (isRemark && MayGoOn()) || ChangesWith(line);
}

bool SourceReader::ChangesWith(std::string_view line) const {
  const std::vector<SourceLine>& former = Lines();
  return !std::ranges::equal(former, With(line).Lines() | std::views::take(former.size()), IsSame);
}

bool SourceReader::TakeUpFor(std::string_view line, Node* row) {
  if (!row) return false;
  const bool isCondition =  // "unless $a;" of Perl
      IsPerlLanguage(GetNodeLanguage(row)) && IsBlockWord(FirstWordOf(line), kPerl) && line.ends_with(';');
  const bool isLink = isCondition || line.find_first_of(".-?:+*&|=<,[{") == 0;  // which begins no statement
  const bool isChain = GoesOnWithCall(row->LastChild());
  const bool awaitsRest = row->awaits == Awaits::Rest && (isChain || !FirstLineOf(row));  // the user put none into it
  const bool isWhole = row->awaits == Awaits::Ended || isChain;
  if (!awaitsRest && row->awaits != Awaits::Block && !(isWhole && isLink)) return false;
  SourceReader taken = Of(row);
  const bool goesOn = taken.GoesOnWith(line);
  if (goesOn) *this = std::move(taken);
  return goesOn;
}

// How many of the former lines say the same as before, so that their rows can stay.
size_t SourceReader::CountKept(const SourceText& before, const SourceText& now) const {
  const std::vector<SourceLine>& former = before.Lines();
  auto same = size_t(std::ranges::mismatch(former, now.Lines(), IsSame).in1 - former.begin());
  // What "public int Size {" of C# is, the first line below it tells.
  const bool keptHead = same > 0 && same == former.size() && former.back().opensBlock && rows_[same - 1].node &&
                        HoldsSourceLines(rows_[same - 1].node);
  if (keptHead) --same;
  // The end of a block changed its head, which goes with it. "} else" is a row of its own.
  for (size_t at = same; at < former.size(); ++at) {
    if (former[at].endsBlock && !former[at].opensBlock) same = std::min(same, before.HeadOf(at));
  }
  // A row that holds several lines as they stand stays with all of them or goes.
  for (size_t at = 0; at < same && at < rows_.size(); ++at) {
    if (rows_[at].isTorn || (rows_[at].end >= same && rows_[at].end > at + 1)) same = at;
  }
  return same;
}

// Whether no row but the last one becomes another with the line, nor will with the rest of its statement.
bool SourceReader::LeavesRows(std::string_view line) const {
  const SourceText& behind = With(line);
  const bool awaitsRest = behind.IsWithinStatement() && behind.Lines().back().endsBlock;  // "}).then(y => {"
  return !awaitsRest && CountKept(text, behind) + 1 >= text.Count();
}

// Says in the rows, from that of the first new line on, where the next line stands that is typed behind the last one.
void SourceReader::NoteAwaited(Node* last, size_t first) {
  const LinePlace next = Next();
  for (Node* block = next.Parent(); block != Top() && block != last; block = block->Parent()) {
    if (block->awaits == Awaits::Nothing) block->awaits = Awaits::Lines;  // several lines came at once
  }
  if (text.IsWithinStatement()) {
    last->awaits = Awaits::Rest;
  } else if (next.Parent() == last) {
    last->awaits = text.HoldsOneStatement(text.Count() - 1) ? Awaits::Statement : Awaits::Lines;
  } else if (AwaitsBody(text.Count() - 1)) {
    last->awaits = Awaits::Block;
  }
  // "if (a) b();" has its one statement already, and so has the "if" around "return function () {".
  const bool isBelow = last != next.Parent() && last->IsInside(next.Parent());
  for (Node* each = last->Parent(); isBelow && each != next.Parent(); each = each->Parent())
    each->awaits = Awaits::Statement;
  for (size_t line = first; line + 1 < text.Count(); ++line) {
    if (rows_[line].node && text.HoldsOneStatement(line)) rows_[line].node->awaits = Awaits::Statement;
  }
  // It is whole, but has no sign at its end. "show()" is no name.
  if (last->awaits == Awaits::Nothing && !text.IsWithinStatement() && MayGoOn()) {
    std::vector<std::string> code = TokensOf(Lines().back().text, text.Language()).code;
    if (!code.empty() && code.back() == ";") code.pop_back();
    last->awaits = !code.empty() && code.back() == ")" ? Awaits::Ended : Awaits::Rest;
  }
}

// What the last line became. Where it ends a block, it is about that; where it is kept with others, about their row.
EnteredLine SourceReader::LastEntered() const {
  size_t shown = text.Count() - 1;
  if (!rows_[shown].node && Lines().back().endsBlock) shown = std::min(shown, text.HeadOf(shown));
  while (shown > 0 && !rows_[shown].node) --shown;
  Node* const node = rows_[shown].node ? rows_[shown].node.Get() : Last() ? Last() : Top();
  Node* const last = rows_.back().node ? rows_.back().node.Get() : node;
  return {node, last, text.LevelOfNext() > Lines().back().level};
}

// What the user gave the row of a line beside its source goes to the one that is made in its place.
static void GiveWhatItHad(Node* row, uint32_t signs, std::string_view note) {
  if (IsMarkupLanguage(GetNodeLanguage(row))) return;  // where the text of a row is what it says
  if (!HoldsSourceLines(row)) GiveSigns(row, signs & kSignsOfWords & ~row->rec.signs);
  if (note.empty() || Contains(row->text, note)) return;
  HoldsSourceLines(row) ? KeepNote(row, note) : SetNodeBody(row, note);
}

// The rows of the lines from there on, in place of those that they had.
void SourceReader::EnterFrom(size_t line) {
  const Node* const former = line < rows_.size() ? rows_[line].node.Get() : nullptr;
  const uint32_t signs = former ? former->rec.signs : 0;
  const std::string note = former && !HoldsSourceLines(former) ? GetNodeBodyText(former) : "";
  Enter(line);
  if (!text.IsWithinText()) Compare(std::min(line, text.Count() - 1), hasMore_);
  if (Node* const row = former ? rows_[line].node.Get() : nullptr) GiveWhatItHad(row, signs, note);
}

void SourceReader::EndList() {
  if (!HasListRows(text.Language()) || text.IsEmpty() || !text.EndsListWithComma()) return;
  next_ = {};
  EnterFrom(text.Count() - 1);
}

EnteredLine SourceReader::Type(std::string_view line) {
  static uint64_t typed = 0;
  number_ = ++typed;
  if (text.IsEmpty()) BeginWith(line);
  With(line);
  const SourceText before = std::exchange(text, std::exchange(next_, {}).second);
  const size_t kept = CountKept(before, text);
  EnterFrom(kept);
  const EnteredLine entered = LastEntered();
  NoteAwaited(entered.last, kept);
  NoteSaid(entered.last);
  return entered;
}
