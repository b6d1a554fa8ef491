// What a user would see.
#include <algorithm>
#include <utility>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "commands.h"
#include "line.h"
#include "outline/node_text.h"
#include "platform/browser.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/mail.h"
#include "platform/memo.h"
#include "platform/process.h"
#include "platform/simple_controls.h"
#include "platform/tree_view.h"
#include "platform/window.h"
#include "program.h"
#include "settings/menu_model.h"

namespace {

using Arguments = std::vector<std::string>;

std::string WholeTree(const Tree& tree) {
  std::string text;
  for (const Node* node = tree.Root(); node; node = node->Next()) {
    text += Repeat("\t", static_cast<size_t>(node->Level())) + DisplayedTitle(node) + "\n";
  }
  return text;
}

std::string VisibleTree(const Document& document) {
  std::string text;
  for (const Node* node = document.tree.Root(); node;) {
    const bool open = node->expanded && node->HasChildren();
    text += Repeat("\t", static_cast<size_t>(node->Level()));
    if (node->HasChildren()) text += open ? "- " : "+ ";
    if (node == document.marked) text += "> ";
    text += DisplayedTitle(node) + "\n";
    node = open ? node->FirstChild() : node->NextOutside();
  }
  return text;
}

Node& SelectedNode() {
  Node* node = LastTree().tree.Selected();
  if (!node) throw ScenarioError("no node is selected");
  return *node;
}

std::string NodeFacts(const Node& node) {
  static constexpr const char* kKinds[] = {"nkIn", "nkOut", "nkInOut", "nkClass", "nkVirtual", "nkFunc"};
  static constexpr const char* kPictures[] = {
      "FUNCNODE",         "CLASSNODE",
      "INDATANODE",       "OUTDATANODE",
      "INOUTDATANODE",    "TRANSFUNCNODE",
      "PARTNODE",         "RETNODE",
      "ARGNODE",          "TMPLNODE",
      "IFNODE",           "VFUNCNODE",
      "WHILENODE",        "INRELNODE",
      "OUTRELNODE",       "AGGRNODE",
      "COMPONODE",        "MAPNODE",
      "PACKAGENODE",      "IMAGEPARTNODE",
      "INLINEPARTNODE",   "GENREFPARTNODE",
      "INLINEFUNCNODE",   "CHECKEDNODE",
      "NOTCHECKEDNODE",   "BREAKNODE",
      "DECLNODE",         "ELSENODE",
      "ELSIFNODE",        "RETVALUENODE",
      "ARGVNODE",         "EXITNODE",
      "TRANSCHECKEDNODE", "TRANSNOTCHECKEDNODE",
      "TRANSINDATANODE",  "TRANSOUTDATANODE",
  };
  char signs[16];
  snprintf(signs, sizeof signs, "%x", node.rec.signs);
  return Join({kKinds[node.rec.kind], signs, std::to_string(node.rec.keywordCode), kPictures[node.picture / 2 % 36],
               std::to_string(node.rec.srcFirstLine), std::to_string(node.rec.srcLastLine)},
              " ");
}

std::string TextOf(const std::string& name) {
  Control& control = Component(name);
  if (auto* view = dynamic_cast<TreeView*>(&control)) return view->EditText();
  if (auto* list = dynamic_cast<ListBox*>(&control)) return Join(list->Items(), "\n");
  if (auto* list = dynamic_cast<DropList*>(&control)) return Join(list->Items(), "\n");
  if (auto* group = dynamic_cast<RadioGroup*>(&control)) return std::to_string(group->Chosen());
  if (auto* box = dynamic_cast<CheckBox*>(&control)) return box->Text() + (box->Checked() ? "\tchecked" : "");
  return control.Text();
}

std::string ItemFacts(const MenuItem& item) {
  return Join({item.Caption(), item.Checked() ? "checked" : "-", item.state.visible ? "visible" : "hidden",
               item.state.enabled ? "enabled" : "disabled", item.key.empty() ? "-" : item.key},
              "\t");
}

void AppendMenu(std::string& text, const std::vector<MenuEntry>& entries, size_t level) {
  for (const MenuEntry& entry : entries) {
    text += Repeat("\t", level);
    if (entry.IsSeparator()) {
      text += "---\n";
      continue;
    }
    if (entry.checked) text += "* ";
    text += (entry.enabled ? entry.caption : "(" + entry.caption + ")") + "\n";
    if (entry.open) AppendMenu(text, entry.open(), level + 1);
  }
}

std::string FileText(const Arguments& arguments) {
  const auto bytes = ReadFile(RealName(arguments[0]));
  if (!bytes) return "(no file)";
  const std::string text = TextFromFile(*bytes);
  if (arguments.size() == 1) return text;
  std::string chosen;
  for (const std::string& line : Lines(text)) {
    if (std::any_of(arguments.begin() + 1, arguments.end(),
                    [&](const std::string& start) { return line.starts_with(start); })) {
      chosen += line + "\n";
    }
  }
  return chosen;
}

std::string FileBytes(const std::string& name) {
  const auto bytes = ReadFile(RealName(name));
  if (!bytes) return "(no file)";
  std::string hex;
  for (const char c : *bytes) {
    constexpr std::string_view kDigits = "0123456789abcdef";
    hex += {kDigits[static_cast<unsigned char>(c) >> 4], kDigits[c & 15]};
  }
  return hex;
}

template <class List>
std::string TakeLines(List& list) {
  std::string text;
  for (const auto& line : list) text += line + "\n";
  list.clear();
  return text;
}

std::string StartedPrograms() {
  std::vector<std::string> lines;
  for (const auto& arguments : Started().list) {
    std::vector<std::string> shown;
    for (const std::string& argument : arguments) shown.push_back(ShownName(argument));
    lines.push_back(QuoteArguments(shown));
  }
  Started().list.clear();
  return TakeLines(lines);
}

std::string TakeDrafts() {
  std::string text;
  for (const MailDraft& draft : KeptDrafts()) {
    const auto add = [&](const char* label, const std::string& value) {
      if (!value.empty()) text += std::string(label) + ": " + value + "\n";
    };
    add("To", draft.to);
    add("Cc", draft.cc);
    add("Subject", draft.subject);
    for (const std::string& file : draft.attachments) add("Attachment", file);
    text += "\n" + draft.body + (draft.body.ends_with('\n') ? "" : "\n");
  }
  KeptDrafts().clear();
  return text;
}

std::string PageFacts(const std::string& number) {
  auto& browser = dynamic_cast<Browser&>(Component("WebBrowser" + number));
  return FileUrlToPath(browser.Url()) + "\t" + browser.Title();
}

struct PrintRow {
  const char* name;
  bool needsProgram;
  size_t arguments;  // least
  std::string (*text)(const Arguments&);
};

const PrintRow kPrints[] = {
    {"tree", true, 0, [](const Arguments&) { return WholeTree(MainDocument().tree); }},
    {"tree3", true, 0, [](const Arguments&) { return WholeTree(WorkDocument().tree); }},
    {"tree4", true, 0, [](const Arguments&) { return WholeTree(LinkDocument().tree); }},
    {"view", true, 0, [](const Arguments&) { return VisibleTree(LastTree()); }},
    {"selection", true, 0,
     [](const Arguments&) {
       const Node& node = SelectedNode();
       return std::to_string(node.Owner().IndexOf(&node)) + " " + DisplayedTitle(&node);
     }},
    {"node", true, 0, [](const Arguments&) { return NodeFacts(SelectedNode()); }},
    {"caret", true, 1,
     [](const Arguments& a) {
       const CharRange range = SelectionIn(Component(a[0]));
       return std::to_string(range.start) + " " + std::to_string(range.length);
     }},
    {"text", true, 1, [](const Arguments& a) { return TextOf(a[0]); }},
    {"caption", true, 0, [](const Arguments&) { return Component("Viewer").Text(); }},
    {"status", true, 0, [](const Arguments&) { return Component("StatusBar1").Text(); }},
    {"item", true, 1, [](const Arguments& a) { return ItemFacts(PreparedItem(a[0])); }},
    {"menu", true, 1,
     [](const Arguments& a) {
       std::string text;
       AppendMenu(text, MenuEntries(PreparedItem(a[0])), 0);
       return text;
     }},
    {"page", true, 1, [](const Arguments& a) { return PageFacts(a[0]); }},
    {"drafts", false, 0, [](const Arguments&) { return TakeDrafts(); }},
    {"clipboard", false, 0,
     [](const Arguments&) { return TheStage().inProgram ? ClipboardText() : TheStage().clipboard; }},
    {"messages", false, 0, [](const Arguments&) { return TakeLines(Script().log); }},
    {"ended", false, 0, [](const Arguments&) { return std::exchange(TheStage().ended, ""); }},
    {"started", false, 0, [](const Arguments&) { return StartedPrograms(); }},
    {"file", false, 1, FileText},
    {"bytes", false, 1, [](const Arguments& a) { return FileBytes(a[0]); }},
};

}  // namespace

const MenuItem& PreparedItem(const std::string& name) {
  const MenuItem* item = FindItem(name);
  if (!item) throw ScenarioError("there is no menu item \"" + name + "\"");
  const MenuItem* menu = item;
  while (menu->parent) menu = menu->parent;
  PrepareMenu(*menu);
  return *item;
}

void Print(const Arguments& arguments) {
  const auto* row = std::find_if(std::begin(kPrints), std::end(kPrints),
                                 [&](const PrintRow& each) { return arguments[0] == each.name; });
  if (row == std::end(kPrints)) throw ScenarioError("can't print \"" + arguments[0] + "\"");
  if (row->needsProgram && !TheStage().inProgram) throw ScenarioError("the program is not running");
  if (arguments.size() <= row->arguments) throw ScenarioError("print what of \"" + arguments[0] + "\"?");
  std::string text = ShownName(row->text({arguments.begin() + 1, arguments.end()}));
  if (!text.ends_with('\n')) text += '\n';
  TheStage().output += text;
}
