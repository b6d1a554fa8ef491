#include "outline/tree_context.h"

#include "platform/tree_view.h"

namespace {
TreeContext* forcedFocus = nullptr;
const ScopedReading* innermostReading = nullptr;
}  // namespace

std::array<TreeContext, 3> Trees = {{
    {"TreeView1", nullptr, "Memo1", kNone},
    {"TreeView3", "WorkPanel", "Memo6", kAsp},
    {"TreeView4", "Work2Panel", "Memo8", kAsp},
}};

TreeContext& ContextOf(const Tree& tree) {
  for (TreeContext& context : Trees) {
    if (&context.tree == &tree) return context;
  }
  return MainTree();
}

TreeContext* FindTree(std::string_view viewName) {
  for (TreeContext& context : Trees) {
    if (viewName == context.viewName) return &context;
  }
  return nullptr;
}

TreeContext* FindTreeOnPage(std::string_view pageName) {
  for (TreeContext& context : Trees) {
    if (context.pageName && context.pageName == pageName) return &context;
  }
  return nullptr;
}

TreeContext& FindFocusedTree() {
  if (forcedFocus) return *forcedFocus;
  for (TreeContext* context : {&LinkTree(), &WorkTree()}) {
    if (context->view && (context->view->HasFocus() || context->view->IsEditing())) return *context;
  }
  return MainTree();
}

int GetTreeLanguage(const Tree& tree) {
  const ScopedReading* reading = ScopedReading::Of(tree);
  return reading ? reading->language : ContextOf(tree).language;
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

ScopedFocusedTree::ScopedFocusedTree(TreeContext& context) : before_(forcedFocus) { forcedFocus = &context; }
ScopedFocusedTree::~ScopedFocusedTree() { forcedFocus = before_; }
