#include "outline/closed_outline.h"

#include <utility>

static const ClosedOutlineScope* innermost = nullptr;

ClosedOutlineScope::ClosedOutlineScope(const Document& document)
    : outer_(std::exchange(innermost, this)), document_(document) {}
ClosedOutlineScope::~ClosedOutlineScope() { innermost = outer_; }

const Document& DocumentNamingFiles(const Node* node) {
  for (const ClosedOutlineScope* scope = innermost; scope; scope = scope->outer_) {
    if (&scope->document_.tree == &node->Owner()) return scope->document_;
  }
  return DocumentOf(node);
}
