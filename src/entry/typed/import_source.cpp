// The source in a text panel as nodes of the document: each line as if it were typed into the node input dialog.
#include "entry/typed/import_source.h"

#include <algorithm>

#include "base/at_start.h"
#include "base/block_words.h"
#include "base/html_elements.h"
#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/text.h"
#include "document/higher_folders.h"
#include "document/language.h"
#include "editing/add_nodes.h"
#include "editing/convert/split_text.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "entry/lines/source_text.h"
#include "entry/rows/written_rows.h"
#include "entry/typed/remembered_lines.h"
#include "entry/typed/source_line_entry.h"
#include "entry/typed/typed_form.h"
#include "outline/file_lines.h"
#include "outline/moved_names.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "outline/title_marks.h"
#include "outline/trust.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/panels.h"
#include "srcgen/file_comment.h"
#include "srcgen/whole_statement.h"

// A text is nobody's source: a line that stands alone is a title, others stay together as they are. Returns the first
// node, or null.
static Node* EnterParagraphs(std::string_view text, LinePlace at) {
  Node* first = nullptr;
  for (const Paragraph& each : SplitAtBlankLines(std::string(text) + "\n", false)) {
    const std::string_view paragraph = TrimRight(each.text);
    if (paragraph.empty()) continue;
    Node* node = Contains(paragraph, "\n") ? nullptr : CreateTitledNode(at.place, at.anchor, paragraph);
    if (node && TrimRight(WrittenBy(node, node)) != paragraph) EraseNode(std::exchange(node, nullptr));
    if (!node) node = CreateTextNode(at.place, at.anchor, paragraph);
    if (!first) first = node;
    at = {Place::After, node};
  }
  return first;
}

// Whether a copied text is source where it is pasted. Names alone are the next lines of a block that is being typed,
// and where calls have no brackets they are called wherever they stand: "puts name", "extend Forwardable".
static bool IsSourceAt(LinePlace at, const std::string& text) {
  const int language = LanguageOfLine(at);
  const bool isInOpen = AncestorWhere(at.Parent(), AwaitsLines);
  const bool mayBeNames = isInOpen || (CallsWithBlanks(language) && Contains(Trim(text), " "));
  const auto isNextLine = [&](const std::string& line) {
    const TypedForm form = FormOfNew(line, at, {});
    return Trim(line).empty() || form == TypedForm::Source || (isInOpen && form == TypedForm::EndOfBlock);
  };
  return HasSource(language) && !(language == kHTML && AreCells(at, text)) &&
         (HoldsSource(text, language) || (mayBeNames && std::ranges::all_of(Lines(text), isNextLine)));
}

// Lines of other programs that stand in a file of them. The rows of an outline say that they are some.
static bool AreFileLines(LinePlace at, const std::string& text) {
  const auto isRow = [&](const std::string& line) {
    return Trim(line).empty() ||
           (ParseTitle(SplitOutlineLine(line).title).hadKind && MayBeTitle(line, GetTreeLanguage(at.anchor)));
  };
  return HoldsFileLines(at.Parent(), text) && !std::ranges::all_of(Lines(text), isRow);
}

static std::vector<Node*> EnterCopiedSource(Place place, Node* anchor, const std::string& text) {
  const LinePlace at = BesideValue({anchor->Parent() ? place : Place::LastChild, anchor});
  if (AreFileLines(at, text)) return CreateFileLines(place, anchor, text);
  const int language = LanguageOfLine(at);
  if (!IsSourceAt(at, text)) return {};
  std::string source = KeepLineMarkWords(text);
  if (IsMarkupLanguage(language)) source += MissingEndTags(source, language);
  if (IsPythonLanguage(language)) source = WithColons(source, at);
  const std::string_view code = TrimLeft(source);
  if (code.starts_with('}') && IsBranchWord(FirstWordOf(TrimLeft(code.substr(1))), language)) {
    source.erase(source.find('}'), 1);  // that before "else {", which was copied without its own
    if (OpenBrackets(TokensOf(source, language).code) == "{") source += "\n}";
  }
  const bool hasEndSigns = AllowsSingleStatement(language) || language == kSQL;
  const bool lacksSigns = hasEndSigns && source.find_first_of(";{}") == source.npos;  // as when it is typed
  TypedAt typed(at);
  SourceReader reader(at);
  lacksSigns ? void(reader.Type(source)) : reader.Read(source);
  const std::vector<Node*> rows =
      reader.First() ? SiblingsBetween(reader.First(), reader.Last()) : std::vector<Node*>();
  // A text that says nothing in the language is no source, whatever signs it holds, unless it is a remark.
  const bool hasSigns = text.find_first_of(";{}=<>()[]#\"$@") != text.npos || TokensOf(source, language).code.empty();
  const auto isText = [](const Node* row) { return HoldsSourceLines(row) && !row->HasChildren(); };
  if (hasSigns || !std::ranges::all_of(rows, isText)) {
    if (!rows.empty()) typed.RememberAll(source, rows.back(), !lacksSigns);
    return rows;
  }
  EraseNodes(rows);
  return {};
}

// Source that is pasted behind a row or below it is the next lines of its program, also where a new row waits for it.
static bool GoOnWithCopiedSource(Document& document, Place place, const std::string& text) {
  Node* const selected = document.tree.Selected();
  const bool isNew = WaitsForTitle(selected);
  if (!isNew) StandInBlockOf(selected);
  LinePlace at = isNew                   ? PlaceInsteadOf(selected)
                 : place == Place::After ? PlaceBehind(selected)
                                         : LinePlace{place, selected};
  const bool areFileLines = isNew && AreFileLines(at, text);
  if (!areFileLines && !IsSourceAt(at, text)) return false;
  if (!text.starts_with('}')) at = BesideValue(at);
  // What is pasted below a finished row stands there, whatever that is.
  const bool isNext = isNew || place == Place::After || AncestorWhere(at.Parent(), AwaitsLines);
  if (!isNext && !SourceText(LanguageOfLine(at), text).StaysOpen()) return false;
  if (!isNew && !WasJustTyped(selected)) StandWhereChosen();
  {
    const TreeEdit edit(document, Reason::Pasting);
    if (isNew) {
      PaneOf(document).view->EndEdit(false);
      EraseNode(selected);
    }
    TypedAt typed(at);
    const bool isPython = IsPythonLanguage(LanguageOfLine(at));
    const EnteredLine entered = EnterNextLines(at, KeepLineMarkWords(text));
    document.tree.Select(entered.last);
    typed.RememberAll(text, document.tree.Selected(), entered.isWhole || isPython);
  }
  GoOnTyping(document.tree);
  return true;
}

static const AtStart entersCopiedSource{[] {
  Higher().enterSource = EnterCopiedSource;
  Higher().goOnWithSource = GoOnWithCopiedSource;
}};

// What names the file in a source that was written here is what the root says, which writes it again.
static void TakeFileComment(Document& document, std::string& source, int language) {
  Node* const root = document.tree.Root();
  const auto comment =
      IsTextLanguage(language) || !root->text.empty() ? std::nullopt : FindFileComment(source, language);
  if (!comment) return;
  source.erase(comment->begin, comment->end - comment->begin);
  SetNodeBody(root, EncodeLineBreaks(comment->text));
}

// Where a text takes in a page, its elements are called as a text names them: "TABLE" is a title there.
static void NameElementsAsInTexts(Node* first, const Node* last) {
  const Node* const end = last ? last->NextOutside() : nullptr;
  for (Node* row = first; row != end; row = row->Next()) {
    if (IsFuncNode(row) && IsHtmlElement(row->rec.name)) SetNodeName(row, LowerCase(row->rec.name));
  }
}

// The rows that a source became last. The first of them is selected, and the next source doesn't go in between.
static struct { NodeRef first, last; } taken;

void ImportSource(Document& document, const std::string& text, int language, const std::string& file) {
  Node* selected = document.tree.Selected();
  if (const LinePlace at = PlaceBehind(selected); HoldsFileLines(at.Parent(), text)) {
    const TreeEdit edit(document, Reason::Inserting);
    return document.tree.Select(CreateFileLines(at.place, at.anchor, text).back());
  }
  std::string source = KeepLineMarkWords(TakeInPage(PlaceBehind(selected).Parent(), file, text));
  const int former = document.language;
  const bool wasEmpty = document.tree.Count() < 2;
  if (language != former) SetTreeLanguage(language);
  {
    const TreeEdit edit(document, Reason::Inserting);
    if (wasEmpty) TakeFileComment(document, source, language);
    const bool goesOn = taken.last && taken.first == selected && taken.last->Parent() == selected->Parent();
    const LinePlace at = PlaceBehind(goesOn ? taken.last.Get() : selected);
    SourceReader reader(at);
    if (!IsTextLanguage(language)) reader.Read(source);
    Node* const first = IsTextLanguage(language) ? EnterParagraphs(source, at) : reader.First();
    if (!wasEmpty && IsTextLanguage(former)) NameElementsAsInTexts(reader.First(), reader.Last());
    if (!selected->Parent()) document.tree.Expand(selected);
    if (first) document.tree.Select(first);
    taken = {first, reader.Last()};
  }
  const bool saysNone = IsTextLanguage(language) && file.empty();  // what was typed into a panel
  if (language != former && (!wasEmpty || saysNone)) SetTreeLanguage(former);
}

static void ImportSourceFromPanel(Command& command) {
  Document& document = MainDocument();
  const TabPage* slot = ActiveTextPage();
  if (&FocusedDocument() != &document) return;
  if (PaneOf(document).view->HasFocus() && IsTextNode(document.tree.Selected())) slot = PaneOf(document).text;
  if (!slot || !slot->memo) return;
  std::string text = command.variant == "selected" ? slot->memo->SelectedText() : slot->memo->Text();
  if (Trim(text).empty()) return;
  document.convertedTextFile = GetActivePageFileName();
  NoteWordsTakenIn(document, text, OriginsOf(*slot));
  const int language = GetMemoLanguage(slot->memo);
  if (IsTextLanguage(language) && ShowsPlainText(*slot)) text = WordsFor(document.tree.Selected(), text);
  ImportSource(document, text, language, slot->fileName);
  PaneOf(document).view->Focus();  // who saves now means the rows
  UpdateWindowTitle();
}
const CommandEntry importSourceFromPanel{"ImportSourceFromPanel", ImportSourceFromPanel};
