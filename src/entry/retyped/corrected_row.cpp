#include "entry/retyped/corrected_row.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/modifiers.h"
#include "base/regex.h"
#include "base/same_source.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/comments.h"
#include "editing/edit.h"
#include "entry/lines/readers.h"
#include "entry/lines/source_text.h"
#include "entry/retyped/row_source.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/source_reader.h"
#include "entry/rows/verbatim.h"
#include "entry/typed/source_line_entry.h"
#include "entry/words/block_heads.h"
#include "entry/words/entry_state.h"
#include "entry/words/typed_words.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/marks_above.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_titles.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

// The new row is made in the first of three ways that fits, which Enter tries:
//   Read         the source of the row, with the line in place of its first one, has a place for the rows of the block
//   KeepAsTyped  the line may be a slip, and stands as it was typed around the same block
//   EnterAlone   it is read without the block, and PlaceOfBlock says where that goes

namespace {

// --- The rows that stay

// What the line says again of an argument, a base or a value keeps its note and whatever else no line tells.
void KeepSaid(Node* old, Node* made) {
  std::vector<Node*> formers = SiblingsFrom(old->FirstChild());
  for (Node* again = made->FirstChild(); again; again = again->NextSibling()) {
    const auto former = std::ranges::find(formers, again->rec.name, [](const Node* each) { return each->rec.name; });
    if (former == formers.end() || HoldsSourceLines(again)) continue;
    const std::string title = again->title, written = WrittenBy(made, made);
    SetNodeTitle(again, (*former)->title);
    if (WrittenBy(made, made) != written) SetNodeTitle(again, title);
    KeepNote(again, GetNodeBodyText(*former));
    formers.erase(former);
  }
}

// The rows of the block take the place of those that were read in it again. Where they would say something else there,
// as what a class held does in a function, the new ones stay. A type of another kind has the same members.
void KeepBlock(const std::vector<Node*>& block, std::vector<Node*> again, Node* old, Node* made) {
  if (again.empty()) return;
  const auto isTyped = [](const Node* each) { return HoldsSourceLines(each) && !each->HasChildren(); };
  if (std::ranges::all_of(block, isTyped)) return;  // the new ones may have better rows
  const NodeRef before = again.front()->PrevSibling(), parent = again.front()->Parent();
  const int language = GetNodeLanguage(made);
  const auto said = [&] { return TokensOf(WrittenBy(made, made), language).code; };
  const std::vector<std::string> wanted = said();
  // Below a line that stands as it was typed a member or a column writes something else.
  const bool isType = HoldsSourceLines(old) || (IsClassNode(old) && IsClassNode(made));
  if (isType) KeepConstructors(old, made->title);
  MoveNodes(block, Place::Before, again.front());
  MoveNodes(again, Place::LastChild, old);  // which is emptied in the end
  if (said() == wanted || isType) return EraseNodes(again);
  MoveNodes(again, before ? Place::After : Place::FirstChild, before ? before.Get() : parent.Get());
  MoveNodes(block, Place::LastChild, old);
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

// Behind the remarks and marks above it.
Node* FirstStatement(Node* first, const Node* last) {
  while ((IsCommentLikeNode(first) || IsDecorator(first)) && first != last) first = first->NextSibling();
  return first;
}

// The row of the source with the rows of the block in it. Null: it has no place for them, or leaves something open.
Node* Read(const RowSource& source, const RowSource& was, Node* row, const std::vector<Node*>& block) {
  const std::string before = KeepLineMarkWords(source.head), lines = KeepLineMarkWords(source.lines),
                    all = before + lines + KeepLineMarkWords(source.tail);
  const int language = LanguageOfLine({Place::Before, row});
  const std::string former = was.above + was.All();                      // "For j" may end with "Next j, i"
  const bool isLabel = IsLabel(all, language) && before.ends_with(':');  // which has no end
  if (!isLabel && SourceText(language, all).StaysOpen() && !SourceText(language, former).StaysOpen()) return nullptr;
  SourceReader reader({Place::Before, row});
  IsBranchWord(FirstWordOf(all), language) ? void(reader.Type(all)) : reader.Read(all);  // "rescue" alone opens none
  const std::vector<Node*> again = reader.RowsOf(before.size(), before.size() + lines.size());
  Node* const made = FirstStatement(reader.First(), reader.Last());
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

// A line that may be a slip stays as it was typed, with all that belongs to it and the marks above it.
Node* KeepAsTyped(std::string text, const RowSource& source, Node* row, const std::vector<Node*>& block) {
  const bool hasBlock = !block.empty() && !source.saysLines;
  KeepElements(row);
  text += hasBlock ? source.head : source.All();
  Node* const made = KeepVerbatim({Place::Before, row}, text);
  if (hasBlock) {
    EndVerbatim(made, Trim(source.tail));
    MoveNodes(block, Place::LastChild, made);
  }
  return made;
}

// --- The rows that no source of the row can hold any more

enum class Goes : uint8_t {
  Below,       // the new row
  Behind,      // it
  IntoRemark,  // behind it
  Away,        // the line says it again, or it was the value that the line replaces
};

// Where the block goes when nothing of the old row belongs to the new one.
Goes PlaceOfBlock(const Node* row, Node* made, std::string_view line, const std::vector<Node*>& block) {
  const int language = GetNodeLanguage(row);
  const bool lacksEnd = HoldsNames(row) && !OpenBrackets(TokensOf(line, language).code).empty();      // "a = { ...b"
  if (lacksEnd || std::ranges::count(line, '}') > std::ranges::count(line, '{')) return Goes::Below;  // a slip
  Node* const first = FirstLineOf(made);
  const size_t said = SiblingsFrom(first).size();
  if (IsLabel(line, language) && said > 0 && said < block.size()) return Goes::Below;  // "case 1: i++;"
  const bool hasMore = block.size() > 1 && IsBlockWord(FirstWordOf(line), language),   // than "if (a) return;" says
      saysBlock = (first && !IsEmptyPlaceholderNode(first) && !hasMore) || HoldsBody(line, language);
  if (IsDataNode(row) || HoldsNames(row) || (saysBlock && !IsForeignPartNode(row))) return Goes::Away;
  const bool mayStandBehind = !IsDeclaredBelow(row->Parent()) || IsMarkupLanguage(language) ||  // statements run there
                              HasWord(" #elif #else #if #ifdef #ifndef #region namespace ", FirstWordOf(row));
  return mayStandBehind ? Goes::Behind : Goes::IntoRemark;
}

// Makes the row of the line alone, and puts the block where it belongs then.
Node* EnterAlone(Node* row, const std::string& line, std::string_view above, uint32_t signs, std::vector<Node*> block) {
  const NodeRef before = row->PrevSibling();
  const EnteredLine alone = EnterSourceLine({Place::Before, row}, std::string(above) + line, signs);
  Node *const last = row->PrevSibling(), *const end = LastBranchOf(row);
  Node* const made = FirstStatement(before ? before->NextSibling() : row->Parent()->FirstChild(), last);
  row->awaits = made->awaits;
  const Goes place = alone.opensBlock ? Goes::Below : PlaceOfBlock(row, made, line, block);
  if (place == Goes::IntoRemark && IsLeafNode(made)) block = SiblingsFrom(row->FirstChild());  // "int size;" takes none
  if (place == Goes::Below && IsClassNode(made)) KeepConstructors(row, made->title);
  if (place == Goes::Below) MoveNodes(block, Place::LastChild, alone.opensBlock ? alone.node : made);
  if (place == Goes::Behind) MoveNodes(block, Place::After, end == row ? last : end);
  if (place == Goes::IntoRemark && !block.empty())
    MoveNodes(block, Place::LastChild,
              CreateNode(Place::After, end == row ? last : end, "_note ()", CommentedOutToday()));
  const bool saysBranches = last != made && IsBranchWord(FirstWordOf(last), GetNodeLanguage(row));
  if (saysBranches && end != row) EraseRows(row->NextSibling(), end);  // "if (a) b(); else c();"
  return made;
}

// --- The new row: read with its block, else a slip that stands as it was typed, else made of the line alone

// "<obok>Emma</book>" over "<book>Emma</book>" begins no element, and "<>Emma</book>" says words.
bool IsMistypedElement(std::string_view line, Node* row) {
  const int language = GetNodeLanguage(row);
  if (!IsMarkupLanguage(language) || FirstLineOf(row)) return false;
  const std::string whole(Trim(WrittenBy(row, row)));
  const bool isSame = EndOfMistyped(line, whole) == whole.size() && MissingEndTags(whole, language).empty();
  const SourceText now(language, line);
  return isSame && (!MissingEndTags(line, language).empty() || now.Count() > SourceText(language, whole).Count() ||
                    (now.Count() > 0 && now.Lines()[0].isKept));
}

// "half () !" above "x (out)": the source of that says it, too, but for its note.
void DropValueOf(Node* row) {
  for (Node *value = BesideValue({Place::Before, row}).anchor, *next; value != row; value = next) {
    next = value->NextSibling();
    if (IsCommentLikeNode(value)) continue;
    const std::string note = GetNodeBodyText(value);
    if (!Trim(note).empty() && !value->rec.name.starts_with("<<"))  // not the text of "<<END"
      CreateNode(Place::Before, value, "_ ()", std::string(kHeadBodySeparator).append(note));
    EraseNode(value);
  }
}

// Makes the new row before the old one, with the block of that. Its signs are those that the user chose.
Node* Enter(Node* row, std::string_view typed, uint32_t signs) {
  if (IsMistypedElement(typed, row)) return KeepVerbatim({Place::Before, row}, std::string(typed));
  const int language = GetNodeLanguage(row);
  const std::vector<Node*> block = SiblingsFrom(FirstLineOf(row));
  const RowSource was = SourceOf(row, block);
  if (!IsCommentLikeNode(row) && !typed.starts_with('.')) DropValueOf(row);  // ".sort()" goes on with it
  const bool isMark = AreMarks(std::string(typed), language);                // which stand above the old line
  const std::string line = isMark ? was.head : WithRestOfRoutine(std::string(typed), was.head, row),
                    above = isMark                         ? WithMarks(was.above, typed, language)
                            : line.starts_with("template") ? ""
                                                           : was.above,
                    ended = WithEndSign(line, language, MissingEndOfHead(line, {Place::Before, row}));
  const bool goesOn = ended.ends_with('\\') || (IsBasicLanguage(language) && ended.ends_with(" _")),
             isInLine = goesOn && !Contains(Trim(was.head), "\n");  // "x = 1 + \", whose row writes one
  LineOver newLine{std::string(TrimRight(ended.substr(0, ended.size() - isInLine))), language,
                   IsDeclaredBelow(row->Parent())};
  if (isInLine) newLine.isUnfinished = true, newLine.opensNothing = false;
  const bool isEntry = HoldsNames(row->Parent()) && line.ends_with(','), isColumn = language == kSQL && IsLeafNode(row),
             isOneLine = newLine.open.empty() && !Contains(Trim(was.All()), "\n"),
             saysAll = isOneLine && (isEntry || isColumn);  // "a: 1," and "size INTEGER"
  const NewSource now = saysAll ? NewSource() : SourceWith(was, newLine);
  Node* made = nullptr;
  for (auto way = now.ways.begin(); way != now.ways.end() && !made && now.slip != Slip::Sure; ++way)
    made = Read({above + way->head, way->lines, way->tail}, was, row, block);
  if (made) {
    const std::string text = GetNodeHeadText(made);
    const std::string last = newLine.open.empty() ? "{" : newLine.open.substr(newLine.open.size() - 1);
    const bool isOpen = !Contains(text, last) || text.ends_with(last);  // not "f () // () => {}" and "f () // [ 1, ]"
    if (block.empty() && isOpen) AwaitAsBehind(row, ended);             // the next line stands in it
  } else if (now.slip != Slip::No) {
    return KeepAsTyped(above, now.ways[0], row, block);
  } else {
    made = EnterAlone(row, ended, above, signs, block);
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

// The rows of marks before this one, "@Test ()", that the typed ones say anew. None where they say the row itself.
std::vector<Node*> MarksSaidAgain(Node* row, std::string_view typed) {
  std::vector<Node*> said;
  std::vector<std::string> marks;
  for (Node* each = row->PrevSibling(); IsDecorator(each); each = each->PrevSibling()) said.insert(said.begin(), each);
  for (Node* each : said) marks.emplace_back(Trim(WrittenBy(each, each)));
  const bool isItself = IsDecorator(row) && !SaidAgain({std::string(Trim(WrittenBy(row, row)))}, typed).empty();
  const std::vector<size_t> places = isItself ? std::vector<size_t>() : SaidAgain(marks, typed);
  for (size_t i = 0; i < places.size(); ++i) said[i] = said[places[i]];
  said.resize(places.size());
  return said;
}

void CorrectLine(Node* row, std::string_view line, uint32_t signs, std::string_view newNote) {
  const int language = LanguageOfLine({Place::Before, row});
  std::string below(line);
  EnterSourceLine({Place::Before, row}, TakeRemarksAbove(below, language));
  const std::string marks = TakeMarksAbove(below, language);  // "@Test" above the line
  const bool isMark = IsMark(below, language);
  if (!marks.empty() && !isMark) {
    CorrectRow(row, below, signs, newNote);
    return CorrectRow(row, TrimRight(marks), row->rec.signs);
  }
  line = below = marks + below;
  for (Node* above : isMark ? MarksSaidAgain(row, line) : std::vector<Node*>()) {
    if (marks.empty()) return CorrectRow(above, line, above->rec.signs);
    EraseNode(above);
  }
  const bool isCall = GoesOnWithCall(row) && !row->HasChildren() && line.starts_with(row->rec.name.substr(0, 1));
  if (isCall && OpenBrackets(TokensOf(line, language).code).empty())  // of a chain: ".sort()"
    return SetNodeTitle(row, std::string(line.substr(0, line.find_last_not_of("; ") + 1)) + " (in)");
  const uint32_t had = row->rec.signs, beside = SignsBesideLine(row) & signs;
  const bool isRemark = IsCommentLikeNode(row) && !Contains(row->text, kLineMark);  // the line takes its place
  const bool hasNote = !HoldsSourceLines(row) && !OpensPhp(row) && !isRemark;
  const std::string note(newNote.empty() && hasNote ? GetNodeBodyText(row) : newNote);
  const size_t rest = row->text.find(kLineMark);
  const bool opensRemark = IsCommentLikeNode(row) && TokensOf(line, language).isOpen;  // "/*" over its first line
  if (opensRemark && rest != std::string::npos)
    return SetNodeBody(row, std::string(Trim(TextOfComment(line, language))) + row->text.substr(rest));
  const std::string& quotes = row->rec.name;  // of a text over several lines, of which this is the first one
  const bool opensText =
      IsPythonLanguage(language) && (quotes == "\"\"\"" || quotes == "'''") && line.rfind(quotes) == 0;
  if (opensText && rest != std::string::npos)
    return SetNodeBody(row, std::string(line.substr(quotes.size())) + row->text.substr(rest));
  const bool isLoop = row->rec.name == "do" && line.ends_with(';') && !line.starts_with('}');
  if (const std::string test = PostTestOf((isLoop ? "} " : "") + std::string(line), language); !test.empty())
    return SetNodeHead(row, row->rec.name == "do" ? test : std::string(SplitAt(test, " ").after));
  Node* const first = OpensPhp(row) && line.starts_with("<?php") ? FirstLineOf(row) : nullptr;
  if (first && !line.ends_with("?>")) {  // "<?php declare(strict_types=1);" says a line before those that stand there
    const std::string said(Trim(line.substr(5)));
    return said.empty() ? void() : void(EnterNextLines({Place::Before, first}, said));
  }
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

// "all.forEach(a =>" lacks its "{", and the other lines of the row are the block of the right one.
std::string WithLinesOfBlock(Node* row, std::string_view line, int language) {
  const std::vector<Node*> block = SiblingsFrom(FirstLineOf(row));
  const std::string source = block.empty() ? SourceOf(row, block).All() : "";
  const TextPair lines = SplitAt(source, "\n");
  const std::string now = std::string(line) + "\n" + std::string(lines.after);
  const auto matches = [&](const std::string& text) {
    const std::vector<std::string> code = TokensOf(text, language).code;
    return MatchesBrackets(code) && OpenBrackets(code).empty();
  };
  return lines.found && line.ends_with('{') && !matches(source) && matches(now) ? now : std::string(line);
}

}  // namespace

std::string WithRestOfRoutine(const std::string& line, const std::string& head, const Node* row) {
  const int language = GetNodeLanguage(row);
  const size_t last = head.rfind(")."), call = last == head.npos ? head.rfind('.', head.find('(')) : last + 1;
  const bool isLastCall = line.starts_with('.') && OpensFunctionValue(line) && OpensFunctionValue(head);
  if (isLastCall && call != head.npos) return head.substr(0, call) + line;  // ".then(b => {" over "f(1).then(a => {"
  const std::string& name = row->rec.name;
  const size_t at = head.find(name + "(");
  const bool isDeclared = IsFuncOrVirtualNode(row) && !HoldsSourceLines(row) && IsDeclaredBelow(row->Parent());
  if (!isDeclared || at == head.npos) return line;
  const size_t initializers = IsConstructorNode(row) && !Contains(line, " : ") ? head.find(" : ") : head.npos;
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

void CorrectRow(Node* row, std::string_view typed, uint32_t signs, std::string_view note) {
  const int language = LanguageOfLine({Place::Before, row});
  const std::string line = WithLinesOfBlock(row, typed, language);
  CorrectLine(row, line, signs, note);
}

void TakePlaceOf(Node* old, Node* made) {
  const KeptElsewhere isKept;  // a copy was made, or the line says all of it
  KeepSaid(old, made);
  EraseNodes(SiblingsFrom(old->FirstChild()));
  MoveNodes(SiblingsFrom(made->FirstChild()), Place::LastChild, old);
  SetNodeTitle(old, made->title);
  SetNodeText(old, made->text);
  MoveNodes({old}, Place::After, made);
  EraseNode(made);
}
