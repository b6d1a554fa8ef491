// An outline that nobody has opened, while its source is written. The files that it names are looked for beside it.
#pragma once

#include "outline/document.h"

class ClosedOutlineScope {
 public:
  explicit ClosedOutlineScope(const Document& document);
  ~ClosedOutlineScope();
  ClosedOutlineScope(const ClosedOutlineScope&) = delete;

 private:
  const ClosedOutlineScope* const outer_;
  const Document& document_;
  friend const Document& DocumentNamingFiles(const Node* node);
};

const Document& DocumentNamingFiles(const Node* node);  // that of the node, open or closed
