// The entries of the lists of pages and search patterns. A click uses one, Ctrl deletes it, Shift changes it.
#include <algorithm>

#include "document/lists/list_outline.h"
#include "document/lists/recent_documents.h"
#include "outline/node_files.h"
#include "outline/outside_text.h"
#include "outline/placeholders.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/own_files.h"
#include "settings/prompts.h"
#include "web/address_box.h"
#include "web/browsing.h"

namespace {

void PutIntoBox(const std::string& text, size_t caret = std::string::npos) {
  AddressBox().SetText(text);
  HintAddress(text);
  AddressBox().Focus();
  AddressBox().Select(std::min(caret, text.size()), 0);
}

void OpenVisitedPage(Command& command) {
  const StoredEntry* entry = ListEntryOf(command, Lists.prevURLs);
  if (!entry) return;
  StoredEntry page = *entry;
  if (!command.shift) return ShowUrl(UsualPane(), page.key);
  if (AskForTitle(page.title)) Lists.prevURLs.Add({.key = page.key, .title = page.title, .stamp = NextMySeq()});
}

void OpenVisitedFile(Command& command) {
  const StoredEntry* entry = ListEntryOf(command, Lists.prevHTMLFiles);
  if (!entry) return;
  if (command.shift) return AddFavoriteURL(entry->key, entry->title);
  ShowUrl(Web2Panel(), std::string(entry->key));
}

// Both keys move it to the other list.
void OpenFavoriteSite(Command& command) {
  const bool isFirst = command.variant != "second";
  StoredList& list = FavoriteSites(isFirst);
  const bool moves = command.ctrl && command.shift && !(isFirst && Lists.hiddenBookMarkMode);
  Command click = command;
  if (moves) click.ctrl = false;
  const StoredEntry* entry = ListEntryOf(click, list);
  if (!entry) return;
  StoredEntry page = *entry;
  if (moves) {
    AddFavoriteURL(page.key, page.title, !isFirst);
    if (IsFavoriteURL(page.key, !isFirst)) list.Remove(static_cast<size_t>(entry - list.entries.data()));
  } else if (command.shift) {
    if (AskForTitle(page.title)) AddFavoriteURL(page.key, page.title, isFirst);
  } else {
    ShowUrl(UsualPane(), page.key);
  }
}

void AddCurrentPage(Command& command) {
  const CurrentPage& page = LastPage();
  if (page.url.empty()) return;
  std::string title = page.title;
  const bool isNameless = title.empty();
  if (isNameless) title = GetFileTypeLabel(page.url);
  if ((isNameless || command.shift) && !AskForTitle(title)) return;
  if (command.ctrl) title.insert(0, "* ");
  if (command.variant.ends_with(".pat")) {
    return InsertListEntry(TemplatePath(command.variant), OutsideTitle(title, "page"), page.url, ListUse::Add, {},
                           true);
  }
  AddFavoriteURL(page.url, title, command.variant != "second");
}

// A bar in a pattern stands for what is in the box: its selection, or all of it.
void ApplyPattern(const std::string& pattern) {
  const std::string old = AddressBox().Text();
  const bool isAddress = old.empty() || old.starts_with("http:") || old.starts_with("https:");
  const std::string inBox = isAddress ? std::string() : old;
  const size_t start = AddressBox().SelectionStart(), length = AddressBox().SelectionLength();
  const std::string chosen = inBox.empty() || length == 0 ? inBox : inBox.substr(start, length);
  const ProposedText expanded = ExpandWithMark(MainDocument(), PatternWithoutLetter(pattern));
  std::string text = expanded.text;
  if (!expanded.mark) return PutIntoBox(text);
  PutIntoBox(text.replace(*expanded.mark, 1, chosen), isAddress ? *expanded.mark : std::string::npos);
}

void UsePattern(Command& command) {
  Command click = command;
  if (command.shift) click.ctrl = false;
  const StoredEntry* entry = ListEntryOf(click, Lists.keywords);
  if (!entry) return;
  const std::string pattern = entry->key;
  if (!command.shift || command.ctrl) return ApplyPattern(pattern);
  const auto changed = AskForText(Say("お気に入りのｷｰﾜｰﾄﾞ編集", "Edit favorite keyword"), pattern);
  if (!changed || changed->empty()) return;
  std::erase_if(Lists.keywords.entries, [&](const StoredEntry& each) { return each.key == pattern; });
  AddKeyword(*changed);
  ApplyPattern(*changed);
}

void UseEarlierPattern(Command& command) {
  Command click = command;
  if (command.shift) click.ctrl = false;
  const StoredEntry* entry = ListEntryOf(click, Lists.prevKeywords);
  if (!entry) return;
  const std::string pattern = entry->key;
  if (command.ctrl && command.shift) {
    const size_t start = AddressBox().SelectionStart(), length = AddressBox().SelectionLength();
    return PutIntoBox(AddressBox().Text().replace(start, length, pattern), start + pattern.size());
  }
  if (command.shift) AddKeyword(pattern);
  PutIntoBox(pattern);
}

void KeepPattern(Command& command) {
  const std::vector<StoredEntry>& earlier = Lists.prevKeywords.entries;
  const auto position = static_cast<size_t>(std::max(Lists.prevKeywordIndex, 1) - 1);
  std::string pattern = earlier.empty() ? std::string() : earlier[std::min(position, earlier.size() - 1)].key;
  if (earlier.empty() || command.ctrl || command.shift) {
    const auto typed = AskForText(Say("お気に入りのｷｰﾜｰﾄﾞ追加", "Add favorite keyword"), pattern, &Lists.keywords);
    pattern = typed.value_or("");
  }
  if (pattern.empty()) return;
  AddKeyword(pattern);
  ApplyPattern(pattern);
}

const CommandEntry commands[] = {
    {"OpenVisitedPage", OpenVisitedPage},
    {"OpenVisitedFile", OpenVisitedFile},
    {"OpenFavoriteSite", OpenFavoriteSite},
    {"AddCurrentPage", AddCurrentPage},
    {"UsePattern", UsePattern},
    {"UseEarlierPattern", UseEarlierPattern},
    {"KeepPattern", KeepPattern},
};

}  // namespace
