#include "text/panel_edit.h"

#include <algorithm>

#include "base/at_start.h"
#include "base/encoding.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "settings/own_files.h"
#include "settings/settings_store.h"

namespace {

std::string FileName() { return TemplatePath("_LocalCopy"); }

const AtStart keeps{[] {
  AfterLoadingSettings([] { LocalClipboard() = TextFromFile(ReadFile(FileName()).value_or("")); });
  BeforeSavingSettings([] {
    const std::string bytes = TextToFile(LocalClipboard());
    if (bytes != ReadFile(FileName()).value_or("")) WriteFile(FileName(), bytes);
  });
}};

}  // namespace

void PanelText::Replace(size_t from, size_t count, std::string_view by) {
  text.replace(from, count, by);
  PlaceCaret(from + by.size());
}

size_t PanelText::LineStart(size_t position) const {
  const size_t before = position == 0 ? text.npos : text.rfind('\n', position - 1);
  return before == text.npos ? 0 : before + 1;
}

size_t PanelText::LineEnd(size_t position) const { return std::min(text.find('\n', position), text.size()); }

LineRange SelectedLines(const PanelText& panel) { return {panel.LineStart(panel.start), panel.LineEnd(panel.End())}; }

LineRange SelectedTextLines(const PanelText& panel) {
  const bool endsBefore = panel.length > 0 && panel.LineStart(panel.End()) == panel.End();
  return {panel.LineStart(panel.start), panel.LineEnd(panel.End() - endsBefore)};
}

LineRange AllLines(const PanelText& panel) { return {0, panel.text.size() - panel.text.ends_with('\n')}; }

std::vector<std::string> LinesOf(const PanelText& panel, LineRange range) {
  return Split(std::string_view(panel.text).substr(range.start, range.Length()), "\n");
}

void ReplaceLines(PanelText& panel, LineRange range, const std::vector<std::string>& lines) {
  const std::vector<std::string> before = LinesOf(panel, range);
  size_t same = 0;
  while (same < std::min(before.size(), lines.size()) &&
         before[before.size() - 1 - same] == lines[lines.size() - 1 - same])
    ++same;
  if (same == before.size() && same == lines.size()) return;
  const std::string text = Join(lines, "\n");
  panel.text.replace(range.start, range.Length(), text);
  size_t caret = range.start + text.size();
  for (size_t i = 0; i < same; ++i) caret -= std::min(caret, lines[lines.size() - 1 - i].size() + 1);
  panel.PlaceCaret(std::max(caret, range.start));
}

PanelText TextOf(TabPage& slot) {
  const Memo& memo = *slot.memo;
  return {memo.Text(), memo.SelectionStart(), memo.SelectionLength(), &slot};
}

void ShowIn(Memo& memo, const PanelText& panel) { memo.Revise(panel.text, panel.start, panel.length); }

void EditActivePanel(PanelEdit edit, Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot || slot->memo->ReadOnly()) return;
  PanelText panel = TextOf(*slot);
  const std::string before = panel.text;
  // While the edit asked something, the panel may have turned to another text.
  if (edit(panel, command) && slot->memo->Text() == before) ShowIn(*slot->memo, panel);
}

std::string& LocalClipboard() {
  static std::string text;
  return text;
}
