// The text of a panel with an outline as its table of replacements.

#include "editing/search/table_replace.h"
#include "outline/document.h"
#include "outline/panel_text.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "text/panel_edit.h"

namespace {

// With the second tree as its table, the text of a page is changed on another one.
TabPage* TargetOf(const TabPage* page) {
  if (page == &EditPanel()) return &Edit2Panel();
  if (page == &Edit2Panel() || page == &SrcPanel()) return &Src2Panel();
  return page == &Src2Panel() ? &Edit2Panel() : nullptr;
}

bool ReplaceByDocument(PanelText& panel, Command&) {
  panel.text = ReplaceTable(MainDocument().tree).Apply(panel.text);
  panel.PlaceCaret(0);
  return true;
}

void ConvertMemoUsingTreeAsTable(Command& command) {
  if (command.variant == "document") return EditActivePanel(ReplaceByDocument, command);
  const TabPage* source = ActiveTextPage();
  TabPage* target = TargetOf(source);
  if (!target) return;
  if (target->memo->ReadOnly()) return;
  PutText(*target, ReplaceTable(WorkDocument().tree).Apply(source->memo->Text()));
  target->memo->Select(0);
}
const CommandEntry convertMemoUsingTreeAsTable{"ConvertMemoUsingTreeAsTable", ConvertMemoUsingTreeAsTable};

}  // namespace
