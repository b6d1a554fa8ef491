// The popup menus of texts, pages, the address box and the image pane.
#include <algorithm>

#include "app/menu_rules.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "outline/tool_messages.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/tool_paths.h"
#include "text/find_commands.h"
#include "text/run_program.h"
#include "web/home_pages.h"

namespace {

using enum Effect;

bool HoldsAddress(std::string_view text) {
  for (size_t at = text.find("http"); at != text.npos; at = text.find("http", at + 4)) {
    if (IsUrl(text.substr(at))) return true;
  }
  return false;
}

// Every panel offers the others; the nearest ones have letters.
struct CopyTarget {
  const char* item;
  const char* page;  // its own, where it is not offered
  const char* japanese;
  const char* english;
};
constexpr CopyTarget kTargets[] = {
    {"CopyTo2", "SrcPanel", "-> ｿｰｽ", "-> Src"},       {"CopyToSrc2", "Src2Panel", "-> ｿｰｽ2", "-> Src2"},
    {"CopyTo1", "EditPanel", "-> 編集", "-> Edit"},    {"CopyToEdit2", "MemoPanel", "-> 編集2", "-> Edit2"},
    {"CopyToRes", "ResultPanel", "-> 結果", "-> Res"},
};
struct CopyLetters {
  std::string_view page;
  std::string_view letters;  // of the targets above; a blank: none
};
constexpr CopyLetters kCopyLetters[] = {
    {"TextPanel", "S E R"}, {"SrcPanel", " 2E  "},  {"Src2Panel", "1 E  "},
    {"EditPanel", " C 2 "}, {"MemoPanel", " C1  "}, {"ResultPanel", "S E  "},
};

void CopyTargetRules(const MenuContext& c) {
  const auto row = std::ranges::find(kCopyLetters, c.page, &CopyLetters::page);
  for (size_t i = 0; i < std::size(kTargets); ++i) {
    const char letter = row == std::end(kCopyLetters) ? ' ' : row->letters[i];
    ShowItem(kTargets[i].item, c.page != kTargets[i].page);
    CaptionItem(kTargets[i].item, Say(kTargets[i].japanese, kTargets[i].english) +
                                      (letter == ' ' ? "" : std::string("(&") + letter + ")"));
  }
  ApplyRules({
      {Show, c.page == "TextPanel", "CopyToText2 CopyToText3"},
      {Hide, c.page == "TextPanel", "CopyToText"},
      {Enable, c.page != "EditPanel", "CopyToEdit"},
      {Enable, c.page != "MemoPanel", "CopyToMemo"},
      {Enable, c.page != "SrcPanel", "CopyToSrc"},
      {Disable, c.page == "EditPanel" || c.page == "MemoPanel", "CopyToEditAndMemo"},
  });
}

void DiffRules(const MenuContext& c) {
  const bool inText = c.page == "TextPanel";
  ApplyRules({
      {Show, HasTool("Diff") || HasTool("Diff2") || FindProgram("diff"), "ComDiff"},
      {Hide, c.page == "ResultPanel", "DiffWith2"},
      {Show, inText, "DiffTextAndSrc DiffTextAndSrc2 DiffTextAndEdit DiffTextAndEdit2"},
      {Hide, inText, "DiffSrcAndEdit"},
      {Show,
       !c.memoText.empty() && c.textPage != &TextPanel() && c.textPage != &Text2Panel() && c.textPage != &Text3Panel(),
       "DiffWithOrg DiffWithTextFile"},
  });
  if (inText) Caption("DiffWith2", "-> 差分 <- 2(&D)", "-> diff <- 2(&D)");
  if (c.page != "Src2Panel" && c.page != "MemoPanel")
    Caption("DiffSrcAndEdit", "ｿｰｽ -> 差分 <- 編集", "Src -> diff <- Edit");
}

// "-> Sort_Perl key -> (&Q)": the filter that this kind of panel used last.
void LastFilterRules(const MenuContext& c, const LastFilter& last, const std::string& item) {
  const size_t sign = last.command.starts_with("| ") ? 2 : 0;
  const std::string_view file = FileNameOf(std::string_view(last.command).substr(sign));
  std::string name = last.command.substr(0, sign).append(WithoutExtension(file));
  if (!last.argument.empty()) name += " " + ForMenu(last.argument, 50);
  ApplyRules({
      {Show, !last.command.empty(), item},
      {Show, !last.command.empty() && !Contains(c.file, "_Filter.pat"), item + "WithArg"},
  });
  CaptionItem(item, "-> " + name + " -> (&Q)");
  CaptionItem(item + "WithArg", "-> " + name + " -> (&V)...");
}

// The panels share their last filters by kind: result, node text, other texts, sources.
size_t FilterKindOf(const MenuContext& c) {
  if (c.page == "ResultPanel") return 0;
  if (c.page == "TextPanel") return 1;
  if (c.page == "SrcPanel" || c.page == "Src2Panel") return 3;
  return 2;
}

// Messages of tools lead to the nodes that they are about.
void MessageLineRules(const MenuContext& c) {
  const bool named = !option::DoNotUseLineNumber && PlaceInMessage(c.memoText, c.caret);
  ApplyRules({{Offer, named, "ComGoToCurrentLine ComGoToCurrentLine2"}});
}

void CurrentFilterRules(const MenuContext& c) {
  const int l = c.documentLanguage;
  const bool compiled = IsCompiledToProgram(l) && c.programExists;
  const bool canFilter =
      compiled || (IsJavaLanguage(l) && HasTool("Java")) || !Languages[l].interpreter.empty() || c.isFilter;
  const std::string_view name = FileNameOf(c.documentFile);
  const bool deletes = name.starts_with("Delete");
  ApplyRules({
      {Show, c.textPage != &TextPanel() && canFilter, "ConvertWithCurrentFilter ConvertWithTree1"},
      {Show, name.starts_with("2"), "ReplaceWithCurrentFilterItem"},
      {Show, deletes, "DeleteWithCurrentFilterItem"},
  });
}

}  // namespace

void TextPopupRules(const MenuContext& c) {
  const bool writable = !c.readOnly, filled = !c.memoText.empty(), selects = !c.selection.empty();
  const bool ofNode = c.textPage == &TextPanel() && writable && !c.selectsDocumentRoot;
  const bool ofResult = c.textPage == &ResultPanel();
  const bool isOfTool = ofResult && c.memoText.starts_with("> ");
  const std::string generated = isOfTool ? GeneratedFileIn(c.memoText) : std::string();
  const bool hasLink = HoldsAddress(selects ? c.selection : c.memoText) || !generated.empty();
  const bool searchedBefore =
      option::UseStandardSearchDlg && c.textPage && !PatternsOf(*c.textPage).find.Current().empty();
  ApplyRules({
      {Show, c.textPage == &TextPanel(), "ToBComment ExtractToNode"},
      {Hide, !c.isPlainText, "ToBComment"},
      {Show, c.textPage != &TextPanel() && HasExtension(c.memoFile, ".pat"), "CopyToTree"},
      {Show, !generated.empty(), "FileToActivate FileToActivateOpenMethod"},
      {Show, hasLink, "ComActivateWithURL"},
      {Offer, filled, "ComGoToLine"},
      {Offer, ofNode && filled, "SeparateText AppendText AppendTextWithSeparator SeparateWithPattern"},
      {Offer, ofNode && filled && (selects || c.caret > 0), "ToNodeName ToTrueNodeName"},
      {Offer, ofNode && selects, "ToTitle ToTitleDeleting"},
      {Enable, selects, "PopCopy PopLocalCopy ComDelete1 AlignLineLength BreakLineLength"},
      {Offer, selects, "FindTheStr SearchStrWithGoogle"},
      {Show, selects && !Contains(c.selection, "\n"), "ReplaceStrInTheNode"},
      {Offer, filled, "ComImport Delete2 Find ReplaceReg ComSelectAll PopClearButton ShowInfo"},
      {Offer, filled && searchedBefore, "ComFindNext ComFindPrev"},
      {Show, c.page == "SrcPanel" && (!c.IsText() || option::GenLineNumOnGenText),
       "ComGoToCurrentLine ComGoToCurrentLine2"},
      {Enable, true, "ComGoToCurrentLine ComGoToCurrentLine2"},
      {Show, c.page == "SrcPanel", "PopReadOnly"},
      {Offer, writable && !ofResult,
       "ComPaste2 ComPasteLeftTrimed PasteDeletingLeftSpaces ComLocalPaste2 ComUndo InsertToMemo ComIndent"},
      {Hide, c.readOnly, "Delete2"},
      {Show, !ofResult, "ComOpen ComOpenTemplate ComSetLang"},
      {Hide, ofResult || c.textPage == &TextPanel(), "ComReOpen"},
      {Hide, true, "RegisterSrcFile NewEditFile"},
      {Show, ofResult, "OpenCompileLog"},
      {Show, ofResult || c.page == "SrcPanel", "ComGoToErrorLine"},
      {Hide, c.textPage == &TextPanel(), "PopClearButton"},
      {Show, JapaneseUI(), "ConvertHanToZen ConvertZenToHan"},
      {Show, c.isSourceOfNode, "ToRelativeURL"},
      {Show, c.hasLevels, "PopToTextSeparatedBySpaceLineBeforeNonIndentWithLevel"},
  });
  if (ofResult) {
    MessageLineRules(c);
    Caption("ComGoToLine", "指定行に(&G)", "Go to line(&G)");
  }
  if (!generated.empty()) {
    const std::string name = ForMenu(generated, 40);
    CaptionItem("ComActivateWithURL", name + " -> Web");
    CaptionItem("FileToActivate", name + " ->");
    CaptionItem("FileToActivateOpenMethod", name + " -> ");
  }
  const std::string language(Languages[c.textPage == &TextPanel() ? c.documentLanguage : c.memoLanguage].displayName);
  Caption("ComSetLang", "言語(" + language + ")(&L)", "language(" + language + ")(&L)");
  CopyTargetRules(c);
  DiffRules(c);
  CurrentFilterRules(c);
  LastFilterRules(c, Settings.lastFilters[FilterKindOf(c)], "Replaces2WithLastFilter");
}

void SideTextPopupRules(const MenuContext& c) {
  const bool filled = !c.memoText.empty();
  ApplyRules({
      {Offer, filled, "ComFind ComGoToLine3"},
      {Offer, filled && !c.readOnly, "Delete3"},
      {Enable, !c.readOnly,
       "ComItemDelete4 ComPaste ConvertWithFilter3 Replaces3 Plugins3 Replaces3WithLastFilter "
       "Replaces3WithLastFilterWithArg"},
      {Show, HoldsAddress(c.memoText) || Contains(c.memoText, "generated "), "ComActivateWithURL2"},
  });
  if (c.page == "RefTextPanel") Caption("CopyToText2Or3", "-> ﾃｷｽﾄ3(&3)", "-> Text3(&3)");
  LastFilterRules(c, Settings.lastFilters[2], "Replaces3WithLastFilter");
}

void PagePopupRules(const MenuContext& c) {
  for (const HomePage& home : HomePages) {
    ShowItem(home.opensIt, !home.url.empty());
    CaptionItem(home.opensIt, ForMenu(home.title, 40) + "(" + Say(home.japanese, home.english) + ")(&H)");
  }

  const bool shows = !c.url.empty(), isLocal = shows && !c.url.starts_with("http");
  ApplyRules({
      {Show, shows,
       "SrcToSrcPanel OpenInWebBrowser2 OpenInWebBrowser3 WebPrint RefreshWeb SrcToFile OpenTreeOfThePage"},
      {Show, isLocal && IsBmpOrJpegFileName(c.url), "ImageToImagePanel"},
      {Show, shows && HasBrowsers(), "PopToBrowsers"},
      {Show, !c.selection.empty(), "OpenURLOfSelectedToWeb"},
      {Hide, Lists.prevURLs.entries.empty(), "GoToPrevSearchResult"},
      {Hide, !option::DispHistoryOfWeb,
       "PopPrevURL1 ExtendedPopupMenuForURL PopPrevHTMLFile1 ExtendedPopupMenuForHTML"},
  });
  if (!c.pageHasTree) Caption("OpenTreeOfThePage", "ﾂﾘｰに", "To tree");
  if (isLocal) Caption("SrcToSrcPanel", "(ﾛｰｶﾙﾌｧｲﾙ) -> ｿｰｽ2(&S)", "(local file) -> Src2(&S)");
  // The other two browsers, the first one under its own name.
  CaptionItem("OpenInWebBrowser2", c.page == "Web2Panel" ? "-> Web(&1)" : "-> Web2(&2)");
  CaptionItem("OpenInWebBrowser3", c.page == "Web3Panel" ? "-> Web(&1)" : "-> Web3(&3)");
}

void AddressPopupRules(const MenuContext& c) {
  const std::vector<StoredEntry>& keywords = Lists.prevKeywords.entries;
  ApplyRules({
      {Show, keywords.size() > 1, "PrevSearchPattern NextSearchPattern"},
      {Show, Lists.prevURLs.entries.size() > 1, "PrevURL NextURL"},
      {Show, !Settings.lastFilterEdit.empty(), "ExecLastFilterEdit"},
      {Show, IsUrl(c.address) && (c.address == c.url || c.address == c.lastUrl), "AddressCopies"},
  });
  const std::string filter = ForMenu(Settings.lastFilterEdit, 40);
  CaptionItem("ExecLastFilterEdit",
              "-> " + filter + " -> (&Q)" + (Contains(Settings.lastFilterEdit, "|") ? "..." : ""));
  if (keywords.empty()) return;
  const size_t position = std::clamp<size_t>(static_cast<size_t>(Lists.prevKeywordIndex), 1, keywords.size());
  const std::string& keyword = keywords[position - 1].key;
  const std::string caption = ForMenu(keyword, 40) + Say(" >> お気に入りの検索ﾊﾟﾀｰﾝ", " >> favorite search pattern");
  CaptionItem("ToKeywordList", Lists.keywords.Find(keyword) ? "(" + caption + ")" : caption);
}

void ImagePopupRules(const MenuContext& c) {
  const std::string& file = c.pictureFile;
  const std::string name = ForMenu(FileNameOf(file), 40);
  ApplyRules({
      {Offer, !c.selectsDocumentRoot, "ComPauseAndCaptureAndGenImageNode ComPauseAndCaptureAndGenImageNodeAsPrev"},
      {Show, c.isPicture || c.isOut, "EditTitle"},
      {Show, c.isPicture, "GenImageWidthAndHeight"},
      {Show, c.isOut, "PopEditColor"},
      {Show, !file.empty(), "SaveImageFile ReOpenImageFile ImageToNode ImageToActivate ImageToWallPaper"},
      {Hide, option::PopCaptureActiveWindow, "PauseBeforeCaptureArea"},
  });
  if (c.isOut) Caption("EditTitle", "ｶﾗｰ編集(&E)...", "Edit color(&E)...");
  if (!file.empty()) {
    CaptionItem("ImageToActivate", name + " -> (&X)");
    Caption("ImageToWallPaper", name + " -> 壁紙(&W)", name + " -> wallpaper(&W)");
    Caption("ReOpenImageFile", "開き直す (" + name + ")(&Q)", "Re-Open (" + name + ")(&Q)");
  }
  const std::string& pause = Settings.pause;
  const std::string after = "ﾎﾟｰｽﾞ(" + pause + "秒)後 ", behind = "pause(" + pause + "sec) and ";
  Caption("ComCaptureToFile", after + "ｷｬﾌﾟﾁｬｰ -> ﾌｧｲﾙ(&F)...", behind + "capture -> file(&F)...");
  Caption("SetPause", "ﾎﾟｰｽﾞ(" + pause + "秒)設定(&P)...", "Set pause(" + pause + "sec)(&P)...");
  Caption("ComPauseAndPickColorToGenNode", after + "ﾋﾟｯｸｶﾗｰ -> color 追加(&L)", behind + "pick -> add color(&L)");
  Caption("ComPauseAndPickColorToUpdateAttribute", after + "ﾋﾟｯｸｶﾗｰ -> color 更新(&R)",
          behind + "pick -> update color(&R)");
  const std::string width = Lists.thumbNailWidths.Current();
  const std::string& quality = Settings.jpegQuality;
  Caption("PopSetCompressionQualityPercent", "圧縮品質(" + quality + "%)(&Q)...",
          "Compression quality(" + quality + "%)(&Q)...");
  Caption("PopSetThumbNailWidth", "幅(" + width + ")設定...", "Set width(" + width + ")...");
  if (option::PopCaptureActiveWindow) {
    Caption("ComCaptureAndGenImageNode", "ｷｬﾌﾟﾁｬｰ ｱｸﾃｨﾌﾞｳｨﾝﾄﾞｳ -> 画像ﾉｰﾄﾞ(&I)",
            "capture active window -> image node(&I)");
    Caption("ComCaptureAndUpdateImageNode", "ｷｬﾌﾟﾁｬｰ ｱｸﾃｨﾌﾞｳｨﾝﾄﾞｳ -> 更新(&U)", "capture active window -> update(&U)");
  }
}
