// The "#include" of a C document's own header: put in, and taken out again.
#include "base/paths.h"
#include "editing/edit.h"
#include "outline/create_node.h"
#include "outline/document.h"
#include "outline/panes.h"
#include "settings/command.h"
#include "srcgen/document_features.h"

namespace {

void ToggleOwnHeader(Command&) {
  Document& document = FocusedDocument();
  const std::string_view name = FileNameOf(document.fileName);
  const std::string header = name.empty() ? std::string() : ChangeExtension(name, ".h");
  const TreeEdit edit(document, Reason::Inserting);
  if (Node* included = FindOwnHeaderInclude(document)) {
    EraseNode(included);
  } else {
    CreateNode(Place::FirstChild, document.tree.Root(), "#include ()", header);
  }
}
const CommandEntry toggleOwnHeader{"ToggleOwnHeader", ToggleOwnHeader};

}  // namespace
