// The search commands of the trees.

#include "base/text.h"
#include "editing/clipboard.h"
#include "editing/search/tree_search.h"
#include "editing/search/typed_pattern.h"
#include "editing/title_editor.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/prompts.h"

namespace {

enum class Step { Ask, Next };
struct SearchItem {
  std::string_view variant;
  Step step = Step::Next;
  bool backward = false;
  std::string_view pattern = {};
  bool eachWord = false;
  bool valid = false;  // not what is commented out
};
constexpr SearchItem kItems[] = {
    {.variant = "ask", .step = Step::Ask},
    {.variant = "ask-in-tree", .step = Step::Ask},
    {.variant = "ask-for-node", .step = Step::Ask},
    {.variant = "ask-backward", .step = Step::Ask, .backward = true},
    {.variant = "backward", .backward = true},
    {.variant = "valid", .valid = true},
    {.variant = "valid-backward", .backward = true, .valid = true},
    {.variant = "each-word", .eachWord = true},
    {.variant = "part", .pattern = "_part"},
    {.variant = "text", .pattern = "_text"},
    {.variant = "comment", .pattern = "%%"},
};

// In a text panel the same commands search the text.
bool SearchInPanel(const SearchItem& item, const Command& command) {
  if (command.variant == "ask-in-tree" || command.variant == "ask-for-node" || command.variant == "ask-backward")
    return false;
  if (!FindCommand("FindInMemo") || !FindCommand("FindNextInMemo")) return false;
  if (command.variant == "selected-text") return RunInTextPanel("FindTheStr");
  return RunInTextPanel(item.step == Step::Ask ? "Find" : item.backward ? "ComFindPrev" : "ComFindNext");
}

// A part of the edited title, the whole line of a node with a comment, or a name.
std::string TextToSearch(const Document& document) {
  const Node* node = document.tree.Selected();
  if (IsEditingTitle(document)) {
    const std::string text = PaneOf(document).view->EditText(), selected = SelectedInTitle(document);
    if (!selected.empty() && selected != text && selected != TitleWithoutNote(node)) return selected;
  }
  const std::string title = DisplayedTitle(node);
  return Contains(title, "//") ? title : node->rec.name;
}

bool Ask(const Document& document, const Command& command, bool& eachWord) {
  StoredList& patterns = Lists.strToSearchs;
  const std::vector<StoredEntry> before = patterns.entries;
  if (command.variant == "ask-for-node") patterns.SetCurrent(TextToType(TextToSearch(document)));
  SearchLimits limits{.withoutCommentedOut = !IsInNoteNode(document.tree.Selected())};
  if (!AskForSearch(Say("検索 (Ctrl - exluding invisible / Shift - excluding excluded)",
                        "Search(Ctrl - exluding invisible / Shift - excluding excluded)"),
                    patterns, limits)) {
    patterns.entries = before;
    return false;
  }
  const Modifiers& keys = limits.keys;
  eachWord = keys.ctrl && keys.shift;
  FilterOfSearch() = {.folded = keys.ctrl && !keys.shift, .excluded = keys.shift && !keys.ctrl};
  SwitchOption(option::SearchWithoutCommentedOut, limits.withoutCommentedOut);
  return true;
}

// The first match in the panel of the node's text.
void SelectInText(const TreeSearch& search) {
  const TabPage* slot = PaneOf(MainDocument()).text;
  if (!slot || !slot->memo) return;
  std::string pattern = search.eachWord && FindNoCase(search.pattern, kLineMark) == std::string::npos
                            ? AnyWord(search.pattern)
                            : search.pattern;
  for (size_t at; (at = FindNoCase(pattern, kLineMark)) != std::string::npos;) {
    pattern.replace(at, kLineMark.size(), "\n");
  }
  const RegexMatch match = Regex(pattern, Case::Ignore).Find(slot->memo->Text());
  ActivatePage(slot->name);
  if (match) slot->memo->Select(match.start, match.length);
  slot->memo->Focus();
}

// Excluded nodes carry a sign; this one goes through those that are not hidden.
void SelectNextVisibleTransNode(Document& document) {
  Node* node = document.tree.Selected();
  do {
    node = node->expanded ? node->Next() : node->NextOutside();
  } while (node && !IsTransNode(node));
  ReportSearch(node);
  if (node) document.tree.Select(node);
}

bool Search(Document& document, const SearchItem& item, bool eachWord) {
  if (!item.pattern.empty()) Lists.strToSearchs.SetCurrent(item.pattern);
  TreeSearch search{.pattern = TypedPattern(Lists.strToSearchs, {.tree = &document.tree}, eachWord),
                    .eachWord = eachWord,
                    .skip = FilterOfSearch()};
  search.skip.commentedOut = item.valid || option::SearchWithoutCommentedOut;
  Node* selected = document.tree.Selected();

  const FoundNode found = item.backward ? FindBefore(search, selected) : FindBehind(search, selected);
  ReportSearch(static_cast<bool>(found), item.backward ? Searched::Up : Searched::Down);
  if (!found) return false;
  document.tree.MakeVisible(found.node);
  document.tree.Select(found.node);
  if (found.inBody && &document == &MainDocument()) SelectInText(search);
  return true;
}

void SearchTreeCommand(Command& command) {
  Document& document = FocusedDocument();
  if (command.variant == "visible-excluded") return SelectNextVisibleTransNode(document);
  const auto* row = RowOf(kItems, command);
  const SearchItem item = row ? *row : SearchItem{};
  if (SearchInPanel(item, command) || !option::UseStandardSearchDlg) return;

  bool eachWord = item.eachWord;
  if (item.step == Step::Next || Ask(document, command, eachWord)) Search(document, item, eachWord);
}
const CommandEntry searchTreeCommand{"SearchTreeCommand", SearchTreeCommand};

}  // namespace

bool SearchOn(Document& document, bool backward) {
  PaneOf(document).view->Focus();
  return option::UseStandardSearchDlg && Search(document, {.variant = {}, .backward = backward}, false);
}
