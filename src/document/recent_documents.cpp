#include "document/recent_documents.h"

#include "base/paths.h"
#include "document/document_title.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/lists.h"
#include "settings/own_files.h"
#include "settings/settings.h"

bool IsSecretDocument(const TreeContext& context) {
  const Node* first = context.tree.Root()->FirstChild();
  return &context == &MainTree() && first && first->rec.name == "_secret";
}

void AddToPrevFiles(const TreeContext& context, std::string_view file) {
  const bool startingUp = Busy::With(Reason::StartingUp);
  if (file.empty() || FileNameOf(file) == kNewFileName || IsSecretDocument(context)) return;
  if (startingUp && (&context == &LinkTree() || file == TemplatePath("Link.pat"))) return;
  CountFavoriteTree(file);
  Lists.prevFiles.Add({
      .key = std::string(file),
      .title = GetTreeTitle(context),
      .stamp = NextMySeq(),
      .position = static_cast<int>(context.tree.IndexOf(context.tree.Selected())),
  });
}
