#include "entry/dialog/corrected_row.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/modifiers.h"
#include "base/same_source.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/comments.h"
#include "editing/edit.h"
#include "entry/dialog/item_dialog_form.h"
#include "entry/lines/readers.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/source_reader.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "entry/typed/source_line_entry.h"
#include "entry/words/block_heads.h"
#include "entry/words/entry_state.h"
#include "entry/words/typed_words.h"
#include "outline/declarations.h"
#include "outline/marks_above.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_titles.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/source_lines.h"
#include "srcgen/written_rows.h"

namespace {

// The source of a row: what stands before the lines of its block, these, what ends it, and "@Test" above its line.
struct RowSource {
  std::string head, lines, tail, above;
};

RowSource SourceOf(Node* row, const std::vector<Node*>& block) {
  const std::string note = row->text;
  if (!HoldsSourceLines(row)) SetNodeBody(row, {});  // which is a remark
  RowSource source{.head = WrittenBy(row, row)};
  const bool mayHaveEnd = !block.empty() || (!HoldsSourceLines(row) && Contains(Trim(source.head), "\n"));
  const std::optional<Frame> behind = mayHaveEnd ? FrameOf(row) : std::nullopt,
                             before = block.empty() ? behind : FrameOf(row, row, {Place::Before, block[0]});
  SetNodeText(row, note);
  const size_t head = before ? TrimRight(before->head).size() : 0;
  const bool hasBlock =
      behind && head <= source.head.size() && source.head.substr(head).ends_with(behind->tail);  // not "print <<END;"
  if (hasBlock) {
    source.tail = behind->tail;
    source.lines = source.head.substr(head, source.head.size() - head - source.tail.size());
    source.head.resize(head);
  }
  source.above = TakeMarksAbove(source.head, GetNodeLanguage(row));
  return source;
}

// --- The line in its place

// What is typed over the line that a row begins with.
struct NewLine {
  std::string text;  // with the sign that ends a head
  int language;
  bool isWhole, isUnfinished;  // "f(a);" needs no more, "my @n = map { $_ }" something that it doesn't say
  SourceTokens tokens = TokensOf(text, language);
  std::string open = OpenBrackets(WithBraces(tokens.code, language));
  std::set<std::string> signs = SignsOf(text, language);
};

// The sources that go on behind the new line as the old one did behind a line like it.
std::vector<RowSource> SourcesGoingOn(const RowSource& was, const NewLine& line) {
  const std::string source = was.head + was.lines + was.tail;
  if (const size_t end = was.head.find('\n'); line.tokens.isOpen && end != source.npos)  // "text = <<END"
    return {{line.text + was.head.substr(end), was.lines, was.tail}};
  const bool isStatement = line.open.empty() && !line.isUnfinished, mayHoldBlock = isStatement || !line.open.empty();
  size_t end = EndOfLineLike(line.tokens.code, line.open, was.head, line.language, isStatement);
  const bool saysFirst = end == source.npos;  // "if (a) return {" says the first line of the block, too
  if (saysFirst) end = EndOfLineLike(line.tokens.code, line.open, source, line.language, isStatement);
  if (end == source.npos || Trim(source.substr(end)).empty()) return {};
  // "var size = n switch", "all = new Cart": the braces that follow are those of the row.
  const std::set<std::string> signs = SignsOf(source.substr(0, end), line.language);
  const bool isHead = !saysFirst && (end == was.head.size() || (!was.lines.empty() && mayHoldBlock)),
             mayDiffer = !line.isWhole && (isHead || std::ranges::includes(line.signs, signs));
  if (signs != line.signs && !mayDiffer) return {};
  std::string rest = source.substr(end);
  for (size_t extra = OpenBrackets(line.tokens.code).size(); extra < line.open.size(); ++extra)
    rest.erase(std::min(rest.rfind('}'), rest.size()));
  if (saysFirst) return {{line.text + rest}};
  std::vector<RowSource> sources{{WithEndSign(line.text, line.language, was.head.substr(end)), was.lines, was.tail}};
  if (line.open.size() > 1) sources.push_back({line.text + rest});  // of a chain
  return sources;
}

// The sources that the row could have with the line in place of the one that it begins with, the most natural first.
std::vector<RowSource> SourcesWith(const RowSource& was, const NewLine& line) {
  std::vector<RowSource> sources = SourcesGoingOn(was, line);
  // A row shows its block as "{}", which is none in "draw(options = {})".
  const size_t block = line.text.rfind("{}");
  const std::vector<std::string> before = TokensOf(line.text.substr(0, block), line.language).code;
  const bool isValue = !before.empty() && before.back() == "=" && OpenBrackets(before).ends_with('(');
  if (block != std::string::npos && !isValue)
    sources.insert(sources.begin(), {line.text.substr(0, block + 1), was.lines, line.text.substr(block + 1)});
  const bool isLoop = IsBasicLanguage(line.language) && StartsWithNoCase(line.text, "while ");
  const std::string last = line.isWhole || (was.lines + was.tail).empty() ? ""
                           : isLoop                                       ? "Loop"
                                                                          : EndOfBlock(line.tokens.code, line.language);
  if (!last.empty()) sources.push_back({(isLoop ? "Do " : "") + line.text, was.lines, "\n" + last});
  return sources;
}

// --- The rows that stay

// What the line says again of an argument, a base or a value keeps its note and whatever else no line tells.
void KeepSaid(Node* old, Node* row) {
  std::vector<Node*> formers = SiblingsFrom(old->FirstChild());
  for (Node* again = row->FirstChild(); again; again = again->NextSibling()) {
    const auto former = std::ranges::find(formers, again->rec.name, [](const Node* each) { return each->rec.name; });
    if (former == formers.end() || HoldsSourceLines(again)) continue;
    const std::string title = again->title, written = WrittenBy(row, row);
    SetNodeTitle(again, (*former)->title);
    if (WrittenBy(row, row) != written) SetNodeTitle(again, title);
    KeepNote(again, GetNodeBodyText(*former));
    formers.erase(former);
  }
}

// The rows of the block take the place of those that were read in it again. Where they would say something else there,
// as what a class held does in a function, the new ones stay. A type of another kind has the same members.
void KeepBlock(const std::vector<Node*>& block, std::vector<Node*> again, Node* old, Node* row) {
  if (again.empty()) return;
  const NodeRef before = again.front()->PrevSibling(), parent = again.front()->Parent();
  const int language = GetNodeLanguage(row);
  const auto said = [&] { return TokensOf(WrittenBy(row, row), language).code; };
  const std::vector<std::string> wanted = said();
  const bool isType = IsClassNode(old) && IsClassNode(row), isRenamed = isType && old->rec.name != row->rec.name;
  for (Node* each : block) {  // "A(int n) {" is no constructor of B, but stays
    if (isRenamed && each->rec.name == old->rec.name && !WritesNoBody(each, language)) MakeVerbatim(each);
  }
  MoveNodes(block, Place::Before, again.front());
  MoveNodes(again, Place::LastChild, old);
  if (said() == wanted || isType) return EraseNodes(again);
  MoveNodes(again, before ? Place::After : Place::FirstChild, before ? before.Get() : parent.Get());
  MoveNodes(block, Place::LastChild, old);
}

// Whether the line says all of the block itself: "enum { A, B };", "if (a) b();", but not "if (a) return;" over more.
bool SaysBlock(const Node* row, std::string_view line, const std::vector<Node*>& block) {
  const Node* const first = FirstLineOf(row);
  const bool isLonger = block.size() > 1 && IsBlockWord(FirstWordOf(line), GetNodeLanguage(row));
  return (first && !IsEmptyPlaceholderNode(first) && !isLonger) || HoldsBody(line, GetNodeLanguage(row));
}

// What the line has no place for stands behind it. Where it would be no source there, it is commented out.
void MoveBehind(Node* row, std::vector<Node*> block, const Node* made) {
  Node* last = LastBranchOf(row) == row ? row->PrevSibling() : LastBranchOf(row);
  const bool isSource = HasWord(" #elif #else #if #ifdef #ifndef #region ", FirstWordOf(row)) ||  // of what is around
                        !IsDeclaredBelow(row->Parent()) || IsMarkupLanguage(GetNodeLanguage(row));
  if (!isSource && IsLeafNode(made)) block = SiblingsFrom(row->FirstChild());  // "int size;" takes nothing, either
  if (block.empty()) return;
  if (!isSource) last = CreateNode(Place::After, last, "_note ()", CommentedOutToday());
  MoveNodes(block, isSource ? Place::After : Place::LastChild, last);
}

// The signs of the row that no line can say: without them it writes the same.
uint32_t SignsBesideLine(Node* node) {
  const std::string title = node->title, written = WrittenBy(node, node);
  uint32_t signs = IsMarkupLanguage(GetNodeLanguage(node)) ? node->rec.signs & nsTrans : 0;  // it is left out
  for (int bit = 0; bit < kSignCount; ++bit) {
    const uint32_t sign = 1u << bit;
    if (!(node->rec.signs & sign & kSignsOfWords)) continue;
    RemoveNodeSign(node, bit);
    if (WrittenBy(node, node) == written) signs |= sign;
    SetNodeTitle(node, title);
  }
  return signs;
}

// The row of the source with the rows of the block in it. Null: it has no place for them, or leaves something open.
Node* Read(const RowSource& source, const RowSource& was, Node* row, const std::vector<Node*>& block) {
  const std::string before = KeepLineMarkWords(source.head), lines = KeepLineMarkWords(source.lines),
                    all = before + lines + KeepLineMarkWords(source.tail);
  const int language = LanguageOfLine({Place::Before, row});
  const std::string former = was.above + was.head + was.lines + was.tail;  // "For j" may end with "Next j, i"
  if (SourceText(language, all).StaysOpen() && !SourceText(language, former).StaysOpen()) return nullptr;
  SourceReader reader({Place::Before, row});
  IsBranchWord(FirstWordOf(all), language) ? void(reader.Type(all)) : reader.Read(all);  // "rescue" alone opens none
  const std::vector<Node*> again = reader.RowsOf(before.size(), before.size() + lines.size());
  Node* made = reader.First();
  while ((IsCommentLikeNode(made) || IsDecorator(made)) && made != reader.Last()) made = made->NextSibling();
  const bool holdsBlock = lines.empty() || (!again.empty() && again.front()->IsInside(made)),
             isText = !lines.empty() && HoldsSourceLines(made) && !HoldsSourceLines(row) &&
                      OpenBrackets(TokensOf(before, language).code).size() < 2;  // not "worker([&]() {"
  const Node* const last = LastBranchOf(made);  // "catch (A a)" goes on with the old one behind it
  if (holdsBlock && !isText && (last == reader.Last() || last == LastBranchOf(row))) {
    if (was.lines.empty()) MoveNodes(block, Place::LastChild, made);  // they write elsewhere
    KeepBlock(block, again, row, made);
    return made;
  }
  EraseRows(reader.First(), reader.Last());
  return nullptr;
}

// Who types a part of a routine's head over it means the rest, too: "int size" what it takes, "area(int a) {" its type.
std::string WithRestOfRoutine(const std::string& line, const std::string& head, const Node* row) {
  const int language = GetNodeLanguage(row);
  const std::string& name = row->rec.name;
  const size_t at = head.find(name + "(");
  const bool isDeclared = IsFuncOrVirtualNode(row) && !HoldsSourceLines(row) && IsDeclaredBelow(row->Parent());
  if (!isDeclared || at == head.npos) return line;
  const size_t initializers = IsConstructorNode(row) ? head.find(" : ") : head.npos;
  if (initializers != head.npos) {  // "A(int n) : size(n), all(n) {" may have stood in a line for each
    if (line.ends_with(')')) return line + head.substr(initializers);
    const size_t part = head.find(" " + line.substr(0, line.find('(')) + "(", initializers);
    if (part != head.npos && line.ends_with('{')) return head.substr(0, part + 1) + line;
  }
  const std::string_view words = BehindModifiers(line, language);
  if (HasOwnTypes(language) && !GetNodeHeadText(row).empty()) {
    const bool hasType = !BehindModifiers(head.substr(0, at), language).empty();  // not "explicit Shelf(int size)"
    if (line.starts_with(name) && TrimLeft(line.substr(name.size())).starts_with('('))
      return hasType ? head.substr(0, at) + line : line;
    if (words.ends_with('*') || IsBuiltinTypeName(words, language)) return line + " " + head.substr(at);
  }
  return NamesRoutine(line, language, true) ? line + head.substr(at + name.size()) : line;
}

// Makes the new row before the old one, with the block of that. Its signs are those that the user chose.
Node* Enter(Node* row, std::string_view typed, uint32_t signs) {
  const int language = GetNodeLanguage(row);
  const std::vector<Node*> block = SiblingsFrom(FirstLineOf(row));
  const RowSource was = SourceOf(row, block);
  const bool isMark = IsMark(typed, language);  // which stands above the old line
  const std::string line = isMark ? was.head : WithRestOfRoutine(std::string(typed), was.head, row),
                    above = isMark                         ? WithMark(was.above, typed)
                            : line.starts_with("template") ? ""
                                                           : was.above,
                    ended = WithEndSign(line, language, MissingEndOfHead(line, {Place::Before, row}));
  const NodeRef before = row->PrevSibling();
  const EnteredLine alone = EnterSourceLine({Place::Before, row}, above + ended, signs);
  Node *const first = before ? before->NextSibling() : row->Parent()->FirstChild(), *const last = row->PrevSibling();
  Node* made = first;
  while ((IsCommentLikeNode(made) || IsDecorator(made)) && made != last) made = made->NextSibling();
  const Node* const said = FirstLineOf(made);
  const bool isText = HoldsSourceLines(made), goesOn = made->awaits == Awaits::Rest,
             hasEnded = made->awaits == Awaits::Nothing || made->awaits == Awaits::Ended || (goesOn && block.empty()),
             saysBlock = said && !IsEmptyPlaceholderNode(said) && made->awaits != Awaits::Lines,
             isWhole = !alone.opensBlock && ((hasEnded && !isText) || saysBlock);
  Node* read = nullptr;
  for (const RowSource& source : SourcesWith(was, {ended, language, isWhole, isText && goesOn}))
    if ((read = Read({above + source.head, source.lines, source.tail}, was, row, block))) break;
  if (read) {
    const std::string text = GetNodeHeadText(read);
    const bool isOpen = !Contains(text, "{") || text.ends_with('{');                    // not "f () // () => {}"
    if (block.empty() && alone.opensBlock && isOpen) row->awaits = alone.node->awaits;  // the next line stands in it
    EraseRows(first, last);
    made = read;
  } else {
    row->awaits = made->awaits;
    const bool hasSlipped = std::ranges::count(line, '}') > std::ranges::count(line, '{');  // which takes no rows away
    if (alone.opensBlock || hasSlipped) {
      MoveNodes(block, Place::LastChild, alone.opensBlock ? alone.node : made);
    } else if (!IsLeafNode(row) && !HoldsNames(row) && (IsForeignPartNode(row) || !SaysBlock(made, line, block))) {
      MoveBehind(row, block, made);
    }
    const bool saysBranches = last != made && IsBranchWord(FirstWordOf(last), language);  // "if (a) b(); else c();"
    if (saysBranches && LastBranchOf(row) != row) EraseRows(row->NextSibling(), LastBranchOf(row));
  }
  const bool isClassAlone = IsClassNode(row) && IsClassNode(made) && line.ends_with(made->rec.name);
  const bool isWords = IsMarkupLanguage(language) && (IsTextBlockNode(made) || IsCommentNode(made));
  if (isClassAlone || isWords) {  // the bases of a class stay below "class Shape"
    std::vector<Node*> said = SiblingsFrom(row->FirstChild());
    said.resize(said.size() - SiblingsFrom(FirstLineOf(row)).size());
    std::erase_if(said, [&](const Node* each) {  // "template <int N>" above it was read again
      return FindChild(made, [&](const Node* child) { return child->title == each->title; });
    });
    MoveNodes(said, Place::FirstChild, made);
  }
  return made;
}

// "} else {" that stands as it was typed ends the block of a row only where that does so, too.
bool IsEndedBehind(const Node* row) {
  return HoldsSourceLines(row->NextSibling()) && IsBranchOf(row->NextSibling(), row);
}

}  // namespace

void CorrectRow(Node* row, std::string_view line, uint32_t signs, std::string_view newNote) {
  const int language = LanguageOfLine({Place::Before, row});
  std::string below(line);
  EnterSourceLine({Place::Before, row}, TakeRemarksAbove(below, language));
  if (const std::string marks = TakeMarksAbove(below, language); !marks.empty()) {  // "@Test" in a line of its own
    CorrectRow(row, below, signs, newNote);
    for (const std::string& mark : Lines(TrimRight(marks))) CorrectRow(row, mark, row->rec.signs);
    return;
  }
  line = below;
  for (Node* above = row->PrevSibling(); IsMark(line, language) && IsDecorator(above); above = above->PrevSibling()) {
    if (NameOfMark(above->rec.name) == NameOfMark(line)) return CorrectRow(above, line, above->rec.signs);
  }
  const uint32_t had = row->rec.signs, beside = SignsBesideLine(row) & signs;
  const bool isRemark = IsCommentLikeNode(row) && !Contains(row->text, kLineMark);  // the line takes its place
  const std::string note(!newNote.empty() || HoldsSourceLines(row) || isRemark ? newNote : GetNodeBodyText(row));
  const bool isLoop = row->rec.name == "do" && line.starts_with("while") && line.ends_with(';');
  if (const std::string test = PostTestOf((isLoop ? "} " : "") + std::string(line), language); !test.empty())
    return SetNodeHead(row, row->rec.name == "do" ? test : std::string(SplitAt(test, " ").after));
  if (IsPhpLanguage(language) && !HoldsSourceLines(row)) line = below = InBraces(below);
  if (line.starts_with('}') && IsBranchWord(FirstWordOf(line), language)) line = TrimLeft(line.substr(1));
  const bool showedBlock = row->expanded, isEndedBehind = HoldsSourceLines(row) && IsEndedBehind(row);
  TakePlaceOf(row, Enter(row, line, signs & ~had));
  if (isEndedBehind && IsEndedBehind(row)) MakeVerbatim(row);
  if (showedBlock) row->Owner().Expand(row);
  const uint32_t access = IsCppLanguage(language) ? kAccess : 0;  // which no line says there
  SetNodeSigns(row, GetItemDlgSignSuffix((row->rec.signs & ~access) | (signs & access) | beside));
  const bool isWholeElement = IsMarkupLanguage(language) && !AwaitsLines(row);  // which has its own words
  const bool hasRemark = HoldsSourceLines(row) && !TokensOf(line, language).comment.empty();
  if (!isWholeElement && !hasRemark) KeepNote(row, note);
}

void TakePlaceOf(Node* old, Node* row) {
  const KeptElsewhere isKept;  // a copy was made, or the line says all of it
  KeepSaid(old, row);
  EraseNodes(SiblingsFrom(old->FirstChild()));
  MoveNodes(SiblingsFrom(row->FirstChild()), Place::LastChild, old);
  SetNodeTitle(old, row->title);
  SetNodeText(old, row->text);
  MoveNodes({old}, Place::After, row);
  EraseNode(row);
}
