// The filter menus: on a panel's text, the clipboard, the address box, or to open the filter itself.
#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "document/new_document.h"
#include "document/open.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "editing/search/replace_nodes.h"
#include "editing/search/tree_search.h"
#include "outline/document.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/prompt_box.h"
#include "settings/prompts.h"
#include "settings/settings.h"
#include "text/filters.h"
#include "text/panel_edit.h"
#include "text/run_program.h"

namespace {

void ReplaceOutline(Document& document, const Filter& filter, const std::string& arguments) {
  Node* root = document.tree.Root();
  std::vector<Node*> children;
  for (Node* child = root->FirstChild(); child; child = child->NextSibling()) children.push_back(child);
  const auto output = RunFilter(document, filter, arguments, TextOfNodes(children));
  if (!output || Trim(*output).empty()) return;  // a program that failed takes nothing away
  const TreeEdit edit(document, Reason::Replacing);
  EraseNodes({root});
  InsertTabbedText(Place::LastChild, root, "root ()\n" + *output);  // so that every line finds its place
  document.tree.Select(root);
}

std::string Changed(const std::vector<FilterRule>& rules, const Node* node, std::string text) {
  for (const FilterRule& rule : rules) {
    if (!rule.pattern.Matches(text)) continue;
    text = ChangeWords(
        node, text,
        [&](const std::string& each) {
          return ApplyRules({&rule, 1}, each);
        },
        &rule.pattern);
  }
  return text;
}

void ApplyToBody(const std::vector<FilterRule>& rules, Node* node) {
  const std::string body = DecodeLineBreaks(GetNodeBodyText(node)), newBody = Changed(rules, node, body);
  if (newBody != body) SetNodeBodyWithPreview(node, newBody);
}

void ApplyToNode(const std::vector<FilterRule>& rules, Node* node) {
  if (!IsOwnRow(node)) {
    const std::string name = ApplyRules(rules, node->rec.name);
    if (name != node->rec.name) SetNodeName(node, name);
    const std::string head = GetNodeHeadText(node), newHead = Changed(rules, node, head);
    if (newHead != head) SetNodeHead(node, newHead);
  }
  ApplyToBody(rules, node);
}

// What the filter makes of the panel's text becomes nodes behind the selected one. The panel keeps its text.
void FilterPanelToNodes(const Filter& filter, const FilterEntry& entry) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string selected = slot->memo->SelectedText();
  Document& document = FocusedDocument();
  const auto output = RunFilter(document, filter, entry.argument, selected.empty() ? slot->memo->Text() : selected);
  if (!output || Trim(*output).empty()) return;
  NoteTextTakenIn(document, *output, OriginsOf(*slot));
  const TreeEdit edit(document, Reason::Inserting);
  Node* anchor = document.tree.Selected();
  InsertTabbedText(anchor->Parent() ? Place::After : Place::LastChild, anchor, *output);
}

// Rules change the names, types and texts of the selected nodes; a program writes the whole outline anew.
void FilterTree(const Filter& filter, const FilterEntry& entry) {
  Document& document = MainDocument();
  if (!filter.program.empty()) return ReplaceOutline(document, filter, entry.argument);
  std::vector<FilterRule> rules = ReadFilterRules(filter.outline);
  for (FilterRule& rule : rules) rule.firstOnEachLine = true;
  const std::vector<Node*> tops = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Replacing);
  KeepLinksTo(tops);
  for (Node* top : tops) {
    const Node* end = top->NextOutside();
    for (Node* node = top; node != end;) {
      const bool isNote = IsNoteNode(node);
      if (!isNote && node->Parent()) ApplyToNode(rules, node);
      node = isNote ? node->NextOutside() : NextSearched(node, {.styleSheets = true}, end);
    }
  }
}

void ShowInResultPanel(const std::string& text) {
  TabPage& result = ResultPanel();
  if (ShowText(result, text)) ActivatePage(result.name);
}

// --- What is filtered

void FilterPanel(const Filter& filter, const FilterEntry& entry) {
  TabPage* slot = ActiveTextPage();
  if (!slot || slot->memo->ReadOnly()) return;
  PanelText panel = TextOf(*slot);
  const std::string before = panel.text;
  if (panel.length == 0 && entry.sign != '|') panel.start = 0, panel.length = panel.text.size();
  const auto output = RunFilter(MainDocument(), filter, entry.argument, std::string(panel.Selected()));
  if (!output) return;
  BackUpText(*slot);
  const size_t top = slot->memo->FirstVisibleLine();
  if (panel.AllSelected() && !filter.program.empty()) {
    PutText(*slot, *output, {.fileName = slot->fileName});  // a save asks first
  } else {
    panel.Replace(panel.start, panel.length, *output);
    ShowIn(*slot->memo, panel);
  }
  slot->memo->ScrollToLine(top);
  ActivatePage(slot->name);
}

void FilterPanelToResult(const Filter& filter, const FilterEntry& entry) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string selected = slot->memo->SelectedText();
  const auto output =
      RunFilter(MainDocument(), filter, entry.argument, selected.empty() ? slot->memo->Text() : selected, true);
  if (output && filter.program.empty()) ShowInResultPanel(*output);
}

void FilterClipboard(const Filter& filter, const FilterEntry& entry) {
  if (const auto output = RunFilter(MainDocument(), filter, entry.argument, ClipboardText())) SetClipboardText(*output);
}

void FilterClipboardToResult(const Filter& filter, const FilterEntry& entry) {
  const auto output = RunFilter(MainDocument(), filter, entry.argument, ClipboardText(), true);
  if (output && filter.program.empty()) ShowInResultPanel(*output);
}

void FilterBox(ComboBox& box, const Filter& filter, const FilterEntry& entry) {
  std::string text = box.Text();
  const size_t start = box.SelectionLength() > 0 ? box.SelectionStart() : 0;
  const size_t length = box.SelectionLength() > 0 ? box.SelectionLength() : text.size();
  const auto output = RunFilter(MainDocument(), filter, entry.argument, text.substr(start, length));
  if (!output) return;
  box.SetText(text.replace(start, length, *output));
  box.Select(start, output->size());
}

void FilterAddress(const Filter& filter, const FilterEntry& entry) {
  if (auto* box = Find<ComboBox>(kAddressBox)) FilterBox(*box, filter, entry);
}

void FilterPrompt(const Filter& filter, const FilterEntry& entry) {
  if (PromptBox* box = PromptBox::Current()) FilterBox(box->Focused(), filter, entry);
}

void FilterMails(const Filter& filter, const FilterEntry& entry) {
  MailImport()([&](const std::string& body) { return RunFilter(MainDocument(), filter, entry.argument, body); });
}

// --- What is remembered

using Setting = std::string SettingValues::*;
struct Memory {
  Setting label, caption;
};
constexpr Memory kFavorite = {&SettingValues::favoriteFilter, &SettingValues::favoriteFilterArg};
constexpr Memory kClipboard = {&SettingValues::lastFilter, &SettingValues::lastFilterArg};
constexpr Memory kAddress = {&SettingValues::lastFilterEdit, &SettingValues::lastFilterEditArg};
constexpr Memory kMails = {&SettingValues::prevFilterToMailBody, &SettingValues::prevFilterToMailBodyArg};
constexpr Memory kValue = {&SettingValues::lastFilter2, &SettingValues::lastFilter2Arg};
constexpr Memory kValueBefore = {&SettingValues::nextLastFilter2, &SettingValues::nextLastFilter2Arg};

void Remember(const Memory& memory, const FilterEntry& entry) {
  const std::string label = entry.Label();
  if (Settings.*memory.label == label) return;
  if (memory.label == kClipboard.label && Contains(label, kInsertionMark)) return;
  if (memory.label == kValue.label) {
    Settings.*kValueBefore.label = Settings.*kValue.label;
    Settings.*kValueBefore.caption = Settings.*kValue.caption;
  }
  Settings.*memory.label = label;
  Settings.*memory.caption = entry.argumentCaption;
}

void RememberForPage(const Filter& filter, const FilterEntry& entry) {
  LastFilter& last = LastFilterOfPage();
  last = {.isTree = false,
          .command = (entry.sign == '|' ? "| " : "") + filter.outline,
          .argument = entry.argument,
          .executedArgument = entry.argumentCaption};
}

// --- The commands

struct Target {
  std::string_view variant;
  void (*run)(const Filter& filter, const FilterEntry& entry);
  const Memory* memory = nullptr;  // null: that of the page
};
constexpr Target kTargets[] = {
    {"", FilterPanel},
    {"deletes", FilterPanel},
    {"panel-to-result", FilterPanelToResult},
    {"panel-to-nodes", FilterPanelToNodes},
    {"tree", FilterTree},
    {"clipboard", FilterClipboard, &kClipboard},
    {"clipboard-to-result", FilterClipboardToResult, &kValue},
    {"address", FilterAddress, &kAddress},
    {"prompt", FilterPrompt},
    {"mails", FilterMails, &kMails},
};

void Edit(const std::string& outline, int language) {
  Document& main = MainDocument();
  if (FileExists(outline)) {
    OpenFileIntoTree(main, outline);
  } else if (CanReplaceDocument(main)) {
    main.language = language;
    NewDocument(main, outline);
  }
}

void ExecuteFilterMenuItem(Command& command) {
  FilterEntry entry = ParseFilterEntry(command.value);
  if (entry.name.empty()) return;
  const bool isBook = command.variant == "book", edits = command.ctrl && command.shift;
  std::optional<Filter> filter = FindFilter(entry.name + (isBook ? "_Word_Filter" : ""), TemplatesFolder());
  if (filter && isBook) filter->outline = CombinePath(TemplatesFolder(), entry.name + "_Word.pat");
  if (filter && (isBook || edits)) return Edit(filter->outline, filter->language);
  if (!AskForArgument(entry, command.ctrl || command.shift || entry.sign == '!')) return;
  if (!filter || !FileExists(filter->File())) {
    const std::string file = filter ? std::string(FileNameOf(filter->File())) : entry.name;
    return SayMissing(file);
  }
  const Target& target = *std::ranges::find(kTargets, command.variant, &Target::variant);
  if (target.memory) {
    Remember(*target.memory, entry);
  } else if (target.variant.empty()) {
    RememberForPage(*filter, entry);
  }
  target.run(*filter, entry);
  UpdateWindowTitle();
}
const CommandEntry executeFilterMenuItem{"ExecuteFilterMenuItem", ExecuteFilterMenuItem};

// The last filter of this kind of page once more.
void RepeatPageFilter(Command& command) {
  const LastFilter last = LastFilterOfPage();
  if (last.command.empty() && !last.isTree) return;
  if (last.isTree) {
    command.variant = command.variant == "asking" ? "filter" : "filter-again";
    return FindCommand("CompileCommand")(command);
  }
  FilterEntry entry = ParseFilterLabel(last.command.starts_with("| ") ? "| " : "", last.executedArgument);
  const std::string file = last.command.substr(entry.sign ? 2 : 0);
  entry.name = BaseNameOf(file);
  entry.argument = last.argument;
  const std::optional<Filter> filter = FindFilter(entry.name, std::string(FolderOf(file)));
  if (!filter || !FileExists(filter->File())) return;
  if (command.variant == "asking") {
    const auto argument =
        PromptForArgument(entry.argumentCaption, entry.argumentCaption, entry.argument, false, Lists.argToExecutes);
    if (!argument) return;
    entry.argument = *argument;
    RememberForPage(*filter, entry);
  }
  FilterPanel(*filter, entry);
}
const CommandEntry repeatPageFilter{"RepeatPageFilter", RepeatPageFilter};

// The document is the filter; the panel stays as it is.
void FilterWithDocument(Command& command) {
  const Document& main = MainDocument();
  Filter filter{.outline = main.fileName, .program = {}};
  if (IsRulesDocument()) {
    filter.outline = FileOfRules();
  } else {
    const std::string_view extension = IsCompiledToProgram(main.language) ? ".exe" : Languages[main.language].extension;
    filter.program = ChangeExtension(main.fileName, extension);
    filter.language = main.language;
  }
  FilterEntry entry;
  if (command.ctrl != command.shift) {
    const auto argument = PromptForArgument("ARGV", "ARGV", kInsertionMark, true, Lists.argToExecutes);
    if (!argument) return;
    entry.argument = *argument;
  }
  if (FileExists(filter.File())) FilterPanelToResult(filter, entry);
}
const CommandEntry filterWithDocument{"FilterWithDocument", FilterWithDocument};

// Each row of an outline is a rule of such a table, in all of it: its name is the pattern, its text the replacement.
// One without a text, the letter above some words, replaces nothing.
std::vector<FilterRule> TableOf(const Tree& tree) {
  std::vector<FilterRule> rules;
  for (const Node* node = tree.At(1); node; node = node->Next()) {
    const std::string &pattern = node->rec.name, by = ReplaceAll(GetNodeBodyText(node), kLineMark, "\n");
    if (!pattern.empty() && !by.empty()) rules.push_back({Regex(pattern), by, false});
  }
  return rules;
}

void ReplaceTextsUsingTableTree(Command&) {
  Document& document = MainDocument();
  const std::vector<FilterRule> table = TableOf(WorkDocument().tree);
  const TreeEdit edit(document, Reason::Replacing);
  for (Node* node = document.tree.Root(); node; node = node->Next()) ApplyToBody(table, node);
}
const CommandEntry replaceTextsUsingTableTree{"ReplaceTextsUsingTableTree", ReplaceTextsUsingTableTree};

// With the second tree as its table, the text of a page is changed on another one.
TabPage* TargetOf(const TabPage* page) {
  if (page == &EditPanel()) return &Edit2Panel();
  if (page == &Edit2Panel() || page == &SrcPanel()) return &Src2Panel();
  return page == &Src2Panel() ? &Edit2Panel() : nullptr;
}

bool ReplaceByDocument(PanelText& panel, Command&) {
  panel.text = ApplyRules(TableOf(MainDocument().tree), panel.text);
  panel.PlaceCaret(0);
  return true;
}

void ConvertMemoUsingTreeAsTable(Command& command) {
  if (command.variant == "document") return EditActivePanel(ReplaceByDocument, command);
  const TabPage* source = ActiveTextPage();
  TabPage* target = TargetOf(source);
  if (!target || target->memo->ReadOnly()) return;
  PutText(*target, ApplyRules(TableOf(WorkDocument().tree), source->memo->Text()));
  target->memo->Select(0);
}
const CommandEntry convertMemoUsingTreeAsTable{"ConvertMemoUsingTreeAsTable", ConvertMemoUsingTreeAsTable};

struct RepeatItem {
  std::string_view variant;
  const Memory& memory;
  void (*run)(const Filter& filter, const FilterEntry& entry);
};
constexpr RepeatItem kRepeats[] = {
    {"favorite", kFavorite, FilterClipboard},   {"clipboard", kClipboard, FilterClipboard},
    {"address", kAddress, FilterAddress},       {"mails", kMails, FilterMails},
    {"value", kValue, FilterClipboardToResult}, {"value-before", kValueBefore, FilterClipboardToResult},
};

void RunLastFilter(Command& command) {
  const TextPair variant = SplitAt(command.variant, ",");
  const auto row = std::ranges::find(kRepeats, variant.before, &RepeatItem::variant);
  if (row == std::end(kRepeats)) return;
  FilterEntry entry = ParseFilterLabel(Settings.*row->memory.label, Settings.*row->memory.caption);
  const std::optional<Filter> filter = FindFilter(entry.name, TemplatesFolder());
  if (!filter) return;
  if (command.ctrl && command.shift) return Edit(filter->outline, filter->language);
  if (!FileExists(filter->File()) || !AskForArgument(entry, variant.found)) return;
  if (row->run == FilterClipboardToResult) {
    Remember(kValue, entry);
  } else if (&row->memory != &kFavorite) {
    Remember(row->memory, entry);
  }
  row->run(*filter, entry);
  UpdateWindowTitle();
}
const CommandEntry runLastFilter{"RunLastFilter", RunLastFilter};

}  // namespace
