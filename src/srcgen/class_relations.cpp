#include "srcgen/class_relations.h"

#include "base/text.h"
#include "outline/declarations.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "settings/option.h"
#include "srcgen/data_statements.h"
#include "srcgen/generator.h"
#include "srcgen/indent.h"

namespace {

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

}  // namespace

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

std::string PackageOf(const Node* user, std::string_view package) {
  const auto isImport = [&](const Node* node) {
    return HasWord(" import using ", node->rec.name) && SourceHead(node).starts_with(package);
  };
  return FindChild(user->Owner().Root(), isImport) ? "" : std::string(package) + ".";
}

void WriteRelationMembers(GenerationRun& run, Node* node) {
  for (Node* member : RelationMembersOf(node)) {
    const RelationKind kind = KindOf(IsInterfaceLeafNode(member) ? member : node);
    if (!run.generator->WriteRelation(run, kind, member, node) && IsClassNode(member)) WriteElement(run, member, node);
  }
}
