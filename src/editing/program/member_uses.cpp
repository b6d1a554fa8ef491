#include "editing/program/member_uses.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <unordered_set>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/decorator.h"
#include "editing/program/known_classes.h"
#include "editing/program/object_declarations.h"
#include "editing/program/object_members.h"
#include "editing/signs.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "srcgen/data_statements.h"

namespace {

bool Declares(Node* function, std::string_view name) {
  for (Node* node = function->FirstChild(); node && node != function->NextOutside(); node = node->Next()) {
    if (IsLeafNode(node) && node->rec.name == name && (IsArgumentNode(node) || IsDeclaringNode(node))) return true;
  }
  return false;
}

// "count" as the methods of the class write it. A parameter or variable of the name is another thing.
bool SaysMember(Node* node, const Node* type, std::string_view name, int language) {
  Node* function = GetParentDeclNode(node);
  const bool isOther = (function && function->IsInside(type) && Declares(function, name)) ||
                       (IsFuncOrVirtualNode(node) && Declares(node, name));
  return !isOther && MentionsName(node, name, language);
}

// "this->count", where a class can say that.
std::string ThroughThis(std::string_view name, int language) {
  return std::string(IsCppLanguage(language) ? "this->" : "this.").append(name);
}

bool IsDecoratedWith(const Node* node, std::string_view name) {
  for (node = node->PrevSibling(); node && IsDecorator(node); node = node->PrevSibling()) {
    if (node->rec.name == name) return true;
  }
  return false;
}

bool IsMember(const Node* node) {
  return (IsLeafNode(node) || IsFuncOrVirtualNode(node)) && !IsDecorator(node) && !IsTemplateParamNode(node) &&
         !IsConstructorNode(node) && !IsDestructorNode(node) &&
         node->rec.name != ClassWordsOf(GetTreeLanguage(node)).constructor;
}

}  // namespace

std::vector<Member> MembersAmong(const std::vector<Node*>& nodes) {
  std::vector<Member> members;
  for (Node* node : nodes) {
    if (!IsDecorator(node)) std::ranges::copy(DeclaredMembers(node), std::back_inserter(members));
  }
  return members;
}

std::vector<Member> DeclaredMembers(Node* node) {
  const bool isStatic =
      IsStaticNode(node) ||
      HasWord(" " + node->rec.name + " ", "static") ||  // "public static void main(String args[])"
      (IsJavaScriptLanguage(GetTreeLanguage(node)) && HasWord(" " + GetNodeHeadText(node) + " ", "static")) ||
      IsDecoratedWith(node, "@staticmethod") || IsDecoratedWith(node, "@classmethod");
  const ClassWords& words = ClassWordsOf(GetTreeLanguage(node));
  const bool isField = IsLeafNode(node);
  std::vector<Member> members;
  for (const DeclaredName& each : isField ? VariablesOf(node) : std::vector<DeclaredName>{{node->rec.name, ""}}) {
    members.push_back(
        {std::string(words.NameOf(each.name)), isField || IsDecoratedWith(node, "@property"), isStatic, node});
  }
  return members;
}

std::string OwnName(const Member& member, int language) {
  const ClassWords& words = ClassWordsOf(language);
  const bool isField = !member.node || IsLeafNode(member.node);
  if (IsPhpLanguage(language) && member.isStatic) return (isField ? "self::$" : "self::") + member.name;
  return std::string(isField ? words.field : words.call).append(member.name);
}

namespace {

void Append(std::vector<Node*>& lines, const std::vector<Node*>& more) {
  for (Node* each : more) {
    if (std::ranges::find(lines, each) == lines.end()) lines.push_back(each);
  }
}

}  // namespace

std::vector<Node*> LinesUsing(Node* member, Node* type, const WordIndex& words) {
  const int language = GetTreeLanguage(type);
  std::vector<Node*> lines;
  for (const Member& each : DeclaredMembers(member)) {
    const std::string name = OwnName(each, language), through = ThroughThis(name, language);
    for (Node* node : words.NodesWith(name)) {
      if (node == member || !node->IsInside(type)) continue;
      const bool isNamesake = node->Parent() == type && node->rec.name == member->rec.name;
      if (isNamesake ? IsFuncOrVirtualNode(node) && IsFuncOrVirtualNode(member)  // they are called alike
                     : SaysMember(node, type, name, language) || MentionsName(node, through, language))
        Append(lines, {node});
    }
  }
  return lines;
}

std::vector<Node*> MembersWith(std::vector<Node*> members, Tie tie) {
  Node* type = members.front()->Parent();
  const WordIndex words(type);
  std::unordered_map<const Node*, std::vector<Node*>> tied;
  for (Node* member = type->FirstChild(); member; member = member->NextSibling()) {
    if (!IsMember(member)) continue;
    for (Node* line : LinesUsing(member, type, words)) {
      Node* user = AncestorWhere(line, [&](const Node* each) { return each->Parent() == type; });
      if (!IsMember(user)) continue;
      tie == Tie::Used ? tied[user].push_back(member) : tied[member].push_back(user);
    }
  }
  std::unordered_set<const Node*> known(members.begin(), members.end());
  for (size_t i = 0; i < members.size(); ++i) {
    for (Node* other : tied[members[i]]) {
      if (known.insert(other).second) members.push_back(other);
    }
  }
  for (size_t i = 0, count = members.size(); i < count; ++i) {
    const Node* const first = FirstDecoratorOf(members[i]);
    for (Node* each = members[i]; each != first;) {
      each = each->PrevSibling();
      if (known.insert(each).second) members.push_back(each);
    }
  }
  std::ranges::sort(members, [&](const Node* a, const Node* b) { return a->Owner().IsBefore(a, b); });
  return members;
}

bool ReplaceMember(Node* type, std::string_view name, std::string_view by, const WordIndex& words) {
  const int language = GetTreeLanguage(type);
  const std::string own = ThroughThis(name, language), replaced = ThroughThis(by, language);
  const bool isQualified = by.starts_with(own.substr(0, own.size() - name.size()));
  bool isFound = false;
  const std::string object(by.substr(0, by.find_first_of(".-")));
  for (Node* node : words.NodesWith(name)) {
    if (!node->IsInside(type) || IsInterfaceLeafNode(node)) continue;
    if (MentionsName(node, own, language) && own != by) {
      ReplaceNameIn(node, own, isQualified ? by : replaced, language);
      isFound = true;
    }
    const bool isNamesake = node->Parent() == type && IsFuncOrVirtualNode(node) && node->rec.name == name;
    if (isNamesake || !SaysMember(node, type, name, language)) continue;
    Node* function = GetParentDeclNode(node);
    const bool isHidden =
        IsClassLanguage(language) && !isQualified && function && function->IsInside(type) && Declares(function, object);
    ReplaceNameIn(node, name, isHidden ? replaced : by, language);
    isFound = true;
  }
  return isFound;
}

Node* CreateInConstructor(Node* constructor, std::string_view title, std::string_view text) {
  Node* last = nullptr;
  for (Node* child = constructor->FirstChild(); child; child = child->NextSibling()) {
    if (HasArgumentOrThrowsSign(child) || IsTemplateParamNode(child) || IsSyncNode(child) || IsSuperNode(child))
      last = child;
  }
  return CreateNode(last ? Place::After : Place::FirstChild, last ? last : constructor, title, text);
}

std::string TakeInitializer(Node* constructor, const std::string& name) {
  const std::string head = GetNodeHeadText(constructor);
  const TypeAndName parts = SplitAtDoubleSpace(head);
  std::string value;
  std::vector<std::string> kept;
  for (const std::string& each : SplitAtCommas(parts.found ? parts.tail : head)) {
    const bool isIt = each.starts_with(name + "(") && each.ends_with(')');
    if (isIt) value = each.substr(name.size() + 1, each.size() - name.size() - 2);
    if (!isIt) kept.push_back(each);
  }
  if (!value.empty()) SetNodeHead(constructor, (parts.found ? parts.head + "  " : "") + Join(kept, ", "));
  return value;
}

void InitializeInBody(Node* type, std::string_view name) {
  if (!IsCppLanguage(GetTreeLanguage(type))) return;
  const std::string title = std::string(name) + " (out)";
  for (Node* function = type->FirstChild(); function; function = function->NextSibling()) {
    if (!IsConstructorNode(function)) continue;
    std::string value;
    const auto isInitializer = [&](const Node* child) {
      return IsLeafNode(child) && IsSyncNode(child) && child->rec.name == name;
    };
    if (Node* child = FindChild(function, isInitializer)) {  // "count (out) * // 1", behind its value or with it
      value = GetNodeHeadText(child);
      Node* operand = child->PrevSibling();
      if (value.empty() && IsPlainInNode(operand)) {
        value = operand->rec.name;
        EraseNode(operand);
      }
      EraseNode(child);
    } else {
      value = TakeInitializer(function, std::string(name));
    }
    if (!value.empty())
      CreateInConstructor(function, Declares(function, name) ? "this->" + title : title, "  " + value);
  }
}

namespace {

bool IsInsideOne(const Node* node, const std::vector<Node*>& tops) {
  return std::ranges::any_of(tops, [&](const Node* top) { return node == top || node->IsInside(top); });
}

}  // namespace

std::vector<Node*> LinesNeeding(const std::vector<Node*>& members) {
  Node* owner = members.front()->Parent();
  const ClassGroup types(WithDerivedClasses({owner}));
  const WordIndex words(owner->Owner().Root());
  std::vector<Node*> lines;
  for (Node* member : members) {
    for (Node* type : types) Append(lines, LinesUsing(member, type, words));
    for (const Member& each : DeclaredMembers(member)) {
      for (Node* node : words.NodesWith(each.name)) {
        if (ReachesMember(node, types, each)) Append(lines, {node});
      }
    }
  }
  std::erase_if(lines, [&](const Node* line) { return IsInsideOne(line, members); });
  return lines;
}

std::vector<Node*> LinesOutside(const std::vector<Node*>& members, bool isInherited) {
  const Node* const owner = members.front()->Parent();
  const int language = GetTreeLanguage(owner);
  const auto isMethod = [&](const Node* each) {
    return IsFuncOrVirtualNode(each) && each->HasChildren() && !each->rec.Unqualified() &&
           LastName(each->rec.Qualifier()) == owner->rec.name;
  };
  const WordIndex words(owner->Owner().Root());
  std::vector<Node*> lines;
  for (const Member& each : IsCppLanguage(language) ? MembersAmong(members) : std::vector<Member>()) {
    for (Node* node : words.NodesWith(each.name)) {
      Node* const method = node->IsInside(owner) ? nullptr : AncestorWhere(node, isMethod);
      if (!method || (isInherited && node != method)) continue;
      const bool isUse = MentionsName(node, each.name, language) && !Declares(method, each.name);
      if (isUse || (node == method && method->rec.Member() == each.name)) Append(lines, {node});
    }
  }
  return lines;
}

std::vector<Node*> LinesUsingBase(const std::vector<Node*>& members) {
  Node* owner = members.front()->Parent();
  const WordIndex words(owner);
  std::vector<Node*> lines;
  for (Node* base : WithBaseClasses(owner)) {
    for (Node* inherited = base->FirstChild(); inherited && base != owner; inherited = inherited->NextSibling()) {
      const bool isReplaced = FindChild(owner, [&](const Node* own) { return own->rec.name == inherited->rec.name; });
      if (IsMember(inherited) && !isReplaced) Append(lines, LinesUsing(inherited, owner, words));
    }
  }
  for (const Node* base : WithBaseClasses(owner)) {
    const std::string asked = base != owner ? BaseInCalls(base) : "";
    const std::string word = asked.substr(0, asked.find_first_of("(.:"));
    for (Node* node : words.NodesWith(word)) {
      const bool isAsked = Contains(node->rec.name, asked) || Contains(GetNodeHeadText(node), asked);
      if (!asked.empty() && isAsked) Append(lines, {node});
    }
  }
  for (const std::string_view self : {"this", "self"}) {  // the object itself, given to somebody
    for (Node* node : words.NodesWith(self)) {
      const std::string head = GetNodeHeadText(node);
      if (head == self || head == "*" + std::string(self) || head == "$" + std::string(self)) Append(lines, {node});
    }
  }
  std::erase_if(lines, [&](const Node* line) { return !IsInsideOne(line, members); });
  return lines;
}

void SignAccess(Node* type) {
  if (!IsClassNode(type) || !IsCppLanguage(GetTreeLanguage(type))) return;
  const auto isLabel = [](const Node* node) { return IsAccessLabel(node->rec.name); };
  std::vector<Node*> labels;
  for (Node* child = type->FirstChild(); child; child = child->NextSibling()) {
    if (isLabel(child)) labels.push_back(child);
  }
  for (Node* label : labels) {  // what stands below one follows it
    const std::vector<Node*> members = SiblingsFrom(label->FirstChild());
    if (!members.empty()) MoveNodes(members, Place::After, label);
  }
  for (Node* child = type->FirstChild(); child; child = child->NextSibling()) {
    const bool isMember = (IsLeafNode(child) || IsFuncOrVirtualNode(child)) && !IsTemplateParamNode(child);
    const uint32_t access = isMember && !isLabel(child) ? AccessOf(child) : 0;
    if (access) GiveSign(child, access);
  }
  EraseNodes(labels);
}
