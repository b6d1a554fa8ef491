#include "outline/surroundings.h"

#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/text_scan.h"

bool IsLabelNode(const Node* node) {
  if (!IsFuncNode(node) || node->rec.name.empty()) return false;
  const std::string& name = node->rec.name;
  const int language = GetTreeLanguage(node);
  return PosOutsideQuotes(":", name, language) == name.size() - 1 || PosOutsideQuotes("@", name, language) == 0;
}

bool IsEmptyPlaceholderNode(const Node* node) {
  return node && !node->HasChildren() && node->text.empty() && KeywordOf(node) == kwPlaceholder;
}

bool IsUnnamedRow(const Node* node) {
  return IsFuncNode(node) && node->rec.name.empty() && node->rec.signs == 0 && node->text.empty() &&
         !node->HasChildren();
}

bool HasInterfaceHead(const Node* node) {
  const int language = GetTreeLanguage(node);
  if (!(IsPascalLanguage | IsJavaLanguage | IsTextLanguage | IsCSharpLanguage)(language)) return false;
  return Contains(SplitTypeAndName(GetNodeHeadText(node), language).head, "interface");
}

bool IsInterfaceNode(const Node* node) {
  if (SignTest{nsInterface}(node)) return true;
  return IsClassNode(node) && !IsTextLanguage(GetTreeLanguage(node)) && HasInterfaceHead(node);
}

bool IsOutlineContentNode(const Node* node, int language) {
  return !IsNoteNode(node) && !IsCssPartNode(node) &&
         !(IsTextLanguage(language) && EqualsNoCase(node->rec.name, "head"));
}

bool IsSubtreeExpanded(Node* top) {
  const int language = GetTreeLanguage(top);
  const Node* end = top->NextOutside();
  for (Node* node = top; node != end;) {
    const bool content = IsOutlineContentNode(node, language);
    if (content && node->HasChildren() && !node->expanded) return false;
    node = content || node == top ? node->Next() : node->NextOutside();
  }
  return true;
}

namespace {
bool IsNumberName(const Node* node) { return IsNumeric(node->rec.name); }
bool IsNumberOrEmptyName(const Node* node) { return node->rec.name.empty() || IsNumberName(node); }
}  // namespace

bool IsNumberedOutlineNode(const Node* node) {
  return node && node->Level() >= 2 && IsNumberOrEmptyName(node->Parent()) && IsNumberName(node);
}

bool IsNumberedOutlineTree(const Tree& tree) {
  bool checked = false;
  for (const Node* node = tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (IsPartNode(node) || IsSettingNode(node)) continue;
    const Node* first = node->FirstChild();
    if (!first || !IsNumberOrEmptyName(first) || !first->HasChildren() || !IsNumberName(first->FirstChild())) {
      return false;
    }
    if (!first->rec.name.empty() && GetNodeHeadText(first).empty()) return false;  // a year, with its months
    checked = true;
  }
  return checked;
}
