// Folding and unfolding. Neither marks a document modified.
#pragma once

#include "document/load.h"
#include "outline/document.h"
#include "settings/busy.h"

// Folds may be set directly while one of these lives. What was selected and is hidden now gives its place to the folded
// node above it.
class FoldChange {
 public:
  explicit FoldChange(Document& document) : busy_(Reason::ExpandingOnLoad), update_(document), document_(document) {}
  ~FoldChange();
  FoldChange(const FoldChange&) = delete;

 private:
  Busy busy_;
  TreeUpdate update_;
  Document& document_;
};
