#include "srcgen/name_lookup.h"

#include <optional>

#include "base/text.h"
#include "base/vocabulary.h"
#include "outline/declarations.h"
#include "outline/markup.h"
#include "outline/names.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "settings/option.h"
#include "srcgen/operands.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// "a.B&" is named "a_B".
std::string CleanType(std::string_view type) {
  std::string clean = DotToUnderscore(type);
  if (clean.ends_with('&')) clean.pop_back();
  return clean;
}

std::string TypeOfValue(std::string_view value) {
  if (value.starts_with("= ")) value.remove_prefix(2);
  if (value.starts_with("new ")) return std::string(value.substr(4, PosCharOutsideQuotes('(', value.substr(4))));
  const size_t made = value.find("->new");
  return made == npos ? "" : std::string(value.substr(0, made));
}

std::string TypeOfHead(std::string_view head, int language) {
  const TypeAndName parts = SplitAtDoubleSpace(head);
  const std::string_view type = Trim(parts.head), value = Trim(parts.tail);
  if (LowerCase(type) == "dim") return std::string(value.starts_with("new ") ? value.substr(4) : value);
  if (type.empty() || IsAttachedToken(type, true, language) || IsBuiltinType(type, language)) return TypeOfValue(value);
  return std::string(IsCppFamilyLanguage(language) && type.starts_with('(') && !value.empty() ? value : type);
}

// The type that this node gives the name; nothing when it declares something else.
std::optional<std::string> TypeDeclaredBy(const LookupPlace& place, Node* node, std::string_view name) {
  const std::string head = GetNodeHeadText(node), lowered = LowerCase(name);
  const std::string own = "_" + LowerCase(node->rec.name);
  if (IsClassNode(node) && !head.empty() && lowered == "_" + LowerCase(head)) return head;
  if (IsOutInterfaceNode(node) && (lowered == own || lowered == own + "s")) return node->rec.name;
  const int language = GetTreeLanguage(node);
  if (IsLeafNode(node) && Contains(node->rec.name, ",") && Contains(node->rec.name, name)) {  // "Stack s, t"
    for (const DeclaredName& each : VariablesOf(node)) {
      if (each.name == name && !each.type.empty()) return TypeOfHead(each.Head(), language);
    }
  }
  if (node->rec.name != name) return std::nullopt;

  const Node* parent = node->Parent();
  if (IsArgumentNode(node) && IsFuncNode(parent) && parent->rec.name == "for") {
    const TypeAndName loop = SplitAtDoubleSpace(GetNodeHeadText(parent));
    const std::string type(TrimRight(loop.head));
    if (!IsBuiltinType(type, language) && TrimLeft(loop.tail).starts_with('=')) return type;
    const Node* next = node->NextSibling();
    if (!node->PrevSibling() && next && IsArgumentNode(next)) {
      if (std::string other = GetTypeOfName(place, next->rec.name, true); !other.empty()) return other;
    }
  }
  std::string declaration;
  if (IsClassNode(parent) && IsTransNode(node) && (IsFuncOrVirtualNode(node) || IsInOrOutNode(node))) {
    declaration = head;
  } else if (const Node* before = IsClassNode(parent) ? FindTransLeafBefore(node) : nullptr) {
    declaration = GetNodeHeadText(before);
  } else if (IsOutNode(node) || IsArgumentNode(node) || IsConstNode(node)) {
    declaration = head;
  }
  const std::string type = TypeOfHead(declaration, language);
  return type.empty() ? std::nullopt : std::optional(type);
}

std::string SuperClassName(const Node* classNode) {
  for (const Node* child = classNode->FirstChild(); child && IsClassNode(child); child = child->NextSibling()) {
    if (!IsInterfaceNode(child)) return std::string(child->rec.Qualifier());
  }
  return IsPascalLanguage(GetTreeLanguage(classNode)) ? "TObject" : "super";
}

bool SetsVariable(const Node* node) { return IsOutNode(node) || (IsInNode(node) && GetNodeHeadText(node) == "="); }

bool CallsMember(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  return head.starts_with('.') || head.starts_with('{') || head.starts_with('[') || head.starts_with("->");
}

std::string TypeInScopes(const LookupPlace& place, std::string_view name) {
  for (Node* scope = place.scope; scope; scope = scope->Parent()) {
    // In a function only what stands above the place is known there.
    const bool knowsAll = IsClassNode(scope) || !scope->Parent() || scope == place.selected;
    for (Node* child = scope->FirstChild(); child; child = child->NextSibling()) {
      if (!knowsAll && scope->Owner().IsBefore(place.selected, child)) break;
      if (const auto type = TypeDeclaredBy(place, child, name)) return CleanType(*type);
    }
  }
  return {};
}

std::string TypeByUse(const LookupPlace& place, std::string_view name) {
  const int language = GetTreeLanguage(place.selected);
  for (const Node* scope = place.scope; scope && !IsClassNode(scope); scope = scope->Parent()) {
    for (const Node* child = scope->FirstChild(); child; child = child->NextSibling()) {
      const Node* made = GetPrevCodeSibling(child);
      const bool isObject =
          IsClassNode(made) || (IsPerlLanguage(language) && made && made->rec.name.ends_with("->new"));
      if (child->rec.name == name && SetsVariable(child) && isObject && !CallsMember(child)) {
        return CleanType(made->rec.Qualifier());
      }
    }
  }
  for (const Node* node = place.selected->Owner().Root(); node; node = node->Next()) {
    const Node* call = node->NextSibling();
    if (node->rec.name == name && IsInNode(node) && call && !IsThrowsNode(call) && !call->rec.Unqualified() &&
        !CallsMember(call)) {
      return std::string(call->rec.Qualifier());
    }
  }
  return {};
}

// Languages without declared types know at least that it is an object.
bool IsUntypedObject(const LookupPlace& place, std::string_view name) {
  const int language = GetTreeLanguage(place.selected);
  if (!(IsBasicLanguage | IsWebLanguage | IsPerlLanguage)(language)) return false;
  for (const Node* scope = place.scope; scope; scope = scope->Parent()) {
    const Node* found =
        FindChild(scope, [&](const Node* child) { return child->rec.name == name && SetsVariable(child); });
    if (found) {
      return IsSyncNode(found) || IsJavaScriptLanguage(language) || IsPerlLanguage(language) || IsInScriptBlock(found);
    }
  }
  return false;
}

}  // namespace

std::string LookupMemberType(Node* classNode, std::string_view name) {
  Node* child = classNode->FirstChild();
  for (; child && IsClassNode(child) && !IsInnerTypeNode(child); child = child->NextSibling()) {
    if (std::string type = LookupMemberType(child, name); !type.empty()) return type;
  }
  for (; child; child = child->NextSibling()) {
    if (IsPrivateNode(child)) continue;
    if (const auto type = TypeDeclaredBy({child, classNode}, child, name)) return CleanType(*type);
  }
  return {};
}

std::string GetTypeOfName(const LookupPlace& place, std::string_view name, bool uses) {
  if (IsPerlLanguage(GetTreeLanguage(place.selected)) && option::GenVarRef && name.size() > 1 && name[0] == '$') {
    name.remove_prefix(1);
  }
  Node* classNode = GetEnclosingClassNode(place.selected);
  if (EqualsNoCase(name, "self") || EqualsNoCase(name, "this")) {
    return classNode ? std::string(classNode->rec.Qualifier()) : "";
  }
  if (EqualsNoCase(name, "super")) return classNode ? SuperClassName(classNode) : "";

  std::string type = TypeInScopes(place, name);
  if (type.empty() && uses) type = TypeByUse(place, name);
  if (type.empty() && classNode) type = LookupMemberType(classNode, name);
  if (type.empty() && IsUntypedObject(place, name)) type = "Object";
  for (const Node* node = place.selected->Owner().Root(); node && type.empty(); node = node->Next()) {
    if (IsClassNode(node) && !IsTransNode(node) && node->rec.name == name) type = node->rec.Qualifier();
  }
  return type;
}
