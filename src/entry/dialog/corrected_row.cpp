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
#include "entry/lines/source_text.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/source_reader.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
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
#include "srcgen/source_lines.h"
#include "srcgen/written_rows.h"

namespace {

// The source of a row: what stands before the lines of its block, these, what ends it, and "@Test" above its line.
struct RowSource {
  std::string head, lines, tail, above;
  bool saysLines = false;  // the head holds all of them

  std::string All() const { return head + lines + tail; }
};

RowSource SourceOf(Node* row, const std::vector<Node*>& block) {
  const std::string note = row->text;
  if (!HoldsSourceLines(row) && !IsMarkupLanguage(GetNodeLanguage(row))) SetNodeBody(row, {});  // which is a remark
  RowSource source{.head = WrittenBy(row, row)};
  const bool mayHaveEnd = !block.empty() || (!HoldsSourceLines(row) && Contains(Trim(source.head), "\n"));
  const std::optional<Frame> behind = mayHaveEnd ? FrameOf(row) : std::nullopt,
                             before = block.empty() ? behind : FrameOf(row, row, {Place::Before, block[0]});
  SetNodeText(row, note);
  const size_t head = before ? TrimRight(before->head).size() : 0;
  const std::string tail =
      behind ? behind->tail.substr(behind->tail.starts_with(';')) : "";  // a line of a list has none
  const bool hasBlock =
      behind && head <= source.head.size() && source.head.substr(head).ends_with(tail);  // not "print <<END;"
  if (hasBlock) {
    source.tail = tail;
    source.lines = source.head.substr(head, source.head.size() - head - source.tail.size());
    if (block.empty() && Trim(source.lines) == "pass") source.lines.clear();  // which nobody typed
    source.head.resize(head);
  }
  source.above = TakeMarksAbove(source.head, GetNodeLanguage(row));
  return source;
}

// --- The line in its place

bool IsLabel(std::string_view line, int language) {
  return HasWord(" case default ", FirstWordOf(line)) && !HasBlocksWithoutBraces(language);
}

// What is typed over the line that a row begins with.
struct NewLine {
  std::string text;  // with the sign that ends a head
  int language;
  bool isDeclared;  // where "f()" holds a block and is no call
  SourceText typed{language, text};
  SourceTokens tokens = TokensOf(text, language);
  std::string open = OpenBrackets(WithBraces(tokens.code, language));
  bool goesOn = typed.IsWithinStatement(), isStatement = open.empty() && !goesOn;

  // "while (b)" may hold what stood behind "while (a)", but not "show(1)".
  bool MayHoldBlockOf(std::string_view head) const {
    if (tokens.code.empty() || HasWord(" ; } ", tokens.code.back())) return false;
    return isDeclared || NeedsBlock(text, language) || AwaitsStatement(tokens.code, language) ||
           OpensBlock(tokens.code, language) || (!IsBlockWord(tokens.code[0], language) && HasSignsOf(head));
  }
  bool SaysMoreThanLabel() const { return IsLabel(text, language) && tokens.code.back() == ";"; }
  bool HasSignsOf(std::string_view source) const {
    const std::multiset<std::string> signs = SignsOf(text, language);
    return std::ranges::all_of(SignsOf(source, language), [&](const std::string& sign) {
      return signs.contains(sign) || IsModifier(sign, language) || IsBuiltinTypeName(sign, language) ||
             HasWord(" const let var ", sign);
    });
  }
};

// The source with the line in place of all before the end.
RowSource SourceBehind(const RowSource& was, const NewLine& line, size_t end) {
  if (end <= was.head.size()) {
    const std::string behind = was.head.substr(end);
    return {behind.starts_with('\n') ? line.text + behind : WithEndSign(line.text, line.language, behind), was.lines,
            was.tail};
  }
  std::string rest = was.All().substr(end);  // "if (a) return {" says the first line of the block, too
  for (size_t extra = OpenBrackets(line.tokens.code).size(); extra < line.open.size(); ++extra)
    rest.erase(std::min(rest.rfind('}'), rest.size()));
  return {.head = line.text + rest, .saysLines = true};
}

// Whether the new line is made of the former one, and holds what stood behind that.
bool GoesOnFrom(const NewLine& line, const std::string& former, const RowSource& was) {
  const bool hasBlock = !(was.lines + was.tail).empty(), isInBlock = hasBlock && former.size() > was.head.size();
  if (!isInBlock && !line.isStatement && (hasBlock || line.typed.LevelOfNext() == 0)) return true;
  return line.isStatement && hasBlock && !isInBlock ? line.MayHoldBlockOf(former) : line.HasSignsOf(former);
}

// The first line of the source, in whose place the new one comes.
struct FirstLine {
  size_t end = std::string::npos;  // npos: nothing behind it belongs to the new one
  bool isMistyped = false;
};
FirstLine FindFirstLine(const RowSource& was, const NewLine& line) {
  const std::string source = was.All();
  const bool isHead = line.isStatement && source.size() > was.head.size();
  const std::string_view head =
      std::string_view(was.head).substr(0, was.head.size() - 2 * (isHead && was.head.ends_with(" {")));
  const auto find = [&](std::string_view part, const std::optional<std::string>& open) {
    return EndOfLineLike(line.tokens.code, open, part, line.language, line.isStatement || !open);
  };
  // The same but for a letter; all before a text that it opens; what has the same brackets, or lacks one of them.
  const size_t same = EndOfMistyped(line.text, source), lineEnd = was.head.find('\n');
  const std::string_view behind = same == source.npos ? "" : std::string_view(source).substr(same);
  const bool isSame = same != source.npos && (line.goesOn || same == was.head.size() || Trim(behind).empty() ||
                                              behind[0] == '\n' || behind.starts_with(" {")),
             opensText = lineEnd != source.npos && (line.tokens.isOpen || line.text.ends_with('\\'));
  const bool isWhole = line.isStatement || line.text.ends_with('>');
  if (isWhole && !isSame && IsMarkupLanguage(line.language)) return {};  // an element has its own end
  size_t end = isSame ? same : opensText ? lineEnd : find(head, line.open);
  // "if (a) return {" and "case 1: go();" say the first line of the block, too.
  if (end == source.npos || (isHead && !isSame && line.SaysMoreThanLabel())) {
    end = find(source, line.open);
    if (end != source.npos && !line.HasSignsOf(std::string_view(source).substr(0, end))) end = source.npos;
  }
  const size_t like = end == source.npos ? find(head, {}) : end;
  const std::string former = like == source.npos ? "" : source.substr(0, like);
  const bool isMistyped = IsMistyped(line.text, former, line.language);
  if (isMistyped || IsMistyped(former, line.text, line.language)) return {like, isMistyped};
  return end != source.npos && (isSame || opensText || GoesOnFrom(line, former, was)) ? FirstLine{end} : FirstLine{};
}

// The sources that the row could have with the line in place of the one that it begins with, the most natural first.
std::vector<RowSource> SourcesWith(const RowSource& was, const NewLine& line, size_t end) {
  std::vector<RowSource> sources;
  // A row shows its block as "{}", which is none in "draw(options = {})".
  const size_t block = line.text.rfind("{}");
  const std::vector<std::string> before = TokensOf(line.text.substr(0, block), line.language).code;
  const bool isValue = !before.empty() && before.back() == "=" && OpenBrackets(before).ends_with('(');
  if (block != std::string::npos && !isValue)
    sources.push_back({line.text.substr(0, block + 1), was.lines, line.text.substr(block + 1)});
  if (end != std::string::npos && !Trim(was.All().substr(end)).empty()) {
    sources.push_back(SourceBehind(was, line, end));
    if (line.open.size() > 1) sources.push_back({line.text + was.All().substr(end)});  // of a chain
  }
  const bool isLoop = IsBasicLanguage(line.language) && StartsWithNoCase(line.text, "while ");
  const std::string last = (was.lines + was.tail).empty() ? ""
                           : isLoop                       ? "Loop"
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
  const auto isTyped = [](const Node* each) { return HoldsSourceLines(each) && !each->HasChildren(); };
  if (std::ranges::all_of(block, isTyped)) return;  // the new ones may have better rows
  const NodeRef before = again.front()->PrevSibling(), parent = again.front()->Parent();
  const int language = GetNodeLanguage(row);
  const auto said = [&] { return TokensOf(WrittenBy(row, row), language).code; };
  const std::vector<std::string> wanted = said();
  // Below a line that stands as it was typed a member or a column writes something else.
  const bool isType = HoldsSourceLines(old) || (IsClassNode(old) && IsClassNode(row));
  if (isType) KeepConstructors(old, row->title);
  MoveNodes(block, Place::Before, again.front());
  MoveNodes(again, Place::LastChild, old);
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

// Who types a part of a routine's head over it means the rest, too: "int size" what it takes, "area(int a) {" its type.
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

enum class Goes : uint8_t { Below, Behind, IntoRemark, Away };  // the line says it again

// Where the block goes when nothing of the old row belongs to the new one.
Goes PlaceOfBlock(const Node* row, Node* made, std::string_view line, const std::vector<Node*>& block) {
  const int language = GetNodeLanguage(row);
  if (std::ranges::count(line, '}') > std::ranges::count(line, '{')) return Goes::Below;  // a brace slipped in
  Node* const first = FirstLineOf(made);
  const size_t said = SiblingsFrom(first).size();
  if (IsLabel(line, language) && said > 0 && said < block.size()) return Goes::Below;  // "case 1: i++;"
  const bool isLonger = block.size() > 1 && IsBlockWord(FirstWordOf(line), language),  // than "if (a) return;"
      saysBlock = (first && !IsEmptyPlaceholderNode(first) && !isLonger) || HoldsBody(line, language);
  if (IsLeafNode(row) || HoldsNames(row) || (saysBlock && !IsForeignPartNode(row))) return Goes::Away;
  const bool isSource = HasWord(" #elif #else #if #ifdef #ifndef #region ", FirstWordOf(row)) ||  // of what is around
                        !IsDeclaredBelow(row->Parent()) || IsMarkupLanguage(language);
  return isSource ? Goes::Behind : Goes::IntoRemark;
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
  if (place == Goes::Below) MoveNodes(block, Place::LastChild, alone.opensBlock ? alone.node : made);
  if (place == Goes::Behind) MoveNodes(block, Place::After, end == row ? last : end);
  if (place == Goes::IntoRemark && !block.empty())
    MoveNodes(block, Place::LastChild,
              CreateNode(Place::After, end == row ? last : end, "_note ()", CommentedOutToday()));
  const bool saysBranches = last != made && IsBranchWord(FirstWordOf(last), GetNodeLanguage(row));
  if (saysBranches && end != row) EraseRows(row->NextSibling(), end);  // "if (a) b(); else c();"
  return made;
}

// "<obok>Emma</book>" over "<book>Emma</book>" begins no element, and "<>Emma</book>" says words.
bool IsMistypedElement(std::string_view line, Node* row) {
  const int language = GetNodeLanguage(row);
  if (!IsMarkupLanguage(language) || FirstLineOf(row)) return false;
  const std::string whole(Trim(WrittenBy(row, row)));
  const SourceText now(language, line), former(language, whole);
  return EndOfMistyped(line, whole) == whole.size() && !former.StaysOpen() &&
         (now.StaysOpen() || now.Count() > former.Count() || (now.Count() > 0 && now.Lines()[0].isKept));
}

// Makes the new row before the old one, with the block of that. Its signs are those that the user chose.
Node* Enter(Node* row, std::string_view typed, uint32_t signs) {
  if (IsMistypedElement(typed, row)) return KeepVerbatim({Place::Before, row}, std::string(typed));
  const int language = GetNodeLanguage(row);
  const std::vector<Node*> block = SiblingsFrom(FirstLineOf(row));
  const RowSource was = SourceOf(row, block);
  const bool isMark = IsMark(typed, language);  // which stands above the old line
  const std::string line = isMark ? was.head : WithRestOfRoutine(std::string(typed), was.head, row),
                    above = isMark                         ? WithMark(was.above, typed)
                            : line.starts_with("template") ? ""
                                                           : was.above,
                    ended = WithEndSign(line, language, MissingEndOfHead(line, {Place::Before, row}));
  const bool isInLine = ended.ends_with('\\') && !Contains(Trim(was.head), "\n");  // "x = 1 + \", whose row writes one
  NewLine newLine{std::string(TrimRight(ended.substr(0, ended.size() - isInLine))), language,
                  IsDeclaredBelow(row->Parent())};
  if (isInLine) newLine.goesOn = true, newLine.isStatement = false;
  const bool saysBlock = IsPythonLanguage(language) && Contains(line, "\n") &&
                         newLine.typed.Lines().back().level > 0;  // in Python, all of it
  const auto [end, isMistyped] = isMark || saysBlock ? FirstLine{} : FindFirstLine(was, newLine);
  if (isMistyped) return KeepAsTyped(above, SourceBehind(was, newLine, end), row, block);
  const std::vector<std::string>& code = newLine.tokens.code;
  const bool isWhole = code.empty() || HasWord(" ; } ", code.back()) || code[0] == "#" || newLine.typed.Count() > 1 ||
                       NeedsNoEndSign(language) || OpensBlock(code, language);
  const std::vector<RowSource> sources = saysBlock ? std::vector<RowSource>{} : SourcesWith(was, newLine, end);
  Node* made = nullptr;
  for (const RowSource& source : sources)
    if ((made = Read({above + source.head, source.lines, source.tail}, was, row, block))) break;
  if (made) {
    const std::string text = GetNodeHeadText(made);
    const bool isOpen = !Contains(text, "{") || text.ends_with('{');  // not "f () // () => {}"
    if (block.empty() && isOpen) AwaitAsBehind(row, ended);           // the next line stands in it
  } else if (!sources.empty() && ((end != line.npos && !isWhole) || newLine.typed.Lines().back().isKept)) {
    return KeepAsTyped(above, sources[0], row, block);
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

// What stands in the row behind its first line without being a part of that: a bracket that nobody closed took it in,
// which the new line closes. Some of it may stand behind the rows below.
struct TakenIn {
  std::string lines, behind;
};
TakenIn LinesBehindSlip(Node* row, std::string_view line, int language) {
  const bool isOneLine = !Contains(line, "\n");  // and does not say the others anew
  if (!HoldsSourceLines(row) || !isOneLine || IsMarkupLanguage(language)) return {};
  if (SourceText(language, line).IsWithinStatement()) return {};
  const RowSource source = SourceOf(row, SiblingsFrom(row->FirstChild()));
  const TextPair lines = SplitAt(source.head, "\n");
  const auto open = [&](std::string_view text) { return OpenBrackets(TokensOf(text, language).code).size(); };
  const size_t wasOpen = open(lines.before);
  const bool hasMore = lines.found || Trim(source.tail).size() > wasOpen,
             isSlip = open(line) < wasOpen && (open(source.head + source.tail) > 0 ||
                                               !MatchesBrackets(TokensOf(source.head + source.tail, language).code));
  if (hasMore && isSlip) return {std::string(lines.after), std::string(Trim(source.tail))};
  const bool isStatement = lines.before.ends_with(';') || IsPythonLanguage(language),  // since the row was edited
      isWhole = lines.found && !row->HasChildren() && isStatement;
  return isWhole && !SourceText(language, lines.before).StaysOpen() ? TakenIn{std::string(lines.after), ""} : TakenIn{};
}

// They are the next lines again.
LinePlace EnterBehind(LinePlace at, const std::string& lines, int language) {
  if (Trim(lines).empty()) return at;
  if (!IsPythonLanguage(language)) return EnterNextLines(at, lines).Next();
  const std::string blanks(4 * size_t(at.Parent()->Level()), ' ');
  StandWhereChosen();
  for (const std::string& line : Lines(lines)) at = EnterSourceLine(at, blanks + line).Next();
  return at;
}

// "} else {" that stands as it was typed ends the block of a row only where that does so, too.
bool IsEndedBehind(const Node* row) {
  return HoldsSourceLines(row->NextSibling()) && IsBranchOf(row->NextSibling(), row);
}

void CorrectLine(Node* row, std::string_view line, uint32_t signs, std::string_view newNote) {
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
  const bool isLoop = row->rec.name == "do" && line.ends_with(';') && !line.starts_with('}');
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

}  // namespace

void CorrectRow(Node* row, std::string_view line, uint32_t signs, std::string_view note) {
  const int language = LanguageOfLine({Place::Before, row});
  const TakenIn taken = LinesBehindSlip(row, line, language);
  if ((taken.lines + taken.behind).empty()) return CorrectLine(row, line, signs, note);
  const std::vector<Node*> below = SiblingsFrom(row->FirstChild());
  MoveNodes(below, Place::After, row);
  BecomeVerbatim(row, KeepLineMarkWords(line));
  CorrectLine(row, line, signs, note);
  LinePlace at = EnterBehind(PlaceBehind(row), taken.lines, language);
  if (!below.empty()) {
    MoveNodes(below, at.place, at.anchor);
    at = PlaceBehind(below.back());
  }
  EnterBehind(at, taken.behind, language);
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
