#include "document/tree_change.h"

#include "settings/caption.h"

void NotifyTreeChanged(TreeContext& context) {
  context.modified = true;
  context.tree.StructureChanged();
  UpdateWindowTitle();
}
