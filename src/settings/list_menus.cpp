// What the histories and favourites show in the menus. Where a popup offers a list, the first entries stand in the
// popup itself as long as "show lists on popup" is on, and the others in a submenu beside them; when it is off, the
// submenu has them all. Any other place shows the first ones.
#include <algorithm>

#include "base/paths.h"
#include "settings/command.h"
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
  Digit digit = Digit::None;
  size_t limit = 55;  // in the submenu when it holds all
  size_t direct = 5;  // in the popup itself
};

template <auto list>
StoredList& ListOf() {
  return Lists.*list;
}

constexpr ListMenu kMenus[] = {
    {"PatBookMarks", ListOf<&StoredLists::patBookMarks>, TreeCaption, "SortPatBookMark"},
    {"PrevFiles", ListOf<&StoredLists::prevFiles>, RecentTreeCaption, "SortPrevFile", Digit::First},
    {"PrevURLs", ListOf<&StoredLists::prevURLs>, RecentSiteCaption, "SortPrevURL", Digit::None, 95},
    {"BookMarks", []() -> StoredList& { return FavoriteSites(true); }, SiteCaption, "SortBookMark", Digit::None, 95},
    {"BookMarks2", []() -> StoredList& { return FavoriteSites(false); }, SiteCaption, "SortBookMark2", Digit::None, 95},
    {"TextBookMarks", ListOf<&StoredLists::textBookMarks>, FileCaption, "SortTextBookMark"},
    {"PrevEditFiles", ListOf<&StoredLists::prevEditFiles>, RecentTextCaption, "SortTextFile"},
    {"PrevHTMLFiles", ListOf<&StoredLists::prevHTMLFiles>, TitledFileCaption, "SortPrevHTMLFile"},
    {"PrevHTMLHelps", ListOf<&StoredLists::prevHTMLHelps>, TitledFileCaption, "SortPrevHTMLHelp"},
    {"PrevImageFiles", ListOf<&StoredLists::prevImageFiles>, TitledFileCaption, "SortImageFile", Digit::All},
    {"Keywords", ListOf<&StoredLists::keywords>, PatternCaption, "SortKeywordList", Digit::All, 55, 9},
    {"PrevKeywords", ListOf<&StoredLists::prevKeywords>, PatternCaption, "SortPrevKeyword"},
    {"Replaces", ListOf<&StoredLists::replaces>, ReplaceCaption, "TSetAuthorBox.SortReplaceList", Digit::All, 55, 9},
    {"GreppedFolders", ListOf<&StoredLists::greppedFolderNames>, FolderCaption, nullptr, Digit::All},
    {"DiffedFiles", ListOf<&StoredLists::diffedFileNames>, FolderCaption, nullptr, Digit::All},
    {"DiffedFolders", ListOf<&StoredLists::diffedFolderNames>, FolderCaption, nullptr, Digit::All},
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

// --- Their sort submenus: the variant names the list, the value its order

struct SortedList {
  std::string_view variant;
  StoredList* list;
};
constexpr SortedList kLists[] = {
    {"bookMarks3", &Lists.bookMarks3},         {"patBookMarks", &Lists.patBookMarks},
    {"prevFiles", &Lists.prevFiles},           {"prevHTMLFiles", &Lists.prevHTMLFiles},
    {"prevHTMLHelps", &Lists.prevHTMLHelps},   {"prevURLs", &Lists.prevURLs},
    {"prevImageFiles", &Lists.prevImageFiles}, {"keywords", &Lists.keywords},
    {"prevKeywords", &Lists.prevKeywords},     {"textBookMarks", &Lists.textBookMarks},
    {"prevEditFiles", &Lists.prevEditFiles},
};

struct Order {
  std::string_view value;
  SortBy by;
};
constexpr Order kOrders[] = {
    {"title", SortBy::Title},     {"file", SortBy::FileName}, {"suffix", SortBy::Suffix},
    {"counter", SortBy::Counter}, {"key", SortBy::Key},       {"date", SortBy::Date},
};

void SortList(Command& command) {
  const SortedList* row = RowOf(kLists, command);
  // The first set of sites may be the hidden one.
  StoredList& list = row ? *row->list : FavoriteSites();
  list.Sort(std::ranges::find(kOrders, command.value, &Order::value)->by);
}
const CommandEntry sortList{"SortList", SortList};

}  // namespace
