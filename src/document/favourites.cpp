// Choosing from the user's favourite documents. Held keys edit or delete an entry.
#include <optional>

#include "document/open_commands.h"
#include "document/recent_documents.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/prompts.h"

namespace {

std::optional<std::string> EditTitle(const std::string& title) {
  Lists.webTitles.SetCurrent(title);
  if (!AskForList(Say("ﾀｲﾄﾙ編集", "Edit Title"), Lists.webTitles)) return std::nullopt;
  return Lists.webTitles.Current();
}

void OpenFavouriteDocument(Command& command) {
  StoredEntry* entry = ListEntryOf(command, Lists.patBookMarks);
  if (!entry) return;
  if (command.shift) {
    if (const auto title = EditTitle(entry->title)) {
      entry->title = *title;
      Lists.patBookMarks.Sort(SortBy::Title);
    }
    return;
  }
  const std::string file = entry->key;
  if (!FileExists(file)) return ShowBilingualMessage(file + " が存在しません", file + " not exist");
  if (OpenFileIntoTree(FindFocusedTree(), file)) CountFavoriteTree(file);
}
const CommandEntry openFavouriteDocument{"OpenPatBookMarkEntry", OpenFavouriteDocument};

}  // namespace
