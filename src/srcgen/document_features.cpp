#include "srcgen/document_features.h"

#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "srcgen/statements.h"

Node* FindOwnHeaderInclude(const Document& document) {
  const std::string header = ChangeExtension(FileNameOf(document.fileName), ".h");
  return FindChild(document.tree.Root(), [&](const Node* node) {
    return node->rec.name == "#include" && EqualsNoCase(StripQuotes(SourceHead(node)), header);
  });
}

std::string OverloadOf(const Node* function) {
  std::string text = "(";
  for (const Node* argument : ArgumentChildren(function)) {
    const std::string type = SplitAtDoubleSpace(SourceHead(argument)).head;
    text += (IsConstNode(argument) ? "const" : "") + ReplaceAll(type, " ", "") + (IsFinalNode(argument) ? "&," : ",");
  }
  return text + (IsConstNode(function) ? ")const" : ")");
}

DocumentFeatures ScanDocumentFeatures(const GenerationRun& run, Node* first, const Node* last) {
  DocumentFeatures features{.scanned = true};
  features.includesOwnHeader = FindOwnHeaderInclude(run.document) != nullptr;
  for (const Node* node = first; node; node = node == last ? nullptr : node->Next()) {
    if (IsTemplateLeafNode(node)) features.templates.insert(MemberOwner(node));
    if (IsClassNode(node) && IsClassNode(MemberOwner(node))) features.innerTypes.insert(node->rec.name);
    if (!IsFuncOrVirtualNode(node) || !node->HasChildren()) continue;
    if (HasArgumentOrTransSign(node)) features.transBodies = true;
    if (node->Level() == 1 && !node->rec.Unqualified() && Contains(node->rec.name, "::")) {
      features.qualifiedFunctions.insert(node->rec.name + OverloadOf(node));
    }
  }
  return features;
}

bool HoldsMembersOf(const Document& document, const Node* type) {
  return document.role.isPart && !document.role.isRoot && type->Level() == 1 && IsClassNode(type) &&
         FileNameOf(document.fileName).starts_with(type->rec.name + "_");
}
