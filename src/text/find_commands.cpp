#include "text/find_commands.h"

#include <algorithm>
#include <functional>

#include "base/regex.h"
#include "base/text.h"
#include "editing/search/replace_nodes.h"
#include "editing/search/tree_search.h"
#include "editing/search/typed_pattern.h"
#include "outline/document.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/prompts.h"
#include "text/panel_edit.h"

namespace {

// A search in the text of a node goes on in its tree.
Document* TreeOf(const TabPage& slot) { return slot.treeName ? DocumentInView(slot.treeName) : nullptr; }

std::string PatternFor(const TabPage& slot, bool toChange = false) {
  const std::string text = slot.memo->Text();
  const Document* document = TreeOf(slot);
  const SearchedPlace place{text, document ? &document->tree : nullptr};
  return toChange ? PatternToChange(PatternsOf(slot).find, place) : TypedPattern(PatternsOf(slot).find, place);
}

// Asks for patterns that were proposed. Cancelled, the one to search for is as before, unless a favourite was added:
// that is proposed next.
class Proposal {
 public:
  explicit Proposal(const Patterns& patterns) : patterns_(patterns), find_(patterns.find.entries) {}
  void Propose(std::string_view find, std::string_view replace) {
    patterns_.find.SetExpression(find);
    patterns_.replace.SetCurrent(replace);
  }
  bool Ask(const std::function<bool()>& ask) {
    const std::string asked = patterns_.find.Current();
    if (ask()) return true;
    if (patterns_.find.Current() == asked) patterns_.find.entries = find_;
    return false;
  }

 private:
  Patterns patterns_;
  std::vector<StoredEntry> find_;
};

size_t NextPlace(std::string_view text, size_t at) { return at + std::max<size_t>(1, CharLength(text, at)); }

// From the end of the selection on. The step after one that found nothing more in this text begins at the top.
bool FindNext(const TabPage& slot, const std::string& pattern) {
  struct Step {
    const Memo* memo = nullptr;
    const Node* row = nullptr;  // whose note it is
    size_t start = 0;
    std::string pattern;
    bool operator==(const Step&) const = default;
  };
  static Step failed;
  Memo& memo = *slot.memo;
  const std::string text = memo.Text();
  const Document* document = TreeOf(slot);
  const Step step{&memo, document ? document->tree.Selected() : nullptr, memo.SelectionStart() + memo.SelectionLength(),
                  pattern};
  const Regex regex(pattern, Case::Ignore);
  RegexMatch match = regex.Find(text, step == failed ? 0 : step.start);
  // An anchor matches where the caret stands: the next such place is wanted.
  if (match && match.length == 0 && match.start == step.start) match = regex.Find(text, NextPlace(text, step.start));
  if (match) {
    failed = {};
    memo.Select(match.start, match.length);
    memo.Focus();
    return true;
  }
  failed = step;
  if (step.start == text.size() && memo.SelectionLength() == 0) memo.Select(0);
  return false;
}

// Upwards capitals count.
bool FindPrevious(Memo& memo, const std::string& pattern) {
  const std::string text = memo.Text();
  const size_t caret = memo.SelectionStart();
  const Regex regex(pattern);
  RegexMatch last, match = regex.Find(text);
  for (; match && match.start < caret; match = regex.Find(text, NextPlace(text, match.start))) {
    if (match.start + match.length <= caret) last = match;
  }
  if (!last) return false;
  memo.Select(last.start, last.length);
  memo.Focus();
  return true;
}

void FindInMemo(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const Patterns patterns = PatternsOf(*slot);
  const std::string selected = slot->memo->SelectedText();
  Proposal proposal(patterns);
  if ((command.variant == "selection" || patterns.find.Current().empty()) && !selected.empty() &&
      !Contains(selected, "\n")) {
    patterns.find.SetCurrent(TextToType(selected));
  }
  if (!proposal.Ask([&] { return AskForList(Say("検索", "Search"), patterns.find); })) return;
  const std::string pattern = PatternFor(*slot);
  if (pattern.empty()) return;
  const bool found = FindNext(*slot, pattern);
  if (found || !TreeOf(*slot)) return ReportSearch(found, Searched::Down);
  if (!SearchOn(*TreeOf(*slot), false)) slot->memo->Focus();
}

void FindNextInMemo(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string pattern = PatternFor(*slot);
  if (pattern.empty()) return;
  const bool backward = command.variant == "backward";
  const bool found = backward ? FindPrevious(*slot->memo, pattern) : FindNext(*slot, pattern);
  if (found || !TreeOf(*slot)) return ReportSearch(found, backward ? Searched::Up : Searched::Down);
  SearchOn(*TreeOf(*slot), backward);
}

struct PresetRow {
  std::string_view variant, pattern;
};
constexpr PresetRow kPresets[] = {
    {"line-numbers", "^[ \\t]*[0-9]+"},
    {"reply-marks", "^> "},
};

// In the selection, or from the caret to the end. A word that was selected is replaced from there on.
bool ReplaceInMemo(PanelText& panel, Command& command) {
  const Patterns patterns = PatternsOf(*panel.slot);
  Proposal proposal(patterns);
  const bool isWord = command.variant == "word" && panel.length > 0;
  if (isWord) proposal.Propose(Regex::Escape(panel.Selected()), Regex::EscapeReplacement(panel.Selected()));
  if (const PresetRow* row = RowOf(kPresets, command)) proposal.Propose(row->pattern, "");
  const Begins begins = isWord ? Begins::InSecond : Begins::InFirst;
  if (!proposal.Ask([&] {
        return AskForFindAndReplace(Say("置換", "Replace"), patterns.find, patterns.replace, nullptr, begins);
      }))
    return false;
  if (patterns.find.Current().empty()) return false;
  const std::string pattern = PatternFor(*panel.slot, true), by = TypedReplacement(patterns.replace.Current(), pattern);

  BackUpText(*panel.slot);
  const bool toEnd = isWord || panel.length == 0;
  const size_t length = toEnd ? panel.text.size() - panel.start : panel.length;
  size_t count = 0;
  const std::string replaced = Regex(pattern).ReplaceAll(panel.text.substr(panel.start, length), by, &count);
  count > 0 ? WithdrawNotFound() : ReportSearch(false, toEnd && panel.start > 0 ? Searched::Down : Searched::All);
  panel.text.replace(panel.start, length, replaced);
  panel.length = toEnd ? 0 : replaced.size();
  return true;
}

// From a note also in the rows; any other text has none around it.
void ReplaceFromPanel(Command& command) {
  const bool inRows = command.variant == "tree" || command.variant == "following" || command.variant == "to-end";
  if (inRows && ActiveTextPage() == &TextPanel()) return ReplaceInRows(command.variant);
  EditActivePanel(ReplaceInMemo, command);
}

const CommandEntry commands[] = {
    {"FindInMemo", FindInMemo},
    {"FindNextInMemo", FindNextInMemo},
    {"ReplaceInMemo", ReplaceFromPanel},
};

}  // namespace

Patterns PatternsOf(const TabPage& slot) {
  if (slot.memo == Edit2Panel().memo || slot.memo == EditPanel().memo)
    return {Lists.strToSearchsForEdit, Lists.strToReplacesForEdit};
  return {Lists.strToSearchs, Lists.strToReplaces};
}
