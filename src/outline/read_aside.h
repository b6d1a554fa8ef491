// A document that none of the three trees shows: while this lives, its nodes know that they belong to it.
#pragma once

#include "outline/document.h"

class ReadAside {
 public:
  explicit ReadAside(Document& document);
  ~ReadAside();
  ReadAside(const ReadAside&) = delete;
  static Document* Find(const Tree& tree);  // null: it's none of these

 private:
  Document& document_;
  const ReadAside* const outer_;
};
