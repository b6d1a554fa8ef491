// Commands that find nothing to work on are grey, so that no click goes unanswered.
#include "app/menu_rules.h"
#include "base/languages.h"
#include "base/paths.h"
#include "settings/app_info.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"

using enum Effect;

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
