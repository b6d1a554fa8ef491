#include "app/menu_rules.h"

#include "base/languages.h"
#include "base/paths.h"
#include "base/text.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/tool_paths.h"
#include "web/home_pages.h"

namespace {

using enum Effect;

struct MenuRules {
  const char* menu;  // empty: all of them
  void (*rules)(const MenuContext&);
};
// In the order in which they are asked: what a menu says of its own items holds over what the selection allows.
constexpr MenuRules kRules[] = {
    {"", SelectionRules},
    {"", ListTargetRules},
    {"FileControl", FileMenuRules},
    {"Tree", TreeMenuRules},
    {"Generate", GenerateMenuRules},
    {"Edit1", EditMenuRules},
    {"Language", LanguageMenuRules},
    {"Setting", SettingMenuRules},
    {"PopupMenu1", NodePopupRules},
    {"PopupMenu2", TreePopupRules},
    {"PopupMenu4", AttributePopupRules},
    {"PopupMenu5", TextPopupRules},
    {"PopupMenu3", SideTextPopupRules},
    {"PopupMenu8", PagePopupRules},
    {"PopupMenu10", AddressPopupRules},
    {"PopupMenu11", ImagePopupRules},
    {"", NeedRules},
};

void AskRules(const MenuItem& menu) { ApplyMenuRules(menu.name, TakeMenuContext()); }

const MenuRuleEntry askRules{"", AskRules};

// --- Items that put what the user looks at into a list.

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

void ApplyMenuRules(std::string_view menu, const MenuContext& context) {
  for (const MenuRules& each : kRules) {
    if (each.menu[0] == 0 || menu == each.menu) each.rules(context);
  }
}

void ApplyRules(std::initializer_list<ItemRule> rules) {
  for (const ItemRule& rule : rules) {
    const bool shows = rule.effect == Show || rule.effect == Offer || (rule.effect == Hide && rule.holds);
    const bool enables = rule.effect == Enable || rule.effect == Offer || (rule.effect == Disable && rule.holds);
    const bool value = rule.holds && rule.effect != Hide && rule.effect != Disable;
    for (std::string_view rest = rule.items; !rest.empty();) {
      const TextPair next = SplitAt(rest, " ");
      rest = next.after;
      if (shows) ShowItem(next.before, value);
      if (enables) EnableItem(next.before, value);
    }
  }
}

void Caption(std::string_view item, std::string_view japanese, std::string_view english) {
  CaptionItem(item, Say(japanese, english));
}

bool CanSearchOn() { return option::UseStandardSearchDlg && !Lists.strToSearchs.Current().empty(); }

bool HasBrowsers() {
  return HasTool("ViewerForJavaScript2") || HasTool("ViewerForJavaScript3") || HasTool("ViewerForJavaScript4");
}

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

// Commands that find nothing to work on are grey, so that no click goes unanswered.
void NeedRules(const MenuContext& c) {
  if (option::DisableEnableControl) return;
  const bool noDocument = c.documentNodes < 2, noPlayList = c.playNodes < 2, noLinks = c.linkNodes < 2;
  const bool noSites = Lists.prevURLs.entries.empty(), noPages = Lists.prevHTMLFiles.entries.empty();
  ApplyRules({
      {Disable, noLinks, "GrepFilesFromLink GrepOneFileFromLink"},
      {Disable, noDocument || noPlayList, "DiffOutLine"},
      {Disable, noDocument || noLinks, "DiffOutLine2"},
      {Disable, noPlayList || noLinks, "DiffOutLine3"},
      {Disable, noPlayList, "ReplaceTextUsingTree2AsTable ConvertUsingTree2AsTable"},
      {Disable, IsNewFileName(c.documentFile), "ToReference MenuReOpenFile ReOpen ReOpenDeletingDataFile"},
      {Disable, noDocument,
       "ConvertUsingTreeAsTable DoCopyFile DoRenameFile PopCollapseAllSiblings PopToRelative SetRealDuration"},
      {Disable, !c.sourceExists && !IsJavaLanguage(c.documentLanguage), "MenuDispSrcFile"},
      {Disable, !c.hasSmartDoc, "DispSdoc"},
      {Disable, c.inDocument && !c.editing, "PopToNodeName"},  // takes the text that has the focus
      {Disable, Lists.strToSearchs.Current().empty(), "SearchStrToSearchWithGoogle"},
      {Disable, Settings.favoriteFilter.empty(), "PopExecFavoriteFilter"},
      {Disable, c.IsRoot(),
       "EditComment EditComment2 NodeNameToText ToLinkFromClipboard MenuPasteAsParent PopEditNodeName"},
      {Disable, c.children == 0, "Expand PopExpandAll"},
      {Disable, c.memoText.empty(), "GoToLine GoToLine1"},
      {Disable, c.depth < 2, "SortItems"},
      {Disable, !c.isPlainText || !c.IsText(), "PopNodeToText"},
      {Disable, !c.hasAI, "ActivateAI"},
      {Disable, !c.hasAI2, "ActivateAI2"},
      {Disable, c.nodes < 2, "KeepPageLinkNodesOnly NewAllPartDisp"},
      {Disable, !c.hasPage, "ActivateViewerForJavaScript MenuActivateViewerforJavaScript ActivateVRML"},
      {Disable, noDocument && c.lastUrl.empty(),
       "PopExtractLinksFromWeb PopExtractLinksWithoutCurrentFromWeb PopExtractAllLinksFromWeb "
       "GenCloneFromLink GenCloneOneFileFromLink PopGenCloneOneFileFromLink PopGenHTMLHelpFromLink "
       "PopExtractTrueLinksFromWeb PopExtractImgLinksFromWeb PopExtractTrueImgLinksFromWeb"},
      {Disable, c.lastUrl.empty(),
       "Translate Translate2 ExtractTablesFromWeb PopSrcToSrcPanel RefreshWeb2 InsertCurrentURL "
       "InsertCurrentURLAsPlainHtml InsertCurrentURLAsText"},
      {Disable, c.nodeAddress.empty(), "ActivateWithURL SetSrcToSrcPanelOfTextPart"},
      {Disable, !IsUrl(c.nodeAddress), "ViewURL"},
      {Disable, !c.namesFile, "ActivateWithFile SetSrcToSrcPanelOfTextPart2 SendToOpen"},
      {Disable, !c.namesOutline, "PopEditComment2 PopEditComment3"},
      {Disable, c.children > 0 && !c.namesOutline && !c.namesSource, "EditComment EditComment2"},
      {Disable, !c.canGoBack, "MenuPreviousPanel PopGoBack PopGoBack2 PopGoBack3 PopGoBack4"},
      {Disable, c.page == "EditPanel" || c.page == "MemoPanel", "ComCompile ComCompileWithSavedFile"},
      {Disable, c.textPage && c.textPage != &TextPanel() && c.memoFile.empty(), "ComActivateJava ComExecuteWithParam"},
      {Disable, Lists.prevFiles.entries.empty(), "ClearPrevFiles"},
      {Disable, noSites, "ClearURLHistory OpenURLToLink ShowURLHistory"},
      {Disable, noPages, "ClearFileHistory OpenLocalFileToLink"},
  });
}
