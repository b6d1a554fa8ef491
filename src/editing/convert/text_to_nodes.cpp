// The commands that turn the text of a panel into nodes of the document.
#include <algorithm>
#include <string>

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/words.h"
#include "document/text_panel.h"
#include "editing/clipboard.h"
#include "editing/convert/split_text.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/label.h"
#include "outline/moved_names.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/styles.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/panels.h"

namespace {

enum class Way { Whole, BlankLines, Indented, Blocks, Levels };
struct ConversionItem {
  std::string_view variant;
  Way way;
  bool numbered = false;  // the head tells where the text stood
};
constexpr ConversionItem kItems[] = {
    {"whole", Way::Whole},           {"whole-numbered", Way::Whole, true},
    {"paragraphs", Way::BlankLines}, {"selected-paragraphs", Way::BlankLines},
    {"indented", Way::Indented},     {"indented-numbered", Way::Indented, true},
    {"blocks", Way::Blocks},         {"levels", Way::Levels},
};

// An unnamed document is called after the text that it is made from, unless another one has that name.
void NameAfter(const std::string& file) {
  Document& document = MainDocument();
  const std::string name = ChangeExtension(file, ".pat");
  if (!IsUnnamed(document) || file.empty() || FileExists(name)) return;
  MoveTree(document, name);
  UpdateWindowTitle();
}

Node* AddParagraphs(Node* start, std::string_view text, const ConversionItem& item) {
  const std::string head = GetNodeHeadText(start);
  const int shift = IsTextBlockNode(start) && IsNumeric(head) ? ToNumber(head).value_or(1) - 1 : 0;
  Node* last = start;
  for (const Paragraph& each : SplitAtBlankLines(text, item.way == Way::Indented)) {
    const std::string lines = std::to_string(each.firstLine) + "-" + std::to_string(each.lastLine);
    last = CreateTextNode(Place::After, last, WithoutCommonIndent(each.text), item.numbered ? lines : "");
    last->rec.srcFirstLine = each.firstLine + shift;
    last->rec.srcLastLine = each.lastLine + shift;
  }
  return last;
}

Node* AddBlocks(Node* last, std::string_view text) {
  for (const std::string& block : SplitBeforeUnindented(text)) last = CreateTextNode(Place::After, last, block);
  return last;
}

// The first pattern that matches where the block begins names its level; missing levels in between stay nameless.
Node* AddAtHeadingLevel(Node* node, const std::string& block, const std::vector<Regex>& patterns) {
  const auto pattern = std::ranges::find_if(patterns, [&](const Regex& each) { return each.Find(block).start == 0; });
  if (pattern == patterns.end()) return CreateTextNode(Place::After, node, block);
  const int level = static_cast<int>(pattern - patterns.begin()) + 1;
  if (node->Level() < level) {
    while (node->Level() < level - 1) node = CreateNode(Place::LastChild, node, " ()");
    return CreateTextNode(Place::LastChild, node, block);
  }
  while (node->Level() > level) node = node->Parent();
  return CreateTextNode(Place::After, node, block);
}

Node* AddByLevels(Node* node, std::string_view text, const std::string& style) {
  std::vector<Regex> patterns;
  for (const std::string& pattern : ReadLevelNames(style)) patterns.emplace_back(pattern);
  if (node->Owner().Count() < 2) CreateNode(Place::FirstChild, node, "_to ()", style);
  for (const std::string& block : SplitBeforeUnindented(text)) {
    node = AddAtHeadingLevel(node, block, patterns);
    node->Owner().MakeVisible(node);
  }
  return node;
}

// Nothing of it is lost with the node: its text stands in others now, and its head only counted lines.
bool IsUsedUp(const Node* node, std::string_view text) {
  return IsTextNode(node) && !node->HasChildren() && text == DecodeLineBreaks(GetNodeBodyText(node)) &&
         GetNodeHeadText(node).find_first_not_of("0123456789-") == std::string::npos;
}

void TextPanelToNodes(Command& command) {
  const TabPage* slot = ActiveTextPage();
  const auto* item = RowOf(kItems, command);
  if (!slot || !item) return;
  Document& document = MainDocument();
  Node* selected = document.tree.Selected();
  const bool isItsText = slot == PaneOf(document).text && IsTextNode(selected);
  if (isItsText && item->way == Way::Whole) return;

  NameAfter(slot->fileName);
  std::string text = slot->memo->SelectedText();
  if (text.empty() && command.variant != "selected-paragraphs") text = slot->memo->Text();
  NoteWordsTakenIn(document, text, OriginsOf(*slot));
  if (ShowsPlainText(*slot)) text = WordsFor(selected, text);

  const TreeEdit edit(document, Reason::Inserting);
  Node* last = selected;
  switch (item->way) {
    case Way::Whole:
      last = CreateTextNode(Place::After, selected, text, item->numbered ? "1" : "");
      break;
    case Way::BlankLines:
    case Way::Indented:
      last = AddParagraphs(selected, text, *item);
      break;
    case Way::Blocks:
      last = AddBlocks(selected, text);
      break;
    case Way::Levels:
      last = AddByLevels(selected, text, GetMemoFileExt(slot->memo));
      break;
  }
  if (last == selected) return;
  if (item->way < Way::Blocks) {
    document.tree.Select(last);
    ActivatePage("TextPanel");
  }
  if (isItsText && IsUsedUp(selected, text)) EraseNode(selected);
}
const CommandEntry textPanelToNodes{"TextPanelToNodes", TextPanelToNodes};

const CommandEntry pasteParagraphs{
    "PasteParagraphs", [](Command&) {
      Document& document = MainDocument();
      Node* selected = document.tree.Selected();
      const TreeEdit edit(document, Reason::Inserting);
      document.tree.Select(AddParagraphs(selected, TextToPaste(document), {"", Way::BlankLines}));
    }};

// Down the last children, before the first one whose title begins so.
Node* FindLastDescendantWithPrefix(Node* node, std::string_view prefix) {
  while (node->LastChild() && !node->LastChild()->title.starts_with(prefix)) node = node->LastChild();
  return node;
}

// Headings with the same character become siblings; a new one begins below the last.
void SplitTextAtHeaderChars(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  Document& document = MainDocument();
  Node* top = document.tree.Selected();
  NoteWordsTakenIn(document, slot->memo->Text(), OriginsOf(*slot));
  const bool areWords = ShowsPlainText(*slot);
  const TreeEdit edit(document, Reason::Inserting);
  for (const MarkedSection& section : SplitAtHeaderChars(slot->memo->Text(), Lists.headerChars.Current())) {
    const TextPair lines = SplitAt(section.text, "\n");
    CreateTitledNode(Place::LastChild, FindLastDescendantWithPrefix(top, section.mark), lines.before,
                     TrimBlankLines(lines.after), areWords);
  }
  document.tree.ExpandAll(top);
}
const CommandEntry splitTextAtHeaderChars{"SplitTextAtHeaderChars", SplitTextAtHeaderChars};

}  // namespace

TextOrigins OriginsOf(const TabPage& slot) {
  for (const Document& document : Documents) {
    if (PaneOf(document).text == &slot) return StrangersIn(document);
  }
  if (!FileExists(slot.fileName) || IsUnsaved(slot)) return std::nullopt;  // it can have been pasted, or be a page's
  return std::vector{slot.fileName};
}

bool ShowsPlainText(const TabPage& slot) {
  const Document& document = MainDocument();
  return &slot == PaneOf(document).text && HoldsWords(document.tree.Selected());
}

std::string WordsFor(const Node* row, std::string_view text) {
  const std::string plain = std::string(kHeadBodySeparator) + EncodeLineBreaks(text);
  return DecodeLineBreaks(BodyOfText(WithoutPlainMark(row, plain)));
}

std::string TitleOfWords(const Node* row, std::string_view words) {
  return words.empty() ? std::string() : OutsideTitleIn(DocumentOf(row), words, "text");
}

Node* CreateTitledNode(Place place, Node* anchor, std::string_view title, std::string_view body, bool areWords) {
  const std::string_view start = GetTitleHead(title);
  const std::string head(areWords ? TitleOfWords(anchor, start) : start);
  const std::string text = head.ends_with(title) ? std::string(body) : std::string(title).append("\n").append(body);
  return CreateNode(place, anchor, head + " ()", TextFromPanel("", areWords ? WordsFor(anchor, text) : text));
}

bool TextSaysTitle(const Node* node) {
  const std::string line = GetNodeBodyFirstLine(node);
  return line.size() > node->rec.name.size() && GetTitleHead(line) == node->rec.name;
}

Node* CreateTextNode(Place place, Node* anchor, std::string_view text, std::string_view head) {
  return CreateNode(place, anchor, "_text ()", TextFromPanel(head, text));
}
