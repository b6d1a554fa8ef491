// The texts of the panels become nodes: whole, by paragraphs, by headings, or divided where the user says.
#include <algorithm>

#include "base/japanese.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/words.h"
#include "document/document_state.h"
#include "document/load.h"
#include "document/text_panel.h"
#include "document/tree/edit.h"
#include "document/tree/operand.h"
#include "outline/create_node.h"
#include "outline/navigation.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/part_tests.h"
#include "outline/styles.h"
#include "outline/title.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/panels.h"

namespace {

Memo* ActiveMemo() {
  const MemoSlot* slot = FindMemoSlot(ActivePage());
  return slot ? slot->memo : nullptr;
}

std::string SelectionOrAll(const Memo& memo) {
  const std::string selected = memo.SelectedText();
  return selected.empty() ? memo.Text() : selected;
}

bool IsBlankLine(std::string_view line) { return Trim(line).empty(); }
bool IsIndented(std::string_view line) { return line.starts_with(' ') || line.starts_with('\t'); }

// Without the blanks that all lines begin with.
std::string WithoutCommonIndent(const std::vector<std::string>& lines) {
  size_t common = std::string::npos;
  for (const std::string& line : lines) {
    if (!IsBlankLine(line)) common = std::min(common, line.find_first_not_of(" \t"));
  }
  std::string text;
  for (const std::string& line : lines) text.append(line, std::min(common, line.size())).append("\n");
  return text;
}

std::string AsBody(std::string text) {
  while (text.ends_with('\n')) text.pop_back();
  return "%% " + EncodeLineBreaks(text);
}

// --- Paragraphs

enum class Cut { AtBlankLines, AfterUnindented, BeforeUnindented };
struct TextItem {
  std::string_view item;
  Cut cut = Cut::AtBlankLines;
  bool numbered = false;
  bool whole = false;
  bool levels = false;  // by the patterns that the kind of file has for its headings
};
constexpr TextItem kTextItems[] = {
    {.item = "PopToText", .whole = true},
    {.item = "PopToTextWithLineNo", .numbered = true, .whole = true},
    {.item = "PopToTextSeparated"},
    {.item = "PopSelectedToTextSeparated"},
    {.item = "PopToTextSeparatedByIndent", .cut = Cut::AfterUnindented},
    {.item = "PopToTextSeparatedByIndentWithLineNo", .cut = Cut::AfterUnindented, .numbered = true},
    {.item = "PopToTextSeparatedBySpaceLineBeforeNonIndent", .cut = Cut::BeforeUnindented},
    {.item = "PopToTextSeparatedBySpaceLineBeforeNonIndentWithLevel", .cut = Cut::BeforeUnindented, .levels = true},
};

struct Paragraph {
  int first = 0, last = 0;  // lines, from 1
  std::vector<std::string> lines;
};

// The last line that ends in a line break is never looked at: a single line behind an empty one stays with what stands
// before it.
std::vector<Paragraph> SplitParagraphs(std::string_view text, Cut cut) {
  const std::vector<std::string> lines = Lines(text);
  const size_t looked = lines.size() - std::min<size_t>(lines.size(), text.ends_with('\n') ? 1 : 2);
  std::vector<Paragraph> paragraphs;
  Paragraph open;
  for (size_t i = 0; i < lines.size(); ++i) {
    const std::string& line = lines[i];
    if (open.lines.empty()) open.first = static_cast<int>(i) + 1;
    bool closes = i < looked && IsBlankLine(line);
    if (cut == Cut::AfterUnindented) {
      closes = closes && !open.lines.empty() && !IsBlankLine(open.lines.back()) && !IsIndented(open.lines.back());
    } else if (cut == Cut::BeforeUnindented) {
      closes = line.empty() && i + 1 < lines.size() && !IsBlankLine(lines[i + 1]) && !IsIndented(lines[i + 1]);
    }
    open.lines.push_back(line);
    if (!closes && i + 1 < lines.size()) continue;
    open.last = static_cast<int>(i) + (closes ? 0 : 1);
    paragraphs.push_back(std::move(open));
    open = {};
  }
  return paragraphs;
}

void SeparateText(const TextItem& row, std::string_view text, Node* node) {
  if (!Contains(text, "\n")) return;
  const std::string head = GetNodeHeadText(node);
  const int base = IsTextBlockNode(node) && IsNumeric(head) ? static_cast<int>(ToNumber(head).value_or(1)) - 1 : 0;
  const bool replaces = IsTextNode(node) && ActiveMemo() == GetMemo(1) && text == ActiveMemo()->Text();
  Node* last = node;
  for (const Paragraph& each : SplitParagraphs(text, row.cut)) {
    std::string body = AsBody(WithoutCommonIndent(each.lines));
    if (row.numbered) body = std::to_string(each.first) + "-" + std::to_string(each.last) + " " + body;
    last = CreateNode(Place::After, last, "_text ()", body);
    last->rec.srcFirstLine = each.first + base;
    last->rec.srcLastLine = each.last + base;
  }
  node->Owner().Select(last);
  if (replaces) EraseNode(node);  // all of it lives on in the others
}

// A block that begins as a heading becomes a node of its level; others are texts behind it.
void SeparateByLevel(std::string_view text, Node* top, const std::string& style) {
  std::vector<Regex> patterns;
  for (const std::string& name : ReadLevelNames(style)) patterns.emplace_back("^(" + name + ")");
  if (top->Owner().Count() < 2) CreateNode(Place::LastChild, top, "_to ()", style);
  std::vector<Node*> open = {top};  // the way down to the last heading
  for (const Paragraph& each : SplitParagraphs(text, Cut::BeforeUnindented)) {
    const std::string block = Join(each.lines, "\n");
    const auto fits = std::ranges::find_if(patterns, [&](const Regex& level) {
      const RegexMatch match = level.Find(block);
      return match && match.start == 0;
    });
    if (fits == patterns.end()) {
      CreateNode(Place::LastChild, open.back(), "_text ()", AsBody(block));
      continue;
    }
    const auto level = static_cast<size_t>(fits - patterns.begin()) + 1;
    open.resize(std::min(open.size(), level));
    while (open.size() < level) open.push_back(CreateNode(Place::LastChild, open.back(), "0 ()"));
    const TextPair lines = SplitAt(block, "\n");
    const std::string_view body = Trim(lines.after);
    open.push_back(CreateNode(Place::LastChild, open.back(), std::string(TrimRight(lines.before)) + " ()",
                              body.empty() ? "" : AsBody(std::string(body))));
  }
  ApplyExpandState(top, true);
}

void TextPanelToNodes(Command& command) {
  const auto row = std::ranges::find(kTextItems, command.name, &TextItem::item);
  const Memo* memo = ActiveMemo();
  if (row == std::end(kTextItems) || !memo) return;
  TreeContext& context = MainTree();
  Node* selected = context.tree.Selected();
  if (row->whole && IsTextNode(selected) && memo == GetMemo(1)) return;
  const std::string text = command.Is("PopSelectedToTextSeparated") ? memo->SelectedText() : SelectionOrAll(*memo);
  const std::string& file = FindMemoSlot(memo)->fileName;
  if (IsUnnamed(context) && !file.empty()) SetTreeFileName(context, ChangeExtension(file, ".pat"));
  const TreeEdit edit(context, Reason::Inserting);
  if (row->whole) {
    context.tree.Select(CreateNode(Place::After, selected, "_text ()", (row->numbered ? "1 " : "") + AsBody(text)));
  } else if (row->levels) {
    SeparateByLevel(text, selected, GetMemoFileExt(memo));
  } else {
    SeparateText(*row, text, selected);
  }
  ActivatePage("TextPanel");
}
const CommandEntry textPanelToNodes{"TextPanelToNodes", TextPanelToNodes};

void LinesToNodes(Command&) {
  const Memo* memo = ActiveMemo();
  if (!memo) return;
  TreeContext& context = MainTree();
  const TreeEdit edit(context, Reason::Inserting);
  const std::vector<Node*> nodes =
      InsertTabbedText(Place::After, context.tree.Selected(), TrimLeft(SelectionOrAll(*memo)));
  for (Node* node : nodes) ApplyExpandState(node, true);
  if (!nodes.empty()) context.tree.Select(nodes.front());
}
const CommandEntry linesToNodes{"PopEachLineToTextClick", LinesToNodes};

// --- Headings: lines that begin with a certain character

void AddSection(Node* top, const std::string& prefix, std::string_view content) {
  const std::string whole = prefix + std::string(TrimRight(content));
  if (whole.empty()) return;
  const TextPair lines = SplitAt(whole, "\n");
  const std::string_view body = Trim(lines.after);
  Node* parent = FindLastDescendantWithPrefix(top, prefix);
  CreateNode(Place::LastChild, parent, std::string(TrimRight(lines.before)) + " ()",
             body.empty() ? "" : "%% " + EncodeLineBreaks(body));
  parent->expanded = true;
}

void SplitTextAtHeaderChars(Command&) {
  const Memo* memo = ActiveMemo();
  const std::string characters = Lists.headerChars.Current();
  if (!memo || characters.empty()) return;
  std::string any;
  for (size_t i = 0; i < characters.size(); i += CharLength(characters, i)) {
    any.append(any.empty() ? "" : "|").append(Regex::Escape(characters.substr(i, CharLength(characters, i))));
  }
  const Regex heading("^[ \t]*(" + any + ")");
  const std::string text = memo->Text();
  TreeContext& context = MainTree();
  Node* top = context.tree.Selected();
  const TreeEdit edit(context, Reason::Inserting);
  std::string prefix;
  size_t from = 0;
  while (const RegexMatch match = heading.Find(text, from)) {
    AddSection(top, prefix, std::string_view(text).substr(from, match.start - from));
    prefix = TrimLeft(match.In(text));
    from = match.End();
  }
  AddSection(top, prefix, std::string_view(text).substr(from));
}
const CommandEntry splitAtHeaderChars{"SplitTextAtHeaderChars", SplitTextAtHeaderChars};

// --- Divided at the caret

std::string AsTitle(std::string_view text) {
  static const Regex blanks("[ \t\r\n]+"), ends("^( |　)+|( |　)+$");
  return ends.ReplaceAll(blanks.ReplaceAll(text, " "), "");
}

// What was before the caret stays; a line "-----" that divided the parts has served.
std::string_view WithoutSeparator(std::string_view text) {
  text = Trim(text);
  return text.ends_with("-----") ? TrimRight(text.substr(0, text.size() - 5)) : text;
}

void SeparateTextIntoNodes(Command& command) {
  Memo* memo = ActiveMemo();
  if (!memo) return;
  TreeContext& context = MainTree();
  Node* node = context.tree.Selected();
  const std::string text = memo->Text();
  size_t start = memo->SelectionStart();
  std::string selected = memo->SelectedText();
  if (AsTitle(selected).empty()) {
    selected.clear();
    start = memo->LineStart(memo->LineOf(start));
  }
  if (selected.empty() && start == 0 && IsTextNode(node)) return;

  const bool titles = !command.Is("SeparateText"), deletes = command.Is("ToTitleDeleting");
  std::string rest(TrimLeadingBlanks(TrimLeft(text.substr(start + (deletes ? selected.size() : 0)))));
  std::string title = titles ? AsTitle(selected) : "_text";
  if (titles && title.empty()) {
    const TextPair lines = SplitAt(rest, "\n");
    title = AsTitle(lines.before);
    if (deletes) rest = std::string(lines.after);
  }
  if (title.size() > kMaxNameWidth) {
    return ShowMessageLang("名前が長すぎます 250 文字以下にして下さい", "too long name, need to be < 250");
  }
  const bool isNodeText = memo == GetMemo(1);
  const std::string before(WithoutSeparator(text.substr(0, start)));
  const TreeEdit edit(context, Reason::Replacing);
  if (isNodeText && titles && before.empty() && node->Parent()) {
    if (!selected.empty() && start == 0 && !IsTextNode(node)) {  // the old name goes on in a node of its own
      CreateNode(Place::Before, node, node->title, GetNodeHeadText(node));
      SetNodeHead(node, "");
    }
    SetNodeName(node, title);
    return SetNodeBodyWithPreview(node, rest);
  }
  if (isNodeText) SetNodeBodyWithPreview(node, before);
  const bool below = !node->Parent() || node->HasChildren();
  const std::string suffix(node->Parent() ? NodeKindSuffixes[node->rec.kind] : NodeKindSuffixes[nkFunc]);
  Node* added = CreateNode(below ? Place::FirstChild : Place::After, node, title + suffix, AsBody(rest));
  context.tree.Select(added);
  ActivatePage("TextPanel");
}
const CommandEntry separateText{"SeparateTextIntoNodes", SeparateTextIntoNodes};

void ExtractSelection(Command&) {
  Memo* memo = ActiveMemo();
  if (!memo || memo->ReadOnly() || memo->SelectionLength() == 0) return;
  static const Regex ends("^(-----| CRLF )+|(-----| CRLF )+$");
  const std::string text = ends.ReplaceAll(EncodeLineBreaks(memo->SelectedText()), "");
  memo->ReplaceSelection("");
  CommitNodeTextEdit();
  TreeContext& context = MainTree();
  const TreeEdit edit(context, Reason::Inserting);
  CreateNode(Place::After, context.tree.Selected(), "_text ()", "%% " + text);
}
const CommandEntry extractSelection{"ExtractSelectionToNode", ExtractSelection};

// --- The width of letters

void ConvertTreeWidth(Command& command) {
  TreeContext& context = FindFocusedTree();
  const std::vector<Node*> nodes = TakeOperand(context).nodes;
  const auto convert = command.Is("ConvertHanToZenTree") ? ToFullWidth : ToHalfWidth;
  const TreeEdit edit(context, Reason::Replacing);
  const Node* end = nodes.back()->NextOutside();
  for (Node* node = nodes.front(); node != end; node = node->Next()) {
    const std::string name = convert(node->rec.name), body = GetNodeBodyText(node), newBody = convert(body);
    if (name != node->rec.name && node->Parent()) SetNodeName(node, name);
    if (newBody != body) SetNodeBody(node, newBody);
  }
}
const CommandEntry convertTreeWidth{"ConvertTreeWidth", ConvertTreeWidth};

}  // namespace
