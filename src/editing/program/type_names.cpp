#include "editing/program/type_names.h"

#include <algorithm>

#include "base/languages.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "srcgen/compiled/c_heads.h"

bool IsProperty(const Node* node) {
  const auto isAccessor = [](const Node* child) { return HasWord(" get set init ", child->rec.name); };
  return GetTreeLanguage(node) == kCS && IsFuncOrVirtualNode(node) && FindChild(node, isAccessor);
}

bool AnnouncesType(const Node* row) {
  const TypeAndName head = SplitAtDoubleSpace(GetNodeHeadText(row));
  const std::string_view type = Trim(head.head), word = type.substr(type.rfind(' ') + 1);
  return IsOutNode(row) && head.tail.empty() && IsTypeWord(word, GetTreeLanguage(row));
}

// "a" of "namespace () // a", "Shop () + // module" and "g (out) // namespace  a"
static std::string_view NameOfScope(const Node* node, std::string_view head) {
  return HasWord(" module namespace package ", node->rec.name) ? LastName(Trim(head))
                                                               : std::string_view(node->rec.name);
}

TypeNames::TypeNames(const std::vector<const Node*>& rows) {
  for (const Node* row : rows) {
    const bool isRoutine = IsCLanguage(GetTreeLanguage(row)) && IsFuncOrVirtualNode(row);  // "stat" and "struct stat"
    if (isRoutine || IsProperty(row) || (IsLeafNode(row) && !AnnouncesType(row))) {
      const Node* const owner = MemberOwner(row);
      scopes_.push_back(owner && !isRoutine ? owner : row->Owner().Root());
    } else if (IsClassNode(row)) {
      types_.push_back(row);
      for (const Node* outer = row->Parent(); outer && outer->Parent(); outer = outer->Parent())
        around_.emplace(NameOfScope(outer, GetNodeHeadText(outer)));
    }
  }
  if (types_.empty()) return;
  // "package shop;" holds all that follows it, and "namespace g = a;" gives one another name.
  for (const Node* node = types_[0]->Owner().Root()->FirstChild(); node; node = node->NextSibling()) {
    const std::string head = GetNodeHeadText(node);
    const bool isWhole = !node->HasChildren() && HasWord(" namespace package ", node->rec.name);
    const bool isAlias = IsLeafNode(node) && head.starts_with("namespace ") && around_.contains(LastName(head));
    if (isWhole || isAlias) around_.emplace(NameOfScope(node, head));
  }
}

bool TypeNames::IsOutsideOfVariables(const Node* node) const {
  return std::ranges::none_of(scopes_, [&](const Node* scope) { return node->IsInside(scope); });
}

// "Color.Red" is reached through the type, "Color.Name" through the variable.
Reach TypeNames::MeansMember(std::string_view member) const {
  for (const Node* type : types_) {
    const Node* const found = FindChild(type, [&](const Node* child) { return child->rec.name == member; });
    if (found) return IsStaticNode(found) || IsClassNode(found) || IsEnumeration(type) ? Reach::Yes : Reach::No;
  }
  return Reach::Perhaps;
}

// The type before a value or of a routine: "box (in) & // const Box&", "make () / // Box*".
static bool IsTypeInHead(const Node* node, size_t at) {
  if (HasSourceInBody(node)) return false;
  const bool isCall = !IsLeafNode(node) && !node->HasChildren() && IsFuncOrVirtualNode(MemberOwner(node));
  return !isCall && KeywordOf(node) == kNoKeyword && at < SplitAtDoubleSpace(GetNodeHeadText(node)).head.size();
}

// "struct box", "new Box", "Box b", "Box *b", "(Box*) b", "list<Box>"
static bool StandsForType(std::string_view before, std::string_view behind) {
  constexpr std::string_view kBefore =
      " class enum extends friend implements instanceof interface is new struct throws typename union using ";
  constexpr std::string_view kOperators = " and as in instanceof is of or ";
  const std::string_view word = TrimRight(before);
  if (word.size() < before.size() && HasWord(kBefore, word.substr(word.find_last_of(" \t\n(,;<") + 1))) return true;
  if (before.ends_with('<') && behind.starts_with('>')) return true;
  const size_t next = std::min(behind.find_first_not_of("*& "), behind.size());
  const std::string_view signs = behind.substr(0, next), rest = behind.substr(next);
  const bool isOperator = Trim(signs).empty() ? signs.empty() : signs.starts_with(' ') && signs.ends_with(' ');
  if (rest.empty() || isOperator) return false;
  const size_t end = std::ranges::find_if_not(rest, IsPartOfName) - rest.begin();
  return end > 0 ? !HasWord(kOperators, rest.substr(0, end))
                 : !Trim(signs).empty() && Contains("),>", rest.substr(0, 1));
}

Reach TypeNames::MeansType(const Node* node, std::string_view text, const NameUse& use, bool isTitle) const {
  const std::string_view before = text.substr(0, use.begin), behind = text.substr(use.end);
  if (use.role == NameRole::OfObject) {
    const std::string_view scope = ObjectAt(text, use.begin);
    const bool isInAll = scope.empty() && before.ends_with("::");
    return isInAll || around_.contains(scope) ? Reach::Yes : Reach::No;
  }
  if (isTitle && IsLeafNode(node)) {
    const std::string_view name = text.substr(use.begin, use.end - use.begin);
    const auto isIt = [&](const DeclaredName& each) { return each.name == name; };
    if (std::ranges::any_of(VariablesOf(node), isIt)) return AnnouncesType(node) ? Reach::Yes : Reach::No;
  }
  const bool isFirst = TrimRight(before).ends_with('{') || TrimRight(before).ends_with(',');
  if (isFirst && behind.starts_with(" = ") && IsCSharpLanguage(GetTreeLanguage(node)))
    return Reach::No;  // "new Car { Color = Color.Red }"
  if (IsOutsideOfVariables(node) || behind.starts_with("::")) return Reach::Yes;
  if (isTitle ? IsClassNode(node) : IsTypeInHead(node, use.begin)) return Reach::Yes;
  if (StandsForType(before, behind)) return Reach::Yes;
  return behind.starts_with('.')
             ? MeansMember(
                   behind.substr(1, std::ranges::find_if_not(behind.substr(1), IsPartOfName) - behind.begin() - 1))
             : Reach::No;
}
