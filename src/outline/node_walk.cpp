#include "outline/node_walk.h"
#include "base/language_facts.h"
#include "outline/shown_rows.h"

#include "base/block_words.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/setting_nodes.h"
#include "outline/text_scan.h"

namespace {

// What a class refers to with "|" is no operand of its next member. Remarks over several nodes hold code.
bool IsCodeNode(const Node* node) {
  const bool isRemark =
      IsPatternOrCommentNode(node) && !(node->HasChildren() && (IsUnderscoreNode(node) || IsHolderNode(node)));
  return !isRemark && !IsForReaders(node) &&
         !(IsInNode(node) && IsInterfaceLeafNode(node) && !IsArgumentNode(node) && IsClassNode(node->Parent()));
}

bool IsNamedFunction(const Node* node) {
  return IsFuncOrVirtualNode(node) && (!IsKeyword(node->rec.name, GetTreeLanguage(node)) || IsNameHere(node));
}

}  // namespace

Node* ChildAt(const Node* parent, size_t index) {
  Node* child = parent->FirstChild();
  while (child && index-- > 0) child = child->NextSibling();
  return child;
}

Node* GetNextCodeSibling(const Node* node, int* skipped) {
  int count = 0;
  Node* next = node ? node->NextSibling() : nullptr;
  for (; next && !IsCodeNode(next); next = next->NextSibling()) ++count;
  if (skipped) *skipped = count;
  return next;
}

Node* GetPrevCodeSibling(const Node* node) {
  return node ? PrevSiblingWhere(node->PrevSibling(), IsCodeNode) : nullptr;
}

Node* GetFirstCodeChild(const Node* node) { return FindChild(node, IsCodeNode); }

Node* SkipToStatementSibling(Node* node) {
  return NextSiblingWhere(node, [](const Node* each) { return IsCodeNode(each) && !IsDeclarationNode(each); });
}

Node* SkipUpBranchNodes(Node* node) {
  constexpr KeywordSet kBranches{kwHashIf, kwHashIfDef, kwHashIfNDef, kwHashElif};
  return AncestorWhere(node, [&](const Node* each) { return !kBranches(KeywordOf(each)); });
}

// Statements, and so the block that "_" opens, stand neither in a class nor at the top of languages that only declare
// there. MemberOwner asks this: it can't be asked here.
static bool IsNoPlaceForBlock(const Node* node) {
  const Node* owner = AncestorWhere(node->Parent(), [](const Node* each) {
    const std::string& name = each->rec.name;
    return !IsFuncNode(each) || !(name.starts_with('_') || name.starts_with('#') || name.ends_with(':'));
  });
  return IsClassNode(owner) || (owner && kScopeWords(KeywordOf(owner))) ||
         (owner && !owner->Parent() && DeclaresAtTop(GetTreeLanguage(node)));
}

bool IsHolderNode(const Node* node) {
  if (!IsFuncNode(node) || !node->rec.name.starts_with('_')) return false;
  const std::string& name = node->rec.name;
  if (name == "_continued" || name == "_null" || (name.ends_with("note") && name != "_note")) return true;
  if (!node->HasChildren()) return false;
  const int language = GetTreeLanguage(node);
  if (name == "_") {
    const bool isRemark = IsPerlLanguage(language) && !node->text.empty();
    return isRemark || HasBlocksWithoutBraces(language) || IsNoPlaceForBlock(node);
  }
  return IsPatternNode(node) ||
         (IsPartNode(node) &&
          (IsArgumentNode(node) || (HasPatOrNoExtHead(node) && (DeclaresAtTop | IsScriptLanguage)(language))));
}

Node* MemberOwner(const Node* node) {
  constexpr KeywordSet kDirectives{kwHashIf, kwHashIfDef, kwHashIfNDef, kwHashElif, kwHashElse};
  return AncestorWhere(node->Parent(), [&](const Node* each) {
    const std::string& name = each->rec.name;
    const bool mayDirect = name.starts_with('#') || name.starts_with('$');
    return !IsHolderNode(each) && !IsPartNode(each) &&
           !(IsFuncNode(each) &&
             (IsAccessLabel(name) || (mayDirect && (name == "#region" || kDirectives(KeywordOf(each))))));
  });
}

bool HoldsDeclarations(const Node* owner) {
  if (!owner || !owner->Parent()) return !owner || IsAtTop(DocumentOf(owner).role);
  return IsClassNode(owner) || kScopeWords(KeywordOf(owner)) || IsPhpBlockNode(owner) || IsScopeNode(owner);
}

Node* GetEnclosingClassNode(const Node* node) {
  return node ? AncestorWhere(node->Parent(),
                              [](const Node* each) { return IsClassNode(each) && !HasRecordLikeHead(each); })
              : nullptr;
}

static bool HoldsRubyBlock(const Node* node) {  // "add (out) // lambda do |a, b|", "dec (out) // ->(a) {"
  if (!IsRubyLanguage(GetTreeLanguage(node)) || !IsLeafNode(node) || !node->HasChildren()) return false;
  const std::string head = GetNodeHeadText(node);
  const std::string_view end = TrimRight(head);
  return end.ends_with(" do") || end.ends_with('|') || (end.ends_with('{') && !HoldsList(node));
}

Node* GetEnclosingDeclNode(Node* node) {
  return AncestorWhere(node, [](const Node* each) {
    if (!each->Parent() || HoldsRubyBlock(each) || HoldsFunctionValue(each) ||
        PassesFunctionValue(each, GetTreeLanguage(each)))
      return true;
    const bool isInClass = IsClassNode(MemberOwner(each));  // where "Fence.longer" is defined, not called
    const bool isCall = Contains(each->rec.name, ".") || !(each->HasChildren() || HoldsDeclarations(MemberOwner(each)));
    const bool isBlock = IsPhpBlockNode(each) || IsBlockWord(each->rec.name.substr(each->rec.name.rfind(' ') + 1),
                                                             GetTreeLanguage(each));  // "async with"
    return IsNamedFunction(each) && (!isBlock || IsNameHere(each)) && (isInClass || !isCall);
  });
}

Node* GetParentDeclNode(const Node* node) {
  Node* found = node ? AncestorWhere(node->Parent(), IsNamedFunction) : nullptr;
  return found && found->Parent() ? found : nullptr;
}

Node* GetFirstSignificantChild(const Node* node) {
  return FindChild(node, [](const Node* child) { return !IsForReaders(child) && child->rec.name != "?xml"; });
}

bool AllChildrenAreTemplateParams(const Node* node) { return AllChildren(node, IsTemplateLeafNode); }

bool HasStarOrEmptyChild(const Node* node) {
  return FindMember(node, [](const Node* child) { return IsSyncNode(child) || IsEmptyPlaceholderNode(child); });
}

bool HasOnlyArgumentChildren(const Node* node) {
  const bool goesOn = IsCppFamilyLanguage(GetTreeLanguage(node));
  bool result = true;
  for (const Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (IsPatternNode(child)) continue;
    const bool isHolder = child->HasChildren() && IsHolderNode(child);
    const bool fit = isHolder            ? HasOnlyArgumentChildren(child)
                     : IsLeafNode(child) ? HasArgumentOrTemplateSign(child)
                                         : IsThrowsClassNode(child) || IsEmptyPlaceholderNode(child);
    if (!fit) result = false;
    if (!result && !goesOn) return false;
    if (IsSyncNode(child)) result = true;
  }
  return result;
}

bool NextSiblingsContinueExpr(const Node* node) {
  const Node* second = GetNextCodeSibling(node);
  const Node* third = GetNextCodeSibling(second);
  if (!third || !IsFuncOrVirtualNode(third) || third->HasChildren() || IsClassNode(third->Parent())) return false;
  const std::string head = GetNodeHeadText(second);
  return !third->rec.Unqualified() || (!head.empty() && Contains(node->rec.name, head)) ||
         HasEmptyCallParens(third->rec.name);
}

void FoldSubtree(Node* top, bool expanded) {
  const Node* end = top->NextOutside();
  for (Node* node = top; node != end; node = node->Next()) SetExpanded(node, expanded && node->HasChildren());
}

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
