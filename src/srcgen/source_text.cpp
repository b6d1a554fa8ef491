#include "srcgen/source_text.h"

#include "base/text.h"
#include "outline/node_text.h"

std::string SourceHead(const Node* node) {
  std::string head = GetNodeHeadText(node);
  if (head == "_" && PosOfBodyMark(node->text) != std::string::npos) return GetNodeBodyText(node);
  if (head == "  _" && PosOfBodyMark(node->text) != std::string::npos) return "  " + GetNodeBodyText(node);
  return head;
}

std::string SourceBody(const Node* node) {
  std::string body = GetNodeBodyText(node);
  return body.empty() || Trim(GetNodeHeadText(node)) != "_" ? body : std::string();
}

std::string SpacedSourceHead(const Node* node) {
  const std::string head = SourceHead(node);
  return head.empty() ? head : " " + std::string(TrimLeft(head));
}
