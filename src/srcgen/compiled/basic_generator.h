#pragma once

#include "srcgen/generator.h"

class BasicGenerator : public Generator {
 public:
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  std::string MakeClassHead(GenerationRun& run, Node* node) const override;
  std::string MakePostTest(GenerationRun& run, Node* node) const override;
  bool StandsFirst(const GenerationRun& run, const Node* node) const override;

  std::string MakeDataStatement(GenerationRun& run, Node* node, DataUse use) const override;
  std::string MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const override;
  std::string MakeTypeDeclaration(GenerationRun& run, Node* node, bool terminated) const override;
  std::string MakeOperandText(GenerationRun& run, Node* node) const override;
  std::string MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments, ArgumentUse use) const override;
  std::string GetMemberModifiers(GenerationRun& run, const Node* node, bool definition) const override;
  bool ConvertArrayBrackets(GenerationRun& run, Node* node, std::string& text) const override;
};

std::string MapBasicType(std::string_view type);  // "int" to "Integer"
