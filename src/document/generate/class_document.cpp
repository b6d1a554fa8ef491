#include "document/generate/class_document.h"

#include <algorithm>
#include <cctype>

#include "base/paths.h"
#include "base/words.h"
#include "document/save_as.h"
#include "outline/navigation.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"

namespace {

// What stands in a document must not become a path.
bool IsIdentifier(std::string_view name) {
  return !name.empty() && std::ranges::all_of(name, [](char c) { return IsPartOfName(c) || c == '$'; });
}

}  // namespace

bool NameDocumentAfterClass(Document& document, const std::string& source) {
  if (Busy::With(Reason::Batch)) return true;  // nobody is there to ask
  if (ChangeExtension(FileNameOf(source), ".pat") != FileNameOf(document.fileName)) return true;
  const std::string name = GetMainClassName(document.tree), folder(FolderOf(document.fileName));
  const std::string file = name + ".pat";
  if (!IsIdentifier(name) || !FileExists(document.fileName) || FileExists(CombinePath(folder, file))) return true;
  switch (ConfirmYesNoCancel(file + " を上書きしますか?", "overwrite " + file + "?")) {
    case Answer::Yes:
      return SaveTreeAs(document, {.folder = folder, .name = file, .ask = false});
    case Answer::No:
      return true;
    default:
      return false;
  }
}
