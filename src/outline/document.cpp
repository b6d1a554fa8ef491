#include "outline/document.h"

namespace {
const ScopedReading* innermostReading = nullptr;
}

std::array<Document, 3> Documents = {{{kNone}, {kAsp}, {kAsp}}};

Document& DocumentOf(const Tree& tree) {
  for (Document& document : Documents) {
    if (&document.tree == &tree.Original()) return document;
  }
  return MainDocument();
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
