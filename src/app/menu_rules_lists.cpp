// Items that put what the user looks at into a list.
#include "app/menu_rules.h"
#include "base/paths.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "web/home_pages.h"

namespace {

// "name >> favorite site", in parentheses when it is there already. Without a name there is nothing to put.
struct Target {
  const char* item;
  const char* japanese;
  const char* english;
  bool isThere = false;
};
void OfferTo(const Target& target, std::string_view name, std::string_view mark = {}) {
  ShowItem(target.item, !name.empty());
  if (name.empty()) return;
  std::string caption = ForMenu(name, 40).append(mark);
  if (target.isThere) caption = "(" + caption + ")";
  CaptionItem(target.item, caption + Say(target.japanese, target.english));
}

bool IsListed(StoredList& list, const std::string& file) { return list.Find(file) || list.Find("* " + file); }

}  // namespace

void ListTargetRules(const MenuContext& c) {
  const bool showsTitle = c.IsText() && option::ShowTitleFirst && !c.documentTitle.empty();
  OfferTo({"CurrentFileToPatBookMark", " >> お気に入りのﾂﾘｰ", " >> favorite tree",
           IsListed(Lists.patBookMarks, c.documentFile)},
          IsNewFileName(c.documentFile) ? std::string_view()
          : showsTitle                  ? std::string_view(c.documentTitle)
                                        : FileNameOf(c.documentFile));
  OfferTo({"CurrentFileToTextBookMark", " >> お気に入りのﾃｷｽﾄﾌｧｲﾙ", " >> favorite text files",
           IsListed(Lists.textBookMarks, c.memoFile)},
          c.textPage == &TextPanel() || IsNewFileName(c.memoFile) ? std::string_view() : FileNameOf(c.memoFile));

  const std::string_view page = c.urlTitle.empty() || c.url.empty() ? c.url : c.urlTitle;
  const std::string_view mark = c.url.starts_with("http") ? "" : " *";
  const auto isFavorite = [&](bool first) { return IsFavoriteURL(c.url, first) || IsFavoriteURL("* " + c.url, first); };
  for (const Target& target : {
           Target{"CurrentFileToBookMark", " >> お気に入りのｻｲﾄ", " >> favorite site", isFavorite(true)},
           Target{"CurrentFileToBookMark2", " >> お気に入りのｻｲﾄ2", " >> favorite site2", isFavorite(false)},
       }) {
    OfferTo(target, page, mark);
  }
  for (const Target& target : {
           Target{"CurrentFileToLink", " >> ﾘﾝｸ1(Link)(&L)", " >> Link1(Link)(&L)"},
           Target{"CurrentFileToLink2", " >> ﾘﾝｸ2(Link2)(&C)", " >> Link2(Link2)(&C)"},
           Target{"CurrentFileToLink3", " >> ﾘﾝｸ3(Link3)(&F)", " >> Link3(Link3)(&F)"},
       }) {
    OfferTo(target, page);
  }
  for (const HomePage& home : HomePages) {
    const std::string japanese = std::string(" -> ") + home.japanese + "設定",
                      english = std::string(" -> ") + home.englishPage;
    OfferTo({home.becomesIt, japanese.c_str(), english.c_str(), c.url == home.url}, page);
  }
}
