#include <gtest/gtest.h>

#include <algorithm>
#include <iostream>
#include <set>
#include <sstream>

#include "base/text.h"
#include "settings/command.h"
#include "settings/menu_model.h"

namespace {

std::string lastRun;

void NoteCommand(Command& command) {
  lastRun = command.item->name + ":" + command.variant + ":" + command.value + (command.shift ? "+shift" : "");
}
const CommandEntry noteCommand{"Test.NoteCommand", NoteCommand};

std::string Names(const std::set<std::string>& names) {
  std::ostringstream text;
  for (const std::string& each : names) text << "\n  " << each;
  return text.str();
}

// Items that stay hidden whatever is built, and why.
struct HiddenItems {
  const char* reason;
  const char* names;
};
constexpr HiddenItems kStayHidden[] = {
    {"kept in the settings for whoever has them there; nothing acts on them",
     "AddHiddenLang AlignLineLengthToGenSrc IndentAfterNumbered SetLangAsJAForVRML SetLineLengthToGenSrc "
     "UseViewerToEditComment AlignLeftEndOnPasteToText AutoBackUp10M AutoBackUp30M AutoResize CalcInteger CalcReal "
     "ChangePanelDispModeByFileName ClassFirst CloseToChild CompressVRMLFileForVRML ConvertOnPastingToTree "
     "ConvertToSpaceOnPastingToPanel DeconstructMethodInvocation DeconstructParam DeconstructRValue "
     "DeleteMailTagsOnSort DispLineNoInTab DispMiniView DispMiniView2 "
     "DispSrcOfPartInTextPanel DoConvertToUTF8 DragAndDropToEditPanel "
     "EnableMacroInComment ExcludeStyleToDrawChart ExpandOnAddPat ExpandOnMove "
     "ExpandOnPaste ExtendLinkCheckingExistence2 ExtendLinkWithSelfOnly ExtendLinkWithUniqueFile "
     "ExtractLinkOnDragAndDrop ExtractLinkOnDragAndDropControled ExtractLinkOnDragAndDropShifted "
     "GenAttrNodeOnParsing GenByDoubleClick GenByDragAndDrop "
     "GenCloneExcludingMovie2 GenCloneOnlyForImage2 GenCloneOnlyForImageFromImage2 GenCloneOnlyForMovie2 "
     "GenCloneOnlyForText2 GenFocusBallForVRML GenInnerLink "
     "GenInnerLinkOneMoreLevel GenInnerLinkThreeMoreLevel GenInnerLinkTwoMoreLevel GenLinkForSrcOfImg "
     "GenLinkOnDragAndDrop GenLinkOnDragAndDropControled GenLinkOnDragAndDropShifted GenSky GenTextPartForVRML "
     "ImportFileWithItemNumber ImportWithComment IndentPartFile InhibitUpperCaseTag LeafNameOnLine "
     "LinkFrameFile OpenDlgToGenHTMLHelp OpenOnSearch OutFileNameAsFileComment OutInnerTraceInfo "
     "PanelDispOnStartup ParseOnDragAndDrop ParseOnDragAndDropControled ParseOnDragAndDropShifted "
     "PopPatToChild PresetDefaultCompileOptionOfDelphi RecordExpand RecordWebLog ReplaceCommentOut "
     "ResizeToFitPanel SaveMemoOnExit SelectData SelectPageToDrawChart SelectPanelWithKey "
     "SetCaptionAsDefault SetFileNameOnReadingToEditPanel SetLangOnReadingToEditPanel "
     "SetToCaseSensitiveToGrep ShowCallingLine ShowFullPath2 "
     "ShowTopBranch SortByQSort SortToUnique "
     "SortedTextBookMarkByTitle TreatCSVAsTree TrimLeftToSort TrimMultiSpacesToSort Use2SJIS_Perl "
     "Use2SJIS_Perl2 UseAttrMenu UseCanvasToVisualize UseDialog UseImageFrameForThumbNail UseMemoToWatch "
     "UsePanelHistory UseRegToGrepFile UseSelAsDefaultFindText UseSelTextAsDefaultFindText UseSvgToVisualize "
     "UseURLEncode UseURLHistory UseVrmlToVisualize WordWrapMode DispArgArea "
     "SetDefaultToVisualize MenuSetDefaultVRMLForVRML GenInnerLinkRecursively OutGlossaryForHtml "
     "OutItemNumberForHtml OutReviewItemNumberForHtml ReplaceURLRefToLinkForHtml ConvAmp PopDispOnNew"},
    {"diagrams have no strip of language elements beside them", "DispIcon SetDefault"},
    {"nodes are always entered in the dialog, whatever key asks for it", "SetArg"},
    {"off for good: no menu ever shows it", "AutoGenSampleHtml"},
    {"texts have one character set here, and each file keeps its own", "ConvertToSJUSOnOpening ToUTF8"},
    {"titles count characters, never bytes", "IsWideCharTreeView"},
    {"other ways to fetch a page than the browser engine's own",
     "GetOnlyImageFile UseNMHTTP UseWebBrowserToExtractLink"},
    {"the list of files that they are about is the desktop's own here",
     "SetRootFolderDesktop SetRootFolderMyComputer SetVsIcon SetVsList SetVsReport SetVsSmallIcon"},
    {"menus have no pictures", "DispIconInPopupMenu"},
    {"pages can't hold the windows of an office program", "OpenExcelPad OpenWordPad"},
    {"merges what no command marks for it", "MergeOutline"},
};

bool StaysHidden(std::string_view name) {
  return std::ranges::any_of(kStayHidden, [&](const HiddenItems& each) {
    const std::vector<std::string> names = Split(each.names, " ");
    return std::ranges::find(names, name) != names.end();
  });
}

}  // namespace

TEST(Commands, RunThroughTheirItem) {
  MenuItem item;
  item.name = "Sample";
  item.command = "Test.NoteCommand";
  item.variant = "loud";
  item.value = "7";
  EXPECT_TRUE(RunItem(item, false, true));
  EXPECT_EQ(lastRun, "Sample:loud:7+shift");
  EXPECT_TRUE(RunItem(item, false, false, "file.pat", 3));
  EXPECT_EQ(lastRun, "Sample:loud:file.pat");

  item.command = "Test.Missing";
  EXPECT_FALSE(RunItem(item, false, false));
}

TEST(Commands, AreRegisteredOnceAndReachable) {
  std::set<std::string> reachable, lost;
  for (const MenuItem& item : AllMenuItems()) reachable.insert(item.command);
  const std::vector<std::string> names = AllCommandNames();
  EXPECT_EQ(std::adjacent_find(names.begin(), names.end()), names.end()) << "two bodies under one name";
  for (const std::string& name : names) {
    if (!name.starts_with("Test.") && !reachable.contains(name)) lost.insert(name);
  }
  EXPECT_TRUE(lost.empty()) << "no menu item runs these:" << Names(lost);
}

TEST(Options, OfOneGroupExcludeEachOther) {
  const auto isOn = [](std::string_view name) { return FindItem(name)->Checked(); };
  for (const char* name : {"ShowTagOnly", "EditByDoubleClick", "CalcReal"}) *FindItem(name)->option = false;
  RunItem("ShowTagOnly");
  EXPECT_TRUE(isOn("ShowTagOnly"));
  RunItem("ShowTagOnly");
  EXPECT_FALSE(isOn("ShowTagOnly"));

  // A choice may end with none, a radio group never does.
  RunItem("EditByDoubleClick");
  RunItem("DispSrcByDoubleClick");
  EXPECT_FALSE(isOn("EditByDoubleClick"));
  RunItem("DispSrcByDoubleClick");
  EXPECT_FALSE(isOn("DispSrcByDoubleClick"));
  RunItem("CalcReal");
  RunItem("CalcReal");
  EXPECT_TRUE(isOn("CalcReal"));
  EXPECT_FALSE(isOn("CalcInteger"));
}

TEST(MenuData, IsSound) {
  ASSERT_EQ(TopMenus().size(), 8u);
  std::set<std::string> names;
  for (const MenuItem& item : AllMenuItems()) {
    if (item.IsSeparator()) {
      EXPECT_TRUE(item.parent && item.children.empty());
      continue;
    }
    EXPECT_TRUE(names.insert(item.name).second) << item.name << " stands twice";
    EXPECT_FALSE(item.japanese.empty() || item.english.empty()) << item.name;
    EXPECT_TRUE(item.children.empty() || item.command.empty()) << item.name << " opens and runs";
    EXPECT_TRUE(item.actsAs.empty() || FindItem(item.actsAs)) << item.name << " stands for " << item.actsAs;
    const auto shown = std::ranges::count_if(
        item.children, [](const MenuItem* child) { return !child->IsSeparator() && !child->hidden; });
    EXPECT_LE(shown, item.name == "ToolButtons" ? 40 : 26) << item.name << " is a wall of text";
  }
  for (const Option* each : AllOptions()) EXPECT_TRUE(names.contains(each->name)) << each->name << " has no item";
}

// Items whose command nobody has written yet, or whose option nothing reads, are hidden. Their number only shrinks.
TEST(MenuData, ListsWhatIsNotBuilt) {
  for (const HiddenItems& each : kStayHidden) {
    for (const std::string& name : Split(each.names, " ")) EXPECT_TRUE(FindItem(name)) << name;
  }
  std::set<std::string> commands, options;
  for (const MenuItem& item : AllMenuItems()) {
    if (item.IsSeparator() || !item.children.empty() || !item.actsAs.empty() || IsBuilt(item)) continue;
    if (StaysHidden(item.name)) continue;
    if (item.command != "none") (item.command.empty() ? options : commands).insert(item.command + " " + item.name);
  }
  std::cout << commands.size() << " items wait for their command:" << Names(commands) << "\n"
            << options.size() << " options are not read:" << Names(options) << "\n";
  EXPECT_LE(commands.size(), 0u);
  EXPECT_LE(options.size(), 0u);
}
