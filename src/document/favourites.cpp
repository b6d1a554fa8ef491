// Choosing from the user's own lists of documents, sites and search patterns, and adding to them. Held keys edit, move
// or delete an entry.
#include <utility>

#include "base/text.h"
#include "document/list_outline.h"
#include "document/open_commands.h"
#include "document/recent_documents.h"
#include "outline/node_setters.h"
#include "platform/browser.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/panels.h"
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

// --- Sites

// In the browser of the page in front; the second one stands in where there is none.
void ShowSite(const std::string& url) {
  const std::string page = ActivePage();
  BrowserPane* target = &BrowserPanes[1];
  for (BrowserPane& pane : BrowserPanes) {
    if (page == pane.pageName) target = &pane;
  }
  if (!target->browser) return;
  ActivatePage(target->pageName);
  target->browser->Navigate(url);
}

void OpenFavouriteSite(Command& command) {
  const bool first = !command.name.ends_with("BookMark12");
  StoredList& list = FavoriteSites(first);
  if (command.ctrl && command.shift && !(first && Lists.hiddenBookMarkMode)) {
    const auto index = static_cast<size_t>(command.index - 1);
    if (index >= list.entries.size()) return;
    const StoredEntry entry = list.entries[index];
    AddFavoriteURL(entry.key, entry.title, !first);
    if (IsFavoriteURL(entry.key, !first)) list.Remove(index);  // a full list refuses it
    return;
  }
  const StoredEntry* found = ListEntryOf(command, list);
  if (!found) return;
  const StoredEntry entry = *found;
  if (!command.shift) return ShowSite(entry.key);
  if (const auto title = EditTitle(entry.title); title && !title->empty()) AddFavoriteURL(entry.key, *title, first);
}
const CommandEntry openFavouriteSite{"OpenFavoriteSiteEntry", OpenFavouriteSite};

void AddCurrentPage(Command& command) {
  const BrowserPane& pane = BrowserPanes[0];
  if (pane.url.empty()) return;
  std::string title = pane.title;
  if (title.empty() || command.shift) {
    const auto edited = EditTitle(title);
    if (!edited || edited->empty()) return;
    title = *edited;
  }
  if (command.ctrl) title.insert(0, "* ");
  if (Contains(command.name, "Link")) return AddEntryToLinkFile(command, title, pane.url);
  AddFavoriteURL(pane.url, title, !command.name.ends_with("2"));
}
const CommandEntry addCurrentPage{"AddCurrentPageToList", AddCurrentPage};

// --- Search patterns

// A bar in the pattern stands for what the address box holds: "http://host/?q=|".
void PutIntoAddressBox(const std::string& pattern) {
  auto* box = Find<ComboBox>("Edit5");
  if (!box) return;
  std::string text = box->Text();
  if (text.starts_with("http:")) text.clear();
  if (!text.empty() && box->SelectionLength() > 0) text = text.substr(box->SelectionStart(), box->SelectionLength());
  const TextPair parts = SplitAt(pattern, "|");
  const size_t caret = text.empty() && parts.found ? parts.before.size() : pattern.size() + text.size();
  box->SetText(parts.found ? std::string(parts.before).append(text).append(parts.after) : pattern);
  box->Select(std::min(caret, box->Text().size()), 0);
}

void OpenFavouriteKeyword(Command& command) {
  const auto index = static_cast<size_t>(std::max(command.index, 1) - 1);
  if (index >= Lists.keywords.entries.size()) return;
  const std::string keyword = Lists.keywords.entries[index].key;
  if (command.ctrl && !command.shift) return Lists.keywords.Remove(index);
  if (!command.shift || command.ctrl) return PutIntoAddressBox(keyword);

  Prompt prompt{.caption = Say("お気に入りのｷｰﾜｰﾄﾞ編集", "Edit favorite keyword"),
                .fields = {{.label = {}, .text = keyword, .history = {}}},
                .width = 400};
  if (!AskText(prompt) || prompt.fields.front().text.empty()) return;
  const std::string edited = prompt.fields.front().text;
  if (edited != keyword) Lists.keywords.Remove(index);
  AddKeyword(edited);
  PutIntoAddressBox(edited);
}
const CommandEntry openFavouriteKeyword{"OpenKeywordEntry", OpenFavouriteKeyword};

}  // namespace
