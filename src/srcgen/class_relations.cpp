#include "srcgen/class_relations.h"

#include "base/text.h"
#include "outline/declaration_tests.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_tests.h"
#include "outline/text_scan.h"
#include "outline/tree_tests.h"
#include "settings/option.h"
#include "srcgen/data_statements.h"
#include "srcgen/generator.h"
#include "srcgen/indentation.h"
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

void WriteMember(GenerationRun& run, RelationKind kind, Node* member, Node* owner) {
  const std::string text = run.generator->RelationMember(run, kind, member, owner);
  if (text.empty()) return;
  run.generator->WriteAccessSection(run, member);
  WriteIndentedLine(run, member, owner->Level(), text + ";");
}

// Languages without a form of their own say in a comment what the member is.
void WriteElement(GenerationRun& run, Node* member, const Node* owner) {
  const std::string_view relation = IsCompositionNode(owner) ? "composition" : IsMapNode(owner) ? "map" : "aggregation";
  std::string line = member->rec.name;
  line += PadAfter(run, member, line) + MakeInstanceName(member->rec.name) + ";";
  line += PadAfter(run, member, line) + run.generator->CommentOut(run, "element of " + std::string(relation));
  WriteIndentedLine(run, member, owner->Level(), line);
}

}  // namespace

BaseClasses CollectBaseClasses(const GenerationRun& run, Node* node) {
  BaseClasses found;
  if (IsRelationOwner(node) && !IsSyncNode(node)) return found;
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
  for (Node* child = node->FirstChild(); child && !IsArgumentNode(child); child = child->NextSibling()) {
    if (IsEmptyPlaceholderNode(child) || (stopsAtTypes && IsClassNode(child) && IsInnerTypeNode(child))) break;
    if (IsComment(child)) continue;
    if (!IsClassNode(child) && !IsInterfaceLeafNode(child)) break;
    if (IsInterfaceLeafNode(child) && !IsTransNode(child)) continue;
    (IsInterfaceNode(child) && !IsInterfaceNode(node) ? found.interfaces : found.bases).push_back(child);
  }
  return found;
}

std::string JoinNames(const std::vector<Node*>& nodes) {
  std::vector<std::string> names;
  for (const Node* node : nodes) names.push_back(node->rec.name);
  return Join(names, ", ");
}

RelationNames NamesOfRelation(const Node* member, bool isMany) {
  const TypeAndName head = SplitAtDoubleSpace(SourceHead(member));
  RelationNames names{std::string(Trim(head.head)), {}, std::string(Trim(head.tail))};
  names.single = names.field.empty() ? MakeInstanceName(member->rec.name) : names.field;
  if (names.field.empty()) {
    const bool isPlural = isMany || !names.size.empty();
    names.field = "_" + MakeInstanceName(isPlural ? PluralOf(member->rec.name) : member->rec.name);
  }
  return names;
}

MapKey KeyOfMap(const Node* owner) {
  MapKey key;
  const std::string text(Trim(SplitAtDoubleSpace(SourceHead(owner)).tail));
  if (const TextPair parts = SplitAt(text, ":"); parts.found) {
    key = {std::string(TrimLeft(parts.after)), std::string(TrimRight(parts.before))};
  } else if (!text.empty()) {
    key.name = text;
  }
  return key;
}

std::string Generator::RelationMember(GenerationRun& run, RelationKind kind, Node* member, Node* owner) const {
  const std::string& type = member->rec.name;
  const bool isCppFamily = IsCppFamilyLanguage(run.language);
  std::string text;
  switch (kind) {
    case RelationKind::Collection:
      text = "List<" + type + "*>";
      break;
    case RelationKind::Array:
      text = type + (option::UsePointerForComposition ? "*" : "");
      break;
    case RelationKind::Map:
      text = "Map<" + KeyOfMap(owner).type + ", " + type + ">";
      break;
    case RelationKind::Reference:
      if (IsTransNode(member) || !isCppFamily) return {};
      text = type + (option::UsePointerForSimpleRelation ? "*" : "");
      break;
  }
  const bool isMany = kind == RelationKind::Collection || kind == RelationKind::Map;
  const std::string indent = IndentText(run, owner->Level()).value_or("");
  text += std::string(std::max<size_t>(1, GetPadToIndentStop(TextWidth(indent + text), IndentOf(run.language))), ' ');
  return text + NamesOfRelation(member, isMany).field;
}

void WriteRelationMembers(GenerationRun& run, Node* node) {
  const bool hasForms = IsCppFamilyLanguage(run.language) || IsJavaLanguage(run.language);
  const bool isOwner = IsRelationOwner(node);
  for (Node* child = node->FirstChild(); child && !IsEmptyPlaceholderNode(child); child = child->NextSibling()) {
    if (IsComment(child)) continue;
    const bool isClass = IsClassNode(child) && !(isOwner && IsInnerTypeNode(child));
    if (IsInterfaceLeafNode(child) && (isOwner || IsOutNode(child))) {
      WriteMember(run, KindOf(child), child, node);
    } else if (!isClass) {
      return;
    } else if (isOwner) {
      Node* first = child->FirstChild();
      Node* member = IsPackageNode(child) && IsClassNode(first) ? first : child;
      hasForms ? WriteMember(run, KindOf(node), member, node) : WriteElement(run, member, node);
    }
  }
}
