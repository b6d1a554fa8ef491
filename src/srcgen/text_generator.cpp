#include "srcgen/text_generator.h"

#include <algorithm>

#include "base/html_elements.h"
#include "base/html_source.h"
#include "base/html_tags.h"
#include "base/html_text.h"
#include "base/text.h"
#include "outline/captions.h"
#include "outline/description.h"
#include "outline/file_lines.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/navigation.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_lines.h"
#include "outline/parts.h"
#include "outline/placeholders.h"
#include "outline/setting_nodes.h"
#include "outline/text_scan.h"
#include "platform/messages.h"
#include "settings/option.h"
#include "srcgen/driver.h"
#include "srcgen/indent.h"
#include "srcgen/json_data.h"
#include "srcgen/node_comments.h"

namespace {

// "run.sh" and "notes.txt" among code, which may hold markup.
bool IsInFileOfProgram(const Node* node) {
  const Node* const part = IsTextLanguage(DocumentOf(node).language) ? nullptr : FindPart(node, false).part;
  return part && IsTextLanguage(GetNodeHeadLanguage(part, kNone));
}

// What a page shows above a word stands behind it, as in browsers that show nothing there.
std::string WithReadings(std::string_view text) {
  static const Regex kReading("<rt>[^<]*</rt>");
  return Contains(text, "<rt>") && !Contains(text, "<rp>") ? kReading.ReplaceAll(text, "(&)") : std::string(text);
}

// As a browser reads it: "&amp;lt;" says "&lt;".
std::string WithSigns(std::string_view words) {
  std::vector<std::string> parts = Split(words, "&amp;");
  for (std::string& part : parts) part = DecodeHtmlEntities(part);
  return Join(parts, "&");
}

// What an element holds is markup, and its signs are signs: "Oil &amp; water", "250&nbsp;g". So is a text with tags,
// and what was quoted from the clipboard between two lines.
std::string WordsOf(const Node* node, std::string_view text, char lineBreak = '\n') {
  if (IsPlainText(node) || IsInFileOfProgram(node) || !option::DeleteHtmlTagsToGenText) return std::string(text);
  const std::string words = WithoutTags(WithReadings(text), lineBreak);
  const bool isMarkup = IsWrittenAsTag(IsTextBlockNode(node) ? node->Parent() : node);
  if (isMarkup) return ReplaceAll(WithSigns(words), "\u00A0", " ");
  return words != text || Contains(text, "-----\n\n") ? WithSigns(words) : words;
}

// What a page says, each of its blocks in a line.
std::string WordsOfPage(std::string_view source) {
  const std::vector<HtmlElement> elements = ReadElements(source);
  return elements.empty() ? std::string() : std::string(Trim(elements.front().text));
}

// The beginning of a page that was taken in says nothing to readers.
bool IsForBrowsers(const Node* node) {
  const auto isNamed = [node](const char* name) { return EqualsNoCase(node->rec.name, name); };
  return isNamed("!doctype") || ((isNamed("head") || isNamed("script") || isNamed("style")) && IsWrittenAsTag(node));
}

// Where none has a style, nobody has to count it.
int LevelOf(const GenerationRun& run, const Node* node) {
  return run.items.Levels().empty() ? 0 : TitleNumbers::LevelOf(node);
}

void OpenDoc(GenerationRun& run, const DocFrame& frame) {
  if (!frame.open.empty()) run.out.Line(nullptr, frame.open);
  if (frame.mode == DocMode::Plain) run.out.SkipBlankLine();
  run.out.linePrefix = frame.linePrefix;
  run.doc = frame;
}

void CloseDoc(GenerationRun& run) {
  run.out.linePrefix.clear();
  if (!run.doc.close.empty()) {
    run.out.BlankLineOnce();
    run.out.Line(nullptr, run.doc.close);
  }
  run.doc = {};
}

// What a node becomes.
struct Entry {
  std::string heading;
  std::string mark;         // before it: "- "
  bool isHeading = false;   // stands free, with a blank line before and behind it
  bool needsBlank = false;  // before it
  bool ownsText = false;    // the heading holds the node's text, or that has been written
  bool isPlain = false;     // no tags are left in it
  bool skipsSubtree = false;
  bool isDone = false;
};

class TextWriter {
 public:
  TextWriter(const TextGenerator& generator, GenerationRun& run, bool keepsTags)
      : generator_(generator), run_(run), keepsTags_(keepsTags) {}

  Entry MakeEntry(Node* node);
  void Write(Node* node, Entry entry);
  void WriteParagraphs(Node* node, std::string_view text);

 private:
  void WritePart(Node* node);
  void MeasureTable(const Node* table);
  std::string MakeRow(const Node* row) const;
  std::string Unit() const { return option::IndentTxtFile ? IndentOf(kText) : ""; }
  void WriteHeading(Node* node, const std::string& text, bool isHeading);
  void WriteBody(Node* node, std::string_view body);
  void WriteListLine(Node* node, std::string_view line);
  void Line(Node* node, std::string_view text) {
    run_.out.Line(node, run_.doc.close == "*/"    ? ReplaceAll(text, "*/", "* /")
                        : run_.doc.close == "-->" ? SeparateDashes(text)
                                                  : std::string(text));
  }

  const TextGenerator& generator_;
  GenerationRun& run_;
  bool keepsTags_;               // of headings without a text
  std::vector<size_t> columns_;  // widths, of the last table
  int listDepth_ = 0;
};

// --- Parts and tables

// A program within a document, or within the documentation of another one: there it is code again.
void TextWriter::WritePart(Node* node) {
  const std::string head = SourceHead(node);
  const bool isEmbedded = run_.doc.mode != DocMode::None;
  const std::string_view extension = ExtensionOf(head);
  const bool isSource =
      IsPartNode(node) && extension != ".css" && extension != ".pat" && (!extension.empty() || DroppedTextOf(node));
  if (!isSource && !(isEmbedded && (IsProgNode(node) || IsTestProgNode(node)))) return;
  const std::string caption = IsImageFileName(head) || IsFilmOrDrawing(head) ? PictureNoteOf(node).caption : "";
  const bool isDropped = IsFilmOrDrawing(head) && !isEmbedded && DroppedTextOf(node);  // its source is no words
  if (IsImageFileName(head) || !caption.empty() || isDropped) {
    run_.out.BlankLineOnce();
    run_.out.Line(node, head);
    if (!caption.empty()) Line(node, caption);
  }
  if (!node->HasChildren() || isDropped) return;

  run_.out.BlankLineOnce();
  if (const Node* page = IsHtmlFileName(head) && !isEmbedded ? DroppedTextOf(node) : nullptr) {
    return run_.out.Line(node, WordsOfPage(DecodeLineBreaks(SourceBody(page))));
  }
  const bool isCode = isEmbedded && run_.testProgram == IsTestProgNode(node);
  const DocFrame frame = run_.doc;
  std::string shown;
  const auto generate = [&] {
    GenerateNodeRange(run_, node->FirstChild(), node->LastDescendant(), isEmbedded ? node->Level() : 0);
  };
  if (!isEmbedded) return generate();

  RunScope program(run_, frame.language);
  if (!isCode) {
    ScopedCapture capture(run_.out);
    generate();
    shown = capture.Take();
  } else {
    CloseDoc(run_);
    generate();
    run_.out.BlankLineOnce();
    OpenDoc(run_, frame);
  }
  if (!shown.empty()) Line(node, TrimRight(shown));
}

bool HasWords(const Node* node) {
  return !IsLeafNode(node) && !IsExcludedNode(node) && !IsForReaders(node) && !IsCommentLikeNode(node) &&
         !IsForBrowsers(node) && (IsTextBlockNode(node) || !(IsDirectiveNode(node) || IsPartNode(node)));
}

// All that a cell or an item says: its own words, and those of the rows below it.
std::string AllWordsOf(const Node* top) {
  std::string words;
  const auto add = [&](std::string_view more) {
    if (!Trim(more).empty()) words.append(words.empty() ? "" : " ").append(more);
  };
  const Node* const end = top->NextOutside();
  for (const Node* node = top; node != end;) {
    const bool isSaid = node == top || HasWords(node);
    if (isSaid && !IsWrittenAsTag(node) && !IsPartOrTextNode(node)) add(WordsOf(node, node->rec.name, ' '));
    if (isSaid) add(WordsOf(node, DecodeLineBreaks(SourceBody(node)), ' '));
    node = isSaid ? node->Next() : node->NextOutside();
  }
  return words;
}

// "<li><a href="b.html">Birds</a></li>": a link, a name or a text, which belong into the line of what holds them.
bool HoldsInlineWords(const Node* node) {
  if (!SourceBody(node).empty() || !FindChild(node, HasWords)) return false;
  return !FindChild(node, [](const Node* child) {
    const bool isInline = IsWrittenAsTag(child) && IsHtmlElement(child->rec.name, HtmlTrait::Inline);
    return !IsLeafNode(child) && !IsTextBlockNode(child) && !(isInline && !FindChild(child, IsPartNode));
  });
}

std::vector<std::string> CellsOf(const Node* row) {
  std::vector<std::string> cells;
  for (const Node* cell = row->FirstChild(); cell; cell = cell->NextSibling()) {
    const bool isCell = cell->rec.name == "td" || cell->rec.name == "th" || !IsWrittenAsTag(cell);
    if (isCell && HasWords(cell)) cells.push_back(ReplaceAll(AllWordsOf(cell), "\n", " "));
  }
  return cells;
}

void TextWriter::MeasureTable(const Node* table) {
  columns_.clear();
  for (const Node* row = table->FirstChild(); row; row = row->NextSibling()) {
    if (row->rec.name != "tr" || IsExcludedNode(row)) continue;
    const std::vector<std::string> cells = CellsOf(row);
    columns_.resize(std::max(columns_.size(), cells.size()));
    for (size_t i = 0; i < cells.size(); ++i) columns_[i] = std::max(columns_[i], TextWidth(cells[i]));
  }
}

std::string TextWriter::MakeRow(const Node* row) const {
  const std::vector<std::string> cells = CellsOf(row);
  std::string line;
  for (size_t i = 0; i < cells.size(); ++i) {
    if (i > 0 && i >= columns_.size()) line += '\t';
    if (i > 0 && i < columns_.size()) {  // a row of no table may be wider than the last one
      const size_t width = TextWidth(cells[i - 1]);
      line.append(std::max(columns_[i - 1], width) - width + 1, ' ');
    }
    line += cells[i];
  }
  return line;
}

// --- Headings

bool IsOwnTextNode(const Node* node) {
  return !node->HasChildren() && IsPatternCommentOrPartTextNode(node) && node->rec.name != "_";
}

Statement MakeHeading(GenerationRun& run, Node* node) {
  const std::string& name = node->rec.name;
  if (name == "_continued" && node->HasChildren()) return {};
  if (run.isNumberedOutline) {
    const std::string body = DecodeLineBreaks(SourceBody(node));
    if (node->Level() == 1) return {MakeOutlineNumber(run, node) + " " + name};
    if (node->Level() == 2) {
      return {.text = SourceHead(node) + (body.empty() ? "" : " (" + body + ")"), .hasComment = true};
    }
    return {.text = std::string(Say(name + "行目", "line " + name)) + " " + body, .hasComment = true};
  }
  std::string text = node->Parent() ? run.items.Apply(LevelOf(run, node), node, name) : name;
  if (IsClassNode(node)) text += Say(" 完了", " completed");
  if (HasWord(" case catch for foreach goto if switch throw while ", text)) {
    return {text + " " + run.generator->MakeCondition(run, node)};
  }
  if (text == "elseif" || text == "elsif") return {"else if " + run.generator->MakeCondition(run, node)};
  if (const Category* category = FindCategory(node)) {
    const std::string head = SourceHead(node);
    std::string number = MakeOutlineNumber(run, node);
    if (!number.empty()) number.insert(0, " ");
    if (!head.empty()) text = std::string(category->caption) + number + " - " + head;
  }
  return {text};
}

Entry TextWriter::MakeEntry(Node* node) {
  Entry entry;
  if (option::OutCommentPartOnly) {
    if (IsForReaders(node) || IsExcludedNode(node)) return {.skipsSubtree = true, .isDone = true};
    entry.heading = WriteTextAndFiles(run_, node);
    if (!entry.heading.empty()) run_.out.Line(node, entry.heading);
    return {.isDone = true};
  }
  if (IsLeafNode(node)) return entry;

  if (IsPartInPlace(node) && IsHolderNode(node)) return {.isDone = true};  // with what stands below it
  const std::string& name = node->rec.name;
  // Chapters with pages of their own are written when they are wanted themselves or their rows go, and so is a program.
  const Node* selection = IsPartNode(node) ? nullptr : run_.selection;
  const bool isChapter = selection && IsFolderNode(node) && node->Level() == selection->Level();
  const bool isWanted = node == selection || isChapter || (run_.isInPlace && IsFolderNode(node));
  if (!isWanted && (IsPartOrProgNode(node) || IsFolderNode(node) || IsTestProgNode(node))) {
    if (!IsExcludedNode(node)) WritePart(node);
    return {.skipsSubtree = true, .isDone = true};
  }
  const bool isDirective = IsDirectiveNode(node) && name != "_";
  if (IsLinkCommentNode(node) || isDirective || IsPathNode(node)) return {.isDone = true};
  if (IsForBrowsers(node)) return {.skipsSubtree = true, .isDone = true};
  const bool isCategory = IsCategoryNode(node) && !IsExcludedNode(node);
  const bool isTitleAlone = isCategory && !SourceHead(node).empty() && !ComposeNodeComment(run_, node);
  if (!isTitleAlone && WriteLanguageNotes(run_, node)) return {.skipsSubtree = !isCategory, .isDone = true};

  const auto marked = [&](std::string_view mark) {
    std::string head = SourceHead(node);
    if (head.empty()) head = "dummy";
    return head + std::string(std::max<size_t>(1, GetPadToIndentStop(TextWidth(head), IndentOf(kText))), ' ') +
           std::string(mark);
  };
  if (IsPartOrTextNode(node)) {
    entry = {.heading = WriteTextAndFiles(run_, node), .ownsText = true};
    entry.skipsSubtree = IsPartNode(node) && node->HasChildren();
    entry.needsBlank = !entry.skipsSubtree;
  } else if (IsPatternNode(node)) {
    entry.heading = marked("# pattern");
  } else if (IsRoleNode(node)) {
    entry.heading = marked("# role");
  } else if (IsEmptyPlaceholderNode(node)) {
    entry.heading = " ";
  } else if (IsOwnTextNode(node)) {
    entry = {.heading = WriteTextAndFiles(run_, node), .ownsText = true};
  } else if (name == "li" && HoldsInlineWords(node)) {
    entry = {.heading = AllWordsOf(node), .mark = "- ", .ownsText = true, .isPlain = true, .skipsSubtree = true};
  } else if (name == "li") {
    entry = {.heading = DecodeLineBreaks(SourceBody(node)), .mark = "- ", .ownsText = true};
  } else if (name == "tr") {
    entry = {.heading = MakeRow(node), .ownsText = true, .isPlain = true, .skipsSubtree = true};
  } else if (name == "_" || name == "_url" || IsWrittenAsTag(node)) {
    if (name == "table") MeasureTable(node);
  } else if (run_.doc.mode >= DocMode::Pod && name.starts_with('=')) {
    entry.heading = name + SpacedSourceHead(node);
  } else {
    const Statement heading = MakeHeading(run_, node);
    entry = {.heading = heading.text, .isHeading = true, .ownsText = heading.hasComment};
    const int depth = std::max(1, node->Level() - 1);
    if (entry.heading.empty()) return entry;
    if (run_.doc.mode == DocMode::Pod) entry.heading.insert(0, "=head" + std::to_string(depth) + " ");
    if (run_.doc.mode == DocMode::Rd) entry.heading.insert(0, std::string(static_cast<size_t>(depth), '=') + " ");
  }
  return entry;
}

// --- Lines

void TextWriter::WriteHeading(Node* node, const std::string& text, bool isHeading) {
  const int level = LevelOf(run_, node);
  const std::string prefix = level > 1 ? run_.items.Level(level - 1).titlePrefix : "";
  Line(node, prefix + text);
  const std::string& underline = run_.items.Level(level).underline;
  if (isHeading && !underline.empty()) Line(node, prefix + Repeat(underline, TextWidth(text) / 2));
}

// "- a" and "-- b" are items of lists, which this form has commands for.
void TextWriter::WriteListLine(Node* node, std::string_view line) {
  const size_t marks = std::min(line.find_first_not_of(line.starts_with('+') ? '+' : '-'), line.size());
  const bool isItem = marks > 0 && marks < 4 && line.substr(marks).starts_with(' ');
  const int depth = isItem ? static_cast<int>(marks) : 0;
  const auto command = [&](std::string_view text) {
    run_.out.BlankLineOnce();
    Line(node, text);
  };
  for (; listDepth_ < depth; ++listDepth_) command("=over 4");
  for (; listDepth_ > depth; --listDepth_) command("=back");
  if (isItem) return command("=item " + std::string(line.substr(marks + 1)));
  if (!line.empty() && !run_.out.LastLineBlank() && run_.out.Text().ends_with("=back\n")) run_.out.BlankLineOnce();
  line.empty() ? run_.out.BlankLineOnce() : Line(node, line);
}

void TextWriter::WriteBody(Node* node, std::string_view body) {
  const std::string indent = generator_.IndentText(run_, node->Level()) + Unit();
  const ItemNumberLevel& style = run_.items.Level(LevelOf(run_, node));
  const std::string& prefix = style.bodyPrefix.empty() ? style.titlePrefix : style.bodyPrefix;
  std::string text = indent + ExpandLineBreaks(WordsOf(node, body), indent);
  if (!prefix.empty()) text = prefix + ReplaceAll(text, "\n", "\n" + prefix);
  if (run_.doc.mode != DocMode::Pod) return Line(node, text);
  WriteParagraphs(node, text);
}

void TextWriter::WriteParagraphs(Node* node, std::string_view text) {
  for (const std::string& line : Lines(text)) WriteListLine(node, line);
  if (listDepth_ > 0 && !NodeNamed{"li"}(node->NextSibling())) WriteListLine(node, {});
}

void TextWriter::Write(Node* node, Entry entry) {
  std::string heading = std::move(entry.heading), body;
  if (IsTextBlockNode(node)) {
    body.swap(heading);
  } else if (!entry.ownsText) {
    // Behind its heading, never above it, where it would belong to the one before.
    const bool isBehind = option::TagsCommentAsPart || entry.isHeading;
    body = isBehind ? ComposeNodeComment(run_, node).value_or("") : WriteTextAndFiles(run_, node);
  }
  if (run_.doc.mode != DocMode::None) body = ExpandMacros(run_.document, body);
  std::string title = heading.empty() && node->rec.name == "_" ? "_" : heading;
  if (title.ends_with('_') && !body.empty()) {
    std::string text = EncodeLineBreaks(body);
    if (ExpandUnderscoreTitle(title, text)) {
      heading = title;
      body = DecodeLineBreaks(text);
    }
  }
  if (heading.empty() && entry.mark.empty() && body.empty()) return;

  const bool standsFree = entry.isHeading && run_.target != Target::Panel;
  if (standsFree || entry.needsBlank) run_.out.BlankLineOnce();
  if (heading == " ") return run_.out.BlankLineOnce();
  if (node->rec.name == "_prepart") return Line(node, Unit() + heading);

  const std::string indent = generator_.IndentText(run_, node->Level() - 1);
  const auto lineOf = [&](std::string_view words) { return indent + ExpandLineBreaks(words, indent); };
  const char lineBreak = entry.isHeading ? ' ' : '\n';
  if (option::TagsCommentAsPart && !body.empty()) {
    if (Contains(LowerCase(run_.document.fileName), "_filter.pat")) return Line(node, lineOf(heading) + " -> " + body);
    if (!heading.empty()) {
      WriteHeading(node, lineOf(WordsOf(node, heading, lineBreak)), entry.isHeading);
      const bool isTight = run_.document.settings.noPreSpaceLine && run_.doc.mode != DocMode::Pod;
      if (standsFree && !isTight) run_.out.BlankLineOnce();
    }
    return WriteBody(node, body);
  }
  const bool isPodText = run_.doc.mode == DocMode::Pod && !entry.isHeading;
  if (!isPodText && !keepsTags_ && !entry.isPlain) {
    heading = WordsOf(node, heading, lineBreak);
    body = WordsOf(node, body);
  }
  std::string line = lineOf(entry.mark + heading);
  if (!body.empty()) {
    const size_t pad = GetPadToIndentStop(TextWidth(line), IndentOf(kText));
    line.append(heading.empty() ? 0 : std::max<size_t>(1, pad), ' ');
    line += ExpandLineBreaks(body, std::string(TextWidth(line), ' '));
  }
  if (isPodText) return WriteParagraphs(node, line);
  WriteHeading(node, line, entry.isHeading);
  if (run_.doc.mode == DocMode::Pod) run_.out.BlankLineOnce();
}

// The siblings from the mark to the selection, else the selected subtree when only that is wanted, else everything.
SourceRange RangeOf(const GenerationRun& run) {
  if (run.marked.first) return run.marked;
  if (run.selection) return {run.selection, run.selection->LastDescendant()};
  const Tree& tree = run.document.tree;
  return {tree.Root()->FirstChild(), tree.Root()->LastDescendant()};
}

}  // namespace

std::string TextGenerator::IndentText(const GenerationRun& run, int level) const {
  return Repeat(run.textIndent, static_cast<size_t>(std::max(0, level - run.baseLevel)));
}

void TextGenerator::GenerateFile(GenerationRun& run) const {
  ReadSetting(run.document.tree, "_noprespaceline");
  run.items = TitleNumbers(ReadItemNumberSetting(run.document), true);
  const Node* selected = run.selection;
  if (selected && run.target != Target::File) {
    run.selectionBaseLevel = selected->Level() - 1;
    run.selectionBaseNumber = GetSiblingHeadingNumber(selected, false);
  }
  if (WantsFileComment(run)) {
    if (const Description description = GetDocumentDescription(run.document.tree, false); !description.rest.empty()) {
      run.out.Line(nullptr, description.title);
      run.out.Line(nullptr, description.rest);
    }
  }
  if (const SourceRange range = RangeOf(run); range.first) GenerateNodes(run, range.first, range.last);
}

void TextGenerator::GenerateNodes(GenerationRun& run, Node* first, Node* last) const {
  const bool areLines = HoldsFileLines(first->Parent());
  if (!areLines && IsJsonPartNode(FindPart(first, false).part)) return WriteJson(run, first);
  WalkProgress progress(run, first, last);
  const ToTarget target = FindToNode(run.document);
  run.textIndent = target.node ? LookupIndentStrToEditText(SourceHead(target.node)) : "";
  run.isNumberedOutline = IsNumberedOutlineTree(first->Owner());
  run.baseLevel = first->Level() - 1;
  TextWriter writer(*this, run, target.node);
  for (Node* node = first; node && progress.Reaches(node) && !IsGlossaryNode(node);) {
    if (const std::optional<std::string> line = areLines ? FileLineOf(node) : std::nullopt) {
      const bool isBehindLine = FileLineOf(node->Prev()) && !IsTextNode(node->Prev());
      if (IsTextNode(node) && !isBehindLine) run.out.BlankLineOnce();  // a paragraph
      run.out.Line(node, *line);
      node = node->Next();
      continue;
    }
    const Entry entry = writer.MakeEntry(node);
    if (!entry.isDone) writer.Write(node, entry);
    node = entry.skipsSubtree ? node->NextOutside() : node->Next();
  }
}

// --- Documentation within programs

namespace {

DocFrame FrameOf(int language) {
  if (IsPerlLanguage(language)) return {DocMode::Pod, "=pod", "=cut", "", language};
  if (IsRubyLanguage(language)) return {DocMode::Rd, "=begin", "=end", "", language};
  const LanguageTable& table = TableOf(language);
  const std::string prefix(table.linePrefix);
  if (!Trim(prefix).empty()) return {DocMode::Plain, "", "", prefix, language};
  return {DocMode::Plain, std::string(table.comment.start), std::string(table.comment.end), prefix, language};
}

}  // namespace

void WriteEmbeddedDoc(GenerationRun& run, Node* first, Node* last) {
  const Generator* text = GetSrcGenerator(kText);
  if (!first || run.doc.mode != DocMode::None) return;
  const DocFrame frame = FrameOf(run.language);
  RunScope scope(run, kText);
  run.out.Line(nullptr, {});
  OpenDoc(run, frame);
  text->GenerateNodes(run, first, last);
  CloseDoc(run);
  run.out.Line(nullptr, {});
}

namespace {
const TextGenerator generator;
const LanguageEntry entry{
    IsTextLanguage, generator, {.comment = {"", "# ", ""}, .commentOut = "", .followsMark = true}};
}  // namespace

void WriteDocCommand(GenerationRun& run, Node* node) {
  static const TextGenerator text;
  run.out.BlankLineOnce();
  run.out.Line(node, node->rec.name + SpacedSourceHead(node));
  run.out.BlankLineOnce();
  std::vector<std::string> lines = Lines(DecodeLineBreaks(SourceBody(node)));
  if (node->rec.name == "=cut") {  // behind which the code goes on
    for (std::string& line : lines) line = run.generator->CommentOut(run, line);
  }
  TextWriter(text, run, false).WriteParagraphs(node, Join(lines, "\n"));
  run.out.BlankLineOnce();
}
