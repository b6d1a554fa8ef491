#include "outline/text_parts.h"

#include <algorithm>

#include "base/text.h"
#include "outline/node_text.h"

std::string GetSpacedNodeHead(const Node* node) {
  std::string head = GetNodeHeadText(node);
  if (!head.empty()) head.insert(0, " ");
  return head;
}

std::string GetNodeTextLead(const Node* node) {
  const std::string_view text = node->text;
  const size_t end = std::min(text.find("  "), text.find("%% "));
  return std::string(end == text.npos ? text : TrimRight(text.substr(0, end)));
}

std::string GetNodeTextAfterLead(const Node* node) {
  return std::string(TrimLeft(std::string_view(node->text).substr(GetNodeTextLead(node).size())));
}

std::string GetNodeTextMiddle(const Node* node) {
  return std::string(TrimLeft(SplitAt(GetNodeTextAfterLead(node), "%%").before));
}

NodeBodyParts SplitNodeBody(const Node* node) {
  constexpr std::string_view kLineBreak = " CRLF";
  const std::string_view text = node->text;
  const size_t separator = text.find("%%");
  if (separator == text.npos) return {};
  const std::string_view body = text.substr(separator + 2);
  const size_t lineBreak = text.find(kLineBreak);
  if (lineBreak == text.npos || lineBreak < separator) return {std::string(Trim(body)), {}, false};
  const std::string_view first = text.substr(separator + 2, lineBreak - separator - 2);
  return {std::string(Trim(first)), std::string(Trim(body)), true};
}
