#include "outline/mark.h"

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
