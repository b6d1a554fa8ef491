#include "editing/program/related_class.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/decorator.h"
#include "editing/program/derived_class.h"
#include "editing/program/known_classes.h"
#include "editing/program/member_uses.h"
#include "editing/program/object_members.h"
#include "editing/signs.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/text_scan.h"
#include "srcgen/data_statements.h"

namespace {

// "counter->count" and "Counter::count"
NewPath PathThrough(const Node* related, const std::string& variable, const Member& node) {
  const int language = GetTreeLanguage(related);
  const std::string& member = node.name;
  const bool hasArrows = IsCppLanguage(language) || IsPhpLanguage(language);
  const std::string_view sigil = IsPhpLanguage(language) && node.isField && node.isStatic ? "$" : "";
  return {variable + (hasArrows ? "->" : ".") + member,
          related->rec.name + (hasArrows ? "::" : ".") + std::string(sigil) + member};
}

// What a constructor gives the base, which it no longer has.
std::string TakeBaseArguments(Node* constructor, const std::string& base) {
  const std::string_view baseCall = ClassWordsOf(GetTreeLanguage(constructor)).baseCall;
  const auto isCall = [&](const Node* child) {
    return IsSuperNode(child) || (IsFuncNode(child) && child->rec.name == baseCall) ||
           (IsClassNode(child) && IsSyncNode(child) && (child->rec.name == base || child->rec.name == "base"));
  };
  if (Node* call = FindChild(constructor, isCall)) {
    std::string arguments = GetNodeHeadText(call);
    Node* first = call->PrevSibling();
    if (IsPlainInNode(first) && (arguments.empty() || arguments.starts_with(','))) {
      arguments.insert(0, first->rec.name);
      EraseNode(first);
    }
    EraseNode(call);
    return arguments;
  }
  return TakeInitializer(constructor, IsCSharpLanguage(GetTreeLanguage(constructor)) ? "base" : base);
}

void CreateObject(Node* owner, const std::string& type, const std::string& variable, bool wasBase) {
  const int language = GetTreeLanguage(owner);
  const ClassWords& words = ClassWordsOf(language);
  const std::string name = words.ConstructorOf(owner->rec.name);
  std::vector<Node*> constructors;
  for (Node* child = owner->FirstChild(); child; child = child->NextSibling()) {
    if (IsFuncNode(child) && child->rec.name == name) constructors.push_back(child);
  }
  if (constructors.empty()) {
    constructors.push_back(CreateNode(Place::LastChild, owner, name + " ()" + std::string(UnsaidAccess(owner))));
    if (!words.self.empty()) CreateNode(Place::LastChild, constructors[0], std::string(words.self) + " (in) &");
  }
  const std::string made = IsPythonLanguage(language) ? type : IsRubyLanguage(language) ? type + ".new" : "new " + type;
  for (Node* constructor : constructors) {
    const std::string arguments = wasBase ? TakeBaseArguments(constructor, type) : "";
    CreateInConstructor(constructor, std::string(words.field) + variable + " (out)",
                        "  " + made + (arguments.empty() && IsRubyLanguage(language) ? "" : "(" + arguments + ")"));
  }
}

// Others go on calling the owner, or know it by a class or interface above it.
bool IsCalledByOthers(const Member& member, const Node* owner, const Node* related, const WordIndex& words) {
  constexpr std::string_view kCalledUnseen =
      " CompareTo Equals GetHashCode ToString __repr__ __str__ __toString compareTo equals hashCode toString to_s ";
  if (!member.node || member.isField || !IsDelegated(member.node)) return false;
  if (HasWord(kCalledUnseen, member.name)) return true;
  const Ancestry ancestry = Ancestry::Of(owner);
  return !ancestry.base.empty() || !ancestry.others.empty() ||
         std::ranges::any_of(words.NodesWith(member.name), [&](const Node* node) {
           const int language = GetTreeLanguage(node);
           const bool isOwn = node->IsInside(owner) && !IsStaticNode(GetParentDeclNode(node));
           return !isOwn && !node->IsInside(related) && MentionsName(node, member.name, language, NameRole::OfObject);
         });
}

// Where no node declares the fields: those that both classes name.
void AddSharedFields(std::vector<Member>& members, Node* owner, const ClassWords& words) {
  if (words.field.empty()) return;
  const int language = GetTreeLanguage(owner);
  const size_t count = members.size();
  for (size_t i = 0; i < count; ++i) {
    Node* top = members[i].node;
    for (const Node* node = top; node != top->NextOutside(); node = node->Next()) {
      const std::string text = node->rec.name + " " + GetNodeHeadText(node);
      for (size_t at = text.find(words.field); at != text.npos; at = text.find(words.field, at + 1)) {
        const size_t start = at + words.field.size();
        size_t end = start;
        while (end < text.size() && IsPartOfName(text[end])) ++end;
        const std::string name = text.substr(start, end - start), own = text.substr(at, end - at);
        const auto isKnown = [&](const Member& each) { return each.name == name; };
        const auto says = [&](const Node* each) { return MentionsName(each, own, language); };
        if (name.empty() || text.substr(end).starts_with('(') || std::ranges::any_of(members, isKnown)) continue;
        if (FindBelow(owner, says)) members.push_back({.name = name, .isField = true});
      }
    }
  }
}

void Open(Node* holder, const Member& member, uint32_t sign) {
  if (holder && !member.isStatic && !IsPublicNode(holder)) GiveSign(holder, sign);
}

// "attr_accessor :count" becomes methods that ask the object which has it now.
void DelegateAttribute(Node* owner, const std::string& variable, const std::string& name) {
  OutlineLines lines;
  for (Node *child = owner->FirstChild(), *next; child; child = next) {
    next = child->NextSibling();
    if (!child->rec.name.starts_with("attr_")) continue;
    std::vector<std::string> names = SplitAtCommas(GetNodeHeadText(child));
    if (std::erase(names, ":" + name) == 0) continue;
    const std::string field = "@" + variable + "." + name;
    if (child->rec.name != "attr_writer") {
      lines.Add(1, name + " ()");
      lines.Add(2, "return ()", field);
    }
    if (child->rec.name != "attr_reader") {
      lines.Add(1, name + "= ()");
      lines.Add(2, "value (in) &");
      lines.Add(2, field + " (out)", "  value");
    }
    names.empty() ? EraseNode(child) : SetNodeHead(child, Join(names, ", "));
  }
  InsertTabbedText(Place::LastChild, owner, lines.Text());
}

// Lets the program say where the member is now. Whether it uses it at all.
bool Follow(const Member& member, const std::string& own, const NewPath& path, const ClassGroup& types,
            const Node* related, Node* holder, const WordIndex& index) {
  const ClassWords& words = ClassWordsOf(GetTreeLanguage(related));
  const std::string through = member.isStatic ? path.byClass : std::string(words.field) + path.byObject;
  const bool isDelegated = IsRubyLanguage(GetTreeLanguage(related)) || (!member.isField && !member.isStatic);
  std::vector<Node*> others = isDelegated ? std::vector<Node*>() : index.NodesWith(member.name);
  std::erase_if(others, [&](const Node* node) { return node->IsInside(related); });
  bool isUsed = ReplaceReached(others, types, member, path);
  if (isUsed) Open(holder, member, nsPublic);
  for (Node* type : types) {
    if (!ReplaceMember(type, own, through, index)) continue;
    if (type != *types.begin()) Open(holder, member, nsProtected);
    isUsed = true;
  }
  return isUsed;
}

// The variable of the owner that holds the other class.
Node* VariableFor(Node* related, Node* owner, const std::string& variable) {
  const int language = GetTreeLanguage(owner);
  if (IsPhpLanguage(language)) return CreateNode(Place::FirstChild, owner, variable + " (out) `");
  Node* relation = FindChild(
      owner, [&](const Node* each) { return IsOutInterfaceNode(each) && each->rec.name == related->rec.name; });
  if (!IsCppLanguage(language) || !FindChild(owner, IsTemplateParamNode)) return relation;
  if (!FindChild(related, IsTemplateParamNode)) CopyParameters(owner, related);
  if (relation) EraseNode(relation);  // it names no parameters
  return CreateNode(Place::LastChild, owner, variable + " (out)", WithParameters(related) + " *");
}

void MakeReachable(const Member& member, Node* owner, Node* related, const std::string& variable) {
  const int language = GetTreeLanguage(owner);
  if (IsRubyLanguage(language) && member.isField) {
    CreateNode(Place::LastChild, related, "attr_accessor ()", ":" + member.name);
    DelegateAttribute(owner, variable, member.name);
  } else if (member.node && (IsClassLanguage | IsPhpLanguage)(language)) {
    GiveSign(member.node, nsPublic);
  }
}

void UseThrough(const std::vector<Node*>& nodes, Node* owner, Node* related, bool wasBase) {
  const int language = GetTreeLanguage(owner);
  const ClassWords& words = ClassWordsOf(language);
  const std::string variable = MakeInstanceName(related->rec.name, language);
  std::vector<Member> members = MembersAmong(nodes);
  AddSharedFields(members, owner, words);
  Node* holder = VariableFor(related, owner, variable);

  for (const Member& member : members) {
    if (member.isField) InitializeInBody(owner, member.name);
  }
  const ClassGroup types(WithDerivedClasses({owner}));
  const WordIndex index(owner->Owner().Root());
  std::vector<const Member*> used;
  OutlineLines delegating;
  for (const Member& member : members) {
    const std::string own = OwnName(member, language);
    const NewPath path = PathThrough(related, variable, member);
    bool isMentioned = Follow(member, own, path, types, related, holder, index);
    if (IsCalledByOthers(member, owner, related, index)) {
      const std::string object = path.byObject.substr(0, path.byObject.size() - member.name.size());
      WriteDelegatingMethod(delegating, 1, member.node, std::string(words.field) + object);
      isMentioned = true;
    }
    if (isMentioned) used.push_back(&member);
  }
  // What the other class has, or asks from now on, replaces nothing of a base.
  std::vector<Node*> free = InsertTabbedText(Place::LastChild, owner, delegating.Text());
  if (!wasBase) free = nodes;
  for (Node* member : free) {
    const std::string head = GetNodeHeadText(member);
    if (head.starts_with("override ")) SetNodeHead(member, head.substr(9));
  }
  for (const Member* member : used) MakeReachable(*member, owner, related, variable);
  const bool isUsed = wasBase || std::ranges::any_of(used, [](const Member* each) { return !each->isStatic; });
  if (isUsed) return CreateObject(owner, WithParameters(related), variable, wasBase);
  if (holder && !IsOutInterfaceNode(holder)) EraseNode(holder);
}

}  // namespace

void UseThroughRelation(const std::vector<Node*>& members, Node* owner, Node* related) {
  UseThrough(members, owner, related, false);
}

namespace {

// "super.get()" asks the object that has taken the place of the base.
void AskInPlaceOfBase(Node* type, Node* base) {
  const int language = GetTreeLanguage(type);
  const ClassWords& words = ClassWordsOf(language);
  const std::string asked = BaseInCalls(base);
  const std::string_view arrow = IsCppLanguage(language) || IsPhpLanguage(language) ? "->" : ".";
  const std::string object = std::string(words.field) + MakeInstanceName(base->rec.name, language) + std::string(arrow);
  const WordIndex index(type);
  if (IsRubyLanguage(language)) {  // there "super" alone is the method of the same name
    for (Node* node : index.NodesWith("super")) {
      const Node* method = GetParentDeclNode(node);
      if (!method || method->rec.name == words.constructor || !method->IsInside(type)) continue;
      ReplaceNameIn(node, "super", object + method->rec.name, language);
    }
    return;
  }
  for (Node* method = base->FirstChild(); method; method = method->NextSibling()) {
    if (!IsFuncOrVirtualNode(method) || method->rec.name.empty()) continue;
    const std::string call = asked + method->rec.name;
    for (Node* node : index.NodesWith(method->rec.name)) {
      if (!MentionsName(node, call, language)) continue;
      ReplaceNameIn(node, call, object + method->rec.name, language);
      if (IsProtectedNode(method)) GiveSign(method, nsPublic);
    }
  }
}

}  // namespace

Node* BaseBeside(const Node* type) {
  const int language = GetTreeLanguage(type);
  if (!IsClassNode(type) || !NamesBaseInText(language)) return nullptr;
  const std::string name = Ancestry::Of(type).MainBase(language);
  return FindChild(type->Parent(), [&](const Node* each) {
    return IsClassNode(each) && !IsInterfaceNode(each) && each->rec.name == name;
  });
}

bool MayBeMade(const Node* type) {
  return !HasWord(" " + Ancestry::Of(type).words + " ", "abstract") && !FindChild(type, IsLeftOpen);
}

void ReferToBase(Node* type, Node* base) {
  const int language = GetTreeLanguage(type);
  const std::string name = base->rec.name;
  Ancestry ancestry = Ancestry::Of(type);
  ancestry.base.clear();
  if (IsCppLanguage(language) || IsPythonLanguage(language)) ancestry.others.erase(ancestry.others.begin());
  ancestry.GiveTo(type);

  SignAccess(base);
  SignAccess(type);
  std::vector<Node*> members;
  for (Node* child = base->FirstChild(); child; child = child->NextSibling()) {
    const auto isSame = [&](const Node* own) { return own->rec.name == child->rec.name; };
    const bool isMember = IsLeafNode(child) || IsFuncOrVirtualNode(child);
    if (isMember && !IsTemplateParamNode(child) && !IsConstructorNode(child) && !IsDestructorNode(child) &&
        !FindChild(type, isSame))
      members.push_back(child);
  }
  for (Node* child = type->FirstChild(); child; child = child->NextSibling()) {
    const std::string head = GetNodeHeadText(child);
    if (head.starts_with("override ")) SetNodeHead(child, head.substr(9));
  }
  CreateNode(Place::FirstChild, type, name + " (out) |", MakeInstanceName(name, language));
  CreateNode(Place::FirstChild, base, name + " (in) |");
  UseThrough(members, type, base, true);
  AskInPlaceOfBase(type, base);
}
