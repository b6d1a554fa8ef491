#include "outline/time_stamps.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "settings/date_formats.h"

EntryTimeStamp GetNodeTextTimeStamp(Node* node) {
  if (Node* last = node->LastChild()) {
    while (last && !IsTextNode(last)) last = last->PrevSibling();
    if (!last) return {};
    node = last;
  }
  const std::string body = GetNodeBodyText(node);
  const std::string_view text = TrimRight(body);
  const RegexMatch match = Regex(WeblogTimePattern()).Find(text);
  if (!match) return {.missingIn = node};
  EntryTimeStamp stamp{std::string(match.In(text)), {}, nullptr};
  std::copy_if(stamp.text.begin(), stamp.text.end(), std::back_inserter(stamp.digits), IsDigit);
  return stamp;
}
