#include "document/lists/recent_documents.h"

#include <algorithm>

#include "base/paths.h"
#include "document/document_title.h"
#include "document/higher_folders.h"
#include "document/open.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/control.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"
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
    Higher().showInPage("ChartPanel", image.key);
  }
}
const CommandEntry openRecentImageEntry{"OpenRecentImageEntry", OpenRecentImageEntry};

}  // namespace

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
