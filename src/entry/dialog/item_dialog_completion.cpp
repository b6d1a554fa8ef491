// What the node input dialog offers for the text so far: the list below it, and the first of it behind the caret.
#include <algorithm>
#include <set>

#include "base/language_facts.h"
#include "base/text.h"
#include "entry/dialog/completion_candidates.h"
#include "entry/dialog/item_dialog_form.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "settings/panels.h"

void ItemDialog::Changed() {
  matches_.clear();
  if (Text().empty()) {  // what is typed now has nothing to do with it
    line_ = {};
    holdsLines = false;
  }
  if (byCode_ || showing_) return;
  RebuildCompletions(Text().substr(0, SelectionLength() ? Caret() : std::string::npos));
}

void ItemDialog::RebuildCompletions(const std::string& typed) {
  std::vector<std::string> candidates = list_.Items();
  constexpr size_t kLongest = 15;
  const bool isExhausted = !nothingFor_.empty() && typed.starts_with(nothingFor_);
  if (CountChars(typed) >= kLongest) {
    candidates.clear();
  } else if (!isExhausted) {
    candidates = CompletionCandidates({.selected = edited_,
                                       .language = request.language,
                                       .typed = typed,
                                       .kind = state.Kind(),
                                       .belowSelected = request.mode == EntryMode::AddChild,
                                       .hadCandidates = !candidates.empty()});
  }
  nothingFor_ = candidates.empty() ? (isExhausted ? nothingFor_ : typed) : "";
  list_.SetItems(candidates);
  list_.Highlight(candidates.empty() ? -1 : 0);
  list_.SetOpen(false);
  // An entry found by its abbreviation stays in the list: it would replace what was typed. So do the title "First
  // chapter" of a text behind "First" and the date behind the year, which are whole.
  const auto completes = [&](const std::string& each) {
    const std::string shown = WithoutMarker(each), next = shown.substr(std::min(typed.size(), shown.size()), 4);
    const bool isWhole = next.starts_with(' ') || next.starts_with('/');
    const bool isOtherTitle = isWhole && !next.starts_with(" //") && !typed.starts_with('_');
    // Who types "total" over "totall" means no "l".
    const bool isItself = request.mode == EntryMode::Edit && edited_ && edited_->rec.name != typed &&
                          (shown + " ").starts_with(edited_->rec.name + " ");
    return shown.starts_with(typed) && !isItself && !(isOtherTitle && IsTextLanguage(request.language));
  };
  const auto first = std::ranges::find_if(candidates, completes);
  if (typed.empty() || first == candidates.end()) {
    if (Text() != typed) SetText(typed);
    return;
  }
  list_.Highlight(int(first - candidates.begin()));
  const std::string shown = WithoutMarker(*first);  // who types on behind it means no "|"
  SetText(shown, typed.size(), shown.size() - typed.size());
  FillValues();
}

// The completion that stands in the text as it was offered; empty: there is none.
std::string ItemDialog::ShownCandidate() const {
  const std::vector<std::string> candidates = list_.Items();
  const auto shown = std::ranges::find(candidates, Text(), WithoutMarker);
  return shown == candidates.end() ? "" : *shown;
}

// A directive that takes a colour or a style offers them.
void ItemDialog::FillValues() {
  const std::vector<std::string> values = ValuesOfDirective(Text());
  if (values.empty()) return;
  list_.SetItems(values);
  list_.Highlight(-1);
}

void ItemDialog::ToggleList() {
  if (!list_.IsOpen() && list_.Items().empty()) RebuildCompletions(Text());
  list_.SetOpen(!list_.IsOpen());
}

void ItemDialog::StepCandidate(int by, bool around) {
  const int count = int(list_.Items().size());
  int line = list_.Highlighted() + by;
  if (around && count > 0) line = (line + count) % count;
  if (line < 0 || line >= count) return;
  list_.SetOpen(!around);
  list_.Highlight(line);
  SetTextAtMarker(list_.Text());
}

void ItemDialog::ChooseCandidate() {
  list_.SetOpen(false);
  if (list_.Highlighted() >= 0) SetTextAtMarker(list_.Text());
  FillValues();
  edit_.Focus();
}

void ItemDialog::CompleteWord() {
  const std::string text = Text();
  const size_t caret = Caret() + SelectionLength();
  if (text.empty()) {
    const CurrentPage& page = LastPage();
    if (page.url.empty()) return;
    const std::string link =
        OutsideTitle(page.title, "page").append(kHeadBodySeparator).append(OutsideAddress(page.url));
    return SetText(link);
  }
  const std::string shown = ShownCandidate(), marked = shown.empty() ? text : shown;
  if (Contains(marked, "|")) return SetTextAtMarker(marked);
  const std::string before = text.substr(0, caret), after = text.substr(caret);
  const Completion completed =
      CompleteEntry(before, edited_ ? request.place.Parent() : nullptr, request.language, state.Kind() == nkOut);
  if (!completed.found) return Select(caret);
  if (Contains(completed.text, "|")) {
    SetTextAtMarker(completed.text + after);
  } else {
    SetText(completed.text + after, completed.text.size());
  }
  FillValues();
}

// What begins as the text before the caret does: entries of the list, else names of the outline.
std::vector<std::string> ItemDialog::Matches() const {
  const std::string prefix = LowerCase(Text().substr(0, Caret()));
  if (prefix.empty()) return {};
  std::vector<std::string> matches = list_.Items();
  const auto isOther = [&](const std::string& text) { return !LowerCase(text).starts_with(prefix); };
  std::erase_if(matches, isOther);
  if (!matches.empty()) return matches;
  std::set<std::string> offered;
  const auto add = [&](const std::string& text) {
    if (!isOther(text) && offered.insert(text).second) matches.push_back(text);
  };
  for (Node* node = edited_ ? edited_->Owner().Root() : nullptr; node; node = node->Next()) {
    const bool isList = !state.leaf && IsLeafNode(node) && VariablesOf(node).size() > 1;  // "a = 1, b", which none uses
    if (!isList) add(node->rec.name + (state.leaf ? " // " + GetNodeHeadText(node) : ""));
    if (!HasNamesInSource(request.language)) continue;
    for (const std::string& name : NamesOf(node)) {
      if (name != node->rec.name) add(name);
    }
  }
  return matches;
}

void ItemDialog::CompleteByPrefix() {
  std::vector<std::string> matches = matches_.empty() ? Matches() : std::move(matches_);
  const auto isShown = [&] { return WithoutMarker(matches.front()) == Text(); };
  if (matches.size() > 1 && isShown()) std::ranges::rotate(matches, matches.begin() + 1);
  if (matches.empty() || isShown()) return;
  SetTextAtMarker(matches.front());
  matches_ = std::move(matches);
}
