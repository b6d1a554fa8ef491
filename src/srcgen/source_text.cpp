#include "srcgen/source_text.h"

#include "base/text.h"
#include "outline/document.h"
#include "outline/node_text.h"

// "case _" takes whatever no other case took.
static bool TakesAny(const Node* node) {
  const std::string& name = node->rec.name;
  return (name == "case" && IsPythonLanguage(GetTreeLanguage(node))) ||
         (name == "in" && IsRubyLanguage(GetTreeLanguage(node)));
}

std::string SourceHead(const Node* node) {
  std::string head = GetNodeHeadText(node);
  if (head == "_" && !TakesAny(node) && PosOfBodyMark(node->text) != std::string::npos) return GetNodeBodyText(node);
  if (head == "  _" && PosOfBodyMark(node->text) != std::string::npos) return "  " + GetNodeBodyText(node);
  return head;
}

std::string SourceBody(const Node* node) {
  std::string body = GetNodeBodyText(node);
  return body.empty() || Trim(GetNodeHeadText(node)) != "_" || TakesAny(node) ? body : std::string();
}

std::string SpacedSourceHead(const Node* node) {
  const std::string head = SourceHead(node);
  return head.empty() ? head : " " + std::string(TrimLeft(head));
}
