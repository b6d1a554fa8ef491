// What the entries of the favourite outlines, the help files and the pictures do when they are chosen in a menu.
#include "document/lists/recent_documents.h"
#include "document/open.h"
#include "document/openers.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/prompts.h"

namespace {

// The titles typed last are offered with that of the entry. False when it stays. The entry comes as a copy, since the
// list may change while the dialog is open.
bool EditTitle(StoredList& list, StoredEntry entry, StoredList& titles, std::string_view japanese,
               std::string_view english) {
  const auto answer = AskForText(Say(japanese, english), entry.title, &titles);
  StoredEntry* found = list.Find(entry.key, entry.second);
  if (!answer || !found) return false;
  StoredEntry& edited = *found;  // of a list: no node, whose title has a setter
  edited.title = *answer;
  titles.SetCurrent(*answer);
  return true;
}

void OpenPatBookMarkEntry(Command& command) {
  StoredEntry* entry = ListEntryOf(command, Lists.patBookMarks);
  if (!entry) return;
  if (command.shift) {
    if (EditTitle(Lists.patBookMarks, *entry, Lists.webTitles, "ﾀｲﾄﾙ編集", "Edit Title"))
      Lists.patBookMarks.Sort(SortBy::Title);
    return;
  }
  const std::string file = entry->key;
  if (!FileExists(file)) return ShowBilingualMessage(file + " が存在しません", file + " not exist");
  OpenFileIntoTree(FocusedDocument(), file);
  UpdateWindowTitle();
}
const CommandEntry openPatBookMarkEntry{"OpenPatBookMarkEntry", OpenPatBookMarkEntry};

void OpenRecentHTMLHelpEntry(Command& command) {
  StoredEntry* entry = ListEntryOf(command, Lists.prevHTMLHelps);
  if (!entry) return;
  if (command.shift) {
    EditTitle(Lists.prevHTMLHelps, *entry, Lists.helpTitles, "Helpﾀｲﾄﾙ編集", "Edit Help Title");
  } else if (ConfirmExists(entry->key)) {
    OpenWithDesktop(entry->key);
  }
}
const CommandEntry openRecentHTMLHelpEntry{"OpenRecentHTMLHelpEntry", OpenRecentHTMLHelpEntry};

void OpenRecentImageEntry(Command& command) {
  StoredEntry* entry = ListEntryOf(command, Lists.prevImageFiles);
  if (!entry) return;
  if (command.shift) {
    EditTitle(Lists.prevImageFiles, *entry, Lists.imageTitles, "ｲﾒｰｼﾞﾀｲﾄﾙ編集", "Edit Image Title");
  } else if (const StoredEntry image = *entry; ConfirmExists(image.key)) {
    AddRecentImageFile(image.key, image.title);
    Openers().showInPage("ChartPanel", image.key);
  }
}
const CommandEntry openRecentImageEntry{"OpenRecentImageEntry", OpenRecentImageEntry};

}  // namespace
