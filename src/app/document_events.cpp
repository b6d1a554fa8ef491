#include "app/document_events.h"

#include <utility>

#include "app/main_window.h"
#include "app/shutdown.h"
#include "diagram/display.h"
#include "diagram/playback.h"
#include "document/backups.h"
#include "document/text_panel.h"
#include "editing/clipboard.h"
#include "editing/drag.h"
#include "editing/dropped_files.h"
#include "editing/edit.h"
#include "editing/events.h"
#include "editing/keys.h"
#include "editing/title_editor.h"
#include "entry/dialog/edit_item.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/pictures.h"
#include "platform/browser.h"
#include "platform/memo.h"
#include "platform/simple_controls.h"
#include "platform/window.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/key_assignment.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "text/memo_keys.h"
#include "web/address_box.h"
#include "web/browsing.h"

namespace {

// What happens outside a command leaves the panels as a command does: nothing pending before, nothing stale behind.
struct UserAction {
  const Step step;
  ~UserAction() { RefreshNodeTexts(); }
};

// A click on the picture of a selected class makes it virtual, and back.
struct PictureSwitch {
  Picture from;
  const char* item;
};
constexpr PictureSwitch kPictureSwitches[] = {{Picture::NotChecked, "MenuClass1"},
                                              {Picture::Checked, "MenuVirtual1"},
                                              {Picture::TransNotChecked, "MenuClass1"},
                                              {Picture::TransChecked, "MenuVirtual1"}};

bool PressRow(Document& document, const Node* node, Point place) {
  if (node != document.tree.Selected() || !PaneOf(document).view->IsOnPicture(place)) return false;
  for (const PictureSwitch& row : kPictureSwitches) {
    if (Picture{node->picture} == row.from) {
      RunItem(row.item);
      return true;
    }
  }
  return false;
}

// Beside the diagram, what the user does can be heard.
void ClickFor(const Option& option) {
  if (option && !Panels().treeViewMode) PlayClickSound();
}

void SoundCommand(const Command& command) {
  static const Node* marked = nullptr;
  const Node* before = std::exchange(marked, MainDocument().marked.Get());
  if (marked && marked != before && option::PlaySoundOnStartRegion) return PlayClickSound();
  if (!command.item->command.empty()) ClickFor(option::PlaySoundOnElse);
}

// The edit menu is about the document.
void ShowEditMenu(bool shown) {
  ShowItem("Edit1", shown);
  BuildMenuBar();
}

void ConnectTree(Document& document) {
  NodeRows& rows = RowsOf(document);
  TreeView& view = *PaneOf(document).view;
  rows.onSelect = [&document](Node* node) {
    StopForSelection(document, node);
    HandleTreeChange(document);
    ShowPosition();
    if (&document == &MainDocument()) RedrawDiagram();
  };
  if (&document == &MainDocument()) {
    rows.onChange = [] {
      RedrawDiagram();
      if (MainDocument().Modified() && !Busy::With(Reason::Saving)) EndSaved();
    };
  }
  view.onEditing = [](void* row) -> EditedRow {
    return {DisplayedTitle(AsNode(row)), TitleWithoutNote(AsNode(row)).size()};
  };
  view.onEdited = [&document](void* row, const std::string& label) {
    ForgetTitleCut();
    const NodeRef node = AsNode(row);
    const UserAction action;  // can save the document, and so ask
    if (!node) return;
    const uint64_t before = document.tree.Changes();
    EditInPlace(document, node, label);
    if (document.tree.Changes() != before) NotifyTreeChanged(document);
    RefreshNodeTexts();  // a line of source may have become another row
    if (option::PlaySoundOnEditText) PlayClickSound();
  };
  view.onKey = [&document](const KeyPress& press) {
    if (DispatchKey(press, PaneOf(document).viewName)) return true;
    const UserAction action;
    return HandleTreeKey(document, press);
  };
  view.onRowDoubleClick = [&document](void*) {
    const UserAction action;
    return OpenSelectedNode(document);
  };
  view.onDragStart = [&document](void* row) { return StartNodeDrag(document, AsNode(row)); };
  view.onDragEnd = EndNodeDrag;
  if (&document == &MainDocument()) {
    view.onDragOver = DragNodesOver;
    view.onDrop = [](const TreeDrop& drop) {
      const UserAction action;
      DropNodes(drop);
      ClickFor(option::PlaySoundOnClick2);
    };
    rows.onExpand = rows.onCollapse = [](Node*) { ShowFoldMark(); };
    view.onPress = [&document](void* row, Point place) {
      ClickFor(option::PlaySoundOnClick);
      return PressRow(document, AsNode(row), place);
    };
  } else {
    view.onEnter = [] { ShowEditMenu(false); };
    view.onExit = [] { ShowEditMenu(true); };
    // The root of the document brings all of it along; nothing else can be dropped here.
    view.onDragOver = [](const TreeDrop& drop) {
      return drop.files.empty() && PaneOf(MainDocument()).view->HasFocus() && !MainDocument().tree.Selected()->Parent();
    };
    view.onDrop = [](const TreeDrop&) { RunItem("CopyToTree2"); };
  }
  if (&document == &LinkDocument()) {
    view.onRowClick = [&document](void*) {
      const Modifiers keys = HeldKeys();
      if (keys.ctrl || keys.shift) OpenSelectedNode(document);
    };
  }
}

void ConnectMemo(TabPage& slot) {
  const bool isNodeText = &slot == &TextPanel();
  slot.memo->onKey = [&slot](const KeyPress& press) {
    return DispatchKey(press, slot.content) || HandleMemoKey(slot, press);
  };
  slot.memo->onChange = [&slot, isNodeText] {
    if (Busy::With(Reason::ShowingText)) return;
    NoteTextChange(slot);
    EndSaved();
    if (isNodeText) NoteTextEdit();
  };
  if (!slot.treeName) {
    slot.memo->onRowsOver = [&slot] { return MainDocument().tree.Count() > 1 && MayDropOnPage(slot.name); };
    slot.memo->onRowsDropped = [&slot] {
      const UserAction action;
      DropOnPage(slot.name);
    };
  }
  slot.memo->onCaretMoved = [isNodeText] {
    if (isNodeText) NoteTextCaret();
    ShowPosition();
  };
  slot.memo->onUserEdit = [isNodeText] {
    NoteActivity();
    if (isNodeText) NoteTyping();
  };
  if (!isNodeText) return;
  slot.memo->onPaste = [](std::string_view text) { NotePasted(MainDocument(), text); };
  slot.memo->onEnter = NameNodeForText;
  slot.memo->onExit = CommitNodeTextEdit;
}

// The user works in the page that they turn to.
void ShowPage() {
  const std::string page = ActivePage();
  NotePage(page);
  ShowFileOfPage();
  if (TabPage* pane = FindWebPage(page)) {
    if (!pane->loaded && !pane->url.empty()) pane->browser->Navigate(pane->url);
    Control& address = *FindControl(kAddressBox);
    address.SetText(pane->url);
    HintAddress(pane->title);
    if (!pane->url.empty()) LastPage() = {pane->url, pane->title, pane};
  }
  // The texts of the side trees are for reading.
  const TabPage* slot = FindTextPage(page);
  const bool isSideText = slot && slot->treeName && slot != &TextPanel();
  if (Control* control = isSideText ? nullptr : ControlOfPage(page)) control->Focus();
  UpdateWindowTitle();
}

// Ctrl+PageDown is one of these wherever it does nothing else.
bool TurnPage(std::string_view key) {
  const bool forward = key == "Ctrl+Tab" || key == "Ctrl+PageDown";
  if (!forward && key != "Ctrl+Shift+Tab" && key != "Ctrl+PageUp") return false;
  Find<TabPages>("ComAndSrcTabPanel")->Turn(forward ? 1 : -1);
  return true;
}

void ConnectKeys(Control& control) {
  control.onKey = [&control](const KeyPress& press) { return DispatchKey(press, control.Name()); };
}

}  // namespace

void ConnectDocuments() {
  for (Document& document : Documents) ConnectTree(document);
  for (TabPage& slot : TextPages) ConnectMemo(slot);
  for (const TabPage& pane : WebPages) ConnectKeys(*pane.browser);
  ConnectBrowsers();
  AfterEachCommand(SoundCommand);
  AfterEachCommand([](const Command&) { ShowPosition(); });
  ConnectAddressBox();
  TellOriginsOfSelection(OriginsOfShown);
  WhenFieldsGrow(NotePastedLine);

  TabPages& tabs = *Find<TabPages>("ComAndSrcTabPanel");
  tabs.onSwitch = ShowPage;
  tabs.onRowsOver = MayDropOnPage;
  tabs.onRowsDropped = [](std::string_view page) {
    const UserAction action;
    DropOnPage(page);
  };
  for (const char* name : {"Panel2", "FoldMark"}) {
    FindControl(name)->onDoubleClick = [] {
      const Modifiers keys = HeldKeys();
      RunItem(keys.ctrl || keys.shift ? "NextSearchPattern" : "PrevSearchPattern");
    };
  }
  FindControl("StatusBar1")->onDoubleClick = [] {
    const UserAction action;
    OpenFromStatusBar();
  };

  Window& window = TheWindow();
  // Keys that the focused control has no use for, of buttons and the like.
  window.onKey = [](const KeyPress& press) {
    const Control* focused = FocusedControl();
    return (!(focused && focused->onKey) && DispatchKey(press, focused ? focused->Name() : "")) || TurnPage(press.key);
  };
  window.onMoved = [] {
    if (Timer* rest = FindTimer("MovedTimer")) rest->SetEnabled(true);  // anew with each step
  };
  window.onMayClose = PrepareToClose;
  window.onClosed = [] { QuitEventLoop(); };
  window.onFilesDropped = [](const std::vector<std::string>& files, Point place) {
    const UserAction action;
    HandleDroppedFiles(files, place);
  };
}
