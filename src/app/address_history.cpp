// The address box goes back and forth through what was searched for and which pages were visited.
#include <algorithm>

#include "platform/simple_controls.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "web/address_box.h"

namespace {

int urlIndex = 1;  // from 1, the newest

// A step moves only while the box still shows the entry; otherwise it brings that one back first.
void StepKeywordOrUrlHistory(Command& command) {
  ComboBox& box = AddressBox();
  const bool isUrl = command.variant == "older-page" || command.variant == "newer-page";
  const bool isOlder = command.variant == "older-page" || command.variant == "older-pattern";
  const auto& entries = (isUrl ? Lists.prevURLs : Lists.prevKeywords).entries;
  if (entries.empty()) return;
  const int count = static_cast<int>(entries.size());
  int& index = isUrl ? urlIndex : Lists.prevKeywordIndex;
  index = std::clamp(index, 1, count);
  if (box.Text() == entries[static_cast<size_t>(index - 1)].key) {
    index = std::clamp(index + (isOlder ? 1 : -1), 1, count);
  }
  const std::string& text = entries[static_cast<size_t>(index - 1)].key;
  box.SetText(text);
  box.Focus();
  box.Select(text.size(), 0);
}
const CommandEntry stepKeywordOrUrlHistory{"StepKeywordOrUrlHistory", StepKeywordOrUrlHistory};

}  // namespace
