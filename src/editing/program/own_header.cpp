// The "#include" of a C document's own header: put in, and taken out again.
#include "base/paths.h"
#include "editing/edit.h"
#include "outline/create_node.h"
#include "outline/tree_context.h"
#include "settings/command.h"
#include "srcgen/document_features.h"

namespace {

void ToggleOwnHeader(Command&) {
  TreeContext& context = FindFocusedTree();
  const std::string_view name = FileNameOf(context.fileName);
  const std::string header = name.empty() ? std::string() : ChangeExtension(name, ".h");
  const TreeEdit edit(context, Reason::Inserting);
  if (Node* included = FindOwnHeaderInclude(context)) {
    EraseNode(included);
  } else {
    CreateNode(Place::FirstChild, context.tree.Root(), "#include ()", header);
  }
}
const CommandEntry toggleOwnHeader{"InsertIncludeClick", ToggleOwnHeader};

}  // namespace
