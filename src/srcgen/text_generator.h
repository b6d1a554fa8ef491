// Outlines as plain text: a trunk is a heading, its attached text the paragraph below it. Parts in other languages come
// out as their source.
#pragma once

#include "srcgen/generator.h"

class TextGenerator : public Generator {
 public:
  void GenerateFile(GenerationRun& run) const override;
  void GenerateNodes(GenerationRun& run, Node* first, Node* last) const override;
  std::string MakeArgumentList(GenerationRun&, const std::vector<Node*>&, ArgumentUse) const override { return {}; }
  std::string IndentText(const GenerationRun& run, int level) const override;
};

// Writes nodes that stand below "_doc" as documentation of the program around it.
void WriteEmbeddedDoc(GenerationRun& run, Node* first, Node* last);
// A node "=head1" is a command of such documentation and its text the paragraphs behind it.
void WriteDocCommand(GenerationRun& run, Node* node);
