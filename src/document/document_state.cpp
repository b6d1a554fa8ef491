#include "document/document_state.h"

#include "base/paths.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "platform/files.h"
#include "settings/app_info.h"
#include "settings/own_files.h"

bool IsDataFlowDocument() { return HasExtension(MainDocument().fileName, ".dfl"); }

bool IsUnnamed(const Document& document) {
  const std::string_view name = FileNameOf(document.fileName);
  if (name.empty() || name == kNewFileName || name == ChangeExtension(kNewFileName, ".dfl")) return true;
  // The next copy would take the place of what was saved under its name.
  return IsBackupFile(document.fileName) || IsEarlierCopy(document.fileName);
}

std::string NewFileNameFor(const Document& document) {
  return CombinePath(FolderOf(document.fileName),
                     ChangeExtension(kNewFileName, IsDataFlowDocument() ? ".dfl" : ".pat"));
}

std::string NameOfMerged(const Document& document, std::string_view folder, const std::vector<std::string>& names) {
  const std::string file = CombinePath(folder, Join(names, "_") + ".pat");
  return FileExists(file) ? NewFileNameFor(document) : file;
}
