// What the node input dialog offers for the text so far: the list below it, and the first of it behind the caret.
#include <algorithm>

#include "base/language_facts.h"
#include "base/text.h"
#include "entry/dialog/completion_candidates.h"
#include "entry/dialog/item_dialog_form.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "settings/panels.h"

void ItemDialog::CloseList() { list_.SetOpen(false); }

void ItemDialog::OfferNothing() {
  CloseList();
  Entries().candidates.clear();
  list_.SetItems({});
  nothingFor_.clear();
}

void ItemDialog::Changed() {
  search_.isNew = true;
  if (Text().empty()) {  // what is typed now has nothing to do with it
    line_ = {};
    holdsLines = false;
  }
  if (byCode_ || showing_) return;
  RebuildCompletions(std::string_view(Text()).substr(0, SelectionLength() ? Caret() : std::string::npos));
}

void ItemDialog::RebuildCompletions(std::string_view text) {
  const std::string typed(text);
  std::vector<std::string>& candidates = Entries().candidates;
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
  CloseList();
  // An entry found by its abbreviation stays in the list: it would replace what was typed. So does the title "First
  // chapter" of a text behind "First", which is whole.
  const auto completes = [&](const std::string& each) {
    const std::string shown = WithoutMarker(each), next = shown.substr(std::min(typed.size(), shown.size()), 4);
    const bool isOtherTitle = next.starts_with(' ') && !next.starts_with(" //") && !typed.starts_with('_');
    return shown.starts_with(typed) && !(isOtherTitle && IsTextLanguage(request.language));
  };
  const auto first = std::ranges::find_if(candidates, completes);
  if (typed.empty() || first == candidates.end()) {
    if (Text() != typed) SetText(typed, typed.size());
    return;
  }
  list_.Highlight(int(first - candidates.begin()));
  const std::string shown = WithoutMarker(*first);  // who types on behind it means no "|"
  SetText(shown, typed.size(), shown.size() - typed.size());
  FillValues();
}

// The completion that stands in the text as it was offered, or null.
const std::string* ItemDialog::ShownCandidate() const {
  const std::vector<std::string>& candidates = Entries().candidates;
  const auto shown = std::ranges::find(candidates, Text(), WithoutMarker);
  return shown == candidates.end() ? nullptr : &*shown;
}

// A directive that takes a colour or a style offers them.
void ItemDialog::FillValues() {
  const std::vector<std::string> values = ValuesOfDirective(Text());
  if (values.empty()) return;
  Entries().candidates = values;
  list_.SetItems(values);
  list_.Highlight(-1);
}

void ItemDialog::ToggleList() {
  if (!list_.IsOpen() && list_.Items().empty()) RebuildCompletions(Text());
  list_.SetOpen(!list_.IsOpen());
}

void ItemDialog::StepCandidate(int by, bool around) {
  const std::vector<std::string> items = list_.Items();
  const int count = int(items.size());
  int line = list_.Highlighted() + by;
  if (count == 0) return;
  if (around) line = (line + count) % count;
  if (line < 0 || line >= count) return;
  list_.SetOpen(!around);
  list_.Highlight(line);
  SetTextAtMarker(items[size_t(line)]);
}

void ItemDialog::ChooseCandidate(int line) {
  const std::vector<std::string> items = list_.Items();
  CloseList();
  if (line >= 0 && line < int(items.size())) SetTextAtMarker(items[size_t(line)]);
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
    return SetText(link, link.size());
  }
  const std::string* const shown = ShownCandidate();
  const std::string& marked = shown ? *shown : text;
  if (Contains(marked, "|")) return SetTextAtMarker(marked);
  const std::string before = text.substr(0, caret), after = text.substr(caret);
  const std::optional<std::string> completed =
      CompleteEntry(before, edited_ ? PlaceOfNew().Parent() : nullptr, request.language, state.Kind() == nkOut);
  if (!completed) return Select(caret);
  if (Contains(*completed, "|")) {
    SetTextAtMarker(*completed + after);
  } else {
    SetText(*completed + after, completed->size());
  }
  FillValues();
}

// First the list, then the names of the outline; at their end it begins anew.
std::string ItemDialog::NextMatch() {
  if (search_.isNew) {
    search_ = {.prefix = LowerCase(Text().substr(0, Caret())), .isNew = false};
  } else if (search_.isExhausted) {
    search_ = {.prefix = search_.prefix, .isNew = false};
  }
  const auto fits = [&](std::string_view text) { return LowerCase(text).starts_with(search_.prefix); };
  if (search_.prefix.empty()) return {};
  const std::vector<std::string> items = list_.Items();
  for (size_t i = search_.next; i < items.size(); ++i) {
    if (!fits(items[i])) continue;
    search_.next = i + 1;
    search_.isExhausted = i + 1 == items.size();
    list_.Highlight(int(i));
    return items[i];
  }
  const auto isNew = [&](const std::string& text) { return fits(text) && search_.offered.insert(text).second; };
  for (Node* node = edited_ ? edited_->Owner().At(search_.next) : nullptr; node; node = node->Next(), ++search_.next) {
    const std::string whole = node->rec.name + (state.leaf ? " // " + GetNodeHeadText(node) : "");
    const bool isList = !state.leaf && IsLeafNode(node) && VariablesOf(node).size() > 1;  // "a = 1, b", which none uses
    if (!isList && isNew(whole)) return whole;
    if (!HasNamesInSource(request.language)) continue;
    for (const std::string& name : NamesOf(node)) {
      if (name != node->rec.name && isNew(name)) return name;
    }
  }
  search_.isExhausted = true;
  return {};
}

void ItemDialog::CompleteByPrefix() {
  std::string match = NextMatch();
  if (WithoutMarker(match) == Text()) match = NextMatch();
  if (match.empty()) return;
  SetTextAtMarker(match);
  search_.isNew = false;
}
