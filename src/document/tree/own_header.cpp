// The "#include" of a C document's own header: put in, and taken out again.
#include "base/languages.h"
#include "base/paths.h"
#include "document/tree/edit.h"
#include "outline/create_node.h"
#include "outline/node_text.h"
#include "outline/tree_context.h"
#include "settings/command.h"

namespace {

Node* FindInclude(const Tree& tree, std::string_view header) {
  for (Node* node = tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (node->rec.name == "#include" && GetNodeHeadText(node) == header) return node;
  }
  return nullptr;
}

void ToggleOwnHeader(Command&) {
  TreeContext& context = FindFocusedTree();
  const std::string_view name = FileNameOf(context.fileName);
  const std::string header = name.empty() ? std::string() : ChangeExtension(name, ".h");
  const TreeEdit edit(context, Reason::Inserting);
  if (Node* included = FindInclude(context.tree, header)) {
    EraseNode(included);
  } else {
    CreateNode(Place::FirstChild, context.tree.Root(), "#include ()", header);
  }
}
const CommandEntry toggleOwnHeader{"InsertIncludeClick", ToggleOwnHeader};

}  // namespace
