// A document as its source is written: the rows of the outlines that it takes in stand where its "_part ()" rows name
// them, and are written by whatever writes its own. The document itself stays as it is; its rows only learn their
// lines.
#pragma once

#include <optional>
#include <vector>

#include "outline/tree_state.h"
#include "srcgen/run.h"

class WholeDocument {
 public:
  explicit WholeDocument(Document& document);
  // Only with the parts that stand there. What they take in can be counted with that of others.
  WholeDocument(Document& document, const SourceRange& range, Inclusions* all = nullptr);
  ~WholeDocument();
  WholeDocument(const WholeDocument&) = delete;

  operator Document&() { return copy_ ? *copy_ : document_; }
  // What stands there for rows of the document.
  SourceRange Of(const SourceRange& range) const;
  Node* Of(Node* node) const { return Of(SourceRange{node, node}).first; }
  Node* OwnRow(Node* node) const;  // the other way round: a part for all that it takes in

 private:
  Document& document_;
  TreeState state_;
  std::optional<Document> copy_;     // when it takes in anything
  std::vector<SourceRange> places_;  // of each row, in their order
};
