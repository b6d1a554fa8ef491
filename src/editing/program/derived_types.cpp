#include "editing/program/derived_types.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/decorator.h"
#include "editing/program/derived_class.h"
#include "editing/program/member_uses.h"
#include "editing/signs.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "srcgen/data_statements.h"

namespace {

// In JavaScript nothing else works in the constructor of a class that has got a base.
void CallBaseFirst(Node* type) {
  if (!IsJavaScriptLanguage(GetTreeLanguage(type))) return;
  Node* constructor = FindChild(type, FunctionNamed{"constructor"});
  if (constructor && !FindChild(constructor, IsSuperNode)) CreateInConstructor(constructor, "super ()", "");
}

void Derive(Node* type, const std::string& base, bool isInterface = false) {
  const int language = GetTreeLanguage(type);
  Ancestry ancestry = Ancestry::Of(type);
  ancestry.DeriveFrom(language, base, isInterface);
  ancestry.GiveTo(type);
  CallBaseFirst(type);
}

void AddDerivedConstructors(const Node* base, Node* derived) {
  const int language = GetTreeLanguage(derived);
  if (!base || !IsClassLanguage(language)) return;  // others inherit them
  const std::vector<const Node*> constructors = ConstructorsOf(base);
  const bool isAsked = std::ranges::any_of(constructors, [](const Node* each) {
    return FindChild(each, [](const Node* child) { return IsArgumentNode(child); });
  });
  if (!isAsked) return;
  OutlineLines lines;
  WriteDerivedConstructors(lines, 1, language, derived->rec.name, WithParameters(base), constructors);
  InsertTabbedText(Place::LastChild, derived, lines.Text());
}

// What a derived class has to reach is no longer private.
void Share(Node* member) {
  const int language = GetTreeLanguage(member);
  const bool isPrivate =
      IsPrivateNode(member) ||
      (!HasAccessSign(member) && (IsCppLanguage(language) || (language == kCS && IsLeafNode(member))));
  const bool isMember = IsLeafNode(member) || IsFuncOrVirtualNode(member);
  if (isPrivate && isMember && !IsTemplateParamNode(member) && !IsConstructorNode(member))
    GiveSign(member, nsProtected);
}

std::vector<Node*> MembersOf(Node* type) {
  std::vector<Node*> members;
  for (Node* child = type->FirstChild(); child; child = child->NextSibling()) {
    if (!IsTemplateParamNode(child)) members.push_back(child);
  }
  return members;
}

// In a template of C++ the members of a base are found through the object alone.
void NameThroughObject(Node* type, const std::vector<Node*>& members) {
  if (!IsCppLanguage(GetTreeLanguage(type)) || !FindChild(type, IsTemplateParamNode)) return;
  const WordIndex words(type);
  for (const Node* member : members) {
    if (!IsLeafNode(member) && !IsFuncOrVirtualNode(member)) continue;
    for (const DeclaredName& each : VariablesOf(member)) ReplaceMember(type, each.name, "this->" + each.name, words);
  }
}

// A class is abstract when it, or its base, has a method that it doesn't define.
void SayAbstract(Node* type, const Node* base) {
  const int language = GetTreeLanguage(type);
  const auto isOpen = [&](const Node* method) {
    const auto defines = [&](const Node* own) { return own->rec.name == method->rec.name && !IsLeftOpen(own); };
    return IsLeftOpen(method) && !FindChild(type, defines);
  };
  Ancestry ancestry = Ancestry::Of(type);
  const bool isSaid = !ancestry.words.empty() || IsInterfaceNode(type) || IsCppLanguage(language);
  if (isSaid || !HasInterfaces(language) || (!FindChild(type, isOpen) && !FindChild(base, isOpen))) return;
  ancestry.words = "abstract";
  ancestry.GiveTo(type);
}

// A class that has nothing left is still one.
void KeepDefined(Node* type) {
  if (MembersOf(type).empty()) CreateNode(Place::LastChild, type, "_ ()");
}

}  // namespace

void BeLike(const Node* beside, Node* type) {
  const bool isStatic = IsStaticNode(beside) || HasWord(" " + GetNodeHeadText(beside) + " ", "static");
  const int language = GetTreeLanguage(type);
  if (isStatic && IsJavaLanguage(language) && StandsInClass(type)) GiveSign(type, nsStatic);
  if (IsCSharpLanguage(language) && IsPrivateNode(beside)) GiveSign(type, nsPrivate);
}

void MoveToBase(const std::vector<Node*>& members, Node* owner, Node* base) {
  const int language = GetTreeLanguage(owner);
  BeLike(owner, base);
  CopyParameters(owner, base);
  MoveNodes(members, Place::LastChild, base);
  for (Node* member : members) Share(member);
  for (const Node* member : members) {
    if (!IsLeafNode(member)) continue;
    for (const DeclaredName& each : VariablesOf(member)) InitializeInBody(owner, each.name);
  }
  NameThroughObject(owner, members);
  KeepDefined(owner);
  if (IsInterfaceNode(owner)) GiveSign(base, nsInterface);
  SayAbstract(base, nullptr);

  Ancestry ancestry = Ancestry::Of(owner);
  const std::string replaced = ancestry.DeriveFrom(language, WithParameters(base), IsInterfaceNode(owner));
  ancestry.GiveTo(owner);
  CallBaseFirst(owner);
  if (replaced.empty()) return;
  Derive(base, replaced);
  const auto isReplaced = [&](const Node* node) { return IsClassNode(node) && WithParameters(node) == replaced; };
  AddDerivedConstructors(FindChild(owner->Parent(), isReplaced), base);
}

void MoveToDerived(const std::vector<Node*>& members, Node* owner, Node* derived) {
  BeLike(owner, derived);
  CopyParameters(owner, derived);
  if (IsInterfaceNode(owner)) GiveSign(derived, nsInterface);
  Derive(derived, WithParameters(owner), IsInterfaceNode(owner));
  AddDerivedConstructors(owner, derived);
  MoveNodes(members, Place::LastChild, derived);
  const WordIndex words(derived);
  for (Node* child = owner->FirstChild(); child; child = child->NextSibling()) {
    if (!LinesUsing(child, derived, words).empty()) Share(child);
  }
  SayAbstract(derived, owner);
  NameThroughObject(derived, MembersOf(owner));
  KeepDefined(owner);
}

void DeclareInInterface(const std::vector<Node*>& members, Node* owner, Node* interface) {
  const int language = GetTreeLanguage(owner);
  const bool isCpp = IsCppLanguage(language);
  const auto isLabel = [](const Node* member) { return member->rec.name.ends_with(':'); };
  const bool isNew = !interface->HasChildren();
  if (std::ranges::none_of(members, isLabel)) SignAccess(owner);  // which drops the labels
  if (isNew) BeLike(owner, interface), CopyParameters(owner, interface);
  OutlineLines lines;
  if (isCpp && isNew) {
    lines.Add(1, "~" + interface->rec.name + " () - $");
    lines.Add(2, "_ ()");
  }
  for (Node* member : members) {
    if (isLabel(member) || !IsFuncOrVirtualNode(member) || IsStaticNode(member) || IsConstructorNode(member) ||
        IsDestructorNode(member))
      continue;
    if (HasInterfaces(language) && AccessOf(member) != nsPublic) GiveSign(member, nsPublic);
    const std::string type = TypeOfValue(GetNodeHeadText(member), language);
    lines.Add(1,
              member->rec.name + (isCpp ? " () - |" : " ()") + (isCpp && IsConstNode(member) ? " ^" : "") +
                  (isCpp ? " $" : ""),
              type);
    WriteArguments(lines, 2, member);
    for (const Node* child = member->FirstChild(); child; child = child->NextSibling()) {
      if (IsAccessor(child, language) && !IsAccessWord(GetNodeHeadText(child), language))
        lines.Add(2, child->rec.name.substr(0, child->rec.name.find(' ')) + " (out)");
    }
  }
  InsertTabbedText(Place::LastChild, interface, lines.Text());
  KeepDefined(interface);
  // Where it is a class as others are, it can't stand beside an only base.
  const bool isBase = !HasInterfaces(language);
  if (isNew && (!isBase || Ancestry::Of(owner).base.empty())) Derive(owner, WithParameters(interface), !isBase);
}

void DecorateClass(Node* type, Node* decorator) {
  const int language = GetTreeLanguage(type);
  const ClassWords& words = ClassWordsOf(language);
  const std::string base = WithParameters(type), object = MakeInstanceName(type->rec.name, language);
  const bool isCpp = IsCppLanguage(language);
  BeLike(type, decorator);
  CopyParameters(type, decorator);
  Derive(decorator, base, IsInterfaceNode(type));
  if (base == type->rec.name) {
    CreateNode(Place::LastChild, decorator, type->rec.name + " (out) | =", object);
  } else {  // a relation names no parameters
    CreateNode(Place::LastChild, decorator, object + " (out)", base + (isCpp ? " *" : ""));
  }
  OutlineLines lines;
  WriteDecoratorConstructor(lines, 1, {decorator->rec.name, base, object, base + (isCpp ? " *" : "")}, type, language);
  const std::string holder = std::string(words.field) + object + (isCpp || IsPhpLanguage(language) ? "->" : ".");
  for (const Node* child = type->FirstChild(); child; child = child->NextSibling()) {
    if (IsDelegated(child)) WriteDelegatingMethod(lines, 1, child, holder);
  }
  InsertTabbedText(Place::LastChild, decorator, lines.Text());
  CreateNode(Place::FirstChild, type, type->rec.name + " (in) |");
}
