// Commands about the window and its panels, and what some options change there at once.
#include "app/main_window.h"
#include "app/panel_layout.h"
#include "base/at_start.h"
#include "diagram/display.h"
#include "document/load.h"
#include "outline/panes.h"
#include "outline/pictures.h"
#include "platform/memo.h"
#include "platform/simple_controls.h"
#include "platform/window.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/settings_store.h"

namespace {

// Into a corner or the middle of the screen. A window larger than the screen keeps its place in that direction.
void PlaceWindow(Command& command) {
  Rect place = TheWindow().Bounds();
  const ScreenSize screen = GetScreenSize();
  const int right = screen.width - place.width, bottom = screen.height - place.height - kTaskBar;
  if (command.variant == "centre") {
    if (right >= 0) place.left = right / 2;
    if (bottom >= 0) place.top = bottom / 2;
  } else {
    place.left = command.variant == "right-top" || command.variant == "right-bottom" ? right : 0;
    place.top = command.variant == "left-bottom" || command.variant == "right-bottom" ? bottom : 0;
  }
  TheWindow().SetBounds(place);
}
const CommandEntry placeWindow{"PlaceWindow", PlaceWindow};

void SnapWindow(Command&) {
  if (TheWindow().Maximised()) return;
  const Rect now = TheWindow().Bounds(), place = SnapToScreen(now, GetScreenSize());
  if (place != now) TheWindow().SetBounds(place);
}
const CommandEntry snapWindow{"SnapWindow", SnapWindow};

// For the diagram: all of the screen, its upper or left half, or a quarter of it.
void SizeWindow(Command& command) {
  if (Panels().treeViewMode) return;
  const ScreenSize screen = GetScreenSize();
  Rect place{0, TheWindow().Bounds().top, screen.width, screen.height - kTaskBar};
  if (command.variant == "half" || command.variant == "usual") place.height /= 2;
  if (command.variant == "tall" || command.variant == "usual") place.width /= 2;
  TheWindow().SetBounds(place);
  Panels().diagramHeight = TheWindow().ClientHeight() / 2;
  ResetPanelLayout();  // what a lower window closed is there again
}
const CommandEntry sizeWindow{"SizeWindow", SizeWindow};

// Either the tools stand above the trees, or the diagram. Each has a window size of its own.
void ToggleViewMode(Command&) {
  struct Size {
    Rect bounds;
    bool isMaximised = false;
  };
  static Size other;
  PanelChoices& panels = Panels();
  panels.treeViewMode = !panels.treeViewMode;
  Settings.inTreeViewMode = panels.treeViewMode;
  SwitchOption(option::ShowStatus, panels.treeViewMode);
  const Size before{TheWindow().NormalBounds(), TheWindow().Maximised()};
  if (other.bounds.width > 0 && !(before.isMaximised && other.isMaximised)) {
    TheWindow().SetBounds(other.bounds);
    if (other.isMaximised) TheWindow().Maximise();
  }
  other = before;
  if (!panels.treeViewMode) {
    panels.diagramHeight = TheWindow().ClientHeight() / 2;
    ApplyExpandState(MainDocument().tree.Root(), false);
    Display().redraws = true;
  }
  ResetPanelLayout();
  PaneOf(MainDocument()).view->Focus();
  RedrawDiagram();
  UpdateWindowTitle();
}
const CommandEntry toggleViewMode{"ToggleViewMode", ToggleViewMode};

void MinimiseWindow(Command&) { TheWindow().Minimise(); }
const CommandEntry minimiseWindow{"MinimiseWindow", MinimiseWindow};

void ToggleTextPanels(Command&) {
  PaneOf(MainDocument()).view->Focus();
  ShowTextPanels(!Panels().showTabPanel);
}
const CommandEntry toggleTextPanels{"ToggleTextPanels", ToggleTextPanels};

void SelectTree(Command&) { PaneOf(MainDocument()).view->Focus(); }
const CommandEntry selectTree{"SelectTree", SelectTree};

void BetweenEditAndText(Command&) {
  const TabPage& slot = ActiveTextPage() == &EditPanel() ? TextPanel() : EditPanel();
  ActivatePage(slot.name);
  slot.memo->Focus();
}
const CommandEntry betweenEditAndText{"BetweenEditAndText", BetweenEditAndText};

void ToggleTreeImage(Command&) {
  PaneOf(MainDocument()).view->Focus();
  Settings.treeImage = Settings.treeImage == 0 ? 1 : 0;
  ApplyTreeImages();
}
const CommandEntry toggleTreeImage{"ToggleTreeImage", ToggleTreeImage};

void ShowNodeKinds() {
  for (Document& document : Documents) {
    if (option::ShowNodeKindNone) {
      for (Node* node = document.tree.Root(); node; node = node->Next()) node->picture = 0;
    }
    UpdateTreeImages(document.tree);
    PaneOf(document).view->RowsChanged();
  }
}

void ShowHints() {
  for (const MenuItem* item : FindPopup("ToolButtons")->children) {
    if (Control* button = FindControl(item->name)) button->SetHint(option::ShowHint ? item->Caption() : "");
  }
}

void HighlightTabs() { Find<TabPages>("ComAndSrcTabPanel")->SetHotTrack(option::HoverTab); }

struct EffectRow {
  const Option& option;
  void (*apply)();
  bool atStart = false;
};
const EffectRow kEffects[] = {
    {option::HoverTab, HighlightTabs, true},   {option::ShowHint, ShowHints, true},
    {option::ShowStatus, ArrangeMainPanels},   {option::ShowBrowserMessageOnlyInStatusBar2, ArrangeMainPanels},
    {option::ShowNodeKind, ShowNodeKinds},     {option::ShowNodeKindSimple, ShowNodeKinds},
    {option::ShowNodeKindNone, ShowNodeKinds},
};

const AtStart followsOptions{[] {
  AfterSwitching([](const Option& option) {
    for (const EffectRow& row : kEffects) {
      if (&row.option == &option) row.apply();
    }
  });
  AfterLoadingSettings([] {
    for (const EffectRow& row : kEffects) {
      if (row.atStart && FindControl("Viewer")) row.apply();
    }
  });
}};
const MenuRuleEntry checks[] = {
    {"Disp", [](const MenuItem&) { CheckItem("DispImageInTree", Settings.treeImage == 0); }},
    {"PopupMenu2", [](const MenuItem&) { CheckItem("ToggleViewMode", Panels().treeViewMode); }},
};

}  // namespace
