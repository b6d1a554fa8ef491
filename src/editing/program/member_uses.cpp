#include "editing/program/member_uses.h"

#include <vector>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/derived_class.h"
#include "editing/program/names.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "srcgen/data_statements.h"

namespace {

bool Declares(Node* function, std::string_view name) {
  for (Node* node = function->FirstChild(); node && node != function->NextOutside(); node = node->Next()) {
    if (IsLeafNode(node) && node->rec.name == name && (IsArgumentNode(node) || IsDeclaringNode(node))) return true;
  }
  return false;
}

}  // namespace

bool ReplaceMember(Node* type, std::string_view name, std::string_view by) {
  const int language = GetTreeLanguage(type);
  const std::string_view object = IsCppLanguage(language) ? "this->" : "this.";
  const std::string own = std::string(object).append(name), replaced = std::string(object).append(by);
  const bool isQualified = by.starts_with(object);
  bool isFound = false;
  for (Node* node = type->FirstChild(); node && node != type->NextOutside(); node = node->Next()) {
    if (MentionsName(node, own, language) && own != by) {
      ReplaceNameIn(node, own, isQualified ? by : replaced, language);
      isFound = true;
    }
    Node* function = GetParentDeclNode(node);
    const bool isOther = (function && function->IsInside(type) && Declares(function, name)) ||
                         (IsFuncOrVirtualNode(node) && Declares(node, name));
    if (isOther || !MentionsName(node, name, language)) continue;
    ReplaceNameIn(node, name, by, language);
    isFound = true;
  }
  return isFound;
}

Node* CreateInConstructor(Node* constructor, std::string_view title, std::string_view text) {
  Node* last = nullptr;
  for (Node* child = constructor->FirstChild(); child; child = child->NextSibling()) {
    if (HasArgumentOrThrowsSign(child) || IsTemplateParamNode(child) || IsSyncNode(child) || IsSuperNode(child))
      last = child;
  }
  return CreateNode(last ? Place::After : Place::FirstChild, last ? last : constructor, title, text);
}

void InitializeInBody(Node* type, std::string_view name) {
  if (!IsCppLanguage(GetTreeLanguage(type))) return;
  const std::string title = std::string(name) + " (out)";
  for (Node* function = type->FirstChild(); function; function = function->NextSibling()) {
    if (!IsConstructorNode(function)) continue;
    std::string value;
    const auto isInitializer = [&](const Node* child) {
      return IsLeafNode(child) && IsSyncNode(child) && child->rec.name == name;
    };
    if (Node* child = FindChild(function, isInitializer)) {  // "count (out) * // 1", behind its value or with it
      value = GetNodeHeadText(child);
      Node* operand = child->PrevSibling();
      if (value.empty() && IsPlainInNode(operand)) {
        value = operand->rec.name;
        EraseNode(operand);
      }
      EraseNode(child);
    } else {  // "explicit  count(count), size(1)"
      const std::string head = GetNodeHeadText(function);
      const TypeAndName parts = SplitAtDoubleSpace(head);
      std::vector<std::string> kept;
      for (const std::string& each : SplitAtCommas(parts.found ? parts.tail : head)) {
        const bool isIt = each.starts_with(std::string(name) + "(") && each.ends_with(')');
        if (isIt) value = each.substr(name.size() + 1, each.size() - name.size() - 2);
        if (!isIt) kept.push_back(each);
      }
      if (!value.empty()) SetNodeHead(function, (parts.found ? parts.head + "  " : "") + Join(kept, ", "));
    }
    if (!value.empty())
      CreateInConstructor(function, Declares(function, name) ? "this->" + title : title, "  " + value);
  }
}
