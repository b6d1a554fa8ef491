#include "entry/dialog/edit_item.h"

#include <algorithm>
#include <ranges>

#include "base/html_tags.h"
#include "base/language_facts.h"
#include "base/languages.h"
#include "base/line_marks.h"
#include "base/same_source.h"
#include "base/text.h"
#include "editing/add_nodes.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "entry/dialog/item_dialog.h"
#include "entry/lines/source_text.h"
#include "entry/parts/enter_item.h"
#include "entry/retyped/corrected_row.h"
#include "entry/retyped/meant_line.h"
#include "entry/retyped/read_again.h"
#include "entry/rows/branches.h"
#include "entry/rows/element_rows.h"
#include "entry/rows/statement_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "entry/typed/remembered_lines.h"
#include "entry/typed/source_line_entry.h"
#include "entry/typed/typed_form.h"
#include "entry/words/typed_words.h"
#include "outline/declarations.h"
#include "outline/file_lines.h"
#include "outline/marks_above.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_titles.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/shown_rows.h"
#include "outline/title.h"
#include "outline/title_marks.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "srcgen/visible_names.h"
#include "srcgen/whole_statement.h"

namespace {

constexpr size_t kLongestLine = 256, kLongestPreview = 100;
constexpr uint32_t kDialogSigns = (1u << kSignCount) - 1;

// How wide the line is when it is edited in the tree later: a note counts with its beginning alone, a table over lines
// with the first.
size_t FirstLineWidth(std::string_view line) {
  const size_t body = line.find(kHeadBodySeparator);
  if (body == line.npos) return TextWidth(line.substr(0, std::min(line.find(kLineMark), line.find('\n'))));
  const size_t end = line.find(kLineMark, body);
  const size_t width = end == line.npos ? TextWidth(line) : TextWidth(line.substr(0, end)) + 4;
  return std::min(width, TextWidth(line.substr(0, body)) + kLongestPreview);
}

// Trees have no undo: a copy has what the new words don't say.
void NoteTypedOver(Node* node, std::string_view title, std::string_view text) {
  const bool saysAll = Contains(title, node->rec.name) && Contains(text, node->text);
  if (!saysAll) NoteLoss(node->Owner());
}

// Of several lines in one row, the first is what a single one is typed over.
void EnterOverFileLine(Node* node, std::string_view typed) {
  const std::string lines = *FileLineOf(node);
  const TextPair former = SplitAt(lines, "\n");
  std::string line = KeepLineMarkWords(typed);
  if (former.found) line.append("\n").append(former.after);
  const NodeLine row = RowOfFileLine(line);
  NoteTypedOver(node, row.title, row.text);
  SetNodeText(node, EncodeLineBreaks(row.text));
  SetNodeTitle(node, row.title);
}

// A query keeps the lines that somebody gave it: one that is typed over several takes the place of the first.
std::string WithLinesOfQuery(Node* row, std::string_view line) {
  const bool isQuery =
      GetNodeLanguage(row) == kSQL && !row->HasChildren() && !HoldsSourceLines(row) && !line.ends_with(';');
  const std::string source = isQuery ? WrittenBy(row, row) : "";
  const TextPair former = SplitAt(Trim(source), "\n");
  const std::string next = FirstWordOf(former.after);
  const std::vector<std::string> words = TokensOf(LowerCase(line), kSQL).code;
  const bool isBegin = (words.size() == 3 && words[0] == "insert") || EqualsNoCase(line, row->rec.name) ||
                       EqualsNoCase(line, "select distinct");
  if (isQuery && isBegin)  // "insert into people" says nothing of the values, "select" nothing of the columns
    return std::string(line) + " " + DecodeLineBreaks(GetNodeHeadText(row));
  const bool saysAll = !former.found || Contains(line, "\n") || std::ranges::find(words, next) != words.end();
  return saysAll ? std::string(line) : std::string(line) + "\n" + std::string(former.after);
}

// "int add(int a, int b)" also says what "add(a, b)" declares between its line and the "{".
bool SaysOldHead(const Node* row, const std::string& line) {
  const bool isOld = HoldsSourceLines(row) && DecodeLineBreaks(GetNodeBodyText(row)).ends_with(";\n{");
  if (!isOld || !line.ends_with(')') || !IsCLanguage(GetNodeLanguage(row))) return false;
  return line.ends_with("()") || SourceText(GetNodeLanguage(row), line + "\nint a;\n{").Count() > 1;  // not "add(b, a)"
}

void EnterOver(Node* node, std::string_view line, uint32_t signs, std::string_view note = {});

// Each in place of the one of its name, or above that behind it.
void EnterMarks(Node* node, const std::vector<std::string>& marks) {
  Node* behind = node;
  for (const std::string& mark : marks | std::views::reverse) {
    Node* const said = MarkSaidAgain(node, mark);
    if (said) EnterOver(said, mark, said->rec.signs);
    behind = said ? said : EnterSourceLine({Place::Before, behind}, mark).node;
  }
}

// Enters a line of source over a row.
void EnterOver(Node* node, std::string_view line, uint32_t signs, std::string_view note) {
  if (IsFileLine(node)) return EnterOverFileLine(node, line);
  if (SaysOldHead(node, std::string(line))) return EnterOver(node, std::string(line) + " {", signs, note);
  std::string below(line);
  const std::string marks = TakeMarksAbove(below, GetNodeLanguage(node));
  if (!marks.empty() && !IsMark(below, GetNodeLanguage(node))) {  // "@Test" above the line
    EnterOver(node, below, signs, note);
    return EnterOver(node, TrimRight(marks), node->rec.signs);
  }
  if (!marks.empty() && IsDecorator(node->PrevSibling())) return EnterMarks(node, Lines(line));
  if (Node* const mark = MarkSaidAgain(node, line)) return EnterOver(mark, line, mark->rec.signs);
  if (ReadAgain(node, {line, signs})) return;
  if (SaysHeadAround(line, node)) return EnterOver(node->Parent(), line, node->Parent()->rec.signs);
  if (ReadWritten(node, {line, signs})) return;
  node->HasChildren() ? NoteLoss(node->Owner()) : NoteTypedOver(node, line, line);
  const std::string held = HeldOver(node);
  CorrectRow(node, Contains(held, "\n") ? held : WithLinesOfQuery(node, line), signs, note);
}

// A line can be copied from its source. " ()" is a title without a name.
std::string LineWithoutBlanks(Node* row, const std::string& typed) {
  const int language = LanguageOfLine({Place::Before, row});
  const bool isInText = TokensOf(SplitAt(row->text, kLineMark).before, language).isOpen;  // where blanks say something
  const bool isLine = HasBraces(language) && !isInText && !Trim(typed).empty() && !typed.starts_with(" ()");
  return isLine ? std::string(Trim(typed)) : typed;
}

// A text that looks like a title can be the line that was typed for the row, mended: "where n > 3", "Emma" between two
// tags, "}" over its slip. Then the source is read again.
bool MendsLine(Document& document, Node* node, TypedForm form, std::string_view text, bool dropsNote) {
  const size_t body = text.starts_with(node->rec.name) ? text.find("%% ") : text.npos;
  const bool isLine = HoldsSourceLines(node) && body != text.npos;  // "_verbatim () %% f(a) ..."
  const std::string lines = isLine ? DecodeLineBreaks(text.substr(body + 3)) : "";
  if (isLine) text = lines;
  if (isLine && text.ends_with(" ...")) text.remove_suffix(4);
  const std::string head = GetNodeHeadText(node);
  const bool isText = HasWord(" \"\"\" ''' ", node->rec.name), hasLines = isText || Contains(head, kLineMark);
  const auto isMended = [&](const std::string& line) {
    return hasLines ? IsSlipOf(Trim(line), Trim(text)) || IsAlike(Trim(line), Trim(text))
                    : MendsRemark(node, line, text);
  };
  const std::vector<std::string> said = Lines(DecodeLineBreaks(hasLines && !isText ? head : GetNodeBodyText(node)));
  if (HasWord(" \"\"\" ''' ", text) || std::ranges::any_of(said, isMended)) form = TypedForm::Title;
  const size_t division = text.find(" // "), value = text.find(": ");
  const auto isItem = [&](const std::string& each) { return IsSlipOf(each, text); };
  const bool isPart = division != text.npos
                          ? Contains(head, text.substr(0, division + 4))  // "b // 2" over "f(b // 22)"
                          : (Contains(text, ".") && !Contains(text, " ")) ||
                                (value != text.npos &&
                                 (Contains(head, text.substr(0, value)) || Contains(head, text.substr(value)))) ||
                                std::ranges::any_of(SplitAtCommas(head), isItem),
             mayBe = isLine || (form == TypedForm::RowTitle ? isPart : form != TypedForm::Source);
  if (!mayBe || !HasSource(LanguageOfLine({Place::Before, node}))) return false;
  const TreeEdit edit(document, Reason::Replacing);
  const bool isTitle = form == TypedForm::Title || (form == TypedForm::RowTitle && !isLine);
  if (ReadAgain(node, {text, node->rec.signs, isTitle, isTitle && dropsNote})) return true;
  const bool mayBeEnd = HoldsSourceLines(node) || IsSlipOf(node->rec.name, text);  // "end" over "ned"
  const bool isRefused = form == TypedForm::EndOfBlock && !mayBeEnd;
  if (form == TypedForm::Shown || isRefused) TakeBackLine(node);  // or it says what stands there
  return false;
}

// "Else" over "Esle": a row of a program gets another name, and all else that it says stays. With the right name its
// line can give other rows.
bool MendsName(Node* node, const NodeLine& typed) {
  const std::string& former = node->rec.name;
  const std::string name = ParseTitle(typed.title).rec.name;
  const bool isOnlyName = name != former && typed.title == name + node->title.substr(former.size()) &&
                          typed.text == node->text && HasSource(LanguageOfLine({Place::Before, node}));
  return isOnlyName && ReadAgain(node, {.line = name, .isTitle = true});
}

// The line couldn't be edited in the tree any more. It waits in the history, to be shortened.
void RefuseLongLine(const EnteredItem& item) {
  Entries.history.Record({item.text, item.choice});
  ShowBilingualMessage("その場でのﾉｰﾄﾞ編集ができなくなるので1行目を半角259文字以下にしてください",
                       "make length of first line > 259 for instant node editing");
}

// The edited node gets its text, and it and those that the mark names the same signs.
void SignMarkedNodes(Document& document, Node* node, const std::string& text, uint32_t signs) {
  const std::vector<Node*> nodes = TakeOperand(document, {Shape::Siblings, Shape::Level}).nodes;
  const TreeEdit edit(document, Reason::Replacing);
  SetNodeText(node, text);
  for (Node* each : nodes) SetNodeSigns(each, GetItemDlgSignSuffix(signs));
}

// The row gets the title that was typed. The dialog chose what that doesn't say.
void ChangeTitle(Node* node, const RetypedTitle& typed, EntryState choice) {
  NoteTypedOver(node, typed.title.title, typed.text);
  const std::string name = node->rec.name;
  std::string title = typed.title.title;
  if (typed.title.hasKind) {
    title += GetItemDlgSignSuffix(choice.signs & ~ParseTitle(title).rec.signs);
  } else {
    const int language = LanguageOfLine({Place::Before, node});
    if (title != name && HasSource(language) && NamesStatement({title, typed.text}, language)) choice.SetKind(nkFunc);
    const bool isSame = choice.Kind() == node->rec.kind && choice.signs == (node->rec.signs & kDialogSigns);
    title = isSame ? title + node->title.substr(name.size()) : TitleOf(title, choice.Kind(), choice.signs);
  }
  SetRow(node, {title, typed.text});
  NameConstructors(node, name);
}

// What a routine takes or a call is given: "long n // why". A remark becomes the note.
RetypedTitle ReadArgument(std::string_view typed, Node* node) {
  const int language = LanguageOfLine({Place::Before, node});
  NodeLine line{std::string(typed), std::string(kHeadBodySeparator) + GetNodeBodyText(node)};
  const bool hasValue = Contains(typed, " //  ");  // "n: int //   3"
  if (hasValue || !HoldsDivision(typed, language)) line = SplitNodeLine(typed, GetNodeBodyText(node));
  if (line.title.ends_with(';') || line.title.ends_with(',')) line.title.pop_back();
  const std::string said = HeadOfText(line.text), value = hasValue ? " = " + std::string(Trim(said)) : "";
  const std::string argument = ReplaceAll(line.title, " // ", "//") + value;  // which would begin the text
  const bool isOfTemplate = IsTemplateParamNode(node);
  StatementRow row = ArgumentRow(argument, language, isOfTemplate || IsDeclaredBelow(node->Parent()->Parent()));
  if (isOfTemplate) row.title = ReplaceAll(row.title, "(in) &", "(in) =");
  const std::string note = said.empty() || hasValue ? BodyOfText(line.text) : said;
  return {SplitTypedTitle(row.title, language),
          row.text + (note.empty() ? "" : std::string(kHeadBodySeparator) + note)};
}

// The title that was typed for the row alone. Nothing for source, and for names that are entered like new ones.
std::optional<RetypedTitle> TitleFor(Node* node, const EntryAnswer& answer) {
  if (answer.form == TypedForm::Shown) return RetypedTitle{{node->rec.name}, node->text};
  if (answer.form == TypedForm::RowTitle) return ReadRetypedTitle(answer.item.text, node);
  if (answer.form == TypedForm::Argument) return ReadArgument(answer.item.text, node);
  return {};
}

// In the scope that the user chose.
void GiveName(Document& document, const std::string& from, const std::string& to, bool isLeaf,
              bool isInSource = false) {
  RenameInScope(document, {from, to, isLeaf, Entries.renamesInTexts, Entries.scope, isInSource});
}

// "x" of "map(x => x + 1)" and of "for (const x of list)", and what the row uses.
void RenameInHead(Document& document, Node* node, const std::string& former) {
  const std::string head = GetNodeHeadText(node);
  SetNodeHead(node, former);
  if (RenamesOthers(node, head)) GiveName(document, former, head, IsLeafNode(node), true);
  if (GetNodeHeadText(node) != former) return;
  SetNodeHead(node, head);  // whatever the others are
  document.SetModified();
}

struct Argument {
  std::string name;
  NodeRef row;
};
std::vector<Argument> ArgumentsOf(Node* routine) {
  std::vector<Argument> arguments;
  for (Node* each : SiblingsFrom(routine->FirstChild())) {
    if (!IsArgumentNode(each)) continue;
    const std::vector<DeclaredName> names = DeclaredBy(each, GetNodeLanguage(each));
    arguments.push_back({names.size() == 1 ? names[0].name : each->rec.name, each});
  }
  return arguments;
}

// "f(size) {" over "f(count) {"
void RenameArgument(Document& document, Node* routine, const std::vector<Argument>& former) {
  if (!DeclaresArguments(routine)) return;
  const std::vector<Argument> now = ArgumentsOf(routine);
  const auto [was, is] = std::ranges::mismatch(former, now, {}, &Argument::name, &Argument::name);
  if (was == former.end() || is == now.end() || !ChangesOneName(was->name, is->name, GetNodeLanguage(routine))) return;
  if (!std::ranges::equal(was + 1, former.end(), is + 1, now.end(), {}, &Argument::name, &Argument::name)) return;
  const NodeRef selected = document.tree.Selected();
  document.tree.Select(is->row);
  GiveName(document, was->name, is->name, true);
  document.tree.Select(selected);
}

// The node gets a line of source, and other nodes the new names that it gives.
void EnterWithOthers(Document& document, Node* node, const EnteredItem& item) {
  const bool isSlip = HoldsSourceLines(node) || node->rec.name.find_first_of(" {(") != std::string::npos;
  if (isSlip) TakeBackSlip(node);  // others have the name that it had before
  const int language = GetNodeLanguage(node);
  const std::string name = node->rec.name, head = GetNodeHeadText(node);
  const auto hasName = [&] {  // not "_verbatim", nor "if"
    return !IsOwnRow(node) && (!IsFuncNode(node) || KeywordOf(node) == kNoKeyword);
  };
  const auto countName = [&] { return PlacesOf(WrittenBy(node, node), name, language).size(); };
  const TNodeKind kind = node->rec.kind;
  const size_t count = countName();
  const bool hadName = hasName();
  const NodeRef kept = node, routine = SaysHeadAround(item.text, node) ? node->Parent() : node;
  const std::vector<Argument> arguments = ArgumentsOf(routine);
  {
    const TreeEdit edit(document, Reason::Inserting);
    EnterOver(node, item.text, item.choice.signs, item.keptBody);
  }
  if (routine && Entries.scope != RenameScope::Node) RenameArgument(document, routine, arguments);
  if (!kept) return;  // "End If" has no row
  // Its row tells the name that a line of source gives: "my $me = $_[0];" is one of "$me".
  const std::string to = node->rec.name;
  const bool isTakenApart = Contains("{[", to.substr(0, 1)) != Contains("{[", name.substr(0, 1)),  // "{ b }" over "a"
      isAround = IsFuncNode(node) ? countName() >= count : SaysName(to, name, language),  // "g(f(x))" over "f(x)"
      isWhole = (name + to).find_first_of("(=;") == to.npos || ChangesOneName(name, to, language),  // "a = 0, b = 1"
      isName = hadName && hasName() && isWhole && node->rec.kind == kind && !isTakenApart && !isAround;
  if (to == name) return RenameInHead(document, node, head);
  if (!isName) return;
  SetNodeName(node, name);  // by which the others are known until then
  GiveName(document, name, to, IsLeafNode(node));
}

// The node gets its new line, and other nodes its new name: those that the mark names, or a part of the outline.
void RenameWithOthers(Document& document, Node* node, const EntryAnswer& answer, const NodeLine& line) {
  if (answer.form == TypedForm::Source) return EnterWithOthers(document, node, answer.item);
  const std::string name = node->rec.name, head = GetNodeHeadText(node);
  const int language = GetNodeLanguage(node);
  const bool isHinted = IsLeafNode(node) && IsArgumentNode(node) && HasNamesInSource(language) && line.title != name &&
                        !ChangesOneName(name, line.title, language);
  if (isHinted) {  // "count: int" over "count"
    Node* const routine = node->Parent();
    const std::vector<Argument> arguments = ArgumentsOf(routine);
    {
      const TreeEdit edit(document, Reason::Replacing);
      ChangeTitle(node, TitleFor(node, answer).value_or(ReadArgument(answer.item.text, node)), answer.item.choice);
    }
    return RenameArgument(document, routine, arguments);
  }
  SetNodeText(node, line.text);
  if (line.title == name) return RenameInHead(document, node, head);
  GiveName(document, name, line.title, answer.item.choice.leaf);
}

// "details open" over "details"
void TakeAttributesOfName(Document& document, Node* node, const std::string& element) {
  const int language = GetNodeLanguage(node);
  if (!IsMarkupLanguage(language) || !node->rec.name.starts_with(element + " ")) return;
  const std::string attributes = node->rec.name.substr(element.size() + 1);
  const bool isOfPage = !IsXmlLanguage(language) && IsElementOfPages(element);
  if (!isOfPage && (element.starts_with('_') || !HoldsAttributes(attributes))) return;
  const TreeEdit edit(document, Reason::Replacing);
  SetNodeTitle(node, element + node->title.substr(node->rec.name.size()));
  EnterAttributes({Place::LastChild, node}, attributes);
}

// "}, { once: true });" goes on with what the row opened, and gives no name that others could get.
bool GoesOnWithRow(std::string_view line) {
  const std::string_view behind = line.substr(std::min(line.find_first_not_of("}]) "), line.size()));
  return behind.size() < line.size() && (behind.empty() || Contains(",;.", behind.substr(0, 1)));
}

void EditWithDialog(Document& document) {
  std::optional<EntryAnswer> answer = ItemDialog(RequestToEdit(document.tree.Selected())).Run();
  if (!answer || !answer->node) return;
  const NodeRef node = answer->node;
  NodeRef next = NextInTurn(node->NextSibling());
  const std::string name = node->rec.name;
  EnteredItem item = answer->item;
  item.text = LineWithoutBlanks(node, item.text);
  const std::optional<RetypedTitle> title = TitleFor(node, *answer);
  const bool isSame = title && title->title.title == name && title->text == node->text;
  const auto isLong = [](std::string_view line) { return FirstLineWidth(line) > kLongestLine; };
  if (!isSame && isLong(item.text) && !isLong(RequestToEdit(node).text)) return RefuseLongLine(item);
  const NodeLine line =
      title ? NodeLine{title->title.Name(), title->text} : SplitNodeLine(item.text, GetNodeBodyText(node));
  const bool isMarked = MarkFits(document, Shape::Siblings) || MarkFits(document, Shape::Level);
  if (line.title == name && isMarked) return SignMarkedNodes(document, node, line.text, item.choice.signs);
  const bool isChosen =
      (item.choice.signs != (node->rec.signs & kDialogSigns) && answer->form != TypedForm::EndOfBlock) ||  // no slip
      (IsTitle(answer->form) && item.choice.Kind() != node->rec.kind);
  // A title leaves all else as it is.
  const bool isAlone = IsTitle(answer->form) && line.title != name && ChangesStatement(node, line.title);
  const bool isNamed = IsTitle(answer->form) || !GoesOnWithRow(item.text);
  if (isNamed && ((Entries.scope != RenameScope::Node && !isAlone) || isMarked))
    return RenameWithOthers(document, node, *answer, line);
  const auto awaitsBlock = [&] {  // "try" over "try;" says what is shown, as does "else"
    const bool isEmpty = name == "else" && !node->HasChildren();
    return isEmpty || (node->NextSibling() && Trim(HeadOf(node->NextSibling())) == "{");
  };
  const bool isTyped = item.text != RequestToEdit(node).text || awaitsBlock();
  if (!isChosen && isTyped && MendsLine(document, node, answer->form, item.text, false)) return;
  if (answer->form == TypedForm::EndOfBlock) return RefuseEndOfBlock(item.text);
  const TreeEdit edit(document, Reason::Inserting);
  if (title) {
    const std::string kind = title->title.hasKind ? "" : node->title.substr(name.size());
    if (!isChosen && MendsName(node, {title->title.title + kind, title->text})) return;
    ChangeTitle(node, *title, item.choice);
    TakeAttributesOfName(document, node, name);
    if (next) document.tree.Select(next);
    return;
  }
  if (IsTitle(answer->form)) {
    NoteLoss(node->Owner());
    if (!HoldsSourceLines(node)) item.keptBody = GetNodeBodyText(node);  // where it is the line that was typed over
    Node* const added = EnterItem({Place::After, node}, item);
    const bool isExpanded = node->expanded;
    MoveNodes(SiblingsFrom(node->FirstChild()), Place::LastChild, added);
    TakePlaceOf(node, added);
    SetExpanded(node, isExpanded);
    NameConstructors(node, name);
  } else {
    EnterOver(node, item.text, item.choice.signs, item.keptBody);
  }
  document.tree.Select(next ? next : node);
}

void EditNodeWithDialog(Command&) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document))
    return PaneOf(document).view->SelectEditText(PaneOf(document).view->EditText().size(), 0);
  if (&document != &MainDocument()) return;
  if (!document.tree.Selected()->Parent()) {
    RunItem("EditComment2");
    return;
  }
  EditWithDialog(document);
}
const CommandEntry editNodeWithDialog{"EditNodeWithDialog", EditNodeWithDialog};

}  // namespace

// A line of source that is typed into a new row is the next one of its program. It makes the rows that it needs, "}"
// none.
static void EnterNextLine(Document& document, Node* row, std::string_view line) {
  const LinePlace at = PlaceInsteadOf(row);
  {
    const TreeEdit edit(document, Reason::Inserting);
    EraseNode(row);
    TypedAt typed(at);
    document.tree.Select(EnterSourceLine(line.starts_with('}') ? at : BesideValue(at), line).last);
    typed.Remember({{.text = std::string(line)}}, document.tree.Selected());
  }
  GoOnTyping(document.tree);
}

// In a program the words of a title tell the kind that nobody wrote: "if a > b", "return // x". What stands behind "//"
// only does so at its end, "x // int (in)", and not where it is a value: "x //   f ()".
static std::string WithKind(std::string title, Node* node, TypedForm form) {
  const int language = LanguageOfLine({Place::Before, node});
  title = WithMarkApart(std::move(title), node, language);
  const bool isTitle = form == TypedForm::Title && HasSource(language);
  if (isTitle && (title.starts_with("%%") || title.starts_with("//")))
    return "_ ()" + std::string(kHeadBodySeparator).append(Trim(title.substr(2)));
  const size_t mark = FindTitleMark("//", title, language);
  if (isTitle && title.starts_with("throws ")) {
    const std::string thrown = TitleOf(TrimRight(title.substr(7, mark - 7)), nkClass, nsThrows);
    return mark == title.npos ? thrown : thrown + " " + title.substr(mark);
  }
  const TitleParts parts = SplitTypedTitle(title.substr(0, mark), language);
  const bool mayHoldCondition = mark == title.npos && form == TypedForm::Title && IsFuncNode(node);
  if (const size_t word = mayHoldCondition ? SizeOfControlWord(parts.Name(), language) : 0; word > 0)
    return title.insert(word, " () //");
  if (mark == title.npos || parts.hasKind || parts.title == "()" || !HasSource(language)) return title;
  const NodeLine line = SplitNodeLine(title);
  const bool isStatement = NamesStatement(line, language);
  const std::string text = HeadOfText(line.text);
  if (!isStatement && !Contains(text, "  ") && ParseTitle(text).hadKind) return title;
  const size_t name = TrimRight(title.substr(0, mark)).size();
  const std::string named = title.substr(0, name);
  return (isStatement ? named + " ()" : TitleTypedOver(node->rec, named)) + " " + title.substr(mark);
}

// What is typed into a new row of a program is read as the node input dialog reads it there.
static void NameNewRow(Document& document, Node* row, const std::string& typed) {
  const TypedForm form = FormOfNew(typed, PlaceInsteadOf(row), {});
  if (!IsTitle(form)) return EnterNextLine(document, row, typed);
  const NodeRef named = row;
  TypedAt place(PlaceInsteadOf(row));
  ApplyEditedTitle(document, row, WithKind(typed, row, form));
  if (!named) return;
  place.Remember({{.text = typed}}, row);
  MayGoOnWithName(named, typed);
  const TreeEdit edit(document, Reason::Moving);
  const LinePlace at = PlaceOfStatement(PlaceInsteadOf(row), typed);
  if (at.place == Place::After && at.anchor != row && at.anchor != row->PrevSibling())  // "else ()" within its "if"
    MoveNodes({row}, Place::After, at.anchor);
  if (!IsDecorator(named->PrevSibling()))
    KeepBranchesTogether({named}, Place::After);  // "@Test" is that of the new row
}

// What was typed into the row of a line, whose signs still stand around it or not. Nothing: it is about more than that.
static std::optional<std::string> LineTypedOver(const Node* node, std::string_view typed) {
  if (!IsFileLine(node)) return std::nullopt;
  const std::string_view kind = NodeKindSuffixes[nkFunc];
  if (node->text.empty()) return std::string(typed.substr(0, typed.size() - (typed.ends_with(kind) ? kind.size() : 0)));
  if (!typed.starts_with(node->title)) return std::string(typed);
  const std::string before = node->title + std::string(kHeadBodySeparator);
  const bool isWhole = DisplayedTitle(node) == before + GetNodeBodyText(node) && typed.starts_with(before);
  return isWhole ? std::optional(std::string(typed.substr(before.size()))) : std::nullopt;
}

void EditInPlace(Document& document, Node* node, std::string typed) {
  const bool isProgram = HasSource(LanguageOfLine({Place::Before, node})) || HoldsFileLines(node->Parent());
  typed = LineWithoutBlanks(node, typed);
  const std::string shown = DisplayedTitle(node);
  const bool isNew = WaitsForTitle(node) && !typed.empty() && Trim(typed) != Trim(shown);
  if (isNew && isProgram) return NameNewRow(document, node, typed);
  if (typed == shown || !node->Parent()) return ApplyEditedTitle(document, node, typed);
  if (const std::optional<std::string> line = LineTypedOver(node, typed)) {
    const TreeEdit edit(document, Reason::Replacing);
    return EnterOver(node, *line, 0);
  }
  // A note that still stands behind the line is none of its words. Who typed another one has put that before it.
  const std::string title = TitleWithoutNote(node), note = shown.substr(title.size());
  bool hasNote = !note.empty() && typed.size() > note.size() && typed.ends_with(note);
  std::string line = hasNote ? typed.substr(0, typed.size() - note.size()) : typed;
  if (hasNote && Contains(WithTextMark(line), "%%") && !Contains(title, "%%")) {
    line = typed = WithTextMark(line) + " " + note.substr(kHeadBodySeparator.size());
    hasNote = false;
  }
  const TypedForm form = FormOfRetyped(line, node, hasNote ? title : shown);
  if (MendsLine(document, node, form, line, !hasNote) || form == TypedForm::Shown) return;
  if (form == TypedForm::EndOfBlock) return RefuseEndOfBlock(line);
  if (!IsTitle(form) || form == TypedForm::Argument) {
    const TreeEdit edit(document, Reason::Replacing);
    if (form != TypedForm::Argument) return EnterOver(node, line, node->rec.signs);
    return ChangeTitle(node, ReadArgument(line, node), {});
  }
  const std::string element = node->rec.name;
  const std::string label = WithKind(typed, node, form);
  const EditedLabel edited = ParseEditedTitle(label, node);
  if (MendsName(node, {edited.title, edited.text})) return;
  if (typed.empty()) KeepConstructors(node, edited.title);  // no name tells them any more
  ApplyEditedTitle(document, node, label);
  TakeAttributesOfName(document, node, element);
  const TreeEdit edit(document, Reason::Replacing);
  NameConstructors(node, element);
}

EntryRequest RequestToEdit(Node* node) {
  EntryRequest request{
      .mode = EntryMode::Edit, .node = node, .place = {Place::Before, node}, .language = GetNodeLanguage(node)};
  request.state = EntryState::Of(node->rec.kind, node->rec.signs & kDialogSigns);
  request.state.isCall = !request.state.leaf && !IsDeclaredBelow(node->Parent());
  request.text = node->rec.name + GetNodeTextAsComment(node);
  if (request.text.ends_with(" // ")) request.text.resize(request.text.size() - 4);
  if (IsFileLine(node) && !Contains(*FileLineOf(node), "\n")) request.text = RestoreLineMarkWords(*FileLineOf(node));
  request.position =
      " - " + std::to_string(node->SiblingIndex() + 1) + "/" + std::to_string(node->Parent()->ChildCount());
  return request;
}
