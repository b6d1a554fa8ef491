#include "entry/retyped/reading.h"

#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/same_source.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/retyped/corrected_row.h"
#include "entry/retyped/retyped_line.h"
#include "entry/rows/source_reader.h"
#include "entry/rows/source_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/typed/typed_text.h"
#include "outline/declarations.h"
#include "outline/marks_above.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

static Awaits AwaitedThen(const TypedLines& typed, size_t block) {
  const char state = block < typed.awaited.size() ? typed.awaited[block] : '0';
  return state > '0' && state <= '0' + char(Awaits::Ended) ? Awaits(state - '0') : Awaits::Nothing;
}

Reading::Reading(const TypedLines& typed) : tree_(&DocumentOf(typed.block)) {
  std::vector<Node*> blocks;
  for (Node* block = typed.block; block->Parent(); block = block->Parent()) blocks.push_back(block);
  Node *const root = tree_.Root(), *const own = typed.block->Owner().Root();
  SetNodeTitle(root, own->title);
  SetNodeText(root, own->text);
  context[root] = own;
  start_ = root;
  for (size_t at = blocks.size(); at-- > 0;) {
    start_ = Copy(blocks[at], start_, false);
    start_->awaits = AwaitedThen(typed, at + 1);
  }
  block_ = start_;
  Node* const before = AncestorWhere(typed.before, [&](const Node* each) { return each->Parent() == typed.block; });
  if (!before) return;
  Node* const part = FindChild(start_, [&](const Node* each) { return context[each] == before; });
  while (Node* const typedPart = part ? part->NextSibling() : nullptr) {  // an attribute
    for (const Node* each = typedPart; each != typedPart->NextOutside(); each = each->Next()) context.erase(each);
    tree_.Delete(typedPart);
  }
  start_ = part ? part : Copy(before, start_, true);
  start_->awaits = AwaitedThen(typed, 0);
}

Node* Reading::Copy(Node* row, Node* parent, bool withLines) {
  Node* const copy = CreateNode(Place::LastChild, parent, row->title, row->text);
  context[copy] = row;
  copy->awaits = row->awaits;
  const Node* const end = withLines ? nullptr : FirstLineOf(row);
  for (Node* part = row->FirstChild(); part != end; part = part->NextSibling()) Copy(part, copy, true);
  return copy;
}

void Reading::Type(const std::vector<LineAsTyped>& typed) {
  const KeptElsewhere kept;
  state_.Exchange();
  for (auto line = typed.begin(), end = line; line != typed.end(); line = end) {
    end = std::ranges::find_if_not(line + 1, typed.end(), &LineAsTyped::isPart);
    const bool isTyped =
        end - line == 1 && (!line->isPart || SourceText(LanguageOfLine(PlaceOf(*line)), line->text).StaysOpen());
    isTyped ? TypeHere(*line) : ReadHere({line, end});
  }
  state_.Exchange();
}

Node* Reading::Last(size_t count) const {
  for (size_t at = std::min(count, lines.size()); at-- > 0;) {  // a later line can have made a row anew
    if (Node* const last = lines[at].last ? lines[at].last : lines[at].row) return last;
  }
  return start_;
}

void Reading::KeepAll(const std::vector<LineAsTyped>& typed) {
  std::string text = TextOf(typed);
  text.pop_back();
  lines.assign(typed.size(), {.begin = 0});
  lines[0].row = lines.back().last = KeepVerbatim(PlaceOf({}), EncodeLineBreaks(text));
}

void Reading::TypeOver(const std::vector<LineAsTyped>& typed) {
  const KeptElsewhere kept;
  for (size_t at = 0; at < typed.size(); ++at) {
    Node* const row = lines[at].row;
    const bool saysOthers = HoldsSourceLines(row) && Contains(GetNodeBodyText(row), kLineMark);  // which stay
    const bool isWithin = AreOfOneRow(at - 1, at) && !AreMarks(typed[at - 1].text, GetNodeLanguage(row));
    if (row && !saysOthers && !isWithin && !typed[at].over.empty()) CorrectRow(row, typed[at].over, row->rec.signs);
  }
}

LinePlace Reading::PlaceOf(const LineAsTyped& line) const {
  if (lines.empty() || !Last()) return {start_ == block_ ? Place::LastChild : Place::After, start_};
  if (line.out < 0) return {Place::LastChild, Last()};
  LinePlace at = PlaceBehind(Last());
  for (int level = 0; level < line.out && at.Parent()->Parent(); ++level) at = {Place::After, at.Parent()};
  return at;
}

void Reading::ReadHere(std::span<const LineAsTyped> typed) {
  const LinePlace at = PlaceOf(typed.front());
  std::string source = KeepLineMarkWords(TextOf(typed));
  const int language = LanguageOfLine(at);
  if (IsPythonLanguage(language)) source = WithColons(source, at);
  SourceReader reader(BesideValue(at));
  reader.Read(source);
  const SourceText text(language, source);
  open_ = IsPythonLanguage(language) ? 0
                                     : std::max({text.LevelOfNext(), int(text.IsWithinStatement()),
                                                 int(OpenBrackets(TokensOf(source, language).code).size())});
  Node* const last = reader.Last() ? reader.Last() : Last();
  size_t begin = 0;
  for (const LineAsTyped& line : typed) {
    const size_t first = source.find_first_not_of(" \t", begin);
    Node* const row = source[first] == '\n' ? nullptr : reader.RowAt(first);
    lines.push_back({row, last});
    if (line.signs && row) GiveSigns(row, line.signs);
    for (size_t breaks = size_t(std::ranges::count(line.text, '\n')) + 1; breaks > 0;
         --breaks)  // with "@Test" above it
      begin = source.find('\n', begin) + 1;
  }
  statement_ = lines.size();
  before_ = statement_ - 1;
}

void Reading::TypeHere(const LineAsTyped& line) {
  open_ = 0;
  Node* const selected = Last();
  const bool isBelow = lines.empty() ? start_ == block_ : line.out < 0;
  const LinePlace at = PlaceOf(line);
  TypedText typed{.item = {line.text, EntryState::Of(line.kind, line.signs)}};
  typed.item.choice.isCall = !IsDeclaredBelow(at.Parent());
  const bool isSource = Trim(line.text).empty() || Contains(line.text, "\n");  // in a text, below a remark
  typed.form = isSource ? TypedForm::Source : FormOfNew(line.text, at, typed.item.choice);
  const LinePlace place = PlaceOfTyped(typed, at, isBelow ? Place::LastChild : Place::After, selected);
  const bool hasOwnRow = HasBraces(LanguageOfLine(at)) && Contains(line.text, "}") &&  // not "while (a);" of "do"
                         !Contains(")]}", Trim(line.text).substr(0, 1));
  const NodeRef spare = SpareRowAt(place);
  if (isBelow && !lines.empty()) ExpectRowsBelow(selected, line.text);
  const uint64_t number = LastTyped().Number();
  size_t marks = lines.size();  // "@property" can become a part of the definition below it
  while (marks > 0 && lines[marks - 1].row) --marks;
  const EnteredLine entered = EnterTyped(typed, place);
  DropSpareRow(spare);
  const bool isEmpty = Trim(line.text).empty();
  lines.push_back({isEmpty ? nullptr : entered.node, IsTitle(typed.form) ? entered.node : entered.last});
  if (!IsTitle(typed.form) && LastTyped().Number() != number) lines.back().begin = LastTyped().text.BeginOfLast();
  NoteRows(number);
  if (!lines.back().row && hasOwnRow && entered.node) lines.back().row = entered.node->LastChild();  // "b = 1; }"
  for (size_t at = lines.size() - 1; at-- > marks && !lines[at].row;) lines[at].row = lines.back().row;
  if (IsDecorator(lines.back().row)) lines.back().row = entered.node;  // with which the mark above it came once more
  if (!isEmpty) before_ = lines.size() - 1;
}

// A later line can show that those before it are other rows.
void Reading::NoteRows(uint64_t number) {
  const size_t begin = lines.back().begin;
  const auto takeFrom = [&](const SourceReader& typed, size_t end) {
    for (size_t at = statement_; at < end; ++at) {
      if (!lines[at].row && lines[at].begin != std::string::npos) lines[at].row = typed.RowAt(lines[at].begin);
    }
  };
  if (LastEnded().Number() > number) takeFrom(LastEnded(), lines.size() - 1);
  if (begin == 0) statement_ = lines.size() - 1;
  // The first line can go on with the row before it: "$list" was whole until ".push(1)" came.
  if (begin != std::string::npos && before_ < lines.size() && begin > 0 && begin <= lines[before_].begin) {
    lines[before_].begin = 0;
    statement_ = before_;
  }
  if (begin != std::string::npos) lines.back().row = nullptr;
  takeFrom(LastTyped(), lines.size());
}

// "End Sub" also ends a "Do" whose "Loop" is missing, but "Next j, i" names the loop that it ends within another.
static bool LacksEnd(Node* block) {
  if (!IsBasicLanguage(GetNodeLanguage(block)) || LastBranchOf(block) != block) return false;
  const std::optional<Frame> frame = FrameOf(block);
  const auto endsSeveral = [](const Node* each) {
    return Contains(SplitAt(GetNodeHeadText(each), ": Next ").after, ",");
  };
  return frame && Trim(frame->tail).empty() && !AncestorWhere(block, endsSeveral);
}

// A remark or a text alone is whole, though no other row may say it: """ can end in a line of its own.
static bool SaysNoCode(const Node* row) {
  const auto [code, comment, isOpen] = TokensOf(DecodeLineBreaks(GetNodeBodyText(row)), GetNodeLanguage(row));
  return !isOpen && (code.empty() || (code.size() == 1 && Contains("\"'", code[0].substr(0, 1))));
}

size_t Reading::CountKept(const Node* head) const {
  size_t kept = 0;
  for (Node* row = tree_.Root(); row; row = row->Next()) {
    if (row == head && row->HasChildren()) continue;
    if (HoldsSourceLines(row) && !SaysNoCode(row))
      kept += row->HasChildren() ? LacksEnd(row) || GetNodeBodyText(row) == "{"
                                 : 1 + size_t(std::ranges::count(DecodeLineBreaks(GetNodeBodyText(row)), '\n'));
    const std::string& name = row->rec.name;  // "void show() {" in "clas B {", "reutrn [ 1, 2 ]", "b)"
    if (!IsFuncNode(row) || name.find_first_of("()[]{}:") == name.npos) continue;
    const std::vector<std::string> code = TokensOf(name, GetNodeLanguage(row)).code;
    kept += !MatchesBrackets(code) || !OpenBrackets(code).empty() || Contains(name, " [") || Contains(name, ": ");
  }
  return kept;
}
