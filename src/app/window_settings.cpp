#include "app/window_settings.h"

#include <string>

#include "app/main_window.h"
#include "base/languages.h"
#include "base/url.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/panes.h"
#include "platform/dialogs.h"
#include "platform/memo.h"
#include "platform/simple_controls.h"
#include "platform/window.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/settings_store.h"

namespace {

Document& SideTree() {
  const TabPage* shown = FindPage(ActivePage());
  return shown == &PlayPanel() || shown == &Text2Panel() ? WorkDocument() : LinkDocument();
}
Memo& SideText() { return *PaneOf(SideTree()).text->memo; }

// Those of the settings, in every text panel.
void ShowUsualColours() {
  for (const TabPage& slot : TextPages)
    slot.memo->SetColours(Settings.treeViewFontColor, Settings.treeViewBackGroundColor);
}

void ChooseBackground(Command&) {
  static Colour background = Settings.treeViewBackGroundColor;
  const auto chosen = AskColour(background);
  if (!chosen) return;
  background = *chosen;
  for (const TabPage* page : {&TextPanel(), &SrcPanel()})
    page->memo->SetColours(Settings.treeViewFontColor, background);
}

const CommandEntry commands[] = {
    {"ToggleNodeNameInText", [](Command&) { ToggleNodeNameInText(SideTree()); }},
    {"ToggleSideWrap", [](Command&) { SideText().SetWordWrap(!SideText().WordWrap()); }},
    {"ChooseBackground", ChooseBackground},
    {"UseDefaultColors", [](Command&) { ShowUsualColours(); }},
};

void ShowChecks(const MenuItem&) {
  CheckItem("ToggleShowNodeName", PaneOf(SideTree()).showNodeName);
  CheckItem("ToggleWrapped", SideText().WordWrap());
}
const MenuRuleEntry showChecks{"PopupMenu3", ShowChecks};

void TakeSettings() {
  MainDocument().generatesSource = Settings.prevIsGenSrc;
  TheWindow().SetBoundsOnScreen(Settings.windowBounds, kTaskBar);
  if (Settings.maximized) TheWindow().Maximise();
  Panels().treeViewMode = Settings.inTreeViewMode;
  Panels().showTabPanel = Settings.dispComAndSrcPanel;
  Find<CheckBox>("ShowChartCheckBox")->SetChecked(Settings.showChart);
  Find<CheckBox>("UseWeb2CheckBox")->SetChecked(true);
  ResetPanelLayout();
  if (Settings.panel1Width > 0) SetTreePanelWidth(Settings.panel1Width);
  ShowUsualColours();
}

void GiveSettings() {
  Settings.textDocStyle = static_cast<int>(MainDocument().pageStyle);
  Settings.prevIsGenSrc = MainDocument().generatesSource;
  const Window& window = TheWindow();
  Settings.windowBounds = window.NormalBounds();
  Settings.maximized = window.Maximised();
  Settings.savedClientWidth = window.ClientWidth();
  Settings.panel1Width = FindControl("Panel1")->Bounds().width;
  Settings.scrollBox1Height = FindControl("ScrollBox1")->Bounds().height;
  Settings.showChart = Find<CheckBox>("ShowChartCheckBox")->Checked();
  Settings.inTreeViewMode = Panels().treeViewMode;
  Settings.dispComAndSrcPanel = Panels().showTabPanel;

  std::string* const files[] = {&Settings.currentFile, &Settings.currentFile2, &Settings.currentFile3};
  for (size_t i = 0; i < Documents.size(); ++i) *files[i] = IsUnnamed(Documents[i]) ? "" : Documents[i].fileName;
  if (!Settings.currentFile.empty()) Settings.prevOpenFile = Settings.currentFile;
  Settings.lang = Languages[MainDocument().language].name;
  Settings.lang2 = Languages[WorkDocument().language].name;
  std::string* const pages[] = {&Settings.currentHTML, &Settings.currentHTML2, &Settings.currentHTML3};
  for (size_t i = 0; i < WebPages.size(); ++i) *pages[i] = WithoutPassword(WebPages[i].get().url);
}

}  // namespace

void ConnectSettings() {
  AfterLoadingSettings(TakeSettings);
  BeforeSavingSettings(GiveSettings);
}
