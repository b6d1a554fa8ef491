// The sort submenus of histories and favourites. The submenu names the list, the ending of the item its order.
#include <algorithm>

#include "settings/command.h"
#include "settings/lists.h"
#include "settings/menu_model.h"

namespace {

struct ListOfMenu {
  std::string_view menu;
  StoredList* list;
};
constexpr ListOfMenu kLists[] = {
    {"SortBookMark2", &Lists.bookMarks3},       {"SortPatBookMark", &Lists.patBookMarks},
    {"SortPrevFile", &Lists.prevFiles},         {"SortPrevHTMLFile", &Lists.prevHTMLFiles},
    {"SortPrevHTMLHelp", &Lists.prevHTMLHelps}, {"SortPrevURL", &Lists.prevURLs},
    {"SortImageFile", &Lists.prevImageFiles},   {"SortKeywordList", &Lists.keywords},
    {"SortPrevKeyword", &Lists.prevKeywords},   {"SortTextBookMark", &Lists.textBookMarks},
    {"SortTextFile", &Lists.prevEditFiles},
};

struct OrderOfItem {
  std::string_view ending;
  SortBy by;
};
constexpr OrderOfItem kOrders[] = {
    {"ByTitle", SortBy::Title},      {"ByFileName", SortBy::FileName}, {"BySuffix", SortBy::Suffix},
    {"ByCounter", SortBy::Counter},  {"ByURL", SortBy::Key},           {"ByKeyword", SortBy::Key},
    {"ByFullPathName", SortBy::Key},
};

void SortList(Command& command) {
  if (!command.item || !command.item->parent) return;
  const auto row = std::ranges::find(kLists, command.item->parent->name, &ListOfMenu::menu);
  // The first set of sites may be the hidden one.
  StoredList& list = row == std::end(kLists) ? FavoriteSites() : *row->list;
  const auto order = std::ranges::find_if(
      kOrders, [&](const OrderOfItem& each) { return command.name.find(each.ending) != std::string::npos; });
  list.Sort(order == std::end(kOrders) ? SortBy::Date : order->by);
}
const CommandEntry sortList{"SortList", SortList};

}  // namespace
