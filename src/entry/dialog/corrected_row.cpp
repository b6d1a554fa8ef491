#include "entry/dialog/corrected_row.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/block_words.h"
#include "base/languages.h"
#include "base/line_marks.h"
#include "base/modifiers.h"
#include "base/source_scanner.h"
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
#include "entry/words/node_titles.h"
#include "entry/words/typed_words.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "outline/title.h"
#include "srcgen/source_lines.h"

namespace {

// Whether the head of the row says this child: an argument, a base, what it throws, an attribute.
bool IsSaidByHead(const Node* child) {
  if (IsMarkupLanguage(GetNodeLanguage(child))) return IsLeafNode(child);
  if (!IsClassNode(child) || IsThrowsClassNode(child)) return IsArgumentNode(child) || IsThrowsClassNode(child);
  return IsClassNode(child->Parent()) && !child->HasChildren() && !IsInnerTypeNode(child);
}

std::vector<Node*> RowsInBlock(Node* row) {
  std::vector<Node*> rows;
  for (Node* child = row->FirstChild(); child; child = child->NextSibling())
    if (!IsSaidByHead(child)) rows.push_back(child);
  return rows;
}

// The source of a row: the marks above its line, "@Test", and the line with all that stands behind it.
struct RowSource {
  std::string above, text;
  size_t lines = 0, tail = 0;  // where those of its block begin and end
};

// "@Test(a = 1)", "@A @B // why", "[Fact]", "template <class T>"
bool IsMark(std::string_view line, int language) {
  line = Trim(line.substr(0, FindFirstComment(line, language)));
  if (line.starts_with("template")) return line.ends_with('>');
  if (line.starts_with('[')) return line.ends_with(']');
  const bool isMark = line.starts_with('@');
  while (line.starts_with('@')) {
    const size_t name = std::min(line.find_first_of(" ("), line.size());
    line = TrimLeft(line.substr(line.substr(name).starts_with('(') ? BehindBracket(line, name) : name));
  }
  return isMark && line.empty();
}

// Takes off the lines of marks that stand above the one of the row.
std::string TakeMarksAbove(std::string& text, int language) {
  std::string above;
  text = TrimLeft(text);
  while (IsMark(std::string_view(text).substr(0, text.find('\n')), language)) {
    const size_t next = text.find_first_not_of(" \t\n", text.find('\n'));
    if (next >= text.size()) break;
    above += text.substr(0, next);
    text.erase(0, next);
  }
  return above;
}

RowSource SourceOf(Node* row, const std::vector<Node*>& block) {
  const std::string note = row->text;
  if (!HoldsSourceLines(row)) SetNodeBody(row, {});  // which is a remark
  RowSource source{.text = WrittenBy(row, row)};
  // An empty routine of Basic has its end, and not every head would bring that again.
  const bool hasEnd = !block.empty() || (IsBasicLanguage(GetNodeLanguage(row)) && Contains(Trim(source.text), "\n"));
  const std::optional<Frame> behind = hasEnd ? FrameOf(row) : std::nullopt;
  const std::optional<Frame> before = block.empty() ? behind : FrameOf(row, row, {Place::Before, block[0]});
  const size_t size = source.text.size(), head = before ? TrimRight(before->head).size() : size;
  if (behind && size >= head + behind->tail.size()) source.lines = head, source.tail = size - behind->tail.size();
  SetNodeText(row, note);
  source.above = TakeMarksAbove(source.text, GetNodeLanguage(row));
  const size_t removed = size - source.text.size();
  source.lines -= std::min(source.lines, removed);
  source.tail -= std::min(source.tail, removed);
  return source;
}

// The marks with the typed one in place of that which begins as it does, or else of the last.
std::string WithMark(std::string_view above, std::string_view mark) {
  if (above.empty()) return std::string(mark) + "\n";
  std::vector<std::string> marks = Lines(TrimRight(above));
  const std::string_view name = mark.substr(0, mark.find_first_of("(<]"));
  auto same = std::ranges::find_if(marks, [&](const auto& each) { return TrimLeft(each).starts_with(name); });
  if (same == marks.end()) --same;
  *same = mark;
  return Join(marks, "\n") + "\n";
}

// --- The line in its place

// The source around the lines of the block.
struct NewSource {
  std::string before, lines, behind;
};

// Where the block of a line stands that shows it as empty braces: "list.map(a => {}).join()".
size_t FindFoldedBlock(std::string_view line, int language) {
  size_t block = line.npos, brace = line.npos;
  for (const SourceToken& token : ScanSource(line, language)) {
    if (line[token.begin] == '}' && brace != line.npos) block = token.begin;
    brace = line[token.begin] == '{' ? token.begin : line.npos;
  }
  const size_t body = TextUpToBody(line).size();
  return body > 0 && TrimLeft(line.substr(body)).starts_with('}') ? body : block;
}

// Up to where the source says what the typed line says anew: behind it the same brackets are open. 0: nowhere.
size_t FindEndOfHead(const RowSource& was, const std::vector<std::string>& typed, int language) {
  const auto isBracket = [](std::string_view token) { return token.size() == 1 && Contains("()[]{}", token); };
  const std::string open = OpenBrackets(typed);
  const bool isLabel = HasWord(" case default ", FirstWordOf(was.text));  // no bracket below "case 1:" is its own
  if (open.empty() || isLabel) return was.lines;
  const ptrdiff_t wanted = std::ranges::count_if(typed, isBracket);
  std::vector<std::string> brackets;
  size_t end = 0;
  ptrdiff_t nearest = ptrdiff_t(was.text.size());
  for (const SourceToken& token : ScanSource(was.text, language)) {
    const std::string sign = was.text.substr(token.begin, token.end - token.begin);
    if (end > 0 && token.begin >= was.lines) break;
    if (token.isComment || !isBracket(sign)) continue;
    brackets.push_back(sign);
    const ptrdiff_t distance = std::abs(ptrdiff_t(brackets.size()) - wanted);
    if (distance < nearest && OpenBrackets(brackets) == open) nearest = distance, end = token.end;
  }
  return end;
}

// "if (a) return {" as the program writes it: "if (a) { return {".
std::string WithBracesInside(std::string_view line, int language) {
  std::string text;
  std::vector<std::string> code;
  size_t from = 0;
  for (const SourceToken& token : ScanSource(line, language)) {
    const std::string sign(line.substr(token.begin, token.end - token.begin));
    if (!token.isComment && !HasWord(" { ; if ", sign) && AwaitsStatement(code, language)) {
      text.append(line.substr(from, token.begin - from)).append("{ ");
      from = token.begin;
      code.clear();
    }
    if (!token.isComment) code.push_back(sign);
  }
  return text.append(line.substr(from));
}

// "Next", "End Sub"; nothing for "Case 1", which ends with the next one.
std::string EndOfBasic(std::string_view head) {
  const std::string word = FirstWordOf(BehindModifiers(head, kBasic));
  const BlockWord* const row = FindBlockWord(word, kBasic);
  if (row && !row->end.empty()) return std::string(row->end);
  const std::string begin = row && !row->goesOnWith.empty() ? FirstWordOf(row->goesOnWith) : word;  // "if" of "else"
  return begin == "case" ? "" : "End " + begin;
}

// A head without what stands behind its brace: "a = {" of "a = { b: 1,".
std::string_view UpToBrace(std::string_view line, int language) {
  std::vector<size_t> open;
  for (const SourceToken& token : ScanSource(line, language)) {
    const char sign = token.isComment || token.end > token.begin + 1 ? ' ' : line[token.begin];
    if (Contains("([{", {&sign, 1})) open.push_back(token.end);
    if (Contains(")]}", {&sign, 1}) && !open.empty()) open.pop_back();
  }
  return !open.empty() && line[open.back() - 1] == '{' ? line.substr(0, open.back()) : line;
}

// What the block ends with that the line opens; nothing where it opens none.
std::optional<std::string> EndOfOpened(std::string_view line, int language) {
  if (IsCOrCppLanguage(language) && line.starts_with("#if")) return "#endif";
  line = UpToBrace(line, language);
  const std::string tags = IsMarkupLanguage(language) ? MissingEndTags(line, language) : "";
  const std::vector<std::string> code = TokensOf(line, language).code;
  const bool isOpen = OpensBlock(code, language) || (kHasBraces(language) && !OpenBrackets(code).empty());
  if (tags.empty() && !isOpen) return std::nullopt;
  return IsBasicLanguage(language) ? EndOfBasic(line) : tags + EndOfBlock(code, language);
}

// The typed line as a head, with the sign that it lacks: "bool empty() const", "if (a)". Nothing where it is none.
std::optional<std::string> HeadOfBlock(const RowSource& was, std::string_view line, Node* row) {
  const LinePlace at{Place::Before, row};
  const int language = LanguageOfLine(at);
  const std::string former = was.text.substr(0, was.lines);
  const std::vector<std::string> code = TokensOf(line, language).code, old = TokensOf(former, language).code;
  if (code.empty() || old.empty()) return std::nullopt;
  std::string head = WithEndSign(line, language, MissingEndOfHead(line, at));
  if (EndOfOpened(head, language)) return AllowsSingleStatement(language) ? WithBracesInside(head, language) : head;
  const bool isLabel = code.back() == ":" && old.back() == ":";  // "case 2:" and "default:"
  const bool isWhole = HasWord(" ; } ", code.back()),
             isAlike = code[0] == old[0] || isLabel || HoldsWord(line, row->rec.name);
  if (!OpensBlock(old, language))
    return isAlike && !isWhole ? std::optional(head) : std::nullopt;  // "Set(v As Integer)"
  const bool declares = IsDeclaredBelow(row->Parent()) && !IsCalledAtTop(line, OwnerOfLines(row->Parent()), language);
  const bool isHead =
      declares || AwaitsStatement(code, language) || NeedsBlock(line, language) ||
      (isAlike && kTypesFirst(language) &&
       !HasWord(" = ", old[old.size() - std::min<size_t>(old.size(), 2)]));  // "int twice(int n)" in a function
  if (old.back() != "{" || isWhole || !isHead) return std::nullopt;
  return WithEndSign(line, language, " {");
}

// Whether the line is a mark, and the row what marks stand above: a type, a routine, a field.
bool TakesMark(const RowSource& was, std::string_view line, Node* row) {
  const int language = LanguageOfLine({Place::Before, row});
  if (!IsMark(line, language) || IsMark(was.text, language)) return false;
  const bool isDeclared =
      IsDeclaredBelow(row->Parent()) && !IsCalledAtTop(was.text, OwnerOfLines(row->Parent()), language);
  return !was.above.empty() || isDeclared || IsDefinitionOfScript(was.text, language);
}

// The source of a row that holds several lines as they were typed, with another head: the tree shows that alone.
std::optional<NewSource> WithFirstLine(const RowSource& was, std::string_view line, Node* row) {
  const int language = LanguageOfLine({Place::Before, row});
  const size_t first = was.text.find('\n');
  if (!HoldsSourceLines(row) || first == was.text.npos || Contains(line, kLineMark)) return std::nullopt;
  const auto open = [&](std::string_view head) { return OpenBrackets(TokensOf(head, language).code); };
  const std::string typed = open(line);
  if (typed.empty() || typed != open(was.text.substr(0, first))) return std::nullopt;
  return NewSource{was.above + std::string(line) + was.text.substr(first), "", ""};
}

// The source of the row with another line; nothing where that holds no block.
std::optional<NewSource> WithLine(const RowSource& was, std::string_view line, Node* row) {
  const int language = LanguageOfLine({Place::Before, row});
  const std::string lines = was.text.substr(was.lines, was.tail - was.lines);
  std::string tail = was.text.substr(was.tail);
  // The last constant of an enumeration isn't that before the old one is gone.
  const bool isConstant = IsJavaLanguage(language) && HoldsNames(row->Parent()) && IsOutNode(row);
  if (isConstant && !HoldsFunctionValue(row)) tail = tail.substr(0, tail.rfind('}') + 1) + ",";
  if (TakesMark(was, line, row)) {
    if (was.tail == 0) return NewSource{WithMark(was.above, line) + was.text, "", ""};
    return NewSource{WithMark(was.above, line) + was.text.substr(0, was.lines), lines, tail};
  }
  if (was.tail == 0) return WithFirstLine(was, line, row);
  if (IsCOrCppLanguage(language) && line.starts_with("#el")) return std::nullopt;  // no source without its "#if"
  const std::string above = line.starts_with('@') || line.starts_with("template") ? "" : was.above;
  const std::optional<std::string> head = HeadOfBlock(was, line, row);
  if (!head) {
    const size_t block = FindFoldedBlock(line, language);
    if (block == line.npos) return std::nullopt;
    return NewSource{above + std::string(line.substr(0, block)), lines, std::string(line.substr(block))};
  }
  const std::vector<std::string> code = TokensOf(UpToBrace(*head, language), language).code;
  const size_t end = FindEndOfHead(was, code, language);
  const std::optional<std::string> sign = EndOfOpened(*head, language);
  const bool endsLater = sign && !sign->empty() && Trim(tail).empty();  // behind "#else"
  const bool hasEnd = sign == EndOfOpened(was.text.substr(0, end), language) && !endsLater &&
                      (PostTestOf(Trim(tail), language).empty() || code[0] == "do");
  if (!hasEnd && sign == "wend") return NewSource{"Do " + *head, lines, "\nLoop"};
  const bool wasMistyped = OpenBrackets(TokensOf(row->rec.name, language).code).ends_with('{');  // "int b() {a ()"
  if (end == 0 || !hasEnd || wasMistyped) return NewSource{above + *head, lines, "\n" + sign.value_or("")};
  if (end > was.lines) return NewSource{above + *head, "", was.text.substr(end)};  // it says some of them, too
  return NewSource{above + *head + was.text.substr(end, was.lines - end), lines, tail};
}

// "For j" of "Next j, i" has no end of its own, and needs none when it changes.
bool EndsWithAnother(const Node* row, std::string_view line) {
  const int language = GetNodeLanguage(row);
  const std::optional<std::string> end = EndOfOpened(line, language);
  return HoldsSourceLines(row) && GetNodeHeadText(row).empty() && FirstLineOf(row) && end &&
         end == EndOfOpened(GetNodeBodyText(row), language);
}

// --- The rows that stay

// What the line says again of an argument, a base or a value stands as it did, with its note and whatever no line
// tells.
void KeepSaid(Node* old, Node* row) {
  for (Node* again = row->FirstChild(); again; again = again->NextSibling()) {
    const Node* const former = FindChild(old, [&](const Node* each) { return each->rec.name == again->rec.name; });
    if (!former || HoldsSourceLines(again)) continue;
    const std::string title = again->title, written = WrittenBy(row, row);
    SetNodeTitle(again, former->title);
    if (WrittenBy(row, row) != written) SetNodeTitle(again, title);
    KeepNote(again, GetNodeBodyText(former));
  }
}

std::vector<Node*> ChildrenOf(const Node* row) {
  std::vector<Node*> children;
  for (Node* child = row->FirstChild(); child; child = child->NextSibling()) children.push_back(child);
  return children;
}

// The rows of the block take the place of those that were read in it again. Where they would say something else there,
// as what a class held does in a function, the new ones stay.
void KeepBlock(const std::vector<Node*>& block, const std::vector<Node*>& again, Node* old, Node* row) {
  if (again.empty()) return;
  const int language = GetNodeLanguage(row);
  const auto said = [&] { return TokensOf(WrittenBy(row, row), language).code; };
  const std::vector<std::string> wanted = said();
  MoveNodes(block, Place::Before, again.front());
  MoveNodes(again, Place::LastChild, old);
  if (said() == wanted) return;
  MoveNodes(again, Place::Before, block.front());
  MoveNodes(block, Place::LastChild, old);
}

// Whether the line says all of the block itself: "enum { A, B };", "if (a) b();". "if (a) return;" over a longer one
// doesn't.
bool SaysBlock(const Node* row, std::string_view line, const std::vector<Node*>& block) {
  const Node* const first = FirstLineOf(row);
  const bool isLonger = block.size() > 1 && IsBlockWord(FirstWordOf(line), GetNodeLanguage(row));
  return (first && !IsEmptyPlaceholderNode(first) && !isLonger) || Contains(line, "{");
}

// "#if A", "#region a": what stands below them is the source of the rows around them, and they show no sign of a block.
bool HoldsLinesAround(const Node* row) {
  constexpr KeywordSet kDirectives{kwHashIf, kwHashIfDef, kwHashIfNDef, kwHashElif, kwHashElse};
  return kDirectives(KeywordOf(row)) || row->rec.name == "#region";
}

// What the line has no place for stands behind it. Where it would be no source there, it is commented out.
void MoveBehind(Node* row, std::vector<Node*> block, const Node* made) {
  Node* last = LastBranchOf(row) == row ? row->PrevSibling() : LastBranchOf(row);
  const bool isSource =
      HoldsLinesAround(row) || !IsDeclaredBelow(row->Parent()) || IsMarkupLanguage(GetNodeLanguage(row));
  if (!isSource && IsLeafNode(made)) block = ChildrenOf(row);  // "int size;" takes nothing, either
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

// The type of a routine may stand in a line of its own, above "area(int a) {": who types one of them means the other,
// too.
std::string WithItsType(std::string_view line, const RowSource& was, const Node* row) {
  const int language = GetNodeLanguage(row);
  const std::string_view name = row->rec.name, head(was.text.data(), was.tail > 0 ? was.lines : was.text.size());
  const size_t type = head.find(std::string(name) + "(");
  const bool mayLackIt = kTypesFirst(language) && IsDeclaredBelow(row->Parent()) && IsFuncOrVirtualNode(row);
  if (!mayLackIt || type == head.npos || GetNodeHeadText(row).empty()) return std::string(line);
  if (line.starts_with(name) && TrimLeft(line.substr(name.size())).starts_with('('))
    return std::string(head.substr(0, type)).append(line);
  const std::string_view words = BehindModifiers(line, language);
  const bool isType = words.ends_with('*') || IsBuiltinTypeName(words, language);
  return std::string(line).append(isType ? " " : "").append(isType ? head.substr(type) : "");
}

// Makes the new row before the old one, with the block of that. Its signs are those that the user chose.
Node* Enter(Node* row, std::string_view line, uint32_t signs) {
  const int language = GetNodeLanguage(row);
  const std::vector<Node*> block = RowsInBlock(row);
  const RowSource was = SourceOf(row, block);
  // "int size" over a routine names that, and what it takes stays. So do the bases of a class below "class Shape".
  const bool isRoutine = IsFuncOrVirtualNode(row) && !HoldsSourceLines(row) && IsDeclaredBelow(row->Parent()) &&
                         NamesRoutine(line, language, true) && !IsMark(line, language) &&
                         Contains(was.text.substr(0, was.tail > 0 ? was.lines : was.text.size()), "(");
  const std::string whole = WithItsType(line, was, row) + (isRoutine ? "()" : "");
  Node* made = nullptr;
  if (const std::optional<NewSource> source = WithLine(was, whole, row)) {
    SourceReader reader({Place::Before, row});
    const std::string before = KeepLineMarkWords(source->before), lines = KeepLineMarkWords(source->lines);
    reader.Read(before + lines + KeepLineMarkWords(source->behind));
    const std::vector<Node*> again = reader.RowsOf(before.size(), before.size() + lines.size());
    const bool areBelow = !again.empty() && again.front()->Parent() != row->Parent();  // and not a part of the line
    made = areBelow ? again.front() : reader.First();
    while (made->Parent() != row->Parent()) made = made->Parent();
    if (areBelow) KeepBlock(block, again, row, made);
  } else {
    const NodeRef before = row->PrevSibling();
    EnterSourceLine({Place::Before, row}, whole, signs);
    made = before ? before->NextSibling() : row->Parent()->FirstChild();
    while (IsCommentLikeNode(made) && made->NextSibling() != row) made = made->NextSibling();
    row->awaits = made->awaits;
    const Node* const last = row->PrevSibling();
    const bool hasSlipped = std::ranges::count(line, '}') > std::ranges::count(line, '{');  // which takes no rows away
    if (hasSlipped || HoldsLinesAround(made)) {
      MoveNodes(block, Place::LastChild, made);
    } else if (!IsLeafNode(row) && !HoldsNames(row) && !SaysBlock(made, line, block)) {
      MoveBehind(row, block, made);
    }
    const bool saysBranches = last != made && IsBranchWord(FirstWordOf(last), language);  // "if (a) b(); else c();"
    if (saysBranches && LastBranchOf(row) != row) EraseRows(row->NextSibling(), LastBranchOf(row));
  }
  const bool isClassAlone = IsClassNode(row) && IsClassNode(made) && line.ends_with(made->rec.name);
  const bool isText = IsMarkupLanguage(language) && (IsTextBlockNode(made) || IsCommentNode(made));
  if (isRoutine || isClassAlone || isText) {
    std::vector<Node*> said = ChildrenOf(row);
    std::erase_if(said, std::not_fn(IsSaidByHead));
    MoveNodes(said, Place::FirstChild, made);
  }
  return made;
}

}  // namespace

void CorrectRow(Node* row, std::string_view line, uint32_t signs, std::string_view newNote) {
  const int language = LanguageOfLine({Place::Before, row});
  if (EndsWithAnother(row, line)) return SetNodeBody(row, KeepLineMarkWords(line));
  const uint32_t had = row->rec.signs, beside = SignsBesideLine(row) & signs;
  const bool isRemark = IsCommentLikeNode(row) && !Contains(row->text, kLineMark);  // the line takes its place
  const std::string note(!newNote.empty() || HoldsSourceLines(row) || isRemark ? newNote : GetNodeBodyText(row));
  const bool isLoop = row->rec.name == "do" && line.starts_with("while") && line.ends_with(';');
  if (const std::string test = PostTestOf((isLoop ? "} " : "") + std::string(line), language); !test.empty())
    return SetNodeHead(row, row->rec.name == "do" ? test : std::string(SplitAt(test, " ").after));
  const std::string inBraces = IsPhpLanguage(language) ? InBraces(line) : std::string(line);
  line = inBraces;
  if (line.starts_with('}') && IsBranchWord(FirstWordOf(line), language)) line = TrimLeft(line.substr(1));
  const bool showedBlock = row->expanded;
  TakePlaceOf(row, Enter(row, line, signs & ~had));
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
  EraseNodes(ChildrenOf(old));
  MoveNodes(ChildrenOf(row), Place::LastChild, old);
  SetNodeTitle(old, row->title);
  SetNodeText(old, row->text);
  MoveNodes({old}, Place::After, row);
  EraseNode(row);
}
