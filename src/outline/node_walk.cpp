#include "outline/node_walk.h"

#include "base/modifiers.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/document_role.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/surroundings.h"

namespace {

// What a class refers to with "|" is no operand of its next member. Remarks over several nodes hold code.
bool IsCodeNode(const Node* node) {
  const bool isRemark =
      IsPatternOrCommentNode(node) && !(node->HasChildren() && (IsUnderscoreNode(node) || IsHolderNode(node)));
  return !isRemark && !IsForReaders(node) &&
         !(IsInNode(node) && IsInterfaceLeafNode(node) && !IsArgumentNode(node) && IsClassNode(node->Parent()));
}

bool IsNamedFunction(const Node* node) {
  return IsFuncOrVirtualNode(node) && !IsKeyword(node->rec.name, GetTreeLanguage(node));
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
  constexpr LanguageSet kWithoutBraces = IsPythonLanguage | IsRubyLanguage;  // where "_" never opens a block
  constexpr LanguageSet kPrograms =
      DeclaresAtTop | kWithoutBraces | IsJavaScriptLanguage | IsPerlLanguage | IsPhpLanguage;
  if (name == "_") {
    const bool isRemark = IsPerlLanguage(language) && !node->text.empty();
    return isRemark || kWithoutBraces(language) || IsNoPlaceForBlock(node);
  }
  return IsPatternNode(node) ||
         (IsPartNode(node) && (IsArgumentNode(node) || (HasPatOrNoExtHead(node) && kPrograms(language))));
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

Node* GetEnclosingDeclNode(Node* node) {
  return AncestorWhere(node, [](const Node* each) { return !each->Parent() || IsNamedFunction(each); });
}

Node* GetParentDeclNode(const Node* node) {
  Node* found = node ? AncestorWhere(node->Parent(), IsNamedFunction) : nullptr;
  return found && found->Parent() ? found : nullptr;
}

Node* GetFirstSignificantChild(const Node* node) {
  return FindChild(node, [](const Node* child) { return !IsForReaders(child) && child->rec.name != "?xml"; });
}

Node* GetFirstNonPlaceholderChild(const Node* node) {
  return FindChild(node, [](const Node* child) { return child->HasChildren() || KeywordOf(child) != kwPlaceholder; });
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

bool HasMainChild(const Node* node) { return FindChild(node, NodeNamed{"main"}); }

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
  for (Node* node = top; node != end; node = node->Next()) node->expanded = expanded && node->HasChildren();
}
