#include "document/document_state.h"

#include "base/paths.h"
#include "settings/app_info.h"

DocumentState MainDocument;

bool IsDataFlowDocument() { return HasExtension(MainTree().fileName, ".dfl"); }

bool IsUnnamed(const TreeContext& context) {
  const std::string_view name = FileNameOf(context.fileName);
  return name.empty() || name == kNewFileName || name == ChangeExtension(kNewFileName, ".dfl");
}

std::string NewFileNameFor(const TreeContext& context) {
  return CombinePath(FolderOf(context.fileName), ChangeExtension(kNewFileName, IsDataFlowDocument() ? ".dfl" : ".pat"));
}
