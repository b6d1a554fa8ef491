// Style sheets: a trunk is a rule and its name the selector, the leaves below it are the declarations.
#pragma once

#include <array>

#include "srcgen/generator.h"

class StyleSheetGenerator : public Generator {
 public:
  void GenerateNodes(GenerationRun& run, Node* first, Node* last) const override;
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  std::string MakeDataStatement(GenerationRun& run, Node* node, DataUse use, bool reference) const override;
  std::string MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const override;
  std::string MakeArgumentList(GenerationRun&, const std::vector<Node*>&, ArgumentUse) const override { return {}; }
  TypedLine ConvertLineToNodeText(std::string_view line, bool isLeaf) const override;
};

// Which headings the rules of a subtree style: "h1" to "h6", then the four divisions that pages use below them.
std::array<bool, 10> FindStyledHeadings(const Node* top);
