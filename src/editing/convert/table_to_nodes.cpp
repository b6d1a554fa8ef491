// The commands that turn lines of fields into nodes.
#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "base/html_tags.h"
#include "base/languages.h"
#include "base/regex.h"
#include "base/text.h"
#include "editing/clipboard.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "outline/markup.h"
#include "outline/next_line.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/outside_text.h"
#include "outline/shown_rows.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

enum class Form {
  Items,  // a nameless node with a child for each field
  Chain,  // each field below the one before it
  Named,  // name and text, divided by the first blanks
};
struct TableItem {
  std::string_view variant;
  std::string_view separator;
  Form form;
};
constexpr TableItem kItems[] = {
    {"commas", ",", Form::Items},     {"comma-chain", ",", Form::Chain}, {"tabs", "\t", Form::Items},
    {"tab-chain", "\t", Form::Chain}, {"first-blank", "", Form::Named},
};

// Where the field ends that begins here: behind its last quote, whatever stands between them, or before the next
// separator. Quotes within a field are doubled, as spreadsheets write them and this program does.
size_t EndOfField(std::string_view text, size_t from, std::string_view separator) {
  const auto ends = [&](size_t at) {
    return at >= text.size() || text[at] == '\n' || text.substr(at).starts_with(separator);
  };
  const size_t quote = text.find_first_not_of(' ', from);
  if (quote != text.npos && text[quote] == '"') {
    size_t last = text.find('"', quote + 1);
    while (last != text.npos && text.substr(last + 1).starts_with('"')) last = text.find('"', last + 2);
    if (last != text.npos && ends(last + 1)) return last + 1;
  }
  while (!ends(from)) ++from;
  return from;
}

std::string Field(std::string_view text) {
  text = TrimLeft(text);
  const bool isQuoted = text.size() > 2 && text.front() == '"' && text.back() == '"';
  return isQuoted ? ReplaceAll(text.substr(1, text.size() - 2), "\"\"", "\"") : std::string(text);
}

std::vector<std::string> FieldsOf(std::string_view line, std::string_view separator) {
  std::vector<std::string> fields;
  for (size_t from = 0; from <= line.size(); from += separator.size()) {
    const size_t end = EndOfField(line, from, separator);
    fields.push_back(Field(line.substr(from, end - from)));
    from = end;
  }
  return fields;
}

// The lines of a table, of which a field can hold several.
std::vector<std::string> LinesOfTable(std::string_view text, std::string_view separator) {
  if (separator.empty()) return Lines(text);
  std::vector<std::string> lines;
  for (size_t begin = 0, from = 0; begin < text.size();) {
    const size_t end = EndOfField(text, from, separator);
    from = end + (text.substr(end).starts_with('\n') ? 1 : separator.size());
    if (end < text.size() && text[end] != '\n') continue;
    lines.emplace_back(text.substr(begin, end - begin));
    begin = from;
  }
  return lines;
}

Node* AddLine(Node* before, const std::string& line, const TableItem& item, bool areWords) {
  if (item.form == Form::Named) {
    static const Regex blanks("[ \t]+");
    const RegexMatch gap = blanks.Find(line);
    return gap ? CreateTitledNode(Place::After, before, line.substr(0, gap.start), line.substr(gap.End()), areWords)
               : CreateTitledNode(Place::After, before, line, {}, areWords);
  }
  Node* top = item.form == Form::Items ? CreateNode(Place::After, before, " ()") : nullptr;
  Node* parent = top;
  for (const std::string& field : FieldsOf(line, item.separator)) {
    const TextPair value = SplitAt(field, "\n");
    Node* node = CreateTitledNode(parent ? Place::LastChild : Place::After, parent ? parent : before, value.before,
                                  std::string(value.after), areWords);
    if (!top) top = node;
    if (item.form == Form::Chain) parent = node;
  }
  return top;
}

void AddTable(const Command& command, std::string_view text, bool areWords = false) {
  const auto* item = RowOf(kItems, command);
  if (!item || Trim(text).empty()) return;
  Document& document = MainDocument();
  const TreeEdit edit(document, Reason::Inserting);
  Node* last = document.tree.Selected();
  for (const std::string& line : LinesOfTable(text, item->separator)) {
    if (!line.empty()) last = AddLine(last, line, *item, areWords);
  }
  ApplyExpandState(document.tree.Root());
}

void PanelTableToNodes(Command& command) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string selected = slot->memo->SelectedText();
  NoteWordsTakenIn(MainDocument(), slot->memo->Text(), OriginsOf(*slot));
  AddTable(command, selected.empty() ? slot->memo->Text() : selected, ShowsPlainText(*slot));
}
const CommandEntry panelTableToNodes{"PanelTableToNodes", PanelTableToNodes};

const CommandEntry clipboardTableToNodes{"TableToNodes",
                                         [](Command& command) { AddTable(command, TextToPaste(MainDocument())); }};

}  // namespace

static bool HasFields(const std::string& line) { return Contains(Trim(line), "\t"); }

bool AreCells(LinePlace at, std::string_view text) {
  const Node* const parent = at.Parent();
  if (!parent) return false;
  const bool isPage = GetNodeLanguage(parent) == kHTML;  // where no words stand beside cells, and tags are no words
  const Node* const first = parent->FirstChild();
  const bool isInTable = IsElementNamed(parent, "table") && (isPage || (first && IsElementNamed(first, "tr")));
  if ((!isInTable && !IsElementNamed(parent, "tr")) || (isPage && WithoutTags(text, '\n') != text)) return false;
  const std::vector<std::string> lines = LinesOfTable(text, "\t");
  const auto isNode = [](const std::string& line) { return ParseTitle(SplitOutlineLine(Trim(line)).title).hadKind; };
  return std::ranges::any_of(lines, HasFields) && std::ranges::none_of(lines, isNode);
}

// Several records are rows, also where the place is in one.
std::vector<Node*> AddCells(Place place, Node* anchor, std::string_view text) {
  if (!AreCells({place, anchor}, text)) return {};
  Node* const parent = LinePlace{place, anchor}.Parent();
  const bool isInRow = IsElementNamed(parent, "tr");
  std::vector<std::string> lines = LinesOfTable(text, "\t");
  std::erase(lines, "");
  const auto addCells = [](Place at, Node* beside, const std::string& line) {
    std::vector<Node*> cells;
    for (const std::string& field : FieldsOf(line, "\t")) {
      const std::string value = OutsideWords(field);
      cells.push_back(CreateNode(cells.empty() ? at : Place::After, cells.empty() ? beside : cells.back(), "td ()",
                                 value.empty() ? "" : std::string(kHeadBodySeparator) + value));
    }
    return cells;
  };
  if (isInRow && lines.size() == 1) return addCells(place, anchor, lines.front());
  std::vector<Node*> rows;
  for (const std::string& line : lines) {
    rows.push_back(!rows.empty() ? CreateNode(Place::After, rows.back(), "tr ()")
                   : isInRow     ? CreateNode(Place::After, parent, "tr ()")
                                 : CreateNode(place, anchor, "tr ()"));
    addCells(Place::LastChild, rows.back(), line);
    SetExpanded(rows.back(), true);
  }
  return rows;
}
