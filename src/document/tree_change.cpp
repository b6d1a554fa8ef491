#include "document/tree_change.h"

#include "document/document_state.h"
#include "document/generate_command.h"
#include "outline/pictures.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/option.h"

void NotifyTreeChanged(TreeContext& context) {
  static bool generating = false;
  if (!Busy::With(Reason::Loading)) context.modified = true;
  UpdateNodeImage(context.tree.Selected());
  context.tree.StructureChanged();
  if (option::GenSrcOnChange && &context == &MainTree() && !generating) {
    const Raised guard(generating);
    GenerateSource(context);
  }
  UpdateWindowTitle();
}
