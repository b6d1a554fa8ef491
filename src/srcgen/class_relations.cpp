#include "srcgen/class_relations.h"

#include "base/text.h"
#include "outline/declarations.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "outline/text_scan.h"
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

void WriteRelationMembers(GenerationRun& run, Node* node) {
  const bool isOwner = IsRelationOwner(node);
  for (Node* child = node->FirstChild(); child && !IsEmptyPlaceholderNode(child); child = child->NextSibling()) {
    if (IsComment(child)) continue;
    const bool isClass = IsClassNode(child) && !(isOwner && IsInnerTypeNode(child));
    if (IsInterfaceLeafNode(child) && (isOwner || IsOutNode(child))) {
      run.generator->WriteRelation(run, KindOf(child), child, node);
    } else if (!isClass) {
      return;
    } else if (isOwner) {
      Node* first = child->FirstChild();
      Node* member = IsPackageNode(child) && IsClassNode(first) ? first : child;
      if (!run.generator->WriteRelation(run, KindOf(node), member, node)) WriteElement(run, member, node);
    }
  }
}
