#include "app/main_window.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "app/panel_layout.h"
#include "base/text.h"
#include "diagram/display.h"
#include "outline/panes.h"
#include "platform/browser.h"
#include "platform/canvas.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/picture.h"
#include "platform/simple_controls.h"
#include "platform/spoken.h"
#include "platform/toolkit.h"
#include "platform/window.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "text/calendar_window.h"
#include "text/replace_dialog.h"

namespace {

// --- Scrolls the page in front while the right button is held on the separator, the faster the further from its middle

constexpr int kFullSpeed = 640;  // pixels a tick, at the edge of the separator

// The page in front, when it is one that scrolls this way.
Browser* ScrolledPage() {
  const std::string page = ActivePage();
  for (const TabPage& pane : WebPages) {
    if (page != pane.name || !pane.browser) continue;
    const std::string url = pane.browser->Url();
    const bool isForeign = std::ranges::any_of(std::initializer_list<const char*>{".doc", ".ppt", ".xsl"},
                                               [&](const char* ending) { return Contains(url, ending); });
    return isForeign ? nullptr : pane.browser;
  }
  return nullptr;
}

struct PageScroll {
  int speed = 0;
  int ticks = 0;
  Timer timer{"Timer2", 200, [this] {
                ++ticks;
                if (Browser* page = ScrolledPage()) page->ScrollBy(0, speed);
              }};
};
PageScroll& Scroll() {
  static auto& scroll = *new PageScroll;  // outlives the toolkit's own clean-up
  return scroll;
}

void StopScroll() { Scroll().timer.SetEnabled(false); }

// A second press stops it.
void PressToScroll(int fromMiddle, int halfWidth) {
  PageScroll& scroll = Scroll();
  if (scroll.timer.Enabled() || !ScrolledPage()) return StopScroll();
  scroll.ticks = 0;
  scroll.speed = halfWidth > 0 ? fromMiddle * kFullSpeed / halfWidth : 0;
  scroll.timer.SetEnabled(true);
}

// Let go at once: one page, with Ctrl or Shift to the end.
void ReleaseScroll(bool up) {
  PageScroll& scroll = Scroll();
  const bool wasClick = scroll.timer.Enabled() && scroll.ticks == 0;
  StopScroll();
  Browser* page = ScrolledPage();
  if (!wasClick || !page) return;
  const int height = page->Bounds().height;
  const Modifiers keys = HeldKeys();
  const int step = keys.ctrl || keys.shift ? 1'000'000 : height > 16 ? height - 16 : height;
  page->ScrollBy(0, up ? -step : step);
}

constexpr int kToolHeight = 36;
constexpr int kNodeButtonsHeight = 32;
constexpr int kStatusHeight = 24;
constexpr int kFirstWidth = 708, kFirstHeight = 684;

struct MainWindow {
  Window window{"Viewer", "QZ"};
  Panel tools{"Panel2"}, treePanel{"Panel1"}, separator{"PanelSeparator"}, textPanel{"ComAndSrcPanel"};
  Canvas diagram{"ScrollBox1"};
  Panel diagramButtons{"DiagramButtons", 0xE8E8E8};  // in its corner
  ProgressBar progress{"ProgressBar1"};
  TabPages pages{"ComAndSrcTabPanel"};
  Label status{"StatusBar1", "", 8};
  Label position{"StatusPosition", ""};  // at its right end
  ComboBox address{kAddressBox};
  Label foldMark{"FoldMark", "+"};
  CheckBox showChart{"ShowChartCheckBox", Say("図表", "Chart")}, useWeb2{"UseWeb2CheckBox", "Web2"};
  NodeRows rows[3] = {NodeRows(Documents[0].tree), NodeRows(Documents[1].tree), NodeRows(Documents[2].tree)};
  std::vector<std::unique_ptr<Control>> others;  // buttons, trees, text panels and browsers

  PanelLayout layout;
  bool maximised = false;
  int pressedAt = 0;  // where the separator is held
  bool dragging = false;

  template <class Kind, class... Arguments>
  Kind& Add(Control& parent, Arguments&&... arguments) {
    auto control = std::make_unique<Kind>(std::forward<Arguments>(arguments)...);
    Kind& added = *control;
    SetParent(added, parent);
    others.push_back(std::move(control));
    return added;
  }

  MainWindow();
  ~MainWindow();
  void AddButtons();
  void AddPages();
  void AttachPopups();
  PanelWishes Wishes(Sharing sharing) const;
  void Apply(const PanelLayout& next);
  bool DragSeparator(const MouseAction& action);
};

std::unique_ptr<MainWindow> main;

MainWindow::MainWindow() {
  const ScreenSize screen = GetScreenSize();
  const int width = std::min(kFirstWidth, screen.width), height = std::min(kFirstHeight, screen.height);
  window.SetBounds({(screen.width - width) / 2, (screen.height - height) / 2, width, height});
  for (Control* region :
       std::initializer_list<Control*>{&tools, &diagram, &treePanel, &separator, &textPanel, &status, &position}) {
    SetParent(*region, window);
  }
  SetParent(pages, textPanel);
  FillParent(pages);
  SetParent(diagramButtons, diagram);
  SetParent(progress, separator);
  FillParent(progress);
  for (Control* control : std::initializer_list<Control*>{&address, &foldMark, &showChart, &useWeb2}) {
    SetParent(*control, tools);
  }
  foldMark.SetVisible(false);
  useWeb2.SetVisible(false);
  useWeb2.SetHint(Say("Web2を使用", "use Web2"));
  SetSpokenName(address, Say("ｱﾄﾞﾚｽ", "Address"));
  SetSpokenName(diagram, Say("図表", "Chart"));
  diagram.SetVisible(false);
  AddPages();
  AddButtons();
  AttachPopups();

  progress.onMouse = [this](const MouseAction& action) { return DragSeparator(action); };
  window.onResize = ArrangeMainPanels;
  diagram.onResize = [] {
    if (option::RedrawOnResize) RedrawDiagram();
  };
}

MainWindow::~MainWindow() {
  for (Document& document : Documents) PaneOf(document).view = nullptr;
  for (TabPage& slot : TextPages) slot.memo = nullptr;
  for (TabPage& pane : WebPages) pane.browser = nullptr;
  for (NodeRows& each : rows) each.ShowIn(nullptr);
}

void MainWindow::AddButtons() {
  for (const std::string& line : ShippedLines("buttons.txt", "buttons")) {
    const std::vector<std::string> row = Split(line, "|");
    Button& button = Add<Button>(*FindControl(row[1]), row[0], "", row[2]);
    button.SetVisible(!row[2].empty());
    const MenuItem* item = FindItem(row[0]);
    if (!item) continue;
    button.SetHint(item->Caption());
    SetSpokenName(button, item->Caption());
    button.onClick = [item] {
      const Modifiers keys = HeldKeys();
      RunItem(*item, keys.ctrl, keys.shift);
    };
  }
}

void MainWindow::AddPages() {
  for (const TabPage& page : TabPageTable) pages.AddPage(page.name, Say(page.japanese, page.english));
  for (size_t i = 0; i < Documents.size(); ++i) {
    Document& document = Documents[i];
    Control& parent = PaneOf(document).page ? *FindControl(PaneOf(document).page->name) : treePanel;
    PaneOf(document).view = &Add<TreeView>(parent, PaneOf(document).viewName, rows[i]);
    rows[i].ShowIn(PaneOf(document).view);
    if (PaneOf(document).page) FillParent(*PaneOf(document).view);
  }
  for (TabPage& slot : TextPages) {
    slot.memo = &Add<Memo>(*FindControl(slot.name), slot.content);
    FillParent(*slot.memo);
  }
  for (TabPage& pane : WebPages) {
    pane.browser = &Add<Browser>(*FindControl(pane.name), pane.content);
    FillParent(*pane.browser);
  }
  Panel& panel = Add<Panel>(*FindControl("ChartPanel"), "Panel3");
  FillParent(panel);
  FillParent(Add<Picture>(panel, "Image1"));
  for (const TabPage& page : TabPageTable) SetSpokenName(*FindControl(page.content), Say(page.japanese, page.english));
  SetSpokenName(*FindControl("ChartPanel"), Say("画像", "Image"));  // which has the keyboard itself
  SetSpokenName(*PaneOf(MainDocument()).view, Say("ﾂﾘｰ", "Tree"));
  pages.Activate("TextPanel");
}

void MainWindow::AttachPopups() {
  const auto attach = [](Control* control, std::string_view popup) {
    if (control) control->onContextMenu = [popup](Point place) { OpenPopup(popup, place); };
  };
  for (Control* control :
       std::initializer_list<Control*>{PaneOf(MainDocument()).view, PaneOf(WorkDocument()).view, &diagram}) {
    control->onContextMenu = [](Point place) {
      const Modifiers keys = HeldKeys();
      OpenPopup(keys.ctrl || keys.shift ? "PopupMenu1" : "PopupMenu2", place);
    };
  }
  attach(PaneOf(LinkDocument()).view, "PopupMenu2");
  attach(&status, "PopupMenu1");
  attach(&position, "PopupMenu9");
  attach(&tools, "PopupMenu8");
  attach(&address, "PopupMenu10");
  for (const TabPage& page : TabPageTable) {
    if (!DocumentOnPage(page.name)) attach(FindControl(page.content), page.popup);
  }
}

PanelWishes MainWindow::Wishes(Sharing sharing) const {
  const PanelChoices& choices = Panels();
  return {.width = window.ClientWidth(),
          .height = window.ClientHeight(),
          .toolHeight = kToolHeight,
          .statusHeight = option::ShowStatus ? kStatusHeight : 0,
          .diagramHeight = choices.treeViewMode ? 0 : choices.diagramHeight,
          .stacked = option::DivideUpAndDown,
          .treeOnRight = Settings.separationMode != 0,
          .textShown = choices.showTabPanel,
          .sharing = sharing};
}

void Place(const std::vector<PlacedControl>& controls) {
  for (const PlacedControl& each : controls) {
    Control* control = FindControl(each.name);
    control->SetBounds(each.place);
    // The mark shows a state of its own.
    if (each.name != "FoldMark") control->SetVisible(each.visible);
  }
}

void MainWindow::Apply(const PanelLayout& next) {
  layout = next;
  const std::pair<Control*, const Rect*> regions[] = {{&tools, &next.tools},    {&diagram, &next.diagram},
                                                      {&treePanel, &next.tree}, {&separator, &next.separator},
                                                      {&textPanel, &next.text}, {&status, &next.status}};
  for (const auto& [control, place] : regions) {
    control->SetBounds(*place);
    control->SetVisible(place->width > 0 && place->height > 0);
  }
  constexpr int kPositionWidth = 170;
  const Rect& line = next.status;
  position.SetBounds({line.width - kPositionWidth, line.top, kPositionWidth, line.height});
  position.SetVisible(line.height > 0 && !option::ShowBrowserMessageOnlyInStatusBar2);
  ShowPosition();
  const bool stacked = option::DivideUpAndDown;
  progress.SetUpright(!stacked);
  progress.SetPointer(stacked ? Pointer::SplitRows : Pointer::SplitColumns);

  Place(ArrangeToolRow(next.tools.width, kToolHeight, showChart.NaturalWidth() + 4));
  Place(ArrangeNodeButtons(next.tree.width, kNodeButtonsHeight));
  diagramButtons.SetBounds(PlaceOfDiagramButtons(next.diagram.width));
  Place(ArrangeDiagramButtons());
  PaneOf(MainDocument())
      .view->SetBounds({0, kNodeButtonsHeight, next.tree.width, std::max(0, next.tree.height - kNodeButtonsHeight)});
}

bool MainWindow::DragSeparator(const MouseAction& action) {
  const int middle = progress.Bounds().width / 2;
  if (action.right) {
    if (action.kind == MouseAction::Press) PressToScroll(action.place.x - middle, middle);
    if (action.kind == MouseAction::Release) ReleaseScroll(action.place.x < middle);
    return true;
  }
  const bool stacked = option::DivideUpAndDown;
  const PanelWishes wishes = Wishes(Sharing::KeepFirst);
  const int mouse = stacked ? action.screen.y : action.screen.x;
  const int edge = stacked ? layout.separator.top - layout.text.top : layout.separator.left;
  const Modifiers keys = HeldKeys();
  switch (action.kind) {
    case MouseAction::Press:
      dragging = !keys.ctrl && !keys.shift;
      pressedAt = mouse - edge;
      if (!dragging) {
        Apply(PressSeparator(wishes, layout,
                             keys.ctrl && keys.shift ? SeparatorPress::WithBoth
                             : keys.ctrl             ? SeparatorPress::WithCtrl
                                                     : SeparatorPress::WithShift));
      }
      return true;
    case MouseAction::Move:
      if (dragging) Apply(MoveSeparator(wishes, mouse - pressedAt));
      return true;
    case MouseAction::DoubleClick:
      Apply(PressSeparator(wishes, layout, SeparatorPress::Twice));
      return true;
    case MouseAction::Release:
      dragging = false;
      return true;
    default:
      return false;
  }
}

}  // namespace

void CreateMainWindow() {
  main = std::make_unique<MainWindow>();
  ResetPanelLayout();
}

void DestroyMainWindow() {
  CloseReplaceDialog();
  CloseCalendar();
  main.reset();
}

Window& TheWindow() { return main->window; }

NodeRows& RowsOf(const Document& document) { return main->rows[&document - Documents.data()]; }

PanelChoices& Panels() {
  static PanelChoices choices;
  return choices;
}

void ArrangeMainPanels() {
  if (!main) return;
  StopScroll();
  const Modifiers keys = HeldKeys();
  const bool maximised = main->window.Maximised();
  const Sharing sharing = std::exchange(main->maximised, maximised) != maximised ? Sharing::KeepShares
                          : keys.shift || keys.ctrl                              ? Sharing::KeepSecond
                                                                                 : Sharing::KeepFirst;
  main->Apply(ArrangePanels(main->Wishes(sharing), main->layout));
}

void ShowPosition() {
  Control* position = FindControl("StatusPosition");
  if (!position || !position->Visible()) return;
  std::string text;
  if (option::ShowIndexInStatusBar) {
    const Document& document = FocusedDocument();
    const Node* node = document.tree.Selected();
    text = std::to_string(node->SiblingIndex()) + " / " + std::to_string(document.tree.IndexOf(node));
  }
  if (const TabPage* page = option::ShowLineNoInStatusBar ? ActiveTextPage() : nullptr) {
    text += (text.empty() ? "" : "   ") + Say("行 ", "line ") +
            std::to_string(page->memo->LineOf(page->memo->SelectionStart()) + 1);
  }
  position->SetText(text);
}

void ResetPanelLayout() { main->Apply(ArrangePanels(main->Wishes(Sharing::Default), main->layout)); }

void SetTreePanelWidth(int width) {
  const PanelWishes wishes = main->Wishes(Sharing::KeepFirst);
  if (!wishes.stacked)
    main->Apply(MoveSeparator(wishes, wishes.treeOnRight ? wishes.width - width - kSeparatorSize : width));
}

void ShowTextPanels(bool show) {
  Panels().showTabPanel = show;
  ResetPanelLayout();
  SetTreePanelWidth(main->window.ClientWidth() / 2);
}

static void ToggleDivideUpAndDown(Command&) {
  SwitchOption(option::DivideUpAndDown, !option::DivideUpAndDown);
  ResetPanelLayout();
}
static const CommandEntry toggleDivideUpAndDown{"ToggleDivideUpAndDown", ToggleDivideUpAndDown};

void ApplyTreeImages() {
  Document& document = FocusedDocument();
  if (PaneOf(document).view) PaneOf(document).view->SetPicturesShown(Settings.treeImage == 0);
}
