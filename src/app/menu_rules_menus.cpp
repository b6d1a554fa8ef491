// The menus of the menu bar.
#include "app/menu_rules.h"
#include "base/language_facts.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/node_language.h"
#include "outline/placeholders.h"
#include "platform/messages.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/settings.h"
#include "settings/settings_store.h"

using enum Effect;

void SelectionRules(const MenuContext& c) {
  if (option::DisableEnableControl) return;
  const bool alone = c.nodes < 2;
  const bool below = !c.IsRoot();
  ApplyRules({
      {Hide, true, "GenConstructorWithNewFunc"},
      {Hide, c.treeOnly, "PlaySoundOnClick PlaySoundOnClick2 PlaySoundOnElse MenuRedraw PopDispIcon"},
      {Hide, !c.treeOnly, "ExpandOnAddPat ExpandOnGen ExpandOnPaste ExpandOnMove"},
      {Enable, below && c.siblings > 1, "DeleteBrothers DeleteBrothers2"},
      {Enable, c.isFollowed, "ToLast"},
      {Enable, c.hasNext, "NextBrother"},
      {Enable, c.hasPrevious, "PrevBrother"},
      {Enable, !alone,
       "GenTP GenTPWithName PopOverWriteTPSrcFile CompileTP ExecuteTP SearchComment SearchPart SearchText CopyTree2 "
       "CopyWithoutParen ImbedAllPart AddToCopy AddToCopy2 MenuAddToCopy CutTreesToPart CutTreesToPart2 CutPart ToCopy "
       "MenuToCopy SearchWithQZC ActivateSVG ActivateVRML ComActivateVRML ActivateVRML2 DispInOtherWindow TreeSrcCopy "
       "MenuTreeSrcCopy MenuTreeSrcToMemo InsertSrcToSelectedPart MenuInsertSrcToEditPanel MenuInsertSrcToMemoPanel "
       "MenuTreesSrcCopy TreesSrcCopy MenuTreeSrcTo ExpandMyLevel ExpandMyLevel2 ExpandParent FindPrev FindNext"},
      {Enable, !alone && !c.isFlow, "PopOverWriteDataFlowFile"},
      {Hide, alone, "MenuToCopy"},
      {Enable, c.depth > 1, "ToFunc2 MenuToFunc2 FromChild MenuFromChild FromFunc2 MenuFromFunc2"},
      {Enable, c.followsTrunk, "ToChild MenuToChild"},
      {Enable, c.children > 0, "CollapseAll ExpandAll DeleteChildren FromFunc MenuFromFunc"},
      {Enable, c.children > 0 && c.hasPrevious, "CatTree"},
      {Enable, c.children > 0 && !c.isLeaf, "ExpandChild CollapseAll2"},
      {Enable, !c.isLeaf, "Pop2PatSelToChild MenuPatSelToChild ImbedSrcNodeToChild ImbedPatNodeToChild"},
      {Enable, !c.isCategory || c.isLeaf, "InsertTrunkChild2 InsertLeafChild2"},
      {Enable, below,
       "FindFirstPosition FindPrevPosition FindNextPosition MoveDef MenuStartRegion PopStartRegion PopSetEditingNode "
       "PopPatSel MenuPatSel EditType NewPartDisp NewPartDisp2 NewPatternDisp2 MenuIn1 MenuOut1 MenuInOut1 MenuNormal1 "
       "Edit Edit2 SearchDef SplitTree ToNote ToNoteFromTrees DupTree ToOneFunc2 MoveToLast CheckCanMove public2 "
       "private2 protected2 final2 argument2 throws2 static2 sync2 transient2 native2 const2 friend2 template2"},
      {Show, below, "MenuPasteBefore"},
      {Enable, below && !c.isLeaf, "CutPartToBody"},
      {Enable, below && c.children == 0, "NewPatternDisp"},
      {Enable, below && !c.isQualified, "ImbedPattern2"},
      {Enable, below && !c.isQualified && c.children == 0, "ImbedPattern"},
      {Enable, below && c.isPart, "ImbedPart ImbedPart2 MenuImbedPart"},
      {Enable, !c.isPart, "EditComment EditComment2"},
      {Enable, below && (c.isPart || c.linksDocument), "PopEditComment PopOpenComment"},
      {Enable, below, "PopEditComment2"},
      {Enable, below, "PasteOnFollowing"},
  });
}

void FileMenuRules(const MenuContext& c) {
  const bool hasSubtree = c.nodes > 1 && !c.IsRoot();
  const auto label = [](std::string_view item, const std::string& value, std::string_view before,
                        std::string_view after, std::string_view end) {
    ShowItem(item, !value.empty());
    CaptionItem(item, std::string(before) + ReplaceAll(value, "&", "&&") + std::string(after) + std::string(end));
  };
  ApplyRules({
      {Show, hasSubtree,
       "MenuCutPart MenuCutTreesToPart MenuSaveTreeAsFile MenuSaveTreeAsTemplate MenuGenTreeFromNode"},
      {Enable, c.sourceExists, "MenuDispSrcFile2 MenuOverWriteSavedSrcFile"},
      {Enable, c.parentExists, "MenuPropagate MenuPropagateAndExit MenuOverWriteSrcFileAndPropagateAndExit"},
      {Show, !c.completionsFile.empty(), "OpenCompletionsFile"},
  });
  CaptionItem("OpenCompletionsFile", GetOwnFileDisplayName(c.completionsFile, c.nodeLanguage).name + "(&1)");

  // What ran last can run again; a name with "|" asks for its argument, and only a program takes one.
  const auto& s = Settings;
  const auto again = [&](const std::string& item, const std::string& value, std::string_view before,
                         std::string_view after, char plain, char asking) {
    const std::string letter = std::string("(&") + plain + ")";
    label(item, value, before, after, letter + (Contains(value, "|") ? "..." : ""));
    label(item + "WithArg", value, before, after, std::string("(&") + asking + ")...");
  };
  again("ExecLastProgram", s.lastProgram, "", "", 'S', 'S');
  again("ExecNextLastProgram", s.nextLastProgram, "", "", 'W', 'C');
  const std::string question = ExpandWithMark(MainDocument(), s.lastProgramWithMacroExpanded).text;
  label("ExecLastProgramWithMacroExpanded", question, "", "", "(&Q)");
  label("ExecLastProgramWithArgWithMacroExpanded", question, "", "", "(&Q)...");
  const std::string toClipboard = Say(" -> ｸﾘｯﾌﾟﾎﾞｰﾄﾞ", " -> clipboard");
  const std::string fromClipboard = Say("ｸﾘｯﾌﾟﾎﾞｰﾄﾞ -> ", "clipboard -> ");
  const std::string toResult = Say(" -> 結果", " -> Res");
  again("ExecFavoriteFilter", s.favoriteFilter, fromClipboard, toClipboard, 'R', 'G');
  again("ExecLastFilter", s.lastFilter, fromClipboard, toClipboard, 'Q', 'V');
  again("ExecLastFilter2", s.lastFilter2, fromClipboard, toResult, 'D', 'D');
  again("ExecNextLastFilter2", s.nextLastFilter2, fromClipboard, toResult, 'D', 'D');
  ApplyRules({
      {Hide, !Contains(s.favoriteFilter, "_"), "ExecFavoriteFilterWithArg"},
      {Hide, !Contains(s.lastFilter, "_"), "ExecLastFilterWithArg"},
      {Hide, !Contains(s.lastFilter2, "_"), "ExecLastFilter2WithArg"},
      {Hide, !Contains(s.nextLastFilter2, "_"), "ExecNextLastFilter2WithArg"},
      {Show, !s.lastFilter.empty() && !Contains(s.lastFilter, "|"), "CurrentFilterToFavoriteFilter"},
  });
  const bool isFavorite = s.lastFilter == s.favoriteFilter;
  const std::string name = ReplaceAll(s.lastFilter, "&", "&&") + Say(" >> お気に入りのﾌｨﾙﾀ", " >> favorite filter");
  CaptionItem("CurrentFilterToFavoriteFilter", isFavorite ? "(" + name + ")" : name);

  const std::string file = ForMenu(SettingsFile());
  Caption("UpdateRegistry", file + " 等を更新する(&I)", "Update " + file + "(&I)");
  Caption("ExitWithoutRegistrySave2", "終了時 " + file + " 等を更新せずに終了(&B)",
          "Exit without updating " + file + " etc on exit(&B)");
}

void TreeMenuRules(const MenuContext& c) {
  const size_t n = c.nodes;
  const bool parent = !c.IsRoot(), children = c.children > 0;
  ApplyRules({
      {Hide, !c.marked, "NumberingRegion ReNumberingRegion"},
      {Show, c.deepXml, "GenTree3"},
      {Hide, IsProgrammingLanguage(c.documentLanguage), "SetRealDuration"},
      {Show, c.depth > 1 && (n > 5 || (n == 4 && children)), "CollapseAtTheLevelInTheParentTree"},
      {Offer, parent && (n > 3 || (n == 3 && children)),
       "CollapseAtTheLevel CollapseAtTheLevelInTheTree CollapseAtTheLevelInTheMarkedTree"},
      {Offer, parent && n > 3 && !(n == 4 && children), "CollapseOtherTree"},
      {Hide, n < 3, "OpenNodeToVirtual"},
      {Offer, n > 1 && (c.hasPrevious || c.hasNext || children), "CollapseAllSiblings"},
      {Offer, n > 1, "CollapseTree"},
      {Enable, n > 1, "ExpandOnLoad ExpandOnLoadLevel1 ExpandOnLoadLevel2 ExpandOnLoadLevel3"},
      {Show, c.children > 1, "SortChild"},
      {Show, n > 2 && children, "SortChildRecursively"},
      {Show, c.siblings > 1, "SortSibling SortSiblingByText SortSiblingByType"},
      {Show, c.siblings > 1 && c.hasBody, "SortSiblingByElement"},
      {Enable, children, "MenuCollapseToChild MenuCollapseToGrandson"},
      {Offer, children,
       "MenuCollapseAll MenuExpandAll MenuExpand MenuExpandTillMatched MenuExpandTillAllMatchedNode "
       "MenuExpandTillAllMatchedNodeAndToClass MenuExpandTillAllMatchedNodeAndToFunc "
       "MenuExpandTillAllMatchedNodeAndToVirtual MenuExpandTillAllMatchedNodeAndToIn "
       "MenuExpandTillAllMatchedNodeAndToOut MenuExpandTillAllMatchedNodeAndToInOut "
       "MenuExpandTillAllMatchedNodeAndToggleExcluded MenuExpandTillMatchedNode MenuExpandTrueAll"},
      {Hide, !children,
       "NumberingChildren NumberingChildrenWithTemplate ReNumberingChildren ReNumberingChildrenWithTemplate"},
      {Disable, c.textPage && c.selection.empty(), "ImportFromSelectedPartOfEditPanel"},
  });
}

void GenerateMenuRules(const MenuContext& c) {
  const int language = c.documentLanguage;
  const bool program = IsProgrammingLanguage(language), xml = IsXmlLanguage(language), vrml = IsVrmlLanguage(language);
  const bool below = !c.selectsDocumentRoot;
  const bool includes = IsCLanguage(language) || IsCppLanguage(language);
  ApplyRules({
      {Show, language == kXML, "GenSampleXslAsHtml SetOptionsForXsl"},
      {Show, xml && language != kSVG, "GenSampleHeader"},
      {Show, language == kSVG, "GenSampleHeaderAndDocType AutoGenXMLAndDocTypeHeader"},
      {Show, xml && language != kSVG, "AutoGenXMLHeader"},
      {Show, vrml, "GenHeaderForVRML2"},
      {Hide, true, "GenSampleHtml AutoGenSampleHtml GenSampleXsl AutoGenCSS OutCommentPartOnly"},
      {Offer, (includes || language == kJava) && c.documentNodes > 1 && !c.isPartOfOther, "MenuGenImport"},
      {Show, below, "AddPattern InsPattern"},
      {Show, IsClassLanguage(language), "MenuGenDerived MenuGenDecorator MenuGenFactory"},
      {Show, program && below, "AddDebugPrint InsertTrace InsertDebugPrint"},
      {Show, !IsMarkupLanguage(language) && !vrml, "MenuGenFromTextOption"},
      {Show, c.IsText() || xml || vrml, "SetAutoGen"},
  });
  if (includes) Caption("MenuGenImport", "#include 生成(&I)", "Gen #include(&I)");
  if (language == kJava) Caption("MenuGenImport", "import 生成(&I)", "Gen import(&I)");
  if (c.IsText()) Caption("SetAutoGen", "text/段落番号生成設定(&T)", "Set txt/item number gen(&T)");
  if (xml) Caption("SetAutoGen", "xml ｿｰｽ生成設定(&X)", "Set gen xml src(&X)");
  if (vrml) Caption("SetAutoGen", "VRML ｿｰｽ生成設定(&V)", "Set gen VRML src(&V)");

  // Each names its key while that does the same.
  const struct {
    const char* item;
    const char* japanese;
    const char* english;
    const char* key;
    bool works;
  } additions[] = {
      {"MenuAddLeaf2", "葉を追加", "Add leaf", "(Alt + Enter)", true},
      {"MenuAddChildTrunk", "子幹を追加", "Add child trunk", "(Shift + Enter)", true},
      {"MenuAddChildLeaf", "子葉を追加", "Add child leaf", "(Alt + Shift + Enter)", true},
      {"MenuInsChildTrunk", "幹を挿入", "Insert trunk", "(Shift + Ctrl + Enter)", c.treeOnly},
      {"MenuAddComment2", "_text 追加", "Add _text", "(Ctrl + Enter)", !c.treeOnly},
  };
  for (const auto& row : additions) {
    const std::string key = row.works && !option::EnterToMove ? row.key : "";
    Caption(row.item, row.japanese + key, row.english + key);
  }

  const std::string colour = Settings.defaultColorScheme, skin = Settings.cssForHtml;
  Caption("SetDefaultHtmlColor", "省略時ｶﾗｰ(" + colour + ") <- (&C)", "default color(" + colour + ") <- (&C)");
  Caption("SetCssForHtml", "省略時ｽｷﾝ(" + skin + ") <- (&S)", "default skin(" + skin + ") <- (&S)");
}

void CaptionMovesByKey(std::string_view outwards, std::string_view inwards) {
  const std::string key = option::CtrlArrowToMove ? "(Ctrl + " : "(Shift + ";
  Caption(outwards, "子から移動" + key + "<-)", "Promote" + key + "<-)");
  Caption(inwards, "子に移動" + key + "->)", "Demote" + key + "->)");
}

void EditMenuRules(const MenuContext& c) {
  const bool below = !c.IsRoot(), children = c.children > 0;
  ApplyRules({
      {Show, c.tree == 1 && below, "MenuPasteBefore"},
      {Offer, c.tree == 1 && below, "MenuToggleTrans"},
      {Hide, !below, "DeleteElement CapitalizeNodeName"},
      {Show, below, "MenuDeleteFoldedBrother"},
      {Show, below || children,
       "DeleteAttributePart DeleteTypePart DeleteTextPart DeleteTypeAndTextPart DeleteVisibleAttributePart "
       "DeleteVisibleTypePart DeleteVisibleTextPart DeleteVisibleTypeAndTextPart MenuDeleteCommentedOut "
       "MenuDeleteFoldedNode CommentOutDebugPrint DeCommentOutDebugPrint MenuCopyMatchedNode MenuDeleteMatchedNode"},
      {Hide, !below && !children, "MenuDeleteTypelessNode"},
      {Offer, c.markIsSibling, "MenuAddEachParent"},
      {Show, c.markIsSibling, "MenuPasteAsEachParent"},
      {Show, c.inUnnamedGroup, "CommentOutItemElement"},
      {Offer, below,
       "MenuCommentOut MenuCommentOutSiblings MenuToFunc MenuToOneFunc MenuDeleteFollowingSameIndex "
       "MenuDeleteFollowingFollowingIndex MenuEdit2"},
      {Show, c.isOut, "MenuEditColor"},
      {Offer, below && (children || c.editing), "MenuDeleteParent"},
      {Show, c.hasPrevious, "MenuToChildFollowing"},
      {Show, false, "MenuConcatTextToPrev"},
      {Offer, c.tree == 1 && below, "MenuConcatText"},
      {Offer, below && !children, "MenuCopyExp MenuSHIFT_DELETE_KEY"},
      {Enable, CanSearchOn(), "MenuFindNext"},
      {Show, c.nodes > 1, "MenuChangeNodeTypeRecursively"},
      {Show, below, "MenuChangeNodeType"},
  });
  CaptionMovesByKey("MenuFromChild", "MenuToChild");
  if (!c.marked) Caption("MenuStartRegion", "ﾘｰｼﾞｮﾝ開始設定(Esc)", "Mark start region(Esc)");
  if (!c.IsText()) return;
  Caption("CommentOutDebugPrint", "class(Done) -> ｺﾒﾝﾄ(&X)", "class(Done) -> comment(&X)");
  Caption("DeCommentOutDebugPrint", "class(Done) <- ｺﾒﾝﾄ(&I)", "class(Done) <- comment(&I)");
  for (const char* item : {"MenuClass1", "MenuClassR"}) Caption(item, "class(Done)(&D)", "class(Done)(&D)");
  for (const char* item : {"MenuVirtual1", "MenuVirtualR"}) Caption(item, "virtual(ToDo)(&T)", "virtual(ToDo)(&T)");
}

void LanguageMenuRules(const MenuContext& c) {
  // In an edit panel the menu speaks of the file there, else of the selected node.
  const bool inPanel = !c.inDocument && (c.page == "EditPanel" || c.page == "MemoPanel");
  const int around = inPanel ? c.memoLanguage : c.nodeLanguage;
  const std::string extension = LowerCase(ExtensionOf(c.memoFile));
  const int l = c.language;
  const bool program = IsProgrammingLanguage(l);
  ApplyRules({
      {Hide, inPanel && around == kText && !extension.empty() && extension != ".doc" && extension != ".txt",
       "MenuSetIndent"},
      {Show, IsProgrammingLanguage(around), "FuncCallNodeShowsClassName"},
      {Show, l == kStyleSheet, "ActivateViewerAfterSrcGen"},
      {Show, program, "IndentAtAssign"},
      {Show, IsCppLanguage(l), "OutDeclOnly OutNonDeclOnly"},
      {Show, IsMarkupLanguage(l), "QuoteAttribute TagsAttrAsComment"},
      {Show, l == kText, "OutFileNameAsFileComment TagsCommentAsPart"},
      {Show, l == kJava || IsCppOrCSharpLanguage(l), "GenWithConstructor GenWithMethod GenWithNew"},
      {Show, IsCppOrCSharpLanguage(l), "UsePointerForComposition UsePointerForSimpleRelation"},
      {Show, l == kJava || IsCOrCppLanguage(l), "AddArgComToFuncCom"},
      {Show, l == kJava,
       "GenFilePerClass AddAuthorToClassCom AddThrComToFuncCom UseArrayForAggregation UseVectorForAggregation"},
      {Show, IsClassLanguage(l), "TreatSpaceAsSeparator ClassFirst RelationFirst"},
      {Show, l == kText || IsXmlLanguage(l), "CheckAmp CheckLt"},
      {Hide, true, "SetCharSet GenWrz ToUTF8 ViewWrz"},
  });
  const std::string name(Languages[around].displayName);
  Caption("MenuSetIndent", name + " 用ｲﾝﾃﾞﾝﾄ(&I)", "indent for " + name + "(&I)");

  const std::string& indent = IndentOf(around);
  CheckValue("MenuSetIndent", indent == "\t" ? "tab" : std::to_string(indent.size()));
  const std::string usual = std::to_string(Languages[around].indent);
  Caption("MenuIndentDefault", "ﾃﾞﾌｫﾙﾄ " + usual + "(&D)", "default " + usual + "(&D)");
}

void SettingMenuRules(const MenuContext& c) {
  const bool servesDocument = Contains(c.lastUrl, "http") && Contains(c.lastUrl, BaseNameOf(c.documentFile));
  ApplyRules({{Show, !c.documentFile.empty() && servesDocument, "MenuSetServer1 MenuSetServer2"}});
}
