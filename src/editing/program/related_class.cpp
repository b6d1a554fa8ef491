#include "editing/program/related_class.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "editing/program/class_words.h"
#include "editing/program/decorator.h"
#include "editing/program/derived_class.h"
#include "editing/program/names.h"
#include "editing/signs.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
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

// Behind what stands in its head and what it gives its base.
void CreateInConstructor(Node* constructor, const std::string& title, const std::string& text) {
  const auto isHead = [](const Node* node) {
    return HasArgumentOrThrowsSign(node) || IsTemplateLeafNode(node) || IsSyncNode(node) || IsSuperNode(node);
  };
  Node* last = nullptr;
  for (Node* child = constructor->FirstChild(); child; child = child->NextSibling()) {
    if (isHead(child)) last = child;
  }
  CreateNode(last ? Place::After : Place::FirstChild, last ? last : constructor, title, text);
}

void CreateObject(Node* owner, const std::string& type, const std::string& variable) {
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
  const std::string object = IsPythonLanguage(language) ? type + "()"
                             : IsRubyLanguage(language) ? type + ".new"
                                                        : "new " + type + "()";
  for (Node* constructor : constructors) {
    CreateInConstructor(constructor, std::string(words.field) + variable + " (out)", "  " + object);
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

void UseThroughRelation(const std::vector<Node*>& members, Node* owner, Node* related) {
  const int language = GetTreeLanguage(owner);
  const ClassWords& words = ClassWordsOf(language);
  const std::string variable = MakeInstanceName(related->rec.name);
  bool isUsed = false;
  for (Node* member : members) {
    const std::string name = OwnName(words, member), through = NameThrough(words, language, variable, member);
    bool isMentioned = false;
    for (Node* node = owner->FirstChild(); node && node != owner->NextOutside(); node = node->Next()) {
      if (!MentionsName(node, name, language)) continue;
      ReplaceNameIn(node, name, through, language);
      isMentioned = true;
    }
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
  CreateObject(owner, related->rec.name, variable);
}
