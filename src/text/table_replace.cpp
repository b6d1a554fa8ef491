// The text of a panel with an outline as its table of replacements.
#include <algorithm>

#include "editing/search/table_replace.h"
#include "outline/document.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "text/panel_edit.h"

namespace {

// With the second tree as its table, the text of a page is changed on another one.
struct TablePage {
  std::string_view page, from, to;
};
constexpr TablePage kPages[] = {
    {"EditPanel", "Memo5", "Memo3"},
    {"MemoPanel", "Memo3", "Memo9"},
    {"SrcPanel", "Memo2", "Memo9"},
    {"Src2Panel", "Memo9", "Memo3"},
};

bool ReplaceByDocument(PanelText& panel, Command&) {
  panel.text = ReplaceTable(MainDocument().tree).Apply(panel.text);
  panel.PlaceCaret(0);
  return true;
}

void ConvertMemoUsingTreeAsTable(Command& command) {
  if (command.variant == "document") return EditActivePanel(ReplaceByDocument, command);
  const auto row = std::ranges::find(kPages, ActivePage(), &TablePage::page);
  if (row == std::end(kPages)) return;
  MemoSlot& target = *FindMemoSlot(row->to);
  PanelText panel = TextOf(target);
  panel.text = ReplaceTable(WorkDocument().tree).Apply(FindMemoSlot(row->from)->memo->Text());
  panel.PlaceCaret(0);
  if (!target.memo->ReadOnly()) ShowIn(*target.memo, panel);
}
const CommandEntry convertMemo{"ConvertMemoUsingTreeAsTable", ConvertMemoUsingTreeAsTable};

}  // namespace
