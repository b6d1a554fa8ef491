// C, C++, C#, SpecC and their relatives. Their differences are few and stand where they matter, by language.
#pragma once

#include "srcgen/compiled/compiled_generator.h"

class CGenerator : public CompiledGenerator {
 public:
  using CompiledGenerator::CompiledGenerator;

  void GenerateFile(GenerationRun& run) const override;
  void GenerateNodes(GenerationRun& run, Node* first, Node* last) const override;
  Statement MakeStatement(GenerationRun& run, Node* node) const override;

  std::string MakeClassHead(GenerationRun& run, Node* node) const override;
  std::string MakePostTest(GenerationRun& run, Node* node) const override;

  std::string MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments, ArgumentUse use) const override;
  bool WriteRelation(GenerationRun& run, RelationKind kind, Node* member, Node* owner) const override;
  void WriteAccessSection(GenerationRun& run, const Node* member) const override;

  std::string GetMemberModifiers(GenerationRun& run, const Node* node, bool definition) const override;
  bool WriteIncludes(Document& document) const override;
};
