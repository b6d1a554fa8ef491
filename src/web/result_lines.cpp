#include "web/result_lines.h"

#include "base/text.h"
#include "outline/panel_text.h"

void ShowResultLines(const std::vector<std::string>& lines) {
  TabPage& slot = ResultPanel();
  ShowText(slot, lines.empty() ? "" : Join(lines, "\n") + "\n");
  if (!lines.empty()) ActivatePage(slot.name);
}

std::string NotFoundLine(const std::string& target) { return ">>>>> " + target + " is not found <<<<<"; }
