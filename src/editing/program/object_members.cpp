#include "editing/program/object_members.h"

#include <algorithm>
#include <cctype>

#include "base/languages.h"
#include "base/text.h"
#include "editing/program/class_words.h"
#include "editing/program/derived_class.h"
#include "outline/document.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"

namespace {

// The type and all that are related to one of them.
template <class Test>
std::vector<Node*> Relatives(Node* type, const Test& isRelated) {
  std::vector<Node*> types{type}, others;
  for (Node* node = type->Owner().Root()->Next(); node; node = node->Next()) {
    if (IsClassNode(node) && node->HasChildren() && node != type) others.push_back(node);
  }
  for (size_t i = 0; i < types.size(); ++i) {
    for (Node* other : others) {
      if (std::ranges::find(types, other) == types.end() && isRelated(other, types[i])) types.push_back(other);
    }
  }
  return types;
}

bool IsDerivedFrom(const Node* type, const Node* base) {
  return Ancestry::Of(type).MainBase(GetTreeLanguage(type)) == base->rec.name;
}

}  // namespace

std::vector<Node*> WithDerivedClasses(Node* type) { return Relatives(type, IsDerivedFrom); }
std::vector<Node*> WithBaseClasses(Node* type) {
  return Relatives(type, [](const Node* other, const Node* known) { return IsDerivedFrom(known, other); });
}

namespace {

// What a member is reached through, without the sign between them.
std::string_view ObjectBefore(std::string_view text, size_t at) {
  text = text.substr(0, at);
  text.remove_suffix(text.ends_with('.') ? 1 : 2);
  if (text.ends_with('?')) text.remove_suffix(1);
  return text;
}

}  // namespace

std::string_view LastName(std::string_view text) {
  std::string_view inner;
  while (text.ends_with(')') || text.ends_with(']')) {
    size_t open = text.size();
    for (int depth = 1; depth > 0 && --open > 0;) {
      const char c = text[open - 1];
      depth += c == ')' || c == ']' ? 1 : c == '(' || c == '[' ? -1 : 0;
    }
    if (open == 0) return {};
    inner = text.substr(open, text.size() - open - 1);
    text = text.substr(0, open - 1);
  }
  size_t start = text.size();
  while (start > 0 && IsPartOfName(text[start - 1])) --start;
  if (start == text.size()) return inner.empty() ? inner : LastName(inner);
  return text.substr(start) == "new" && text.substr(0, start).ends_with('.') ? LastName(text.substr(0, start - 1))
                                                                             : text.substr(start);
}

namespace {

bool NamesOneOf(const std::vector<Node*>& types, std::string_view source, int language) {
  return std::ranges::any_of(types, [&](const Node* type) { return SaysName(source, type->rec.name, language); });
}

// What the declaration of a name says; nothing where it has none, or one without a type.
std::string DeclarationOf(const Node* user, std::string_view name, int language) {
  const ClassWords& words = ClassWordsOf(language);
  const auto declares = [&](const Node* node) {
    return words.NameOf(node->rec.name) == name && !IsClassNode(node) && !IsInterfaceLeafNode(node) &&
           !GetNodeHeadText(node).empty();
  };
  for (const Node* scope = user; scope; scope = scope->Parent()) {
    for (const Node* node = scope; node; node = node->PrevSibling()) {
      if (IsLeafNode(node) && declares(node)) return GetNodeHeadText(node);
    }
    const std::string head = GetNodeHeadText(scope);  // "Stack s : stacks"
    if (scope != user && scope->HasChildren() && SaysName(head, name, language)) return head;
  }
  for (const Node* node = user->Owner().Root()->Next(); node; node = node->Next()) {
    if (declares(node)) return GetNodeHeadText(node);
  }
  return {};
}

bool IsObjectOf(const Node* user, std::string_view object, const std::vector<Node*>& types, const Member& member) {
  const int language = GetTreeLanguage(user);
  const std::string_view name = LastName(object);
  if (name == "this" || name == "self") return false;  // that is the class itself, or another one
  if (name.empty() || IsDigit(name[0])) return false;  // "[1, 2].count"
  if (NamesOneOf(types, name, language)) return true;
  const std::string declaration = DeclarationOf(user, name, language);
  if (NamesOneOf(types, declaration, language)) return true;
  const bool isUnknownClass = declaration.empty() && !name.empty() && std::isupper(static_cast<unsigned char>(name[0]));
  if (isUnknownClass || (IsClassLanguage(language) && !declaration.empty())) return false;
  const auto isNamesake = [&](const Node* child) { return child != member.node && child->rec.name == member.name; };
  const auto isOther = [&](const Node* node) {  // that can be meant
    return IsClassNode(node) && std::ranges::find(types, node) == types.end() &&
           (SaysName(declaration, node->rec.name, language) || FindChild(node, isNamesake));
  };
  for (const Node* node = user->Owner().Root()->Next(); node; node = node->Next()) {
    if (isOther(node)) return false;
  }
  return true;
}

std::vector<size_t> PlacesReached(const Node* node, std::string_view text, const std::vector<Node*>& types,
                                  const Member& member) {
  std::vector<size_t> places = PlacesOf(text, member.name, GetTreeLanguage(node), NameRole::OfObject);
  std::erase_if(places, [&](size_t at) { return !IsMemberAt(node, text, at, types, member); });
  return places;
}

}  // namespace

std::string_view ObjectAt(std::string_view text, size_t member) { return LastName(ObjectBefore(text, member)); }

bool IsMemberAt(const Node* node, std::string_view text, size_t at, const std::vector<Node*>& types,
                const Member& member) {
  const bool isCall = text.substr(at + member.name.size()).starts_with('(');
  const std::string_view object = ObjectBefore(text, at);
  return !(member.isField && isCall) && IsObjectOf(node, object.empty() ? node->rec.name : object, types, member);
}

bool ReachesMember(const Node* node, const std::vector<Node*>& types, const Member& member) {
  return !PlacesReached(node, node->rec.name, types, member).empty() ||
         !PlacesReached(node, SourceOfRow(node), types, member).empty();
}

bool ReplaceReached(Node* node, const std::vector<Node*>& types, const Member& member, const NewPath& path) {
  return ChangeRow(node, [&](std::string text) {
    const std::vector<size_t> places = PlacesReached(node, text, types, member);
    for (size_t i = places.size(); i-- > 0;) {
      const std::string_view object = ObjectBefore(text, places[i]), name = LastName(object);
      const auto isNamed = [&](const Node* type) { return object.ends_with(name) && type->rec.name == name; };
      const bool isClass = member.isStatic || std::ranges::any_of(types, isNamed);
      size_t start = isClass ? static_cast<size_t>(name.data() - text.data()) : places[i];
      if (isClass && text.substr(0, start).ends_with("new ")) start -= 4;
      text.replace(start, places[i] + member.name.size() - start, isClass ? path.byClass : path.byObject);
    }
    return text;
  });
}
