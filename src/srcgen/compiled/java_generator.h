#pragma once

#include "srcgen/compiled/compiled_generator.h"

class JavaGenerator : public CompiledGenerator {
 public:
  using CompiledGenerator::CompiledGenerator;

  void PrepareDocument(Document& document) const override;  // gives an applet its page
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  std::string MakeClassHead(GenerationRun& run, Node* node) const override;
  std::string MakeTypeDeclaration(GenerationRun& run, Node* node, bool terminated) const override;
  std::string MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const override;
  std::string MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments, ArgumentUse use) const override;
  std::string GetMemberModifiers(GenerationRun& run, const Node* node, bool definition) const override;
  bool WriteRelation(GenerationRun& run, RelationKind kind, Node* member, Node* owner) const override;
  bool WriteIncludes(Document& document) const override;
};
// Classes without a name: "new Runnable() {", and a constant of an enumeration that has methods below it.
bool IsObjectWithMembers(const Node* node);
