#include "outline/document.h"

#include "outline/read_aside.h"

namespace {
const ScopedReading* innermostReading = nullptr;
const ReadAside* innermostAside = nullptr;
}  // namespace

std::array<Document, 3> Documents = {{{kNone}, {kText}, {kText}}};

Document& DocumentOf(const Tree& tree) {
  for (Document& document : Documents) {
    if (&document.tree == &tree.Original()) return document;
  }
  Document* const aside = ReadAside::Find(tree);
  return aside ? *aside : MainDocument();
}

ReadAside::ReadAside(Document& document) : document_(document), outer_(innermostAside) { innermostAside = this; }
ReadAside::~ReadAside() { innermostAside = outer_; }

Document* ReadAside::Find(const Tree& tree) {
  const ReadAside* aside = innermostAside;
  while (aside && &aside->document_.tree != &tree.Original()) aside = aside->outer_;
  return aside ? &aside->document_ : nullptr;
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
