#include "commands.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <thread>

#include "base/encoding.h"
#include "base/text.h"
#include "entry/rows/why.h"
#include "line.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "platform/clock.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/input.h"
#include "platform/mail.h"
#include "platform/memo.h"
#include "platform/process.h"
#include "platform/screen.h"
#include "platform/simple_controls.h"
#include "platform/tree_view.h"
#include "platform/window.h"
#include "program.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"

namespace {

using Arguments = std::vector<std::string>;

long Number(const std::string& text) {
  const auto number = ToNumber(text);
  if (!number) throw ScenarioError("\"" + text + "\" is no number");
  return *number;
}

void MakeFolderOf(const std::string& path) {
  const size_t slash = path.rfind('/');
  if (slash != std::string::npos) MakeFolders(path.substr(0, slash));
}

void Write(const std::string& name, std::string_view bytes) {
  const std::string path = RealName(name);
  MakeFolderOf(path);
  const std::string error = WriteFile(path, bytes);
  if (!error.empty()) throw ScenarioError(name + ": " + error);
}

std::string FromHex(std::string_view hex) {
  std::string bytes;
  for (size_t i = 0; i < hex.size(); i += 2) {
    const std::string digits(hex.substr(i, 2));
    char* end = nullptr;
    bytes += static_cast<char>(std::strtol(digits.c_str(), &end, 16));
    if (digits.size() < 2 || *end) throw ScenarioError("\"" + digits + "\" is no byte");
  }
  return bytes;
}

// A script for the system: as it stands here, with line feeds.
void WriteProgram(const Arguments& arguments) {
  Write(arguments[0], arguments[1].ends_with('\n') ? arguments[1] : arguments[1] + "\n");
  chmod(RealName(arguments[0]).c_str(), 0755);
}

void SetTime(const std::string& date, const std::string& time) {
  DateTime clock = {};
  if (sscanf(date.c_str(), "%d-%d-%d", &clock.year, &clock.month, &clock.day) != 3 ||
      sscanf(time.c_str(), "%d:%d:%d", &clock.hour, &clock.minute, &clock.second) < 2 || !IsRealDate(clock)) {
    throw ScenarioError("a time looks like 2026-03-07 09:05:03");
  }
  SetClock(clock);
}

// Keys held while something happens.
class Holding {
 public:
  explicit Holding(const Arguments& arguments, size_t from) {
    for (size_t i = from; i < arguments.size(); ++i) {
      bool* key = arguments[i] == "ctrl"    ? &keys.ctrl
                  : arguments[i] == "shift" ? &keys.shift
                  : arguments[i] == "alt"   ? &keys.alt
                                            : nullptr;
      if (!key) throw ScenarioError("\"" + arguments[i] + "\" is not ctrl, shift or alt");
      *key = true;
    }
    SetHeldKeys(keys);
  }
  ~Holding() { SetHeldKeys({}); }
  Holding(const Holding&) = delete;
  Modifiers keys;
};

// A user shows the page of a control before working in it. The name of a page stands for what is on it.
void FocusOn(const std::string& component) {
  std::string page, control = component;
  if (const TabPage* found = FindPage(component)) {
    page = found->name;
    control = found->content;
  }
  Control& target = Component(control);
  if (auto* tabs = Find<TabPages>("ComAndSrcTabPanel"); tabs && !page.empty() && tabs->ActivePage() != page) {
    tabs->Activate(page);
    if (tabs->onSwitch) tabs->onSwitch();
  }
  target.Focus();
}

void Run(const Arguments& arguments) {
  const Holding held(arguments, 1);
  if (auto* button = Find<Button>(arguments[0])) return button->Click();
  if (!FindItem(arguments[0]) && !FindNumberedEntry(arguments[0]).item)
    throw ScenarioError("there is no item or button \"" + arguments[0] + "\"");
  if (!RunItem(arguments[0], held.keys.ctrl, held.keys.shift)) {
    throw ScenarioError("the item \"" + arguments[0] + "\" has no command");
  }
}

// An entry of a menu by the start of its caption: the way to those of lists, which have no names.
void Choose(const Arguments& arguments) {
  for (const MenuEntry& entry : MenuEntries(PreparedItem(arguments[0]))) {
    if (entry.run && entry.enabled && entry.caption.starts_with(arguments[1])) return entry.run();
  }
  throw ScenarioError("the menu \"" + arguments[0] + "\" offers no \"" + arguments[1] + "\"");
}

// A line by the start of its text, or by its number from 0.
int LineOf(const std::vector<std::string>& items, const std::string& wanted) {
  for (size_t i = 0; i < items.size(); ++i) {
    if (items[i].starts_with(wanted)) return static_cast<int>(i);
  }
  const auto number = ToNumber(wanted);
  if (!number || *number < 0 || *number >= static_cast<long>(items.size())) {
    throw ScenarioError("the list has no line \"" + wanted + "\"");
  }
  return static_cast<int>(*number);
}

// A node by its index or the start of its title.
Node* NodeIn(const Tree& tree, const std::string& wanted) {
  Node* node = ToNumber(wanted) ? tree.At(static_cast<size_t>(Number(wanted))) : tree.Root();
  while (node && !ToNumber(wanted) && !DisplayedTitle(node).starts_with(wanted)) node = node->Next();
  if (!node) throw ScenarioError("there is no node \"" + wanted + "\"");
  return node;
}

void ClickRow(const TreeView& view, const Node* node) {
  Point place{view.Bounds().width / 2, 0};  // right of where the title begins
  while (view.RowAt(place) && view.RowAt(place) != node) ++place.y;
  if (!view.RowAt(place)) throw ScenarioError("the row is not on the screen");
  Click(view, place);
}

void ClickOn(const Arguments& arguments) {
  Control& control = Component(arguments[0]);
  if (!control.Enabled()) return;
  if (auto* button = dynamic_cast<Button*>(&control)) {
    button->Click();
  } else if (auto* box = dynamic_cast<CheckBox*>(&control)) {
    box->Click();
  } else if (auto* list = dynamic_cast<ListBox*>(&control)) {
    list->Choose(LineOf(list->Items(), arguments.size() > 1 ? arguments[1] : "0"));
    if (list->onClick) list->onClick();
  } else if (auto* group = dynamic_cast<RadioGroup*>(&control)) {
    group->Click(LineOf(group->Items(), arguments.size() > 1 ? arguments[1] : "0"));
  } else if (auto* drop = dynamic_cast<DropList*>(&control)) {
    drop->Click(LineOf(drop->Items(), arguments.size() > 1 ? arguments[1] : "0"));
  } else if (auto* combo = dynamic_cast<ComboBox*>(&control); combo && arguments.size() > 1) {
    const std::vector<std::string> items = combo->Items();
    combo->SetText(items[static_cast<size_t>(LineOf(items, arguments[1]))]);
    if (combo->onChosen) combo->onChosen();
  } else if (auto* view = dynamic_cast<TreeView*>(&control); view && arguments.size() > 1) {
    FocusOn(arguments[0]);
    ClickRow(*view, NodeIn(DocumentInView(view->Name())->tree, arguments[1]));
  } else {
    FocusOn(arguments[0]);
  }
}

void SelectNode(const Arguments& arguments) {
  Tree& tree = LastTree().tree;
  Node* node = NodeIn(tree, arguments[0]);
  tree.MakeVisible(node);
  tree.Select(node);
}

void PlaceCaret(const Arguments& arguments) {
  const auto start = static_cast<size_t>(Number(arguments[0]));
  const auto length = static_cast<size_t>(arguments.size() > 1 ? Number(arguments[1]) : 0);
  SelectInFocus({start, length});
}

void EditTitle(const Arguments& arguments) {
  TreeView* view = PaneOf(LastTree()).view;
  if (!view) throw ScenarioError("there is no tree on the screen");
  if (!view->IsEditing()) view->BeginEdit();
  if (!view->IsEditing()) throw ScenarioError("the title can't be edited");
  view->SetEditText(arguments[0]);
  view->EndEdit(true);
}

// Onto the tab of a page.
void DragToTab(TreeView& view, Node* node, const std::string& page) {
  const TabPages& tabs = *Find<TabPages>("ComAndSrcTabPanel");
  if (!view.onDragStart(node)) throw ScenarioError("the node can't be dragged");
  if (!tabs.onRowsOver(page)) throw ScenarioError("it can't be dropped there");
  tabs.onRowsDropped(page);
  view.onDragEnd();
}

void DragToText(TreeView& view, Node* node, const Memo& memo) {
  if (!view.onDragStart(node)) throw ScenarioError("the node can't be dragged");
  if (!memo.onRowsOver || !memo.onRowsOver()) throw ScenarioError("it can't be dropped there");
  memo.onRowsDropped();
  view.onDragEnd();
}

void DragNode(const Arguments& arguments) {
  const Document& document = LastTree();
  Node* from = document.tree.At(static_cast<size_t>(Number(arguments[0])));
  if (from && FindPage(arguments[1])) return DragToTab(*PaneOf(document).view, from, arguments[1]);
  if (const auto* memo = Find<Memo>(arguments[1]); from && memo) return DragToText(*PaneOf(document).view, from, *memo);
  const int sideways = arguments[1] == "left" ? -10 : arguments[1] == "right" ? 10 : 0;
  Node* onto = sideways ? from : document.tree.At(static_cast<size_t>(Number(arguments[1])));
  if (!from || !onto || !PaneOf(document).view) throw ScenarioError("there is no such node");
  const Holding held(arguments, 2);
  PaneOf(document).view->Drag(from, *PaneOf(document).view, onto, held.keys, sideways);
}

void SwitchOption(const Arguments& arguments) {
  const bool on = arguments[1] == "on";
  if (!on && arguments[1] != "off") throw ScenarioError("an option is switched on or off");
  MenuItem* item = FindItem(arguments[0]);
  Option* option = FindOption(arguments[0]);
  if (!item && !option) throw ScenarioError("there is no option \"" + arguments[0] + "\"");
  if (item && (item->Checked() == on || RunItem(arguments[0]))) return;
  if (!option) throw ScenarioError("the item \"" + arguments[0] + "\" has no command");
  *option = on;
}

void DropFiles(const Arguments& arguments) {
  auto& window = static_cast<Window&>(Component("Viewer"));
  size_t count = arguments.size();
  while (count > 1 && (arguments[count - 1] == "ctrl" || arguments[count - 1] == "shift")) --count;
  const Holding held(arguments, count);
  std::vector<std::string> files;
  for (size_t i = 0; i < count; ++i) files.push_back(RealName(arguments[i]));
  // On the part of the window that the user works in.
  const Control* focused = FocusedControl();
  const bool onPages = focused && focused->Name() != "TreeView1";
  const Rect area = FindControl(onPages ? "ComAndSrcPanel" : "Panel1")->Bounds();
  if (window.onFilesDropped) window.onFilesDropped(files, {area.left + area.width / 2, area.top + area.height / 2});
}

// A file name among the answers may stand in one of the folders of the run.
void QueueAnswers(const Arguments& arguments) {
  for (const std::string& argument : arguments) {
    std::vector<std::string> names = Split(argument, "|");
    for (std::string& name : names) name = WithRealFolder(name);
    Script().answers.push_back(Join(names, "|"));
  }
}

void FireTimer(const Arguments& arguments) {
  Timer* timer = FindTimer(arguments[0]);
  if (!timer) throw ScenarioError("there is no timer \"" + arguments[0] + "\"");
  timer->FireNow();
}

// Every item of the window menu hands the number of its system command to the same body.
void RunSystemCommand(const Arguments& arguments) {
  Number(arguments[0]);
  const auto& items = AllMenuItems();
  const auto item =
      std::find_if(items.begin(), items.end(), [](const MenuItem& each) { return each.command == "SystemCommand"; });
  if (item == items.end() || !RunItem(*item, false, false, arguments[0])) {
    throw ScenarioError("there are no system commands");
  }
}

void Shoot(const Arguments& arguments) {
  const std::string path = RealName(arguments[0]);
  MakeFolderOf(path);
  if (!static_cast<Window&>(Component("Viewer")).SavePicture(path)) throw ScenarioError("can't write " + arguments[0]);
}

struct CommandRow {
  const char* name;
  size_t least, most;  // arguments
  bool needsProgram;
  void (*run)(const Arguments&);
};

constexpr size_t kAny = 1000;

const CommandRow kCommands[] = {
    {"file", 2, 2, false,
     [](const Arguments& a) { Write(a[0], TextToFile(a[1].ends_with('\n') ? a[1] : a[1] + "\n")); }},
    {"bytes", 1, 2, false, [](const Arguments& a) { Write(a[0], a.size() > 1 ? FromHex(a[1]) : ""); }},
    {"remove", 1, 1, false, [](const Arguments& a) { DeleteFile(RealName(a[0])); }},
    {"program", 2, 2, false, WriteProgram},
    {"screen", 1, 1, false, [](const Arguments& a) { PretendedScreen() = RealName(a[0]); }},
    {"clock", 2, 2, false, [](const Arguments& a) { SetTime(a[0], a[1]); }},
    {"answer", 1, kAny, false, QueueAnswers},
    {"clipboard", 1, 1, false,
     [](const Arguments& a) {
       if (TheStage().inProgram) SetClipboardText(a[0]);
       TheStage().clipboard = a[0];
       TheStage().origins = {};
       TheStage().page = {};
     }},
    {"lock", 1, 1, false, [](const Arguments& a) { FullDisks().push_back(RealName(a[0])); }},
    {"unlock", 1, 1, false, [](const Arguments& a) { std::erase(FullDisks(), RealName(a[0])); }},
    {"print", 1, kAny, false, Print},
    {"disconnect", 0, 1, true,
     [](const Arguments& a) {
       std::thread([isThrown = !a.empty()] {
         if (isThrown) throw std::runtime_error("disconnected");
         _exit(EXIT_FAILURE);
       }).detach();
       for (;;) ProcessEvents();
     }},
    {"why", 1, kAny, true, [](const Arguments& a) { TheStage().output += TellWhy([&] { RunCommand(a); }); }},
    {"quit", 0, 0, true, [](const Arguments&) { static_cast<Window&>(Component("Viewer")).Close(); }},
    {"run", 1, 3, true, Run},
    {"choose", 2, 2, true, Choose},
    {"click", 1, 2, true, ClickOn},
    {"focus", 1, 1, true, [](const Arguments& a) { FocusOn(a[0]); }},
    {"select", 1, 1, true, SelectNode},
    {"caret", 1, 2, true, PlaceCaret},
    {"key", 1, 1, true,
     [](const Arguments& a) {
       if (NormalKey(a[0]).empty()) throw ScenarioError("there is no key \"" + a[0] + "\"");
       PressKey(a[0]);
     }},
    {"type", 1, 1, true, [](const Arguments& a) { TypeText(a[0]); }},
    {"edit", 1, 1, true, EditTitle},
    {"drag", 2, 5, true, DragNode},
    {"option", 2, 2, true, SwitchOption},
    {"drop", 1, kAny, true, DropFiles},
    {"timer", 1, 1, true, FireTimer},
    {"system", 1, 1, true, RunSystemCommand},
    {"shot", 1, 1, true, Shoot},
    {"repeat", 2, kAny, true,
     [](const Arguments& a) {
       for (long i = Number(a[0]); i > 0 && TheStage().error.empty(); --i) RunCommand({a.begin() + 1, a.end()});
     }},
};

}  // namespace

Stage& TheStage() {
  static Stage stage;
  return stage;
}

void RunCommand(const std::vector<std::string>& arguments) {
  std::string& error = TheStage().error;
  if (!error.empty() || arguments.empty()) return;
  try {
    const auto* row = std::find_if(std::begin(kCommands), std::end(kCommands),
                                   [&](const CommandRow& each) { return arguments[0] == each.name; });
    if (row == std::end(kCommands)) throw ScenarioError("there is no command \"" + arguments[0] + "\"");
    const Arguments rest(arguments.begin() + 1, arguments.end());
    if (rest.size() < row->least || rest.size() > row->most) {
      throw ScenarioError("\"" + arguments[0] + "\" does not take " + std::to_string(rest.size()) + " arguments");
    }
    if (row->needsProgram && !TheStage().inProgram) throw ScenarioError("the program is not running");
    row->run(rest);
  } catch (const ScenarioError& problem) {
    error = problem.what();
  }
}

Message PackState() {
  const DateTime now = Now();
  Message state;
  const auto add = [&](const auto& texts) {
    state.push_back(std::to_string(texts.size()));
    state.insert(state.end(), texts.begin(), texts.end());
  };
  add(Script().answers);
  add(Script().log);
  add(FullDisks());
  std::vector<std::string> started;
  for (const auto& arguments : Started().list) started.push_back(QuoteArguments(arguments));
  add(started);
  state.push_back(std::to_string(KeptDrafts().size()));
  for (const MailDraft& draft : KeptDrafts()) {
    for (const std::string& field : {draft.to, draft.cc, draft.subject, draft.body}) state.push_back(field);
    add(draft.attachments);
  }
  state.push_back(PretendedScreen());
  state.push_back(FormatDate(now, "yyyy-mm-dd"));
  state.push_back(FormatDate(now, "hh:nn:ss"));
  state.push_back(TheStage().inProgram ? ClipboardText() : TheStage().clipboard);
  const TextOrigins origins = TheStage().inProgram ? ClipboardOrigins() : TheStage().origins;
  state.push_back(origins ? "known" : "");
  add(origins.value_or(std::vector<std::string>()));
  state.push_back(TheStage().inProgram ? ClipboardPage() : TheStage().page);
  return state;
}

void UnpackState(const Message& state) {
  size_t at = 0;
  const auto take = [&](auto& texts) {
    const size_t count = std::stoul(state.at(at++));
    texts.assign(state.begin() + static_cast<long>(at), state.begin() + static_cast<long>(at + count));
    at += count;
  };
  take(Script().answers);
  take(Script().log);
  take(FullDisks());
  std::vector<std::string> started;
  take(started);
  Started().list.clear();
  for (const std::string& line : started) Started().list.push_back(ParseLine(line));
  KeptDrafts().resize(std::stoul(state.at(at++)));
  for (MailDraft& draft : KeptDrafts()) {
    for (std::string* field : {&draft.to, &draft.cc, &draft.subject, &draft.body}) *field = state.at(at++);
    take(draft.attachments);
  }
  PretendedScreen() = state.at(at++);
  SetTime(state.at(at), state.at(at + 1));
  TheStage().clipboard = state.at(at + 2);
  const bool isKnown = !state.at(at + 3).empty();
  at += 4;
  std::vector<std::string> origins;
  take(origins);
  TheStage().origins = isKnown ? TextOrigins(origins) : std::nullopt;
  TheStage().page = state.at(at);
  if (TheStage().inProgram) SetClipboardText(TheStage().clipboard, TheStage().origins, TheStage().page);
}
