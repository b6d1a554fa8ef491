#include "document/lists/recent_documents.h"

#include <algorithm>

#include "base/paths.h"
#include "document/document_title.h"
#include "outline/parts.h"
#include "platform/control.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/prompts.h"

void AddToPrevFiles(const Document& document, std::string_view file) {
  const bool startingUp = Busy::With(Reason::StartingUp);
  if (file.empty() || FileNameOf(file) == kNewFileName || IsSecretDocument(document.tree)) return;
  if (startingUp && (&document == &LinkDocument() || file == TemplatePath("Link.pat"))) return;
  CountFavoriteTree(file);
  Lists.prevFiles.Add({
      .key = std::string(file),
      .title = GetTreeTitle(document),
      .stamp = NextMySeq(),
      .position = static_cast<int>(document.tree.IndexOf(document.tree.Selected())),
  });
}

void RememberHelpBook(const std::string& file, const std::string& title) {
  const StoredEntry* known = Lists.prevHTMLHelps.Find(file);
  const bool keepsTitle = known && title == BaseNameOf(file);
  const std::string name = keepsTitle ? known->title : title;
  Lists.prevHTMLHelps.Add({.key = file, .title = name, .stamp = NextMySeq()});
  if (option::SortedHTMLHelpByTitle) RunItem("SortPrevHTMLHelpByTitle");
}

StoredEntry* ListEntryOf(const Command& command, StoredList& list) {
  const auto index = static_cast<size_t>(std::max(command.index, 1) - 1);  // the item itself stands for the first one
  if (index >= list.entries.size()) return nullptr;
  StoredEntry& entry = list.entries[index];
  if (!command.ctrl) return &entry;
  if (command.shift) {
    if (auto* status = FindControl("StatusBar1")) status->SetText(entry.key);
  } else {
    list.entries.erase(list.entries.begin() + static_cast<long>(index));
  }
  return nullptr;
}

bool AskForTitle(std::string& title, const StoredList* history) {
  const auto answer = AskForText(Say("ﾀｲﾄﾙ編集", "Edit Title"), title, history);
  if (!answer || answer->empty()) return false;
  title = *answer;
  return true;
}

bool ConfirmExists(const std::string& file) {
  if (FileExists(file)) return true;
  ShowBilingualMessage(file + " は見つかりませんでした", file + " is not found");
  return false;
}
