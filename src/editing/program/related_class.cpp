#include "editing/program/related_class.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/decorator.h"
#include "editing/program/derived_class.h"
#include "editing/program/member_uses.h"
#include "editing/program/names.h"
#include "editing/signs.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/surroundings.h"
#include "srcgen/data_statements.h"

namespace {

// As the methods of a class write it: "self.count", "@count", "grow".
std::string OwnName(const ClassWords& words, const Node* member) {
  const std::string name(words.NameOf(member->rec.name));
  return std::string(IsLeafNode(member) ? words.field : words.call) + name;
}

// "counter->count", "self.counter.count"
std::string NameThrough(const ClassWords& words, int language, const std::string& variable, const Node* member) {
  const std::string_view arrow = IsCppLanguage(language) || IsPhpLanguage(language) ? "->" : ".";
  return std::string(words.field).append(variable).append(arrow).append(words.NameOf(member->rec.name));
}

// What a constructor gives the base, which it no longer has.
std::string TakeBaseArguments(Node* constructor, const std::string& base) {
  const auto isCall = [&](const Node* child) {
    return IsSuperNode(child) ||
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
  std::string arguments;
  const std::string head = GetNodeHeadText(constructor);
  std::vector<std::string> kept;
  for (const std::string& each : SplitAtCommas(head)) {
    const bool isIt = each.starts_with(base + "(") && each.ends_with(')');
    isIt ? void(arguments = each.substr(base.size() + 1, each.size() - base.size() - 2)) : kept.push_back(each);
  }
  if (!arguments.empty()) SetNodeHead(constructor, Join(kept, ", "));
  return arguments;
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
    constructors.push_back(CreateNode(Place::LastChild, owner, name + " ()" + std::string(words.access)));
    if (!words.self.empty()) CreateNode(Place::LastChild, constructors[0], std::string(words.self) + " (in) &");
  }
  const std::string made = IsPythonLanguage(language) ? type : IsRubyLanguage(language) ? type + ".new" : "new " + type;
  for (Node* constructor : constructors) {
    const std::string arguments = wasBase ? TakeBaseArguments(constructor, type) : "";
    CreateInConstructor(constructor, std::string(words.field) + variable + " (out)",
                        "  " + made + (arguments.empty() && IsRubyLanguage(language) ? "" : "(" + arguments + ")"));
  }
}

// Others go on calling the owner.
bool IsCalledByOthers(const Node* member, const Node* owner, const Node* related) {
  if (!IsDelegated(member)) return false;
  const Node* root = member->Owner().Root();
  for (const Node* node = root->Next(); node;) {
    if (node == related) {
      node = node->NextOutside();
      continue;
    }
    const bool isOwn = node->IsInside(owner) && !IsStaticNode(GetParentDeclNode(node));
    if (!isOwn && MentionsMember(node, member->rec.name)) return true;
    node = node->Next();
  }
  return false;
}

}  // namespace

static void UseThrough(const std::vector<Node*>& members, Node* owner, Node* related, bool wasBase) {
  const int language = GetTreeLanguage(owner);
  const ClassWords& words = ClassWordsOf(language);
  const std::string variable = MakeInstanceName(related->rec.name);
  bool isUsed = wasBase;
  for (Node* member : members) {
    const std::string name = OwnName(words, member), through = NameThrough(words, language, variable, member);
    if (IsLeafNode(member)) InitializeInBody(owner, name);
    bool isMentioned = ReplaceMember(owner, name, through);
    if (IsCalledByOthers(member, owner, related)) {
      OutlineLines lines;
      const std::string variablePath = through.substr(0, through.size() - member->rec.name.size());
      WriteDelegatingMethod(lines, 1, member, variablePath);
      InsertTabbedText(Place::LastChild, owner, lines.Text());
      isMentioned = true;
    }
    if (!isMentioned) continue;
    isUsed = true;
    if (IsRubyLanguage(language) && IsLeafNode(member)) {
      CreateNode(Place::LastChild, related, "attr_accessor ()", ":" + std::string(words.NameOf(member->rec.name)));
    } else if ((IsClassLanguage | IsPhpLanguage)(language)) {
      GiveSign(member, nsPublic);
    }
  }
  if (!isUsed) return;
  if (IsPhpLanguage(language)) CreateNode(Place::FirstChild, owner, variable + " (out) `");
  if (IsCppLanguage(language) && FindChild(owner, IsTemplateParamNode)) {  // a relation names no parameters
    if (!FindChild(related, IsTemplateParamNode)) CopyParameters(owner, related);
    const auto isRelation = [&](const Node* each) {
      return IsOutInterfaceNode(each) && each->rec.name == related->rec.name;
    };
    if (Node* relation = FindChild(owner, isRelation)) EraseNode(relation);
    CreateNode(Place::LastChild, owner, variable + " (out)", WithParameters(related) + " *");
  }
  CreateObject(owner, WithParameters(related), variable, wasBase);
}

void UseThroughRelation(const std::vector<Node*>& members, Node* owner, Node* related) {
  UseThrough(members, owner, related, false);
}

bool ReferToBase(Node* type) {
  const int language = GetTreeLanguage(type);
  if (!IsClassNode(type) || !NamesBaseInText(language)) return false;
  Ancestry ancestry = Ancestry::Of(type);
  const std::string name = ancestry.MainBase(language);
  const auto isBase = [&](const Node* each) {
    return IsClassNode(each) && !IsInterfaceNode(each) && each->rec.name == name;
  };
  Node* base = FindChild(type->Parent(), isBase);
  if (!base) return false;
  ancestry.base.clear();
  if (IsCppLanguage(language) || IsPythonLanguage(language)) ancestry.others.erase(ancestry.others.begin());
  SetNodeHead(type, ancestry.Text(language, false));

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
  UseThrough(members, type, base, true);
  CreateNode(Place::FirstChild, type, name + " (out) |", MakeInstanceName(name));
  CreateNode(Place::FirstChild, base, name + " (in) |");
  return true;
}
