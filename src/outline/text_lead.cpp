#include "outline/text_lead.h"

#include <algorithm>

#include "base/text.h"

bool StartsWithCommentMark(std::string_view line) {
  return (!line.empty() && Contains("*#;'-", line.substr(0, 1))) || line.starts_with("/*") || line.starts_with("//");
}

std::string GetNodeTextLead(const Node* node) {
  const std::string_view text = node->text;
  const size_t end = std::min(text.find("  "), text.find("%% "));
  return std::string(end == text.npos ? text : TrimRight(text.substr(0, end)));
}

static std::string GetNodeTextAfterLead(const Node* node) {
  return std::string(TrimLeft(std::string_view(node->text).substr(GetNodeTextLead(node).size())));
}

std::string GetNodeTextMiddle(const Node* node) {
  return std::string(TrimLeft(SplitAt(GetNodeTextAfterLead(node), "%%").before));
}
