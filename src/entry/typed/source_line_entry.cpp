#include "entry/typed/source_line_entry.h"

#include <algorithm>
#include <list>

#include "base/languages.h"
#include "base/line_marks.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/lines/python_lines.h"
#include "entry/parts/enter_item.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/branches.h"
#include "entry/rows/source_reader.h"
#include "entry/rows/source_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "entry/typed/typed_form.h"
#include "entry/words/block_heads.h"
#include "entry/words/entry_state.h"
#include "outline/markup.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "outline/title.h"

namespace {

// The texts that are being typed, the last one first: who adds a line elsewhere goes on with the former one behind it.
std::list<SourceReader>& Texts() {
  static std::list<SourceReader> texts(3);
  return texts;
}
SourceReader& Typing() { return Texts().front(); }

auto FindText(LinePlace at) {
  return std::ranges::find_if(Texts(), [&](const SourceReader& text) { return text.GoesOnAt(at); });
}

// What a line at this place goes on with: one of them, a row that was left unfinished, or nothing.
SourceReader& TypingAt(LinePlace at) {
  std::list<SourceReader>& texts = Texts();
  const auto text = FindText(at);
  if (text != texts.end()) text->TakeChanges();
  const bool goesOn = text != texts.end() && text->GoesOnAt(at);
  texts.splice(texts.begin(), texts, goesOn ? text : std::prev(texts.end()));
  if (!goesOn) {
    Typing() = {};
    Typing().TakeUp(at.Before());
  }
  return Typing();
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

// What the end of a block became: typing goes on behind the last row.
EnteredLine Ended(Node* block, Node* last) {
  EndBlock(block);
  Typing() = {};
  return {.node = block, .last = last};
}

// "End Sub" behind the rows of a block that it doesn't end stays as it was typed.
EnteredLine KeepAsRow(Node* block, const SourceLine& line) {
  const EnteredLine kept = KeepRow({Place::LastChild, block}, line);
  return Ended(kept.node, kept.node);
}

// Ends a block whose lines stand as they were typed, or do so from now on. So does "} else {" behind them.
EnteredLine EndVerbatimBlock(Node* block, const SourceLine& line) {
  if (!HoldsSourceLines(block)) MakeVerbatim(block);
  if (line.opensBlock) {
    const EnteredLine ended = Ended(block, KeepVerbatim({Place::After, block}, line.text));
    ended.last->awaits = Awaits::Lines;
    return ended;
  }
  const std::string end = GetNodeHeadText(block);  // one that was typed before stays
  if (!end.empty() && !Contains(end, line.text)) return KeepAsRow(block, line);
  if (end.empty()) EndVerbatim(block, line.text);
  return Ended(block, block);
}

// Ends a block that stood there before the text that is being typed, with "}" or "} else {".
EnteredLine EndWith(Node* block, const SourceLine& line) {
  if (HoldsSourceLines(block)) return EndVerbatimBlock(block, line);
  if (line.opensBlock) {  // "} else {", "#else"
    Typing() = SourceReader({Place::After, block});
    return Typing().Type(TrimLeft(std::string_view(line.text).substr(line.text.starts_with('}'))));
  }
  if (Node* const last = GiveEnd(block, line.text, GetNodeLanguage(block, true))) return Ended(block, last);
  // A row that says more than its source shows would lose that as a line.
  const bool saysAll = !IsLeafNode(block) && Contains(WrittenBy(block, block), Trim(GetNodeHeadText(block)));
  return saysAll ? EndVerbatimBlock(block, line) : KeepAsRow(block, line);
}

// "case 2:" behind a statement of "case 1:", or "else" behind one of "if", where no sign ended that: the line belongs
// to the block around what was typed.
bool LeavesText(const SourceReader& typed, std::string_view line) {
  return typed.IsAtTop() && PlaceOfStatement(typed.Next(), line).Parent() != typed.Next().Parent();
}

// "do" whose lines are all there, but not its condition.
bool AwaitsTest(const Node* row) { return row && row->rec.name == "do" && HasEnded(row) && row->text.empty(); }

// The block that the line ends. Null: it ends none, and is a row of its own.
Node* BlockEndedBy(const SourceLine& line, const SourceReader& typed) {
  const bool branches = line.opensBlock && line.text.starts_with('}');  // "} else {"
  Node* const before = typed.Next().Before();
  const bool goesOn = branches && HasBranches(before) && !(HasEnded(before) && HasBranches(typed.Top()));
  Node* block = goesOn || typed.IsBehindOpen(line.text) ? before : typed.Top();
  if (line.text.starts_with("</")) return ElementEndedBy(line.text, block);
  const int language = LanguageOfLine(typed.Next());
  if (IsBasicLanguage(language)) {  // "End Sub" names what it ends, whatever stands in that
    const SourceTokens end = TokensOf(line.text, language);
    const auto isNamed = [&](Node* each) { return each->Parent() && WritesEnd(each, end, language); };
    if (Node* const named = AncestorWhere(block, isNamed)) block = named;
  }
  const bool endsLoop = !PostTestOf(line.text, language).empty();
  if (endsLoop) {  // "} while (x);", also behind an "if" in the loop
    if (AwaitsTest(before)) return before;
    const auto isLoop = [](const Node* each) { return EqualsNoCase(each->rec.name, "do"); };
    if (Node* const loop = AncestorWhere(block, isLoop)) return loop;
  }
  if (IsOpenLabel(block) || EndsWithBlockAround(block)) block = block->Parent();
  if (!block->Parent() || IsCommentLikeNode(block)) return nullptr;  // a remark has no end, only its words
  return !branches || HoldsSourceLines(block) || HasBranches(block) || AwaitsLines(block) ? block : nullptr;
}

// Where "</style>" begins in "--></style>", which ends the element around the code as well; npos: nowhere.
size_t FindEndOfElement(LinePlace at, std::string_view line) {
  if (IsMarkupLanguage(LanguageOfLine(at)) || !IsMarkupLanguage(GetNodeLanguage(at.anchor))) return line.npos;
  const auto holdsCode = [](const Node* node) { return HasWord(" script style ", LowerCase(node->rec.name)); };
  const Node* const element = AncestorWhere(at.Parent(), holdsCode);
  return element ? FindNoCase(line, "</" + element->rec.name + ">", 1) : line.npos;
}

// Nobody types that much into a line, and wants rows for it.
constexpr size_t kLongest = 2000;

// What a line does is what the first of these cases says that fits.
EnteredLine Enter(LinePlace at, std::string_view line) {
  const KeptElsewhere kept;  // what the line says is kept, whichever nodes say it
  SourceReader& typing = TypingAt(at);
  if (!typing.GoesOnAt(at)) typing.TakeUpFor(line, at.Before());
  const bool isNext = typing.GoesOnAt(at);
  if (line.size() > kLongest && !typing.IsWithinStatement()) {
    typing = {};
    return KeepRow(at, {.text = std::string(line)});
  }

  if (const size_t end = FindEndOfElement(at, line); end < line.size()) {
    const EnteredLine code = Enter(at, TrimRight(line.substr(0, end)));
    return Enter(code.Next(), line.substr(end));
  }

  // "{" opens the block of the head before it.
  if (Node* const head = isNext ? nullptr : HeadOpenedBy(line, at)) {
    typing = {};
    if (Node* const spare = FindChild(head, IsEmptyPlaceholderNode)) EraseNode(spare);
    head->awaits = Awaits::Lines;
    return {.node = head, .last = head, .opensBlock = true};
  }

  // What is typed elsewhere, or branches from the block around the last line, begins a text of its own.
  if (!isNext || !typing.First() || LeavesText(typing, line)) typing = SourceReader(PlaceOfStatement(at, line));

  // "}" ends the block around the text; in "} else { stop(); }" more follows.
  if (const std::vector<SourceLine> ends = typing.EndsAround(line); !ends.empty()) {
    if (Node* const block = BlockEndedBy(ends[0], typing)) {
      const EnteredLine ended = EndWith(block, ends[0]);
      return ends.size() == 1 ? ended : Enter(ended.Next(), line.substr(ends[1].begin));
    }
  }

  // All else is a new statement, or goes on with the last one.
  const EnteredLine entered = typing.Type(line);
  typing.MayGoOn(line, entered.last);
  return entered;
}

// Enters a line that takes the place of a row: neither the line before it nor the next one belongs to its text. It is
// about the "if" of "if (a) b();".
EnteredLine EnterAlone(LinePlace at, std::string_view line, uint32_t signs) {
  const KeptElsewhere kept;
  SourceReader alone(at);
  EnteredLine entered = alone.Type(line);
  alone.GiveChosenSigns(signs);
  while (!entered.opensBlock && entered.node->Parent() != at.Parent()) entered.node = entered.node->Parent();
  return entered;
}

}  // namespace

// "while (x > 0)" behind a "do" that has no condition yet, or behind its rows.
static bool EndsLoop(LinePlace at, std::string_view line) {
  const Node* const block = at.Parent();
  const bool isTest = line.starts_with("while") && (line.ends_with(')') || line.ends_with(");"));
  if (!isTest || !(kHasBraces | IsPerlLanguage)(LanguageOfLine(at)) || at.place != Place::After) return false;
  if (AwaitsTest(at.Before())) return !TypingAt(at).GoesOnAt(at);
  return block->rec.name == "do" && block->text.empty() && line.ends_with(')') && TypingAt(at).Top() == block;
}

// The line as the block around it writes it whose head was typed over a row, and got an end of its own with that:
// "endif;" and "else:" behind "if ($a) {", "Wend" behind "Do While x".
static std::string AsBlockEnds(LinePlace at, std::string_view line) {
  const Node* const block = IsOpenLabel(at.Parent()) ? at.Parent()->Parent() : at.Parent();
  const int language = LanguageOfLine(at);
  if (block->rec.name == "dowhile" && EqualsNoCase(line, "wend") && IsBasicLanguage(language)) return "Loop";
  if (!IsPhpLanguage(language) || !AwaitsLines(block)) return std::string(line);
  const std::string word = block->rec.name.starts_with("else") ? "if" : block->rec.name, end = "end" + word;
  int open = 0;  // in the block, as they were typed
  for (const Node* row = block->FirstChild(); row; row = row->NextSibling())
    open += (row->rec.name.starts_with(word + " (") && row->rec.name.ends_with(':')) - (row->rec.name == end);
  if (open == 0 && line == end + ";") return "}";
  const bool branches = open == 0 && word == "if" && line.starts_with("else") && line.ends_with(':');
  return branches ? "} " + std::string(line.substr(0, line.size() - 1)) + " {" : std::string(line);
}

static EnteredLine EnterOneByOne(LinePlace at, const std::vector<std::string>& lines, uint32_t chosenSigns) {
  EnteredLine entered;
  for (const std::string& line : lines) {
    if (Trim(line).empty() && !TypingAt(at).IsWithinStatement()) continue;
    entered = EnterSourceLine(at, line, chosenSigns);
    at = entered.Next();
  }
  return entered;
}

// Several lines, which can end blocks that are being typed and open others.
static EnteredLine EnterTogether(LinePlace at, const std::vector<std::string>& lines, uint32_t chosenSigns) {
  const std::string source = Join(lines, "\n");
  const int language = LanguageOfLine(at);
  const Node* const block = at.Parent();
  SourceReader& typing = TypingAt(at);
  const bool isNext = typing.GoesOnAt(at) && typing.First();
  const bool goesOn =
      (isNext ? typing.GoesOnWith(Trim(lines[0])) : SourceReader().TakeUpFor(Trim(lines[0]), at.Before())) ||
      block->awaits == Awaits::Statement || HoldsSourceLines(block) || IsOpenLabel(block) ||
      TrimLeft(source).starts_with('{');
  const SourceText text(language, source);
  // "class A" awaits its block, and the "if (a)" around the last line an "else".
  const bool goesOnBehind = text.Count() > 0 && ((text.Lines().back().lacksEndSign && HoldsDeclarations(block)) ||
                                                 text.Lines().back().level > 0);
  const bool staysOpen = text.StaysOpen() || goesOnBehind, hasSigns = source.find_first_of(";{}") != source.npos;
  const bool isOneText = !staysOpen ? hasSigns || !AllowsSingleStatement(language)
                                    : !OpenBrackets(TokensOf(source, language).code).empty();
  if (goesOn || !isOneText || text.EndsAround()) return EnterOneByOne(at, lines, chosenSigns);
  const KeptElsewhere kept;  // what is removed here was made here
  if (staysOpen) {
    if (!isNext) typing = SourceReader(at);
    return typing.Type(source);
  }
  SourceReader reader(at);  // whose rows the text that is being typed takes in
  reader.Read(source);
  reader.GiveChosenSigns(chosenSigns);
  if (Node* const last = reader.Last(); last && last->HasChildren()) EndBlock(last);
  return {reader.First(), reader.Last()};
}

// Where the next piece of Python goes on with the one that was pasted last, and what that left open.
static struct {
  NodeRef parent, before;
  PythonBlocks blocks;
} pasted;

// Each head with the colon that nobody typed.
static std::string WithColons(std::string_view piece, LinePlace at) {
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
  const KeptElsewhere kept;  // what is removed here was made here
  const int language = LanguageOfLine(at);
  const std::vector<SourceLine> lines = SplitPiece(piece, language, size_t(at.Parent()->Level()), pasted.blocks);
  EnteredLine entered;
  for (size_t first = 0, end = 0; first < lines.size(); first = end) {
    while (end < lines.size() && lines[end].level >= lines[first].level) ++end;
    while (at.Parent()->Level() > lines[first].level) at = {Place::After, at.Parent()};
    Typing() = SourceReader(PlaceOfStatement(at, lines[first].text));
    entered = Typing().Type(TextOfLines(piece, lines[first].begin, lines[end - 1].end, language));
    Typing().GiveChosenSigns(chosenSigns);
    at = entered.Next();
  }
  return entered;
}

static EnteredLine EnterPython(LinePlace at, std::string_view source, uint32_t chosenSigns) {
  if (at.Parent() != pasted.parent || at.Before() != pasted.before) pasted.blocks = {};
  EnteredLine entered{at.anchor, at.anchor, at.IsBelow()};
  while (TypingAt(at).IsWithinStatement() && !source.empty()) {
    const TextPair lines = SplitAt(source, "\n");
    entered = EnterSourceLine(at, lines.before, chosenSigns);
    at = entered.Next();
    source = lines.after;
  }
  if (source.ends_with('\n')) source.remove_suffix(1);  // an open text may end with more
  if (!Trim(source).empty()) entered = EnterPiece(at, WithColons(source, at), chosenSigns);
  pasted.parent = entered.Next().Parent();
  pasted.before = entered.Next().Before();
  return entered;
}

EnteredLine EnterNextLines(LinePlace at, std::string_view source, uint32_t chosenSigns) {
  if (IsPythonLanguage(LanguageOfLine(at))) return EnterPython(at, source, chosenSigns);
  return EnterTogether(at, Lines(TrimRight(source.substr(source.find_first_not_of('\n')))), chosenSigns);
}

EnteredLine EnterSourceLine(LinePlace at, std::string_view typed, uint32_t chosenSigns) {
  const bool isAlone = at.place == Place::Before, goesOn = !isAlone && TypingAt(at).IsWithinStatement();
  const std::string kept = KeepLineMarkWords(goesOn ? std::string(typed) : AsBlockEnds(at, Trim(typed)));
  const std::string_view line = goesOn ? std::string_view(kept) : Trim(kept);
  const bool isBlank = Trim(line).empty();
  if (isBlank && !goesOn) return {at.anchor, at.anchor, at.IsBelow()};
  const int language = LanguageOfLine(at);
  const bool isAttribute = IsMarkupLanguage(language) && IsInAttListNode(at.Parent());
  if (!isBlank && (!HasSource(language) || isAttribute)) return EnterPlainLine(at, line);
  const uint32_t signs = HoldsDeclarations(at.Parent()) ? chosenSigns & kSignsOfWords : 0;
  const std::string_view end = goesOn ? "" : MissingEndOfHead(line, at);
  if (isAlone) return EnterAlone(at, WithEndSign(line, language, end), signs);
  if (Contains(line, "\n")) return EnterNextLines(at, KeepLineMarkWords(typed), signs);
  const EnteredLine entered = Enter(at, EndsLoop(at, line) ? "} " + std::string(line) + (line.ends_with(';') ? "" : ";")
                                                           : WithEndSign(line, language, end));
  Typing().GiveChosenSigns(signs);
  if (end == " {") Typing().MayGetBrace();
  return entered;
}

Node* EnterHeadOfBlock(LinePlace at, std::string_view typed, uint32_t chosenSigns) {
  std::string line(TrimRight(typed));
  if ((kHasBraces | IsPerlLanguage)(LanguageOfLine(at)) && !line.ends_with('{')) line += " {";
  return EnterSourceLine(at, line, chosenSigns).node;
}

void MayGoOnWithName(Node* row, std::string_view typed) {
  const bool isWhole = ParseTitle(typed).hadKind;  // "setup ()"
  if (!isWhole && FormOf(typed, LanguageOfLine({Place::Before, row})) == TypedForm::Name) row->awaits = Awaits::Rest;
}

void ExpectRowsBelow(Node* row, std::string_view line) {
  const bool isText = line.ends_with(';') || line.ends_with('{') || line.starts_with('}');
  if (isText || row->awaits != Awaits::Statement) return;
  row->awaits = Awaits::Lines;
  Typing() = {};
}

void AwaitAsBehind(Node* row, std::string_view line) {
  const SourceText text(LanguageOfLine({Place::Before, row}), line);
  if (text.LevelOfNext() > 0) {
    row->awaits = text.AwaitsOneStatement() ? Awaits::Statement : Awaits::Lines;
  } else if (row->Parent()->awaits == Awaits::Statement) {
    row->endsParent = true;
  }
}

static struct {
  NodeRef row;
  size_t selectCount = 0;
} lastTyped;

void GoOnTyping(const Tree& tree) { lastTyped = {tree.Selected(), tree.SelectCount()}; }

bool WasJustTyped(const Node* selected) {
  return selected == lastTyped.row && selected->Owner().SelectCount() == lastTyped.selectCount;
}

bool IsUnfinished(Node* row) { return SourceReader().TakeUp(row); }

// "<pre>" and "<a href=", but not "<a/>", "<?xml?>" and "<b>one</b>".
static bool IsOpenElement(std::string_view source) {
  if (!source.starts_with('<')) return false;
  const std::string_view last = source.substr(source.rfind('<'));
  return !source.ends_with('>') || !(last.starts_with("</") || Contains("/?-]", source.substr(source.size() - 2, 1)));
}

bool GoesOnWithTyped(LinePlace at, std::string_view line) {
  const Node* const head = at.Before();
  if (head && head->awaits == Awaits::Block && line.starts_with("throws ")) return true;  // "void run()"
  SourceReader unfinished;
  const auto text = FindText(at);
  const bool isText = text != Texts().end() && text->EndsAsTyped();
  if (!isText) unfinished.TakeUp(at.Before());
  const SourceReader& typed = isText ? *text : unfinished;
  if (!typed.IsWithinStatement()) return false;
  if (Trim(line).empty()) return typed.IsWithinText();
  const int language = LanguageOfLine(at);
  if (!IsMarkupLanguage(language)) {  // "a, b" may go on with "f 1,", but not a title that says it is one
    const bool isTitle = Contains(line, " // ") || ParseTitle(SplitNodeLine(line).title).hadKind;
    return typed.IsWithinBrackets() || !isTitle || FormOf(line, language) != TypedForm::Title;
  }
  const Node* const before = at.Before();
  if (before && HoldsSourceLines(before) && IsOpenElement(GetNodeBodyText(before))) return true;
  // The text of a page can end with any line, but not its tags and remarks. Only pages know all of their elements.
  const auto isElement = [&](std::string_view item) {
    item = Trim(item);
    return IsHtmlTagName(item) || (IsXmlLanguage(language) && FormOf(item, language) == TypedForm::Title);
  };
  const bool isNote = line.starts_with("%%") || Contains(line, kHeadBodySeparator);
  return !isNote && !std::ranges::all_of(Split(SplitAt(line, " // ").before, ","), isElement);
}
