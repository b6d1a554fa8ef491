// Finding and replacing in the text of a panel. The two edit panels share their patterns, all others share theirs with
// the trees.
#include <functional>

#include "base/regex.h"
#include "base/text.h"
#include "editing/search/search_words.h"
#include "outline/document.h"
#include "outline/panes.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "platform/window.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/panel_text.h"
#include "settings/prompts.h"
#include "text/memo_files.h"
#include "text/panel_edit.h"

namespace {

struct Patterns {
  StoredList& find;
  StoredList& replace;
};
Patterns PatternsOf(const TabPage& slot) {
  if (slot.memo == Edit2Panel().memo || slot.memo == EditPanel().memo)
    return {Lists.strToSearchsForEdit, Lists.strToReplacesForEdit};
  return {Lists.strToSearchs, Lists.strToReplaces};
}

// Asks for patterns that were proposed. Cancelled, the one to search for is as before, unless a favourite was added:
// that is proposed next.
class Proposal {
 public:
  explicit Proposal(const Patterns& patterns) : patterns_(patterns), find_(patterns.find.entries) {}
  void Propose(std::string_view find, std::string_view replace) {
    patterns_.find.SetCurrent(find);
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

// From the end of the selection on. The step after one that found nothing more begins at the top.
bool FindNext(Memo& memo, const std::string& pattern) {
  struct Step {
    const Memo* memo = nullptr;
    size_t start = 0;
    std::string pattern;
    bool operator==(const Step&) const = default;
  };
  static Step failed;
  const std::string text = memo.Text();
  const Step step{&memo, memo.SelectionStart() + memo.SelectionLength(), pattern};
  const RegexMatch match = Regex(pattern, Case::Ignore).Find(text, step == failed ? 0 : step.start);
  if (match && match.length > 0) {
    failed = {};
    memo.Select(match.start, match.length);
    memo.Focus();
    return true;
  }
  failed = step;
  if (step.start == text.size() && memo.SelectionLength() == 0) memo.Select(0);
  return false;
}

// The text that a pattern made from a selection stands for; any other pattern is taken as it is.
std::string TextOfPattern(const std::string& pattern) {
  std::string text;
  for (size_t at = 0; at < pattern.size(); ++at) {
    if (pattern[at] == '\\' && at + 1 < pattern.size()) ++at;
    text += pattern[at];
  }
  return Regex::Escape(text) == pattern ? text : pattern;
}

// Upwards it is no expression, and capitals count.
bool FindPrevious(Memo& memo, const std::string& pattern) {
  const std::string text = TextOfPattern(pattern);
  const size_t at = memo.Text().substr(0, memo.SelectionStart()).rfind(text);
  if (at == std::string::npos) return false;
  memo.Select(at, text.size());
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
    patterns.find.SetCurrent(Regex::Escape(selected));
  }
  if (!proposal.Ask([&] { return AskForList(Say("検索", "Search"), patterns.find); })) return;
  if (!patterns.find.Current().empty()) ReportSearch(FindNext(*slot->memo, patterns.find.Current()));
}

// A step that finds nothing in a node's text goes on in the tree.
void FindNextInMemo(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string& pattern = PatternsOf(*slot).find.Current();
  if (pattern.empty()) return;
  const bool found =
      command.variant == "backward" ? FindPrevious(*slot->memo, pattern) : FindNext(*slot->memo, pattern);
  if (!found && slot == &TextPanel()) PaneOf(MainDocument()).view->Focus();
  ReportSearch(found);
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
  const Regex regex(patterns.find.Current(), Case::Exact);
  if (!regex.IsValid()) return ShowWarning(regex.Error()), false;

  BackUpText(*panel.slot);
  const bool toEnd = isWord || panel.length == 0;
  const size_t length = toEnd ? panel.text.size() - panel.start : panel.length;
  const std::string replaced = regex.ReplaceAll(panel.text.substr(panel.start, length), patterns.replace.Current());
  panel.text.replace(panel.start, length, replaced);
  panel.length = toEnd ? 0 : replaced.size();
  return true;
}

const CommandEntry commands[] = {
    {"FindInMemo", FindInMemo},
    {"FindNextInMemo", FindNextInMemo},
    {"ReplaceInMemo", Edits<ReplaceInMemo>},
};

}  // namespace
