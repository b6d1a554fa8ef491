#include "entry/retyped/corrected_row.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/same_source.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/comments.h"
#include "editing/edit.h"
#include "entry/lines/readers.h"
#include "entry/lines/source_lines.h"
#include "entry/lines/source_text.h"
#include "entry/retyped/meant_line.h"
#include "entry/retyped/retyped_line.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/verbatim.h"
#include "entry/typed/source_line_entry.h"
#include "entry/words/block_heads.h"
#include "entry/words/entry_state.h"
#include "entry/words/line_place.h"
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
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

// The new row is made in one of two ways, which Enter chooses:
//   KeepAsTyped  the line may be a slip, and stands as it was typed around the same block
//   EnterAlone   it is read without the block, and PlaceOfBlock says where that goes

namespace {

// --- The source of the row

// What stands before the lines of the row's block, what ends it, and "@Test" above its line.
struct RowSource {
  std::string head, tail, above;
  bool hasBlock = false;
};
RowSource SourceOf(Node* row, const std::vector<Node*>& block) {
  const std::string note = row->text;
  if (!HoldsSourceLines(row) && !IsMarkupLanguage(GetNodeLanguage(row))) SetNodeBody(row, {});  // which is a remark
  const std::optional<Frame> before = block.empty() ? std::nullopt : FrameOf(row, row, {Place::Before, block[0]}),
                             behind = before ? FrameOf(row) : std::nullopt;
  RowSource source{.head = behind ? std::string(TrimRight(before->head)) : WrittenBy(row, row),
                   .hasBlock = behind.has_value()};
  SetNodeText(row, note);
  if (behind) source.tail = behind->tail.substr(behind->tail.starts_with(';'));  // a line of a list has none
  source.above = TakeMarksAbove(source.head, GetNodeLanguage(row));
  return source;
}

// "show(1)", "return;" and "while a", but not "functon show(a)"
bool StandsAlone(const std::string& line, int language, bool isDeclared) {
  const std::vector<std::string> code = TokensOf(line, language).code;
  const bool isCall = code.size() < 2 || (!IsPartOfName(code[1][0]) && OpenBrackets(code).empty());
  return isCall || code[0] == "#" || HasWord(" ; } ", code.back()) || SourceText(language, line).Count() > 1 ||
         HasBlocksWithoutBraces(language) || (IsBasicLanguage(language) && !isDeclared) || OpensBlock(code, language);
}

// Whether nobody means the line so: it lacks what the former one had, or what stands below or behind that.
bool IsSlip(const std::string& line, const RowSource& was, int language, bool isDeclared) {
  const TextPair former = SplitAt(Trim(was.head), "\n");
  const bool isKept = SourceText(language, line).Lines().back().isKept,
             hasMore = !Contains(line, "\n") && (former.found || was.hasBlock);
  if (IsMarkupLanguage(language)) return hasMore && isKept && Contains(line, "<") && !Contains(line, "</");
  const std::string word(FirstWordOf(line)), meant(FirstWordOf(former.before));
  const std::vector<std::string> code = TokensOf(line, language).code;
  const bool isWhole = line.ends_with(';') && !former.before.ends_with(';');  // "firstn = 5;" over "first() {"
  const bool lacksDo = !code.empty() && code.back() == "|" && !OpensBlock(code, language);  // "all.each |one|"
  const bool wasSlip = !MatchesBrackets(TokensOf(former.before, language).code);            // "main()" over "main)"
  if (lacksDo || !MatchesBrackets(code) || (!wasSlip && !isWhole && word != meant && IsSlipOf(word, meant)))
    return true;
  const bool lacksEnd = SourceText(language, line).StaysOpen() && !SourceText(language, former.before).StaysOpen();
  const bool tearsEnd = std::ranges::any_of(was.tail, IsPartOfName) &&  // "f(function () {" above "}, $a;"
                        !OpenBehind(line + was.tail, language).empty();
  if ((lacksEnd || tearsEnd) && IsSlipOf(line, former.before)) return true;
  return hasMore && (isKept || !StandsAlone(line, language, isDeclared));
}

// --- The rows that stay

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

// A line that may be a slip stays as it was typed, with all that belongs to it and the marks above it.
Node* KeepAsTyped(const std::string& line, const RowSource& was, Node* row, const std::vector<Node*>& block) {
  const bool saysAll = line.ends_with('}') && OpenBehind(line, GetNodeLanguage(row)).empty();
  if (saysAll && !block.empty()) {  // "fi (a) { b(); }"
    const auto isSaid = [&](const Node* each) { return Contains(line, each->rec.name); };
    if (!std::ranges::all_of(block, isSaid)) MoveNodes(block, Place::After, LastBranchOf(row));
    return KeepVerbatim({Place::Before, row}, was.above + line);
  }
  const TextPair former = Contains(line, "\n") ? TextPair{line} : SplitAt(Trim(was.head), "\n");  // it says all of them
  const bool lacksBrace = !former.found && former.before.ends_with('{') && !line.ends_with('{');
  KeepElements(row);
  std::string text = was.above + line + (lacksBrace ? " {" : former.found ? "\n" : "");
  text += former.after;
  Node* const made = KeepVerbatim({Place::Before, row}, text);
  if (!block.empty()) {
    EndVerbatim(made, Trim(was.tail));
    MoveNodes(block, Place::LastChild, made);
  }
  return made;
}

// --- The rows that no source of the row can hold any more

// The block stands behind the new row when nothing of the old one belongs to that, or in a remark there.
void PutBehind(Node* row, const Node* made, std::string_view line, std::vector<Node*> block) {
  if (row->rec.name.ends_with('{')) {  // a slip had put them there, but for what the line says
    std::erase_if(block, [&](const Node* each) { return Contains(line, each->rec.name); });
    return void(MoveNodes(block, Place::After, LastBranchOf(row)));
  }
  const int language = GetNodeLanguage(row);
  Node* const first = FirstLineOf(made);
  const bool hasMore = block.size() > 1 && IsBlockWord(FirstWordOf(line), language),  // than "if (a) return;" says
      saysBlock = (first && !IsEmptyPlaceholderNode(first) && !hasMore) || HoldsBody(line, language);
  const bool isValue = IsDataNode(row) || HoldsNames(row);  // which the line replaces
  if (isValue || (saysBlock && !IsForeignPartNode(row))) return;
  const bool mayStandBehind = !IsDeclaredBelow(row->Parent()) || IsMarkupLanguage(language) ||  // statements run there
                              HasWord(" #elif #else #if #ifdef #ifndef #region namespace ", FirstWordOf(row));
  LinePlace behind{Place::After, LastBranchOf(row)};
  if (!mayStandBehind && IsLeafNode(made)) block = SiblingsFrom(row->FirstChild());  // "int size;" takes none
  if (!mayStandBehind && !block.empty())
    behind = {Place::LastChild, CreateNode(Place::After, behind.anchor, "_note ()", CommentedOutToday())};
  MoveNodes(block, behind.place, behind.anchor);
}

// Makes the row of the line alone, and puts the block where it belongs then.
Node* EnterAlone(Node* row, const std::string& line, std::string_view above, uint32_t signs,
                 const std::vector<Node*>& block) {
  const NodeRef before = row->PrevSibling();
  const EnteredLine alone = EnterSourceLine({Place::Before, row}, std::string(above) + line, signs);
  if (row->PrevSibling() == before) KeepVerbatim({Place::Before, row}, line);  // "}" makes no row
  Node *const last = row->PrevSibling(), *const end = LastBranchOf(row);
  Node* const made = FirstStatement(before ? before->NextSibling() : row->Parent()->FirstChild(), last);
  row->awaits = made->awaits;
  if (alone.opensBlock || SourceText(GetNodeLanguage(row), line).StaysOpen()) {
    KeepConstructors(row, made->title);
    MoveNodes(block, Place::LastChild, alone.opensBlock ? alone.node : made);
  } else {
    PutBehind(row, made, line, block);
  }
  const bool saysBranches = last != made && IsBranchWord(FirstWordOf(last), GetNodeLanguage(row));
  if (saysBranches && end != row) EraseRows(row->NextSibling(), end);  // "if (a) b(); else c();"
  return made;
}

// --- The new row: a slip that stands as it was typed, else made of the line alone

// "<obok>Emma</book>" over "<book>Emma</book>" begins no element, and "<>Emma</book>" says words.
bool IsMistypedElement(std::string_view line, Node* row) {
  const int language = GetNodeLanguage(row);
  if (!IsMarkupLanguage(language) || FirstLineOf(row)) return false;
  const std::string whole(Trim(WrittenBy(row, row)));
  return IsSlipOf(line, whole) && SourceText(language, line).Count() > SourceText(language, whole).Count();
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
  RowSource was = SourceOf(row, block);
  if (!IsCommentLikeNode(row) && !typed.starts_with('.')) DropValueOf(row);  // ".sort()" goes on with it
  const bool isMark = AreMarks(std::string(typed), language);                // which stand above the old line
  std::string former(SplitAt(Trim(was.head), "\n").before);
  if (former.ends_with(';')) former.pop_back();  // which nobody typed
  const std::string line = isMark ? was.head : Retyped{typed}.Over({.text = former}, row),
                    ended = WithEndSign(line, language, MissingEndOfHead(line, {Place::Before, row}));
  if (isMark) was.above = WithMarks(was.above, typed);
  if (line.starts_with("template")) was.above.clear();
  const std::string_view head =
      TrimRight(std::string_view(ended).substr(0, ended.size() - 2 * size_t(ended.ends_with("{}"))));
  if (!block.empty() && head.size() < ended.size() && !Contains("=(,:[", head.substr(head.size() - 1)))
    return Enter(row, std::string(head) + " {", signs);  // a row shows its block so
  const bool opensList = HoldsNames(row) && OpensBlock(TokensOf(ended, language).code, language);
  if (!isMark && (opensList || IsSlip(ended, was, language, IsDeclaredBelow(row->Parent()))))
    return KeepAsTyped(ended, was, row, block);
  Node* const made = EnterAlone(row, ended, was.above, signs, block);
  if (IsMarkupLanguage(language) && (IsTextBlockNode(made) || IsCommentNode(made))) {
    std::vector<Node*> said = SiblingsFrom(row->FirstChild());
    said.resize(said.size() - SiblingsFrom(FirstLineOf(row)).size());
    MoveNodes(said, Place::FirstChild, made);
  }
  return made;
}

// "} else {" that stands as it was typed ends the block of a row only where that does so, too.
bool IsEndedBehind(const Node* row) {
  return HoldsSourceLines(row->NextSibling()) && IsBranchOf(row->NextSibling(), row);
}

}  // namespace

Node* MarkSaidAgain(Node* row, std::string_view line) {
  if (!IsMark(line, GetNodeLanguage(row))) return nullptr;
  const auto textOf = [](Node* mark) { return std::string(Trim(WrittenBy(mark, mark))); };
  const std::string own(SplitAt(textOf(row), "\n").before);
  if (IsSlipOf(own, line) || !SaidAgain({own}, line).empty()) return nullptr;  // the row itself
  std::vector<Node*> above;
  for (Node* each = row->PrevSibling(); IsDecorator(each); each = each->PrevSibling())
    above.insert(above.begin(), each);
  std::vector<std::string> marks;
  for (Node* each : above) marks.push_back(textOf(each));
  const std::vector<size_t> said = SaidAgain(marks, line);
  return said.empty() ? nullptr : above[said[0]];
}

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

void CorrectRow(Node* row, std::string_view line, uint32_t signs, std::string_view newNote) {
  const int language = LanguageOfLine({Place::Before, row});
  std::string below(line);
  EnterSourceLine({Place::Before, row}, TakeRemarksAbove(below, language));
  line = below = std::string(Trim(below));
  const uint32_t had = row->rec.signs, beside = SignsBesideLine(row) & signs;
  const bool isRemark = IsCommentLikeNode(row) && !Contains(row->text, kLineMark);  // the line takes its place
  const bool hasNote = !HoldsSourceLines(row) && !OpensPhp(row) && !isRemark;
  const std::string note(newNote.empty() && hasNote ? GetNodeBodyText(row) : newNote);
  const size_t rest = row->text.find(kLineMark);
  const bool opensRemark = IsCommentLikeNode(row) && TokensOf(line, language).isOpen;  // "/*" over its first line
  if (opensRemark && rest != std::string::npos)
    return SetNodeBody(row, std::string(Trim(TextOfComment(line, language))) + row->text.substr(rest));
  const bool isLoop = row->rec.name == "do" && line.ends_with(';') && !line.starts_with('}');
  if (const std::string test = PostTestOf((isLoop ? "} " : "") + std::string(line), language); !test.empty())
    return SetNodeHead(row, row->rec.name == "do" ? test : std::string(SplitAt(test, " ").after));
  if (IsPhpLanguage(language) && !HoldsSourceLines(row)) line = below = InBraces(below);
  if (line.starts_with('}') && IsBranchWord(FirstWordOf(line), language)) line = TrimLeft(line.substr(1));
  const bool isEndedBehind = HoldsSourceLines(row) && IsEndedBehind(row);
  TakePlaceOf(row, Enter(row, line, signs & ~had));
  if (isEndedBehind && IsEndedBehind(row)) MakeVerbatim(row);
  SetNodeSigns(row, GetItemDlgSignSuffix(row->rec.signs | beside));
  const bool isWholeElement = IsMarkupLanguage(language) && !AwaitsLines(row);  // which has its own words
  const bool hasRemark = HoldsSourceLines(row) && (!TokensOf(line, language).comment.empty() || Contains(line, note));
  if (!isWholeElement && !hasRemark) KeepNote(row, note);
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
