// Style sheets: a trunk is a rule and its name the selector, the leaves below it are the declarations.
#pragma once

#include <array>

#include "srcgen/generator.h"

class StyleSheetGenerator : public Generator {
 public:
  void GenerateNodes(GenerationRun& run, Node* first, Node* last) const override;
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  bool StandsFirst(const GenerationRun&, const Node* node) const override;
  std::string MakeDataStatement(GenerationRun& run, Node* node, DataUse use) const override;
  std::string MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const override;
  std::string MakeArgumentList(GenerationRun&, const std::vector<Node*>&, ArgumentUse) const override { return {}; }
};

// What headings of pages are written in, from the first level on.
inline constexpr std::array<std::string_view, 10> kHeadingTags = {"h1",
                                                                  "h2",
                                                                  "h3",
                                                                  "h4",
                                                                  "h5",
                                                                  "h6",
                                                                  "div class=\"h7\"",
                                                                  "div class=\"h8\"",
                                                                  "div class=\"h9\"",
                                                                  "div class=\"h10\""};
// Which headings the rules of a subtree style: "h1" to "h6", then the four divisions that pages use below them.
std::array<bool, 10> FindStyledHeadings(const Node* top);
