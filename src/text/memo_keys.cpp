#include "text/memo_keys.h"

#include <algorithm>

#include "outline/file_names.h"
#include "outline/node_language.h"
#include "outline/parts.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/key_assignment.h"
#include "settings/option.h"

namespace {

struct KeyRow {
  std::string_view key;
  std::string_view item;
};
constexpr KeyRow kItems[] = {
    {"Esc", "MenuStartRegion"},
    {"Shift+Esc", "PopSetEditingNode"},
    {"Ctrl+Enter", "ComItemRight"},
    {"Ctrl+Shift+Space", "InsertCurrentURLAsText"},
    {"Shift+Space", "InsertCurrentURLAsPlainHtml"},
    {"Ctrl+A", "ComItemLeft"},
    {"Ctrl+B", "ComBackward1"},
    {"Ctrl+D", "ComItemDelete"},
    {"Ctrl+E", "ComItemRight"},
    {"Ctrl+F", "ComForward1"},
    {"Ctrl+K", "ComItemKill"},
    {"Ctrl+N", "ItemDown"},
    {"Ctrl+P", "ItemUp"},
};

size_t IndentOfLine(std::string_view text, size_t lineStart) {
  size_t end = lineStart;
  while (end < text.size() && text[end] != '\n' && static_cast<unsigned char>(text[end]) <= ' ') ++end;
  return end - lineStart;
}

bool IsBlankLine(std::string_view text, size_t lineStart, size_t indent) {
  return lineStart + indent == text.size() || text[lineStart + indent] == '\n';
}

// The indentation of the nearest line above that stands further left than this one; a blank line has none.
std::string_view IndentAbove(std::string_view text, size_t lineStart, size_t indent = std::string_view::npos) {
  while (lineStart > 0) {
    lineStart = lineStart == 1 ? 0 : text.rfind('\n', lineStart - 2) + 1;
    const size_t above = IndentOfLine(text, lineStart);
    if (above < indent && !IsBlankLine(text, lineStart, above)) return text.substr(lineStart, above);
  }
  return {};
}

// What Tab inserts at this column of a line: the rest of the indentation above, else blanks to the next stop.
std::string TabText(std::string_view text, size_t lineStart, size_t column, std::string_view unit) {
  const std::string_view above = IndentAbove(text, lineStart);
  if (above.size() > column) return std::string(above.substr(column));
  if (unit.empty() || unit == "\t") return std::string(unit);  // texts have no levels
  return std::string(unit.size() - column % unit.size(), ' ');
}

bool Outdent(Memo& memo) {
  if (memo.SelectionLength() > 0) return false;
  const std::string text = memo.Text();
  const size_t caret = memo.SelectionStart();
  const size_t lineStart = memo.LineStart(memo.LineOf(caret));
  const size_t indent = IndentOfLine(text, lineStart);
  if (indent == 0 || caret != lineStart + indent) return false;
  const std::string outer(IndentAbove(text, lineStart, indent));
  memo.Replace(lineStart, indent, outer);
  memo.Select(lineStart + outer.size());
  return true;
}

void InsertTab(Memo& memo) {
  const size_t caret = memo.SelectionStart();
  const size_t lineStart = memo.LineStart(memo.LineOf(caret));
  const std::string inserted = TabText(memo.Text(), lineStart, caret - lineStart, GetMemoIndent(&memo));
  if (!inserted.empty()) memo.ReplaceSelection(inserted);
}

// Ctrl+Space: a link to the page shown last, or a completion where source is written.
std::string_view ItemForSpace(const Memo& memo) {
  const Document& main = MainDocument();
  const bool isText = GetMemoLanguage(&memo) == kText;
  bool completes = !isText;
  if (&memo == TextPanel().memo) {
    completes = main.language == kText ? FindToNode(main).node != nullptr : IsTextBlockNode(main.tree.Selected());
  }
  return completes ? "InsertSelectingCompletion" : "InsertCurrentURL";
}

}  // namespace

bool HandleMemoKey(TabPage& slot, const KeyPress& press) {
  Memo& memo = *slot.memo;
  const std::string_view key = press.key;
  if (IsKeyGivenUp(KeyScope::Text, key)) return true;  // the panel's own use of it goes with the command
  const auto* row = std::ranges::find(kItems, key, &KeyRow::key);
  if (row != std::end(kItems)) {
    const std::string before = key == "Shift+Space" ? memo.Text() : std::string();
    RunItem(row->item);
    return key != "Shift+Space" || memo.Text() != before;  // without a page to link it is a blank
  }
  if (key == "Ctrl+Space") return RunItem(ItemForSpace(memo)) || true;
  const std::string_view plain = key.substr(key.rfind('+') + 1);
  if (plain == "End" || plain == "Home") {
    if (plain == "End" || plain == key) memo.Select(plain == "End" ? memo.Text().size() : 0);
    return true;
  }
  if (memo.ReadOnly()) return false;
  if (key == "Backspace") return Outdent(memo);
  if (key != "Tab" || option::DoNotConvertTAB) return false;
  InsertTab(memo);
  return true;
}
