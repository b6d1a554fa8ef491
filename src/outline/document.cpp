#include "outline/document.h"

static const ScopedReading* innermostReading = nullptr;

std::array<Document, 3> Documents = {{{{}, kNone}, {{}, kText}, {{}, kText}}};

Document& DocumentOf(const Tree& tree) {
  static Document none;
  return tree.OwnDocument() ? *tree.OwnDocument() : none;
}

int GetTreeLanguage(const Tree& tree) {
  const ScopedReading* reading = ScopedReading::Of(tree);
  return reading ? reading->language : DocumentOf(tree).language;
}

ScopedReading::ScopedReading(const Tree& readTree, int asLanguage)
    : tree(readTree), language(asLanguage), outer_(innermostReading) {
  innermostReading = this;
}
ScopedReading::~ScopedReading() { innermostReading = outer_; }

const ScopedReading* ScopedReading::Of(const Tree& tree) {
  const ScopedReading* reading = innermostReading;
  while (reading && &reading->tree != &tree) reading = reading->outer_;
  return reading;
}

void SetMark(Document& document, Node* node) {
  const auto show = [&](Node* marked, StateMark mark) {
    if (!marked) return;
    marked->mark = mark;
    document.tree.RowChanged(marked);
  };
  show(document.marked, StateMark::None);
  document.marked = node;
  show(node, StateMark::Marked);
}
