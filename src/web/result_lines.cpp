#include "web/result_lines.h"

#include "base/text.h"
#include "platform/memo.h"
#include "settings/panels.h"

void ShowResultLines(const std::vector<std::string>& lines) {
  TabPage& slot = ResultPanel();
  slot.memo->SetText(lines.empty() ? "" : Join(lines, "\n") + "\n");
  if (!lines.empty()) ActivatePage(slot.name);
}

std::string NotFoundLine(const std::string& target) { return ">>>>> " + target + " is not found <<<<<"; }
