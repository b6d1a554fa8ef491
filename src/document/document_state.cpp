#include "document/document_state.h"

#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "settings/app_info.h"
#include "settings/own_files.h"

DocumentState MainDocument;

bool IsDataFlowDocument() { return HasExtension(MainTree().fileName, ".dfl"); }

bool IsUnnamed(const TreeContext& context) {
  const std::string_view name = FileNameOf(context.fileName);
  if (name.empty() || name == kNewFileName || name == ChangeExtension(kNewFileName, ".dfl")) return true;
  // The next backup would take the place of what was saved under its name.
  for (int copy = 0; copy < 3; ++copy) {
    if (context.fileName == AutoBackupPath(copy) || context.fileName == AutoSavePath(copy)) return true;
  }
  return false;
}

std::string NewFileNameFor(const TreeContext& context) {
  return CombinePath(FolderOf(context.fileName), ChangeExtension(kNewFileName, IsDataFlowDocument() ? ".dfl" : ".pat"));
}

std::string NameOfMerged(const TreeContext& context, std::string_view folder, const std::vector<std::string>& names) {
  const std::string file = CombinePath(folder, Join(names, "_") + ".pat");
  return FileExists(file) ? NewFileNameFor(context) : file;
}
