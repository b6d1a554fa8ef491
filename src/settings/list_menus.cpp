// What the histories and favourites show in the menus. Where a popup offers a list, the first entries stand in the
// popup itself as long as "show lists on popup" is on, and the others in a submenu beside them; when it is off, the
// submenu has them all. Any other place shows the first ones.
#include <algorithm>

#include "base/paths.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"

namespace {

constexpr std::string_view kDefineMark = "define:";
constexpr size_t kShortLimit = 20;

// Marks the first letter, behind what a favourite may begin with. False when there is none to press.
bool Accelerate(std::string& caption) {
  size_t at = 0;
  if (caption.starts_with("* ") || caption.starts_with("| ")) at = 2;
  if (caption.starts_with('"')) at = 1;
  if (at >= caption.size() || caption[at] == '&' || caption[at] <= ' ') return false;  // also what is not ASCII
  caption.insert(at, "&");
  return true;
}

std::string JoinWithTitle(const std::string& text, const std::string& title) {
  if (title.empty()) return text;
  return option::ShowTitleFirst ? title + " (" + text + ")" : text + " (" + title + ")";
}

std::string DocumentCaption(const StoredEntry& entry, bool fullPath, bool accelerate) {
  std::string file = ForMenu(fullPath ? std::string_view(entry.key) : FileNameOf(entry.key));
  std::string title = ForMenu(entry.title, 40);
  if (accelerate && !Accelerate(title)) Accelerate(file);
  return JoinWithTitle(file, title);
}

std::string TreeCaption(const StoredEntry& entry, bool accelerate) {
  return DocumentCaption(entry, option::ShowFullPathOfPatBookMark || entry.key.starts_with("http"), accelerate);
}

std::string RecentTreeCaption(const StoredEntry& entry, bool accelerate) {
  const std::string caption = DocumentCaption(entry, option::ShowFullPath, accelerate);
  return HasExtension(entry.key, ".pat") ? caption : caption + " *";
}

std::string SiteText(const StoredEntry& entry, bool showUrl) {
  const bool online = entry.key.starts_with("http");
  const std::string title = ForMenu(entry.title, 40);
  if (showUrl) {
    const std::string_view file = option::ShowFullPath ? std::string_view(entry.key) : FileNameOf(entry.key);
    return JoinWithTitle(ForMenu(online ? ShortenUrlTitle(entry.key) : std::string(file)), title);
  }
  if (!title.empty()) return online ? title : title + " *";
  std::string_view url = entry.key;
  if (online && url.ends_with('/')) url.remove_suffix(1);
  std::string name(online ? std::string_view(entry.key).substr(url.rfind('/') + 1) : FileNameOf(url));
  if (const size_t query = name.find('?'); query != std::string::npos && query + 1 < name.size()) name.resize(query);
  return ForMenu(name) + (online ? "" : " *");
}

std::string Accelerated(std::string text, bool accelerate) {
  if (accelerate) Accelerate(text);
  return text;
}

std::string SiteCaption(const StoredEntry& entry, bool accelerate) {
  return Accelerated(SiteText(entry, option::ShowURLOfBookMark), accelerate);
}

std::string RecentSiteCaption(const StoredEntry& entry, bool accelerate) {
  return Accelerated(SiteText(entry, option::ShowURLOfURLHistory), accelerate);
}

std::string FileCaption(const StoredEntry& entry, bool accelerate) {
  return Accelerated(ForMenu(FileNameOf(entry.key)), accelerate);
}

std::string RecentTextCaption(const StoredEntry& entry, bool accelerate) {
  return Accelerated(ForMenu(option::ShowFullPath ? std::string_view(entry.key) : FileNameOf(entry.key)), accelerate);
}

std::string TitledFileCaption(const StoredEntry& entry, bool accelerate) {
  return DocumentCaption(entry, option::ShowFullPath, accelerate);
}

// The letter of a pattern is never cut.
std::string PatternCaption(const StoredEntry& entry, bool accelerate) {
  std::string text = entry.key;
  if (text.starts_with(kDefineMark)) text = text.substr(kDefineMark.size()) + " *";
  const std::string letter = text.substr(PatternWithoutLetter(text).size());
  text.resize(text.size() - letter.size());
  return Accelerated(ForMenu(text, accelerate ? 40 : 80), accelerate && letter.empty()) + letter;
}

std::string ReplaceCaption(const StoredEntry& entry, bool) { return ForMenu(entry.key + " -> " + entry.second); }

std::string FolderCaption(const StoredEntry& entry, bool accelerate) {
  return Accelerated(ForMenu(entry.key), accelerate);
}

enum class Digit { None, First, All };  // which of the numbers up to 9 in the popup itself can be pressed

struct ListMenu {
  const char* name;  // as the menus call it
  StoredList& (*list)();
  std::string (*caption)(const StoredEntry&, bool accelerate);
  const char* sortItem = nullptr;  // has a sense from two entries on
  size_t direct = 5;               // in the popup itself
  size_t limit = 55;               // in the submenu when it holds all
  Digit digit = Digit::None;
};

template <auto list>
StoredList& ListOf() {
  return Lists.*list;
}

constexpr ListMenu kMenus[] = {
    {"PatBookMarks", ListOf<&StoredLists::patBookMarks>, TreeCaption, "SortPatBookMark"},
    {.name = "PrevFiles",
     .list = ListOf<&StoredLists::prevFiles>,
     .caption = RecentTreeCaption,
     .sortItem = "SortPrevFile",
     .digit = Digit::First},
    {"PrevURLs", ListOf<&StoredLists::prevURLs>, RecentSiteCaption, "SortPrevURL", 5, 95},
    {"BookMarks", []() -> StoredList& { return FavoriteSites(true); }, SiteCaption, "SortBookMark", 5, 95},
    {"BookMarks2", []() -> StoredList& { return FavoriteSites(false); }, SiteCaption, "SortBookMark2", 5, 95},
    {"TextBookMarks", ListOf<&StoredLists::textBookMarks>, FileCaption, "SortTextBookMark"},
    {"PrevEditFiles", ListOf<&StoredLists::prevEditFiles>, RecentTextCaption, "SortTextFile"},
    {"PrevHTMLFiles", ListOf<&StoredLists::prevHTMLFiles>, TitledFileCaption, "SortPrevHTMLFile"},
    {"PrevHTMLHelps", ListOf<&StoredLists::prevHTMLHelps>, TitledFileCaption, "SortPrevHTMLHelp"},
    {.name = "PrevImageFiles",
     .list = ListOf<&StoredLists::prevImageFiles>,
     .caption = TitledFileCaption,
     .sortItem = "SortImageFile",
     .digit = Digit::All},
    {"Keywords", ListOf<&StoredLists::keywords>, PatternCaption, "SortKeywordList", 9, 55, Digit::All},
    {"PrevKeywords", ListOf<&StoredLists::prevKeywords>, PatternCaption, "SortPrevKeyword"},
    {"Replaces", ListOf<&StoredLists::replaces>, ReplaceCaption, "TSetAuthorBox.SortReplaceList", 9, 55, Digit::All},
    {.name = "GreppedFolders",
     .list = ListOf<&StoredLists::greppedFolderNames>,
     .caption = FolderCaption,
     .digit = Digit::All},
    {.name = "DiffedFiles",
     .list = ListOf<&StoredLists::diffedFileNames>,
     .caption = FolderCaption,
     .digit = Digit::All},
    {.name = "DiffedFolders",
     .list = ListOf<&StoredLists::diffedFolderNames>,
     .caption = FolderCaption,
     .digit = Digit::All},
};

bool HoldsList(const MenuItem* submenu, std::string_view list) {
  return std::ranges::any_of(submenu->children, [&](const MenuItem* item) { return item->list == list; });
}

std::vector<MenuChoice> Choices(const MenuItem& item) {
  const ListMenu& menu = *std::ranges::find(kMenus, std::string_view(item.list), &ListMenu::name);
  const std::vector<StoredEntry>& entries = menu.list().entries;
  const bool inSubmenu = item.parent->parent && HoldsList(item.parent->parent, item.list);
  const bool besideSubmenu = std::ranges::any_of(
      item.parent->children, [&](const MenuItem* sibling) { return HoldsList(sibling, item.list); });
  size_t first = 0;
  size_t end = std::min(entries.size(), inSubmenu ? menu.limit : kShortLimit);
  if (besideSubmenu) end = option::ShowListsOnPopup ? std::min(end, menu.direct) : 0;
  if (inSubmenu && option::ShowListsOnPopup) {
    first = menu.direct;
    end = entries.size();
  }

  // After the nine that a digit chooses, the second digit does in the submenu.
  const bool goesOn = first == 9 && menu.list == ListOf<&StoredLists::replaces>;
  std::vector<MenuChoice> choices;
  for (size_t i = first; i < end; ++i) {
    const bool pressable = !inSubmenu && i < 9 && (menu.digit == Digit::All || (menu.digit == Digit::First && i == 0));
    std::string number = (pressable ? "&" : "") + std::to_string(i + 1);
    if (goesOn && i + 1 >= 10 && i + 1 < 20) number.insert(1, "&");
    choices.push_back({.caption = number + " " + menu.caption(entries[i], inSubmenu),
                       .value = entries[i].key,
                       .index = static_cast<int>(i) + 1,
                       .hint = entries[i].key});
  }
  return choices;
}

void OfferSorting(const MenuItem&) {
  for (const ListMenu& menu : kMenus) {
    if (menu.sortItem) ShowItem(menu.sortItem, menu.list().entries.size() > 1);
  }
}

const MenuListEntry lists{kMenus, &ListMenu::name, Choices};
const MenuRuleEntry offerSorting{"", OfferSorting};

}  // namespace
