#include "srcgen/class_relations.h"

#include <algorithm>
#include <cctype>

#include "base/modifiers.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/defined_classes.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "settings/option.h"
#include "srcgen/data_statements.h"
#include "srcgen/generator.h"
#include "srcgen/source_text.h"

namespace {

bool IsRelationOwner(const Node* node) { return IsCompositionNode(node) || IsMapNode(node) || IsAggregationNode(node); }
bool IsComment(const Node* node) { return IsPatternOrCommentNode(node); }

RelationKind KindOf(const Node* node) {
  return IsTemplateNode(node) ? RelationKind::Array
         : IsNativeNode(node) ? RelationKind::Map
         : IsFinalNode(node)  ? RelationKind::Collection
                              : RelationKind::Reference;
}

// Languages without a form of their own say in a comment what the member is.
void WriteElement(GenerationRun& run, Node* member, const Node* owner) {
  const std::string_view relation = IsCompositionNode(owner) ? "composition" : IsMapNode(owner) ? "map" : "aggregation";
  std::string line = member->rec.name;
  line += PadAfter(run, member, line) + MakeInstanceName(member->rec.name, run.language) + ";";
  line += PadAfter(run, member, line) + run.generator->CommentOut(run, "element of " + std::string(relation));
  WriteIndentedLine(run, member, owner->Level(), line);
}

// "Shape", "std::vector<int>", but "EXPORTED".
bool NamesClass(std::string_view word) {
  const bool hasCapital = !word.empty() && std::isupper(static_cast<unsigned char>(word[0]));
  return Contains(word, "::") ||
         (hasCapital && std::ranges::any_of(word, [](unsigned char c) { return std::islower(c); }));
}

// Bases without a word of their own are private in C++, which nobody means.
std::string WithAccess(std::string_view bases) {
  std::string text;
  for (const std::string& base : SplitAtCommas(bases)) {
    const bool saysAccess = IsWordBeforeBase(SplitAt(base, " ").before);
    text.append(text.empty() ? "" : ", ").append(saysAccess ? "" : "public ").append(base);
  }
  return text;
}

}  // namespace

size_t PosOfColon(std::string_view text) {
  for (TopLevelScan scan(text, kNone); scan.Next();) {
    if (*scan != ':') continue;
    if (!text.substr(scan.At() + 1).starts_with(':')) return scan.At();
    scan.Skip(1);
  }
  return text.npos;
}

// The key of a class that maps to others, "code : int" or "  code" in its head, where others name their bases.
static std::string KeyTextOf(const Node* owner) {
  const TypeAndName head = SplitAtDoubleSpace(SourceHead(owner));
  const std::string text(Trim(head.found ? head.tail : head.head));
  if (text.empty() || (IsMapNode(owner) && head.found)) return text;
  const int language = GetTreeLanguage(owner);
  const size_t colon = PosOfColon(text);
  const std::string name(TrimRight(std::string_view(text).substr(0, colon)));
  const bool isBase = NamesClass(name) || IsTypeWord(name, language) || IsModifier(name, language) ||
                      FindDefinedClass(owner->Owner(), name);
  const bool saysKey = !name.empty() && std::ranges::all_of(name, IsPartOfName) && !isBase;
  const auto isMap = [](const Node* each) { return IsInterfaceLeafNode(each) && KindOf(each) == RelationKind::Map; };
  if (!saysKey || (colon == text.npos && !head.found)) return {};
  return IsMapNode(owner) || std::ranges::any_of(RelationMembersOf(owner), isMap) ? text : "";
}

// "struct : public Base", but neither "enum class : int" nor an object that is made with "size: 3".
static size_t PosOfBases(const Node* node, std::string_view head) {
  constexpr std::string_view kTypes[] = {"  ", " class ", " final ", " interface ", " struct "};
  const size_t colon = IsCppOrCSharpLanguage(GetTreeLanguage(node)) ? PosOfColon(head) : head.npos;
  const std::string words = " " + std::string(Trim(head.substr(0, colon))) + " ";
  const bool isType =
      node->HasChildren() || std::ranges::any_of(kTypes, [&](auto each) { return words.ends_with(each); });
  return isType && !HasWord(words, "enum") && !HasWord(words, "where") ? colon : head.npos;
}

static TypeAndName SplitAtBases(const Node* node) {
  TypeAndName head = SplitAtDoubleSpace(SourceHead(node));
  const int language = GetTreeLanguage(node);
  if (const size_t bases = head.found ? head.head.npos : PosOfBases(node, head.head); bases != head.head.npos) {
    return {std::string(TrimRight(head.head.substr(0, bases))), head.head.substr(bases), true};
  }
  const bool isWhole = (option::UseSuperDerivedOrder && IsCppFamilyLanguage(language)) || IsCLanguage(language);
  if (head.found || !node->HasChildren() || isWhole) return head;
  const std::string text = std::string(Trim(head.head)) + " ";
  size_t start = 0;       // of the word
  bool mayBeBase = true;  // "final Animal"
  for (TopLevelScan scan(text, language); scan.Next();) {
    if (*scan != ' ') continue;
    const std::string word = text.substr(start, scan.At() - start);
    const bool isFirst = start == 0;
    const bool isAccess = isFirst && IsCppLanguage(language) && IsWordBeforeBase(word);
    if (isAccess || HasWord(" extends implements permits where ", word) || (mayBeBase && NamesClass(word))) {
      const std::string bases(TrimRight(text.substr(start)));
      return {std::string(TrimRight(text.substr(0, start))), IsCppLanguage(language) ? WithAccess(bases) : bases, true};
    }
    mayBeBase &= IsModifier(word, language);
    start = scan.At() + 1;
  }
  return head;
}

TypeAndName SplitClassHead(const Node* node) {
  const std::string key = KeyTextOf(node);
  TypeAndName head = key.empty() ? SplitAtBases(node) : SplitAtDoubleSpace(SourceHead(node));
  if (!key.empty()) (head.found ? head.tail : head.head).clear();
  const std::string_view word = TrimRight(head.head);  // "sealed class" says what the node is anyway
  const bool isEnumeration = Contains(" " + head.head, " enum ");
  if (!isEnumeration && (word == "class" || word.ends_with(" class")))
    head.head = TrimRight(word.substr(0, word.size() - 5));
  return head;
}

BaseClasses CollectBaseClasses(const GenerationRun& run, Node* node) {
  BaseClasses found;
  if (IsNamespaceNode(node) || IsPackageNode(node) || (IsRelationOwner(node) && !IsSyncNode(node))) return found;
  if (option::UseSuperDerivedOrder) {
    if (node->Parent() && node->Parent()->Parent()) found.bases.push_back(node->Parent());
    for (Node* child = node->FirstChild(); child && !IsArgumentNode(child); child = child->NextSibling()) {
      if (!IsPatternOrEmptyCommentNode(child) && !IsInterfaceLeafNode(child)) break;
      if (IsInterfaceLeafNode(child) && IsTransNode(child)) found.bases.push_back(child);
    }
    found.fromHead = SourceHead(node);
    return found;
  }
  const bool stopsAtTypes = IsCOrCppLanguage(run.language);
  const bool hasInterfaces = !stopsAtTypes && run.language != kSpecC;
  for (Node* child = node->FirstChild(); child && !IsArgumentNode(child); child = child->NextSibling()) {
    if (IsEmptyPlaceholderNode(child) || (stopsAtTypes && IsClassNode(child) && IsInnerTypeNode(child))) break;
    if (IsComment(child)) continue;
    if (run.language == kCS && IsClassNode(child) && child->HasChildren()) break;  // stays inside
    if (!IsClassNode(child) && !IsInterfaceLeafNode(child)) break;
    if (IsInterfaceLeafNode(child) && !IsTransNode(child)) continue;
    (hasInterfaces && IsInterfaceNode(child) && !IsInterfaceNode(node) ? found.interfaces : found.bases)
        .push_back(child);
  }
  return found;
}

bool NamesRelatedClass(const Node* node, const Node* variable) {
  const Node* owner = node->Parent();
  if (!IsClassNode(node) || !IsClassNode(owner)) return false;
  if (IsRelationOwner(owner)) return true;
  const auto isMember = [](const Node* each) { return !IsClassNode(each) && !IsComment(each); };
  return !PrevSiblingWhere(node->PrevSibling(), isMember) && !SourceHead(variable).starts_with(node->rec.name + " ") &&
         SourceHead(variable) != node->rec.name;
}

std::string JoinNames(const std::vector<Node*>& nodes) {
  std::vector<std::string> names;
  for (const Node* node : nodes) names.push_back(node->rec.name);
  return Join(names, ", ");
}

std::string BasesBelowOr(const GenerationRun& run, Node* node, std::string fromHead) {
  const std::string below = option::TreatChildAsSuperClass ? JoinNames(CollectBaseClasses(run, node).bases) : "";
  return below.empty() ? fromHead : below;
}

namespace {

const Node* OwnerOfRelation(const Node* member) {
  const Node* owner = MemberOwner(member);
  return IsPackageNode(owner) ? MemberOwner(owner) : owner;
}

// That of the relation which gives the member.
RelationKind KindOfMember(const Node* member) {
  return KindOf(IsInterfaceLeafNode(member) ? member : OwnerOfRelation(member));
}

std::string FieldOf(const Node* member) {
  const TypeAndName head = SplitAtDoubleSpace(SourceHead(member));
  if (const std::string_view name = Trim(head.head); !name.empty()) return std::string(name);
  const RelationKind kind = KindOfMember(member);
  const bool isPlural = kind == RelationKind::Collection || kind == RelationKind::Map || !Trim(head.tail).empty();
  return "_" + MakeInstanceName(isPlural ? PluralOf(member->rec.name) : member->rec.name, kNone);
}

// "2" for the second of those that are alike.
template <class Test>
std::string NumberAmongMembers(const Node* member, const Test& isAlike) {
  int number = 1;
  for (const Node* each : RelationMembersOf(OwnerOfRelation(member))) {
    if (each == member) break;
    number += isAlike(each);
  }
  return number == 1 ? "" : std::to_string(number);
}

}  // namespace

static bool HoldsMany(RelationKind kind) { return kind == RelationKind::Collection || kind == RelationKind::Map; }

RelationNames NamesOfRelation(const Node* member) {
  const std::string field = FieldOf(member);
  return {.kind = KindOfMember(member),
          .field = field + NumberAmongMembers(member, [&](const Node* each) { return FieldOf(each) == field; }),
          .size = std::string(Trim(SplitAtDoubleSpace(SourceHead(member)).tail)),
          .number = NumberAmongMembers(member, [&](const Node* each) {
            return each->rec.name == member->rec.name && HoldsMany(KindOfMember(each));
          })};
}

MapKey KeyOfMap(const Node* owner) {
  MapKey key;
  const std::string text = KeyTextOf(owner);
  if (const TextPair parts = SplitAt(text, ":"); parts.found) {
    key = {std::string(TrimLeft(parts.after)), std::string(TrimRight(parts.before))};
  } else if (!text.empty()) {
    key.name = text;
  }
  return key;
}

std::string PackageOf(const Node* user, std::string_view package) {
  const auto isImport = [&](const Node* node) {
    return HasWord(" import using ", node->rec.name) && SourceHead(node).starts_with(package);
  };
  return FindChild(user->Owner().Root(), isImport) ? "" : std::string(package) + ".";
}

// False behind the last of them.
static bool AddRelationMembers(const Node* holder, bool isOwner, std::vector<Node*>& members) {
  for (Node* child = holder->FirstChild(); child; child = child->NextSibling()) {
    if (IsEmptyPlaceholderNode(child)) return false;
    if (IsHolderNode(child) || IsPartNode(child)) {
      if (!AddRelationMembers(child, isOwner, members)) return false;
      continue;
    }
    if (IsComment(child)) continue;
    const bool isClass = IsClassNode(child) && !(isOwner && IsInnerTypeNode(child));
    if (IsInterfaceLeafNode(child)) {
      if (isOwner || IsOutNode(child)) members.push_back(child);
    } else if (!isClass) {
      return false;
    } else if (isOwner) {
      Node* first = child->FirstChild();
      members.push_back(IsPackageNode(child) && IsClassNode(first) ? first : child);
    }
  }
  return true;
}

std::vector<Node*> RelationMembersOf(const Node* node) {
  std::vector<Node*> members;
  AddRelationMembers(node, IsRelationOwner(node), members);
  return members;
}

void WriteRelationMembers(GenerationRun& run, Node* node) {
  for (Node* member : RelationMembersOf(node)) {
    const RelationKind kind = KindOf(IsInterfaceLeafNode(member) ? member : node);
    if (!run.generator->WriteRelation(run, kind, member, node) && IsClassNode(member)) WriteElement(run, member, node);
  }
}
