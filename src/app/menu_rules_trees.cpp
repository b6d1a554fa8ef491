// The popup menus of the trees.
#include "app/menu_rules.h"
#include "base/language_facts.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "platform/messages.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "settings/tool_paths.h"
#include "text/run_program.h"
#include "web/link_filter.h"

namespace {

using enum Effect;

constexpr LanguageTool kHelpCompiler{"HTMLHelpWorkshop", "HTML Help ｺﾝﾊﾟｲﾗ", "HTML Help compiler"};
const LanguageTool* CompilerOf(int language) {
  const LanguageTool* tool = IsTextLanguage(language) ? &kHelpCompiler : Languages[language].tool;
  return tool && HasTool(tool->name) ? tool : nullptr;
}

void RunRules(const MenuContext& c) {
  const int language = c.nodeLanguage;
  const bool helpProject = c.pageStyle == PageStyle::HelpFromLink || c.pageStyle == PageStyle::HelpFromOutline;
  const bool canRun = c.IsText() ? helpProject : c.outputExists;
  const LanguageTool* tool = CompilerOf(language);
  const LanguageTool* compiler = canRun ? tool : nullptr;
  const bool generatesFirst = tool && !c.IsText() && c.documentNodes > 1 && (!canRun || c.outputIsOld);
  const bool compiled = IsCompiledToProgram(language);
  const bool runsProgram = canRun && ((compiled && c.programExists) || (IsJavaLanguage(language) && HasTool("Java")));
  const bool runsScript = canRun && RunsWithArguments(language);
  ApplyRules({
      {Hide, true, "ActivateEditorForTheItem ActivatePod2Html ActivateViewerForJavaDoc"},
      {Show, compiler != nullptr || c.hasJavaPart, "Compile"},
      {Disable, c.isPartOfOther, "Compile"},
      {Show, generatesFirst, "GenSrcAndActivate"},
      {Show, runsProgram, "ActivateJava"},
      {Show, runsProgram || runsScript, "ExecuteWithParam"},
      {Show, canRun && IsJavaLanguage(language), "ActivateJavaDoc"},
      {Show, canRun && IsWshScriptLanguage(language) && HasTool("CScript"), "Compile2"},
      {Show, c.hasCompanion, "ActivateQZC SearchWithQZC PopPatSelToNewWindow2"},
  });
  if (compiler) {
    const std::string_view letter = compiler->runsSource ? "(&X)" : "(&C)";
    CaptionItem("Compile", Say(compiler->japanese, compiler->english).append(letter));
  } else if (c.hasJavaPart) {
    CaptionItem("Compile", "-> javac(&C)");
  }
  if (generatesFirst) {
    CaptionItem("GenSrcAndActivate", Say("ｿｰｽ生成 -> ", "gen src -> ") + Say(tool->japanese, tool->english) + "(&Z)");
  }
  if (!runsProgram) Caption("ExecuteWithParam", "ARGV -> ﾂﾘｰ1(&V)...", "ARGV -> tree1(&V)...");
  CaptionItem("Compile2", "cscript(&Z)");
}

void WebRules(const MenuContext& c) {
  const int language = c.documentLanguage;
  // Help projects and open nets are written from the whole outline: no node has a page of its own.
  const bool wholeSite = c.IsText() && c.pageStyle >= PageStyle::HelpFromLink && c.pageStyle <= PageStyle::OpenNetQuiz;
  const bool showsPage = wholeSite ? c.pageStyle == PageStyle::HelpFromOutline && !c.isFilter
                                   : language == kStyleSheet || (language == kHTML && !c.isFilter);
  const bool showsSource = IsBrowsableLanguage(language) || IsJavaLanguage(language) ||
                           IsJavaScriptLanguage(language) || IsPerlLanguage(language) || language == kRuby ||
                           (c.IsText() && !wholeSite);
  ApplyRules({
      {Hide, true, "ViewThePage DispSrcFile"},
      {Show, showsPage, "ViewCurrentPage"},
      {Show, showsSource, "ActivateViewerForJavaScript"},
      {Show, IsVrmlLanguage(language), "ActivateVRML"},
      {Show, showsSource && HasBrowsers(), "PopToViewers"},
      {Enable, c.hasPartsPage && BaseNameOf(c.documentFile) != "NewFile", "ActivatePartsViewer"},
      {Show, c.IsText() || IsMarkupLanguage(language), "GenCurrentPageAndViewIt"},
  });
  if (language != kHTML && !wholeSite) Caption("ViewCurrentPageInSrcPanel", "今のｿｰｽ -> Src", "current src -> Src");
  if (c.IsText()) Caption("GenTreeSrcToSrcTab", "今のﾍﾟｰｼﾞ生成(&P)", "Gen current Page(&P)");
}

// "Gen html(Slide)(&I)": how a text document becomes pages.
void CaptionHtmlItem(const MenuContext& c) {
  if (c.pageStyle == PageStyle::HelpFromLink)
    return Caption("GenHtmlFromText", "ﾘﾝｸ -> .hhc/.hhp(&I)", "link -> .hhc/.hhp(&I)");
  if (c.pageStyle == PageStyle::HelpFromOutline) {
    return Caption("GenHtmlFromText", "ｱｳﾄﾗｲﾝ -> .hhc/.hhp(&I)", "outline -> .hhc/.hhp(&I)");
  }
  const std::string style(TrimLeft(NameOf(c.pageStyle)));
  Caption("GenHtmlFromText", "html 生成" + style + "(&I)", "Gen html" + style + "(&I)");
}

void CaptionSourceItem(const MenuContext& c) {
  if (!c.IsText()) return;
  const std::string& numbers = Settings.currentItemNumberDef;
  const std::string definition = numbers.empty() ? "" : "(" + numbers + ")";
  Caption("PopOverWriteSrcFile", "txt 生成" + definition + "(&J)", "Gen txt" + definition + "(&J)");
}

void DocumentPopupRules(const MenuContext& c) {
  RunRules(c);
  WebRules(c);
  const int language = c.documentLanguage;
  const bool hasContent = c.documentNodes > 1;
  const bool reachesSource = !c.IsRoot() && !c.IsText();
  const bool inSourcePanel = c.page == "SrcPanel" && option::ReadOnlySrcPanel;
  ApplyRules({
      {Hide, true,
       "PopAddToGlossary CompileTP ExecuteTP GenTP GenTPWithName PopOverWriteTPSrcFile GenTreeRef MergeOutline "
       "PopOpenWebLog PopGoBack3 GenTreeFromNode GoToLine2"},
      {Show, c.IsText(), "GenHtmlFromText"},
      {Show, c.isPartOfOther, "DispParentSrcFile"},
      {Enable, c.parentExists, "DispParentSrcFile"},
      {Offer, c.parentExists, "Propagate"},
      {Enable, c.sourceExists, "DispSrcFile2 PopOverWriteSavedSrcFile"},
      {Hide, c.IsRoot() || !hasContent || c.markIsAway, "CutPart2 CutTreesToPart2 SaveTreeAsFile SaveTreeAsTemplate"},
      {Hide, !option::ShowListsOnPopup, "CutPart2"},
      {Hide, c.IsRoot(), "PopAddToGlossaryFromTree PopNodeToText"},
      {Offer, IsCOrCppLanguage(language) && !c.isPartOfOther, "InsertInclude"},
      {Show, !inSourcePanel, "InsertSrcToSelectedPart"},
      {Show, option::ShowListsOnPopup,
       "OpenLinkToLink OpenLink2ToLink OpenLink3ToLink OpenMemo OpenMemo2 DiffOutLine DiffOutLine2 DiffOutLine3"},
      {Offer, hasContent, "CopyKind"},
      {Show, IsClassLanguage(language),
       "CopyToDeriveForCPP CopyToDeriveForDelphi CopyToDeriveForJava CopyWithoutInnerClass"},
      {Offer, c.namesSource, "PopDeclSrcToMemo"},
      {Show, hasContent, "PopReplaces PopSaveWithNameToUpdate"},
      {Offer, reachesSource, "GoToCurrentLine"},
      {Hide, !reachesSource, "GotoCurrentLine2"},
      {Hide, c.IsText() || IsVrmlLanguage(language) || (IsMarkupLanguage(language) && language != kHTML),
       "PopOverWriteSrcFileAndSelectSrc"},
  });
  if (language == kHTML) Caption("PopOverWriteSrcFileAndSelectSrc", "ｿｰｽ生成/Web 表示", "Gen/Disp Web");
  CaptionHtmlItem(c);
  CaptionSourceItem(c);
  if (!c.documentModified) Caption("PopOverWrite", "(上書き保存)(&S)", "(Save)(&S)");
  const std::string name(Languages[language].displayName);
  Caption("SetLang", "言語(" + name + ")(&L)", "language(" + name + ")(&L)");
}

// The play list and the links are no source: what generates and runs has no place there.
void SideTreePopupRules(const MenuContext& c) {
  ApplyRules({
      {Hide, c.tree == 3, "MergeOutline"},
      {Hide, true,
       "ActivateEditorForTheItem ActivateJava ActivateJavaDoc ActivatePod2Html ActivateViewerForJavaDoc Compile "
       "GenSrcAndActivate Compile2 ExecuteWithParam ActivateViewerForJavaScript PopToViewers ReDraw3 DiffChanged "
       "DiffWithFile DispSrcFile CutPart2 CutTreesToPart2 GenCurrentPageAndViewIt ViewCurrentPage GenHtmlFromText "
       "GenTreeFromNode GenTreeSrcToSrcTab GoToCurrentLine GotoCurrentLine2 GoToLine GoToLine2 PasteKind "
       "PopAddToGlossary PopAddToGlossaryFromTree PopGenIndexOfGlossary PopNodeToText PopOverWrite "
       "PopOverWriteSrcFileAndSelectSrc PopReg PopReplaces PopReplacesReg PopSaveWithNameToServer1Dir "
       "PopSaveWithNameToServer2Dir PopSaveWithNameToRegister PopSaveWithNameToUpdate SaveTreeAsFile "
       "SaveTreeAsTemplate SetLang SetToCaseSensitive SortOneLevel SortRecursively TreeSrcCopy Undo1 "
       "ViewCurrentPageInSrcPanel PopDeclSrcToMemo"},
      {Show, c.nodes > 1, "CopyKind"},
      {Enable, c.nodes > 1, "PopCollapseAllSiblings"},
      {Enable, c.children > 0, "PopExpandAll"},
      {Show, c.language != kText, "PopOverWriteSrcFile"},
  });
  Caption("OpenLink2ToLink", "ﾘﾝｸ2(Link2)を開く(&L)", "Open Link2(&L)");
  Caption("OpenLink3ToLink", "ﾘﾝｸ3(Link3)を開く(&L)", "Open Link3(&L)");
  // The place of the tree itself is taken by the document.
  const char* own = c.tree == 2 ? "CopyToTree2" : "CopyToTree3";
  Caption(own, "-> ﾂﾘｰ1(&1)", "-> tree1(&1)");
}

}  // namespace

void TreePopupRules(const MenuContext& c) {
  ApplyRules({
      {Show, !c.selectsDocumentRoot && c.documentNodes > 1,
       "PasteOnVisibleNames PasteOnVisibleTexts PasteOnVisibleTypes PasteVisibleNodes"},
      {Enable, CanSearchOn(), "FindNext2 FindPrev2"},
      {Show, c.tree == 2, "GenCDPlayList OpenPlayListToPlay OpenPlayList2ToPlay GenPlayListFromDlg"},
      {Show, !Lists.serverDirs.Current().empty(), "PopSaveWithNameToServer1Dir"},
      {Show, !Lists.serverDir2s.Current().empty(), "PopSaveWithNameToServer2Dir"},
  });
  CaptionItem("PopSaveWithNameToServer1Dir", "-> " + ForMenu(Lists.serverDirs.Current()));
  CaptionItem("PopSaveWithNameToServer2Dir", "-> " + ForMenu(Lists.serverDir2s.Current()));
  if (c.marked) Caption("PopStartRegion", "ﾘｰｼﾞｮﾝﾏｰｶｰ解除(Esc)", "Clear region marker(Esc)");
  if (c.tree == 1) {
    DocumentPopupRules(c);
  } else {
    SideTreePopupRules(c);
  }
  if (!JapaneseUI()) ApplyRules({{Hide, true, "ConvertHanToZenTree ConvertZenToHanTree"}});
}

void NodePopupRules(const MenuContext& c) {
  const bool below = !c.IsRoot(), children = c.children > 0, hasContent = c.nodes > 1;
  const bool link = c.status.starts_with("http") || (c.status.size() > 1 && c.status[1] == ':');
  ApplyRules({
      {Enable, c.isOut, "PopPickColorToUpdateAttributeDummy"},
      {Enable, c.isPicture, "PopCaptureAndUpdateImageNodeDummy"},
      {Offer, hasContent, "Cut1 DeleteNode ToDelete"},
      {Show, link, "StatusToClipboard StatusToWeb"},
      {Hide, hasContent, "PopExtractLinksWithoutCurrentFromWeb"},  // the item above it does the same now
      {Hide, !below || !hasContent || c.markIsAway, "CutPart"},
      {Offer, below && (children || c.editing), "DeleteParent"},
      {Show, c.depth > 2, "SelectPrevLevel2Node SelectNextLevel2Node"},
      {Show, c.depth > 1, "SelectPrevLevel1Node SelectNextLevel1Node"},
      {Show, c.depth > 2 || (c.depth == 2 && c.hasPrevious), "SelectPrevLevel2Node"},
      {Show, c.depth > 2 || (c.depth == 2 && c.hasNext), "SelectNextLevel2Node"},
      {Show, c.depth > 1 || (c.depth == 1 && c.hasPrevious), "SelectPrevLevel1Node"},
      {Show, c.depth > 1 || (c.depth == 1 && c.hasNext), "SelectNextLevel1Node"},
      {Show, below, "SelectRoot PopStartRegion2 ToCopy"},
      {Show, c.hasPrevious, "SelectFirstBrother"},
      {Show, c.hasNext, "SelectLastBrother"},
      {Show, children, "SelectLastChild"},
      {Show, IsClassLanguage(c.documentLanguage), "CopyWithoutInnerClass2"},
      {Show, IsClassLanguage(c.documentLanguage) && c.isClass, "InsConstructor InsDestructor"},
      {Enable, below, "CommentOutDummy PopEditText"},
      {Enable, !c.treeOnly, "UpDownDisp2 WholeDisp2"},  // shapes for the diagram
      {Enable, below && c.isLeaf, "CONTROL_DELETE_KEY CopyExp SHIFT_DELETE_KEY"},
      {Enable, CanSearchOn(), "FindNext1"},
  });
  if (c.marked) Caption("PopStartRegion2", "ﾏｰｸ解除(Esc)", "Clear mark(Esc)");
  const std::string status = ReplaceAll(c.status, "&", "&&");
  Caption("StatusToClipboard", status + " -> ｸﾘｯﾌﾟﾎﾞｰﾄﾞ(&C)", status + " -> clipboard(&C)");
  CaptionItem("StatusToWeb", status + " -> Web(&W)");
  if (!hasContent) {
    Caption("SetExtendLink2", "Web -> ﾘﾝｸ(今のﾍﾟｰｼﾞも含む) -> ﾂﾘｰ 用添字設定(&I)",
            "Set suffix to Web -> link(including current) -> tree(&I)");
  }
  const std::string links = hasContent ? "" : Say("(今のﾍﾟｰｼﾞも含む)", "(including current)");
  const std::string linked = ReplaceAll(links + DescribeFilter(UserLinkFilter()), "&", "&&");
  Caption("PopExtractLinksFromWeb", "Web -> ﾘﾝｸ" + linked + " -> ﾂﾘｰ(&L)", "Web -> link" + linked + " -> tree(&L)");
  const std::string cloned = ReplaceAll(DescribeFilter(UserCloneFilter()), "&", "&&");
  const bool again = option::RegetNonHtmlFileToGenClone;
  Caption("PopGenCloneOneFileFromLink",
          "ﾂﾘｰ -> URL" + cloned + " -> ﾌｧｲﾙ" + (again ? "(non-html ﾌｧｲﾙを再取得)" : "") + "(&G)",
          "tree -> URL" + cloned + " -> file" + (again ? "(re-get non-html file)" : "") + "(&G)");
  std::string clones = ForMenu(Settings.currentDirToMakeClone);
  if (clones.ends_with('/')) clones.pop_back();
  Caption("SetRootToGenClone", "ﾂﾘｰ -> URL -> ﾌｧｲﾙ 用ﾙｰﾄﾌｫﾙﾀﾞ(" + clones + ")設定(&N)...",
          "Set root folder(" + clones + ") to tree -> URL -> file(&N)...");
  const int deletes = option::DeleteOutGoingLink + 2 * option::DeleteUpperLink;
  constexpr std::string_view kJapanese[] = {"", "(外部ﾘﾝｸを削除)", "(上位ﾘﾝｸを削除)", "(外部及び上位ﾘﾝｸを削除)"};
  constexpr std::string_view kEnglish[] = {"", "(delete outgoing link)", "(delete upper link)",
                                           "(delete outgoing or upper link)"};
  CaptionItem("PopToRelative", Say("ﾌｧｲﾙ -> 相対ﾘﾝｸ化", "file -> to relative link")
                                   .append(Say(kJapanese[deletes], kEnglish[deletes]))
                                   .append(" -> (&R)"));

  if (c.tree != 1) {
    ApplyRules({{Offer, false,
                 "ConcatText ConcatTextWithSeparator ToMyLast ToFunc ToOneFunc AddLeaf AddTrunk InsertTrunk InsertLeaf "
                 "InsertLeafChild InsertTrunkChild PopSetEditingNode Rename PopEditText Paste2 PasteBefore PopPasteOn "
                 "ToggleArg ToggleTrans PasteAsEachParent PasteAsParent"},
                {Enable, c.editing, "AddTrunk Rename"}});  // whose keys lead to both ends of an open title
    return;
  }
  const bool joins = !children && (c.hasPrevious || below);
  ApplyRules({
      {Offer, below,
       "AddLeaf AddTrunk InsertTrunk InsertLeaf PasteBefore PopEditText PopSetEditingNode PopPasteOn Rename ToggleArg "
       "ToggleTrans ToFunc ToOneFunc PasteAsParent"},
      {Hide, below && !option::ShowListsOnPopup,
       "AddLeaf AddTrunk InsertTrunk InsertLeaf InsertLeafChild InsertTrunkChild"},
      {Offer, below && c.markIsSibling, "PasteAsEachParent"},
      {Enable, below && c.markIsSibling, "MenuAddEachParentDummy"},
      {Offer, joins, "ConcatText ConcatTextWithSeparator"},
      {Hide, !children, "ToMyLast"},
  });
  CaptionMovesByKey("FromChild", "ToChild");
  if (!children) Caption("ConcatText", "前のﾉｰﾄﾞと結合(&J)", "Append to prev node(&J)");
}

void AttributePopupRules(const MenuContext& c) {
  constexpr std::string_view kItems[] = {"sync3",     "private3",  "protected3", "final3",  "static3",
                                         "argument3", "throws3",   "transient3", "native3", "const3",
                                         "friend3",   "template3", "public3"};
  for (size_t sign = 0; sign < std::size(kItems); ++sign) {
    ShowItem(kItems[sign], !c.signMeanings[sign].empty());
    CaptionItem(kItems[sign], "toggle " + c.signMeanings[sign]);
    CheckItem(kItems[sign], c.signs >> sign & 1);
  }
}
