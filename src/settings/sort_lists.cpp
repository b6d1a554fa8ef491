// The sort submenus of histories and favourites: the variant names the list, the value its order.
#include <algorithm>

#include "settings/command.h"
#include "settings/lists.h"

namespace {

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
