#include "entry/typed/source_line_entry.h"

#include <utility>

#include "base/block_words.h"
#include "base/html_elements.h"
#include "base/html_tags.h"
#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/same_source.h"
#include "base/statement_terms.h"
#include "editing/edit.h"
#include "entry/lines/readers.h"
#include "entry/parts/enter_item.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/branches.h"
#include "entry/rows/element_rows.h"
#include "entry/rows/source_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "entry/words/block_heads.h"
#include "entry/words/scan.h"
#include "entry/words/text_form.h"
#include "outline/file_lines.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/whole_statement.h"

namespace {

TypingState now;

// What a line at this place can go on with: that statement, a row that was left unfinished, or nothing.
SourceReader& TypingAt(LinePlace at) {
  if (!now.statement.GoesOnAt(at)) {
    now.statement = {};
    now.statement.TakeUp(at.Before());
  }
  return now.statement;
}

// A new statement, with which the next line can go on.
EnteredLine TypeAt(LinePlace at, std::string_view line) {
  now.statement = SourceReader(at);
  return now.statement.Type(line);
}

// The element that an end tag ends: "</ul>" that of its name, whatever is open in it. Null: there is none.
Node* ElementEndedBy(std::string_view tag, Node* inner) {
  const std::string_view name = Trim(tag.substr(2, tag.find_first_of(" >") - 2));
  return AncestorWhere(inner, [&](const Node* each) {
    const std::string line = HoldsSourceLines(each) ? GetNodeBodyText(each) : "<" + each->rec.name;
    return each->Parent() && line.starts_with('<') &&
           EqualsNoCase(line.substr(1, line.find_first_of(" />\t", 1) - 1), name);
  });
}

// "</p>" behind an element that has ended the "<p>" before it.
bool EndsElementBefore(LinePlace at, std::string_view tag) {
  Node* const before = PrevSiblingWhere(
      at.Before(), [&](const Node* row) { return row->awaits == Awaits::Lines && tag == "</" + row->rec.name + ">"; });
  if (before) before->awaits = Awaits::Ended;
  return before;
}

// What the end of a block became: typing goes on behind the last row.
EnteredLine Ended(Node* block, Node* last) {
  block->awaits = Awaits::Ended;
  now.ended = block;
  return {.node = block, .last = last};
}

// "End Sub" behind the rows of a block that it doesn't end stays as it was typed.
EnteredLine KeepAsRow(Node* block, const SourceLine& line) {
  Node* const kept = KeepVerbatim({Place::LastChild, block}, line.text);
  return Ended(kept, kept);
}

// The statement of the block goes on behind it: "}).catch(e => {", "], {", "end.each do |x|", "}, 10,", but not "} else
// {". What has more to come is a row of its own, in which that stands.
EnteredLine GoOnBehind(Node* block, const SourceLine& line) {
  const bool isRuby = line.text.starts_with("end");
  if (!isRuby && !HoldsSourceLines(block)) MakeVerbatim(block);
  const LinePlace at{Place::After, block};
  const EnteredLine ended = Ended(block, isRuby ? EnterRow(at, line) : KeepVerbatim(at, line.text));
  ended.last->awaits = line.opensBlock ? Awaits::Lines : Awaits::Rest;
  return ended;
}

// Ends a block whose lines stand as they were typed, or do so from now on.
EnteredLine EndVerbatimBlock(Node* block, const SourceLine& line) {
  if (!HoldsSourceLines(block)) MakeVerbatim(block);
  const std::string end = GetNodeHeadText(block);  // one that was typed before stays, but Basic names what it ends
  const bool isNew = end.empty() || IsBasicLanguage(LanguageBelow(block));
  if (!isNew && !Contains(end, line.text)) return KeepAsRow(block, line);
  if (isNew) EndVerbatim(block, line.text);
  return Ended(block, block);
}

// Ends a block with "}" or "} else {".
EnteredLine EndWith(Node* block, SourceLine line) {
  const int language = LanguageBelow(block);
  const std::vector<std::string> code = TokensOf(line.text, language).code;
  const bool isBranch = code.size() > 1 && code[0] == "}" && IsBranchWord(code[1], language);
  if (line.lacksEndSign && !isBranch) line.text = WithEndSign(line.text, language);
  const bool endsChain = line.isChained && line.text.ends_with(';');  // and the statement that it is the last call of
  if (HasListRows(language)) line.text = WithoutListComma(line, language);
  const bool isValue = line.opensBlock && code.size() > 1 && Contains(")].,", code[1].substr(0, 1));
  const bool setsValue = IsClassNode(block) && line.opensBlock && !isBranch;  // "} origin = {" of a "struct"
  const bool goesOn = isValue || setsValue || line.text.ends_with(',') || (line.opensBlock && HoldsSourceLines(block));
  if (goesOn) return GoOnBehind(block, line);
  if (HoldsSourceLines(block)) return EndVerbatimBlock(block, line);
  if (line.opensBlock || isBranch)  // "} else {", "#else"
    return TypeAt({Place::After, block}, TrimLeft(std::string_view(line.text).substr(line.text.starts_with('}'))));
  if (Node* const last = GiveEnd(block, line.text, language)) {
    if (endsChain) block->Parent()->awaits = Awaits::Statement;
    return Ended(block, last);
  }
  // A row that says more than its source shows would lose that as a line. Basic names what it ends.
  const bool saysAll = IsBasicLanguage(language) || Contains(WrittenBy(block, block), Trim(GetNodeHeadText(block)));
  return saysAll ? EndVerbatimBlock(block, line) : KeepAsRow(block, line);
}

// The row before this place but for remarks: "} // as long as there is one". Null: there is none.
Node* CodeBefore(LinePlace at) {
  return PrevSiblingWhere(at.Before(), [](const Node* row) { return !IsCommentLikeNode(row); });
}

// The "do {}" before this place whose lines are all there, but not its condition. Null: there is none.
Node* LoopWithoutTest(LinePlace at) {
  Node* const row = CodeBefore(at);
  const bool isKept = row && HoldsSourceLines(row) && GetNodeHeadText(row).empty() && GetNodeBodyText(row) == "do {";
  const bool awaitsTest = row && (isKept || (row->rec.name == "do" && row->text.empty())) &&
                          (HasEnded(row) || (row->awaits == Awaits::Nothing && row->HasChildren()));
  return awaitsTest ? row : nullptr;
}

// The head of a block was selected to end that.
bool IsOpenHead(const Node* row, std::string_view end) {
  if (!row || HasEnded(row)) return false;
  return end.starts_with('#') ? row->rec.name.starts_with("#if") : row->awaits == Awaits::Lines;
}

// Where the code ends that the element around the place holds, with "?>", "%>" or "</script>"; npos: not in this line.
// A text in it goes on with other tags.
size_t FindEndOfCode(LinePlace at, std::string_view line, bool isText = false) {
  const Node* const top = at.Parent();
  if (line.starts_with("%>")) return HoldsSourceLines(top) && GetNodeBodyText(top).starts_with("<%") ? 0 : line.npos;
  if (!top->Parent() || IsMarkupLanguage(LanguageOfLine(at)) || !IsMarkupLanguage(GetNodeLanguage(top)))
    return line.npos;
  if (!isText && (line.starts_with("?>") || line.starts_with("</"))) return 0;
  const auto holdsCode = [](const Node* node) { return HasWord(" script style ", LowerCase(node->rec.name)); };
  const Node* const element = AncestorWhere(at.Parent(), holdsCode);
  return element ? FindNoCase(line, "</" + element->rec.name + ">") : line.npos;
}

// What a typed line says, in which the code around it ends at that place: "go(); }" several things.
std::vector<SourceLine> SplitTyped(LinePlace at, std::string_view line, size_t code) {
  if (code == line.npos) return SplitIntoLines(line, LanguageOfLine(at), true);
  std::vector<SourceLine> parts;
  if (code > 0) parts.push_back({.text = std::string(line.substr(0, code))});
  const size_t end = std::min(line.find('>', code), line.size() - 1) + 1;
  parts.push_back({std::string(line.substr(code, end - code)), code, end, -1, false, true});
  return parts;
}

// What a line says that ends a block around its place.
struct TypedEnd {
  SourceLine line;
  Node* block = nullptr;       // null: there is none that it could end, and it is a row of its own
  std::vector<Node*> inner{};  // those that end with it: "For j" with "Next j, i"
};

// With the heads of the blocks that are open around its place, a line is read as in a file.
TypedEnd EndIn(Node* innermost, std::string_view line, int language) {
  const auto [source, around, behind] = SourceAround(innermost, language);
  const std::vector<SourceLine> lines = SplitIntoLines(source + std::string(line), language, true);
  const auto isTyped = [&](const SourceLine& each) { return each.begin >= source.size(); };
  const auto first = std::ranges::find_if(lines, isTyped);
  if (first == lines.end()) {  // "})) {" behind "if (any_of(all, [](int x) {": both are one line
    SourceLine whole{.text = std::string(line), .end = line.size(), .opensBlock = line.ends_with('{')};
    return around.empty() ? TypedEnd{} : TypedEnd{std::move(whole), around.back()};
  }
  TypedEnd end{*first};
  end.line.end -= source.size();
  for (auto head = first; head != lines.begin() && !end.block;) {
    if (!(--head)->opensBlock || head->level < first->level) continue;
    size_t at = 0;
    while (at + 1 < around.size() && behind[at] < head->end) ++at;
    head->level == first->level ? void(end.block = around[at]) : end.inner.push_back(around[at]);
  }
  return end;
}

// The line says that it ends one.
TypedEnd EndAround(LinePlace at, std::string_view line, const SourceLine& alone) {
  Node *const before = at.Before(), *const parent = at.Parent(),
              *const inner = IsOpenHead(before, line) ? before : parent;
  const int language = LanguageOfLine(at);
  if (line.starts_with("</")) return {alone, ElementEndedBy(line, inner)};
  if (FindEndOfCode(at, line) == 0) return {alone, parent};
  if (line.starts_with('#')) return inner->rec.name.starts_with('#') ? TypedEnd{alone, inner} : TypedEnd{};
  const bool branches = alone.opensBlock && line.starts_with('}');          // "} else {"
  if (!IsBasicLanguage(language) && !PostTestOf(line, language).empty()) {  // also behind an "if" in the loop
    Node* loop = LoopWithoutTest(at);
    if (!loop) loop = AncestorWhere(parent, [](const Node* each) { return each->rec.name == "do"; });
    if (loop) return {alone, loop};
  }
  const bool goesOn = branches && HasBranches(before) && !HasBranches(parent);
  TypedEnd end = EndIn(goesOn ? before : inner, line, language);
  const Node* const block = end.block;
  if (branches && block && !HoldsSourceLines(block) && !HasBranches(block) && !AwaitsLines(block)) end.block = nullptr;
  return end;
}

// "point_t;" behind "typedef struct {}" is the rest of that, and so is "origin = { 0 };" behind "struct Point {}".
bool NamesType(const Node* type, std::string_view line) {
  const int language = IsClassNode(type) && type->HasChildren() ? GetNodeLanguage(type) : int{kNone};
  if (!IsCOrCppLanguage(language) || Contains(type->text, "  ") || !line.ends_with(';')) return false;
  const std::string_view name = line.substr(0, std::min(line.find_first_of(" ,;=["), line.size()));
  const std::string_view behind = TrimLeft(line.substr(name.size()));
  return scan::IsIdentifier(name) &&
         (type->text.starts_with("typedef ") ? behind == ";" : IsDeclaredBelow(type->Parent()) && behind[0] == '=');
}

// Nobody types that much into a line, or so many brackets within each other, and wants rows for it.
constexpr size_t kLongest = 2000, kDeepest = 500;

// What a line does is what the first of these cases says that fits.
EnteredLine Enter(LinePlace at, std::string_view line) {
  const KeptElsewhere kept;  // what the line says is kept, whichever nodes say it
  SourceReader& typing = TypingAt(at);
  const NodeRef ended = std::exchange(now.ended, nullptr);
  const int language = LanguageOfLine(at);
  if (ended && TokensOf(line, language).code.empty()) now.ended = ended;  // a remark behind it
  if (ended && line == ";" && language == kSQL && !HoldsSourceLines(ended))
    return Ended(ended, ended);  // its row has it
  if (line.size() > kLongest && !typing.text.IsWithinStatement()) return EnteredLine::Of(KeepVerbatim(at, line));

  // "go(); }" and "go(); ?>" do one after the other.
  const size_t endOfCode = FindEndOfCode(at, line, typing.text.IsWithinText());
  const std::vector<SourceLine> parts = SplitTyped(at, line, endOfCode);
  const auto end = std::ranges::find_if(parts, [&](const SourceLine& part) {
    const bool isPage = language == kPHP2 && part.text.starts_with("?>");
    return part.level < int(isPage && TrimRight(line.substr(0, part.begin)).ends_with(';'));
  });
  const bool isRead = !typing.text.IsWithinStatement() || endOfCode != line.npos;
  if (end != parts.begin() && end != parts.end() && isRead) {
    const EnteredLine code = Enter(at, TrimRight(line.substr(0, end->begin)));
    return Enter(code.Next(), line.substr(end->begin));
  }

  // It goes on with the statement before it, which ends with the code around it: "</script>".
  const bool goesOn = typing.text.IsEmpty() ? typing.TakeUpFor(line, at.Before()) : typing.GoesOnWith(line);
  if (goesOn && endOfCode != 0) {
    // "); }" ends it, and then a block around it.
    const size_t behind = typing.FindEndAround(line);
    if (behind > 0 && behind != line.npos) {
      const LinePlace next = typing.Type(TrimRight(line.substr(0, behind))).Next();
      now.whole = typing;
      return Enter(next, line.substr(behind));
    }
    const EnteredLine entered = typing.Type(line);
    if (EndsBlock(line, language)) now.ended = entered.Next().Before();
    return entered;
  }

  if (Node* const type = at.Before(); NamesType(type, line)) return EndWith(type, {.text = "} " + std::string(line)});

  // "{" opens the block of the head before it.
  if (Node* const head = HeadOpenedBy(line, at)) {
    if (Node* const spare = FindChild(head, IsEmptyPlaceholderNode)) EraseNode(spare);
    head->awaits = Awaits::Lines;
    return EnteredLine::Of(head);
  }

  // "end" ends an "if" with all of its branches: an "else" behind it is that of the block around them.
  const bool isWhole = ended && ended == CodeBefore(at) && (IsRubyLanguage | IsBasicLanguage)(language);
  if (isWhole) at.anchor = BlockOfBranch(ended->Parent(), at.anchor, line);

  // "}" ends the block around its place; in "} else { stop(); }" more follows.
  const LinePlace place = PlaceOfStatement(at, line);
  if (parts.empty() || parts[0].level >= 0) return TypeAt(place, line);
  const TypedEnd found = EndAround(place, line, parts[0]);
  if (!found.block && EndsElementBefore(place, line)) return EnteredLine::Of(place.anchor);
  // "}" below "#ifdef X" and "#else" below an "if (a) {" in that end what stands there in another form.
  if (!found.block) return typing.TakeUpDirective(place) ? typing.Type(line) : TypeAt(place, line);
  const bool isBehind = found.block->Parent() == place.Parent() && found.block != place.Before();
  const NodeRef remark = isBehind ? place.Before() : nullptr;  // between "}" and "while (a);"
  typing.EndList();
  for (Node* const inner : found.inner) {  // "For j" with "Next j, i"
    if (IsBasicLanguage(GetNodeLanguage(inner)) && !EndOf(inner, kBasic).empty()) MakeVerbatim(inner);
  }
  EnteredLine entered = EndWith(found.block, found.line);
  if (remark) entered.last = remark;
  const size_t next = line.find_first_not_of(' ', found.line.end);  // "stop(); }" behind "} else {"
  return next == line.npos ? entered : Enter(entered.Next(), line.substr(next));
}

// Enters a line that takes the place of a row: neither the line before it nor the next one belongs to its text. It is
// about the "if" of "if (a) b();".
EnteredLine EnterAlone(LinePlace at, std::string_view line, uint32_t signs) {
  const KeptElsewhere kept;
  const int language = LanguageOfLine(at);
  const std::string ends = IsMarkupLanguage(language) ? MissingEndTags(line, language) : "";
  SourceReader alone(at);
  EnteredLine entered = alone.Type(std::string(line) + ends);
  if (!ends.empty()) entered.opensBlock = true, entered.node->awaits = Awaits::Lines;
  alone.GiveChosenSigns(signs);
  while (!entered.opensBlock && entered.node->Parent() != at.Parent()) entered.node = entered.node->Parent();
  return entered;
}

}  // namespace

// "while (x > 0)" behind a "do" that has no condition yet, or behind its rows.
static bool EndsLoop(LinePlace at, std::string_view line) {
  const Node* const block = at.Parent();
  const bool isTest = line.starts_with("while") && (line.ends_with(')') || line.ends_with(");"));
  if (!isTest || !(HasBraces | IsPerlLanguage)(LanguageOfLine(at)) || at.place != Place::After) return false;
  const Node* const loop = LoopWithoutTest(at);
  const bool isRead = loop && HoldsSourceLines(loop) && !TypingAt(at).text.IsEmpty();  // with all lines of the loop
  return (loop && !isRead) ||
         (block->rec.name == "do" && block->text.empty() && line.ends_with(')') && AwaitsLines(block));
}

// What a line leaves open goes on with all that follows, up to the end of a block around it: that is read once.
static EnteredLine EnterOneByOne(LinePlace at, std::string_view source, uint32_t chosenSigns) {
  EnteredLine entered;
  const bool endsCode = EndsCodeOfPage(source);
  const auto isInWords = [](std::string_view line) { return InBraces(Trim(line)) != Trim(line); };  // "endif;"
  const bool hasWords = IsPhpLanguage(LanguageOfLine(at)) && std::ranges::any_of(Lines(source), isInWords);
  while (!source.empty()) {
    const TextPair lines = SplitAt(source, "\n");
    source = lines.after;
    if (Trim(lines.before).empty() && !TypingAt(at).text.IsWithinStatement()) continue;
    entered = EnterSourceLine(at, lines.before, chosenSigns);
    at = entered.Next();
    SourceReader& typing = TypingAt(at);
    if (endsCode || hasWords || !typing.text.StaysOpen() || !Contains(source, "\n") || !typing.GoesOnWith(source))
      continue;
    const size_t end = std::min(typing.FindEndAround(source), source.size());
    if (end == 0) continue;
    entered = typing.Type(TrimRight(source.substr(0, end)));
    typing.GiveChosenSigns(chosenSigns);
    at = entered.Next();
    source.remove_prefix(end);
  }
  return entered;
}

// Several lines, which can end blocks that are being typed and open others. Whole statements are read as in a file.
static EnteredLine EnterTogether(LinePlace at, const std::string& source, uint32_t chosenSigns) {
  const int language = LanguageOfLine(at);
  const Node* const block = at.Parent();
  const std::string_view first = Trim(SplitAt(source, "\n").before);
  const bool goesOn = TypingAt(at).GoesOnWith(first) || SourceReader().TakeUpFor(first, at.Before()) ||
                      block->awaits == Awaits::Statement || HoldsSourceLines(block) || IsOpenLabel(block) ||
                      first.starts_with('{');
  const std::vector<std::string> code = TokensOf(source, language).code;
  if (!goesOn && OpenBrackets(code).size() > kDeepest) return EnteredLine::Of(KeepVerbatim(at, source));
  const SourceText text(language, source);
  // "class A" awaits its block, and the "if (a)" around the last line an "else".
  const bool staysOpen =
      text.StaysOpen() || text.Lines().back().level > 0 || (text.Lines().back().lacksEndSign && IsDeclaredBelow(block));
  const bool isWhole = source.find_first_of(";{}") != source.npos || !AllowsSingleStatement(language);
  if (goesOn || staysOpen || !isWhole || text.EndsAround()) return EnterOneByOne(at, source, chosenSigns);
  SourceReader reader(at);
  reader.Read(source);
  reader.GiveChosenSigns(chosenSigns);
  if (Node* const last = reader.Last(); last && last->HasChildren()) last->awaits = Awaits::Ended;
  return {.node = reader.First(), .last = reader.Last(), .isWhole = true};
}

static std::vector<NodeRef> BlocksAround(LinePlace at) {  // from outside
  std::vector<NodeRef> around;
  for (Node* each = at.Parent(); each->Parent(); each = each->Parent()) around.insert(around.begin(), each);
  return around;
}

bool PythonColumns::Know(LinePlace at) const {
  const std::vector<NodeRef> around = BlocksAround(at);
  return around.size() <= heads.size() && std::equal(around.begin(), around.end(), heads.begin());
}

PythonBlocks PythonColumns::Around(LinePlace at) const {
  if (!Know(at)) return {};
  const size_t depth = size_t(at.Parent()->Level());
  PythonBlocks known = blocks;
  if (depth < known.heads.size()) known.column = known.heads[depth];
  known.heads.resize(depth);
  known.words.resize(depth);  // those of the heads
  if (const Node* const before = CodeBefore(at)) known.words.push_back(FirstWordOf(before));
  const Node* const first = depth > 0 ? FirstLineOf(at.Parent()) : nullptr;
  known.opensBlock = depth > 0 && (!first || IsEmptyPlaceholderNode(first));
  return known;
}

void StandWhereChosen() { now.columns = {}; }

const SourceReader& LastTyped() { return now.statement; }
const SourceReader& LastEnded() { return now.whole; }

void TypingState::Exchange() { std::swap(*this, now); }

void TypingState::GoOnWith(const std::function<Node*(const Node*)>& rowHere) const {
  now = {.columns = columns, .ended = rowHere(ended)};
  for (NodeRef& head : now.columns.heads) head = rowHere(head);
  now.columns.last = rowHere(columns.last);
}

std::string WithColons(std::string_view piece, LinePlace at) {
  const int language = LanguageOfLine(at);
  std::string source;
  size_t from = 0;
  for (const SourceLine& line : SplitIntoLines(piece, language)) {
    const std::string_view text = piece.substr(line.begin, line.end - line.begin);
    source.append(piece, from, line.begin - from).append(WithEndSign(text, language, MissingEndOfHead(text, at)));
    from = line.end;
  }
  return source.append(piece, from);
}

// Each part of a piece stands in the block that its columns tell, which may be one around the first line.
static EnteredLine EnterPiece(LinePlace at, std::string_view piece, uint32_t chosenSigns) {
  const int language = LanguageOfLine(at);
  PythonBlocks blocks = now.columns.Around(at);
  const std::vector<SourceLine> lines = SplitPiece(piece, language, size_t(at.Parent()->Level()), blocks);
  EnteredLine entered;
  for (size_t first = 0, end = 0; first < lines.size(); first = end) {
    while (end < lines.size() && lines[end].level >= lines[first].level) ++end;
    while (at.Parent()->Level() > lines[first].level && !OpensPart(at.Parent())) at = {Place::After, at.Parent()};
    entered = TypeAt(PlaceOfStatement(at, lines[first].text),
                     TextOfLines(piece, lines[first].begin, lines[end - 1].end, language));
    now.statement.GiveChosenSigns(chosenSigns);
    at = entered.Next();
  }
  now.columns.heads = BlocksAround(at);
  if (now.columns.heads.size() > blocks.heads.size()) now.columns.heads.clear();  // nobody knows them all
  now.columns.blocks = std::move(blocks);
  return entered;
}

static EnteredLine EnterPython(LinePlace at, std::string_view source, uint32_t chosenSigns) {
  EnteredLine entered = EnteredLine::Of(at.anchor);
  while (TypingAt(at).text.IsWithinStatement() && !source.empty()) {
    const TextPair lines = SplitAt(source, "\n");
    entered = EnterSourceLine(at, lines.before, chosenSigns);
    at = entered.Next();
    source = lines.after;
  }
  if (Trim(source).empty()) return entered;
  if (source.ends_with('\n')) source.remove_suffix(1);  // an open text may end with more
  std::string piece = WithColons(source, at);
  const std::string blanks = piece.substr(0, piece.find_first_not_of(" \t"));
  const KeptElsewhere kept;  // "@property" belongs to the definition that is typed below it
  const bool mayBeMarked = IsBehind(at, now.columns.last) && piece[blanks.size()] != '@';
  while (mayBeMarked && at.Before() && at.Before()->rec.name.starts_with('@') && !at.Before()->HasChildren()) {
    Node* const mark = at.Before();
    piece.insert(0, blanks + WrittenBy(mark, mark) + "\n");
    at = PlaceInsteadOf(mark);
    EraseNode(mark);
  }
  return EnterPiece(at, piece, chosenSigns);
}

// A whole line of Python no further in than the statement before it, which goes on with no such line: somebody forgot
// its bracket.
static bool StandsApart(LinePlace at, std::string_view line) {
  const SourceReader& typing = TypingAt(at);
  const bool isAtTop = !at.Parent()->Parent();
  if (!typing.text.IsWithinBrackets() || typing.text.IsWithinText() || !(isAtTop || IsBehind(at, now.columns.last)))
    return false;
  const auto columnOf = [](std::string_view typed) { return WidthOf(typed.substr(0, typed.find_first_not_of(" \t"))); };
  const int column = isAtTop ? 0 : now.columns.blocks.column, own = columnOf(line);
  if (own > column) return false;
  const std::string before = typing.text.Lines().back().text;
  const std::vector<std::string> code = TokensOf(line, kPython).code, former = TokensOf(before, kPython).code;
  const bool isWord = code.size() < 2 && !HasWord(" break continue pass return ", Trim(line)),
             isItem = isWord || !IsName(code[0]) || code.back() == ",";  // of the bracket
  const bool isFurtherOut = own < column || columnOf(std::string_view(before).substr(before.rfind('\n') + 1)) > column;
  const bool awaitsItem = former.empty() || Contains("([{,=+-*/%&|<>:.", former.back().substr(0, 1));
  return !isItem && (isFurtherOut || !awaitsItem || code.back() == ":") && MatchesBrackets(code);
}

// A line of Python with the blanks that somebody typed before it. A remark has no column of its own: it ends no block,
// and goes along into that of the line behind it.
static EnteredLine EnterWithBlanks(LinePlace at, std::string_view typed, uint32_t chosenSigns) {
  if (!now.columns.Know(at)) {  // the heads stand where the program writes them into a file
    now.columns = {.heads = BlocksAround(at)};
    for (const Node* const head : now.columns.heads) {
      PythonBlocks& blocks = now.columns.blocks;
      blocks.heads.push_back(std::exchange(blocks.column, blocks.column + 4));
      if (OpensPart(head)) blocks.heads.assign(blocks.heads.size(), -1), blocks.column = 0;  // its file begins there
      blocks.words.push_back(FirstWordOf(head));
    }
  }
  const PythonColumns known = now.columns;
  const bool isRemark = TrimLeft(typed).starts_with('#');
  const int column = isRemark ? 0 : WidthOf(typed.substr(0, typed.find_first_not_of(" \t")));
  for (Node* head = CodeBefore(at); head && head != at.Before() && known.Know({Place::LastChild, head}) &&
                                    known.blocks.heads[size_t(head->Level()) - 1] < column;
       head = CodeBefore(at))
    MoveNodes(SiblingsBetween(head->NextSibling(), at.Before()), Place::LastChild, head);
  const EnteredLine entered = EnterPython(at, typed, chosenSigns);
  if (isRemark && entered.last != FirstLineOf(entered.last->Parent())) now.columns = known;
  now.columns.last = entered.last;
  return entered;
}

// The row before the place is a tag that is still open, "<a href=", or an element in which every sign counts, "<pre>":
// an end tag that is typed there is a part of it.
static bool IsWithinTag(LinePlace at) {
  const Node* const before = at.Before();
  const std::string source = before && HoldsSourceLines(before) ? DecodeLineBreaks(GetNodeBodyText(before)) : "";
  return source.starts_with('<') && SplitIntoLines(source + "\n</_>", LanguageOfLine(at), true).back().text != "</_>";
}

// The text of a page can always go on, but nobody means that.
bool IsUnfinished(Node* row) {
  if (IsFileLine(row)) return false;
  return IsMarkupLanguage(GetNodeLanguage(row)) ? IsWithinTag({Place::After, row}) : SourceReader().TakeUp(row);
}

// Each is a row of its own beside the others.
static EnteredLine EnterFileLines(LinePlace at, std::string_view lines) {
  if (at.IsBelow() && IsFileLine(at.anchor)) at = {Place::After, at.anchor};
  const std::vector<Node*> rows = CreateFileLines(at.place, at.anchor, lines);
  return {rows.front(), rows.back()};
}

EnteredLine EnterNextLines(LinePlace at, std::string_view source, uint32_t chosenSigns) {
  const int language = LanguageOfLine(at);
  if (HoldsFileLines(at.Parent(), source)) return EnterFileLines(at, source);
  Node* const before = at.place == Place::After ? RowBefore(at.anchor, TrimLeft(source)) : nullptr;
  if (before && before->Parent() == at.Parent()) at.anchor = before;  // behind the "else" of an "if"
  if (IsPythonLanguage(language)) return EnterPython(at, source, chosenSigns);
  const bool keepsBlanks = IsMarkupLanguage(language) || TypingAt(at).text.IsWithinText();
  const size_t first = source.find_first_not_of(keepsBlanks ? "\n" : " \t\n");
  return EnterTogether(at, TextOfLines(source, first, TrimRight(source).size(), language), chosenSigns);
}

static EnteredLine EnterLine(LinePlace at, std::string_view typed, uint32_t chosenSigns, bool isAlone) {
  if (HoldsFileLines(at.Parent(), typed)) return EnterFileLines(at, typed);
  if (!isAlone && IsPythonLanguage(LanguageOfLine(at)) && StandsApart(at, typed)) {
    const EnteredLine entered = EnterPiece(at, WithColons(typed, at), chosenSigns);
    now.columns.last = entered.last;
    return entered;
  }
  const bool goesOn = !isAlone && TypingAt(at).text.IsWithinStatement();
  const std::string kept =
      KeepLineMarkWords(goesOn || !IsPhpLanguage(LanguageOfLine(at)) ? std::string(typed) : InBraces(Trim(typed)));
  const std::string_view line = goesOn ? std::string_view(kept) : Trim(kept);
  const bool isBlank = Trim(line).empty();
  if (isBlank && !goesOn) return EnteredLine::Of(at.anchor);
  const int language = LanguageOfLine(at);
  const bool isAttribute = IsMarkupLanguage(language) && IsInAttListNode(at.Parent());
  if (!isBlank && (!HasSource(language) || isAttribute)) return EnterPlainLine(at, line);
  const bool holdsNoWords = IsHtmlElement(at.Parent()->rec.name, HtmlTrait::Empty);
  if (at.Parent()->Parent() && IsMarkupLanguage(language) && HoldsAttributes(line, holdsNoWords) && !IsWithinTag(at))
    return EnterAttributes(at, line);
  if (!isAlone && !goesOn && !Contains(line, "\n") && IsPythonLanguage(language)) {
    if (Contains(" \t", typed.substr(0, 1))) return EnterWithBlanks(at, TrimRight(typed), chosenSigns);
    const bool isInBlock = line.starts_with('#') && IsBegun(at.Parent());  // that holds nothing yet
    const bool isAtTop = !isInBlock && IsBehind(at, now.columns.last);     // without any
    while (isAtTop && at.Parent()->Parent() && !OpensPart(at.Parent())) at = {Place::After, at.Parent()};
  }
  const uint32_t signs = IsDeclaredBelow(at.Parent()) ? chosenSigns & kSignsOfWords : 0;
  const std::string before = goesOn ? TypingAt(at).text.Lines().back().text + "\n" : "";  // "if (a and" above "b)"
  const bool mayBeHead = !goesOn || (IsPythonLanguage(language) && !TypingAt(at).text.IsWithinText());
  const std::string_view end = mayBeHead ? MissingEndOfHead(before + std::string(line), at) : "";
  if (isAlone) return EnterAlone(at, WithEndSign(line, language, end), signs);
  if (Contains(line, "\n")) return EnterNextLines(at, KeepLineMarkWords(typed), signs);
  const bool endsLoop = EndsLoop(at, line);
  if (endsLoop) now.statement = {};  // which has its "}"
  const bool isBehindBlanks = IsBehind(at, now.columns.last);
  const EnteredLine entered = Enter(
      at, endsLoop ? "} " + std::string(line) + (line.ends_with(';') ? "" : ";") : WithEndSign(line, language, end));
  now.statement.GiveChosenSigns(signs);
  if (end == " {") now.statement.MayGetBrace();
  if (!isBehindBlanks) return entered;
  now.columns.last = entered.last;
  auto& [heads, blocks, last] = now.columns;
  const LinePlace next = entered.Next();
  if (goesOn && size_t(next.Parent()->Level()) == blocks.heads.size() + 1) {  // "b):" opens the block of "if (a and"
    heads = BlocksAround(next);
    blocks.heads.push_back(blocks.column);
    blocks.opensBlock = true;
  }
  return entered;
}

EnteredLine EnterSourceLine(LinePlace at, std::string_view typed, uint32_t chosenSigns) {
  return EnterLine(at, typed, chosenSigns, at.place == Place::Before);
}

Node* EnterHeadOfBlock(LinePlace at, std::string_view typed, uint32_t chosenSigns) {
  const int language = LanguageOfLine(at);
  const std::vector<std::string> code = TokensOf(typed, language).code;
  const bool isHead = (HasBraces | IsPerlLanguage)(language) && !code.empty() && code[0] != "#";
  // "shape(tone, gain)" is no call above what it does.
  const bool isRoutine = IsJavaScriptLanguage(language) && !IsClassNode(OwnerOfLines(at.Parent())) && code.size() > 2 &&
                         code[1] == "(" && std::ranges::find(code, ")") + 1 == code.end() &&
                         !IsBlockWord(code[0], language);
  const std::string line = (isRoutine ? "function " : "") +
                           WithEndSign(TrimRight(typed), language, isHead && code.back() != "{" ? " {" : "");
  return EnterLine(at, line, chosenSigns, true).node;
}

void MayGoOnWithName(Node* row, std::string_view typed) {
  const int language = LanguageOfLine({Place::Before, row});
  const bool isWhole = ParseTitle(typed).hadKind || IsStyleSheetLanguage(language);  // "setup ()", "h1"
  if (!isWhole && FormOf(typed, language) == TypedForm::Name) row->awaits = Awaits::Rest;
}

void ExpectRowsBelow(Node* row, std::string_view line) {
  const bool isText = line.ends_with(';') || line.ends_with('{') || line.starts_with('}');
  if (isText || row->awaits != Awaits::Statement) return;
  row->awaits = Awaits::Lines;
  now.statement = {};  // whose text says that it is one
}

void AwaitAsBehind(Node* row, std::string_view line) {
  const SourceText text(LanguageOfLine({Place::Before, row}), line);
  if (text.LevelOfNext() == 0) return;
  const Awaits awaited =
      std::exchange(row->awaits, text.HoldsOneStatement(text.Count() - 1) ? Awaits::Statement : Awaits::Lines);
  if (awaited == Awaits::Statement && row->awaits == Awaits::Lines) now.statement = {};  // "if (a) {" over "if (a)"
}

bool GoesOnWithTyped(LinePlace at, std::string_view line) {
  const Node* const head = at.Before();
  if (head && head->awaits == Awaits::Block && line.starts_with("throws ")) return true;  // "void run()"
  SourceReader before;  // who asks may stand in the way of what is typed: a new row that waits for its line
  const bool isNext = now.statement.GoesOnAt(at);
  if (!isNext && !before.TakeUp(at.Before())) before.TakeUpFor(line, at.Before());
  const SourceReader& typed = isNext ? now.statement : before;
  const int language = LanguageOfLine(at);
  // "a, b" may go on with "f 1,", but not a title that says it is one.
  const bool isTitle = (Contains(line, " // ") || ParseTitle(SplitNodeLine(line).title).hadKind) &&
                       FormOf(line, language) == TypedForm::Title;
  if (!typed.text.IsWithinStatement())  // "if $a" of Perl
    return !typed.text.IsEmpty() && !line.starts_with("%%") && !isTitle && typed.ChangesWith(line);
  if (Trim(line).empty()) return typed.text.IsWithinText();
  if (!IsMarkupLanguage(language)) return typed.text.IsWithinBrackets() || !isTitle;
  if (IsWithinTag(at)) return true;
  // The text of a page can end with any line, but not its tags and remarks. Only pages know all of their elements.
  const auto isElement = [&](std::string_view item) {
    item = Trim(item);
    return IsHtmlTagName(item) || (IsXmlLanguage(language) && FormOf(item, language) == TypedForm::Title);
  };
  const bool isNote = line.starts_with("%%") || Contains(line, kHeadBodySeparator);
  return !isNote && !std::ranges::all_of(Split(SplitAt(line, " // ").before, ","), isElement);
}
