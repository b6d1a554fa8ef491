// What the node input dialog offers for the text so far: the list below it, and the first of it behind the caret. A "|"
// in it marks where the caret goes when it is taken.
#include <algorithm>
#include <set>
#include <utility>

#include "base/encoding.h"
#include "base/language_facts.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/vocabulary.h"
#include "document/element_types.h"
#include "entry/dialog/item_dialog.h"
#include "outline/completion.h"
#include "outline/document.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/part_lines.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

constexpr size_t kMostNodes = 50;  // larger outlines are not read at each letter

constexpr std::pair<std::string_view, std::string_view> kValueLists[] = {{"_color // ", "Colors.pat"},
                                                                         {"_itemnumber // ", "ItemNumber.pat"},
                                                                         {"_skin // ", "CSSParts.pat"},
                                                                         {"_to // ", "IndentStrToEditText.pat"}};

// As the list shows them, each once.
std::vector<std::string> Sorted(std::vector<std::string> texts) {
  std::ranges::sort(texts, {}, [](const std::string& text) { return std::pair(LowerCase(text), text); });
  texts.erase(std::unique(texts.begin(), texts.end()), texts.end());
  return texts;
}

// Finds the entries of the list: sorted, each once.
struct Candidates {
  Node* selected;
  int language;
  std::string_view typed;
  TNodeKind kind;
  bool belowSelected;  // the new node goes there
  bool hadAny;         // for the text before the last letter
  std::vector<std::string> found = {};

  std::vector<std::string> Find() {
    if (!selected) return {};  // its document went meanwhile
    if (!typed.empty()) {
      AddFromDocumentType();
      if (selected->Owner().Count() <= kMostNodes) kind <= nkInOut ? AddVariables() : AddRoutines();
    }
    if (kind > nkInOut) AddForTrunk();
    const size_t length = CountChars(typed);
    const bool isOneLetter = length == 1 && typed != ".";
    if (option::UseCompletionOfIdiom && (isOneLetter || (length > 1 && (!found.empty() || hadAny)))) AddIdioms();
    return Sorted(std::move(found));
  }

  void Add(std::string_view candidate) {
    if (candidate.starts_with(typed)) found.emplace_back(candidate);
  }

  // The elements and attributes that the document's type allows there.
  void AddFromDocumentType() {
    if (!IsMarkupLanguage(language)) return;
    const Node* element = belowSelected ? selected : selected->Parent();
    if (!element || !element->Parent()) return;
    const ElementType type = FindElementType(DocumentOf(element), element->rec.name);
    if (kind > nkInOut) {
      for (const std::string& name : type.elements) Add(name);
    } else if (kind == nkOut) {
      for (const std::string& name : type.attributes) Add(name + " //  |");
    }
  }

  void AddVariables() {
    const std::string_view value = kind == nkOut ? " //  |" : kind == nkInOut ? " // |" : "";
    for (const Node* node = selected->Owner().Root()->Next(); node; node = node->Next()) {
      if (IsOutNode(node) && VariablesOf(node).size() == 1) Add(node->rec.name + std::string(value));
      if (!HasNamesInSource(language)) continue;
      const std::string source = IsLeafNode(node) ? node->rec.name + "\n" + SourceOfRow(node) : SourceOfRow(node);
      for (const NameUse& use : NamesIn(source, language)) {
        const std::string name = source.substr(use.begin, use.end - use.begin);
        const bool isOwn = use.role == NameRole::Own && use.sort == NameSort::Value;
        if (isOwn && !IsKeywordName(name, language) && !IsBuiltinType(name, language)) Add(name + std::string(value));
      }
    }
  }

  void AddRoutines() {
    if (!IsPerlLanguage(language)) return;
    for (const Node* node = selected->Owner().Root()->FirstChild(); node; node = node->NextSibling()) {
      if (node->rec.kind == nkFunc && node->HasChildren()) Add("&" + node->rec.name);
    }
  }

  void AddForTrunk() {
    AddFileReference();
    for (const std::string_view each : {"_ %% ", "_backup", "_secret", "_text %% "}) Add(each);
    if ((IsTextLanguage | IsVrmlLanguage)(language))
      for (const std::string_view each : Charsets) Add("_charset // " + std::string(each));
    if (IsTextLanguage(language)) return AddDirectives();
    const bool isWorld = IsVrmlLanguage(language);
    for (const std::string_view each : {isWorld ? "_genwrz" : "_doc", isWorld ? "_viewwrz" : "_to // "}) Add(each);
  }

  // "_file // a.txt # 3-17": what is selected in the panel.
  void AddFileReference() {
    const TabPage* page = ActiveTextPage();
    const std::string file = GetActivePageFileName();
    if (!page || !page->memo || file.empty()) return;
    const size_t start = page->memo->SelectionStart(), end = start + page->memo->SelectionLength();
    const bool isWork = page == &Text2Panel();
    const Tree& work = WorkDocument().tree;
    const std::string node = isWork ? std::to_string(work.IndexOf(work.Selected())) + "[" : "";
    const std::string name = FolderOf(file) == FolderOf(MainDocument().fileName) ? std::string(FileNameOf(file)) : file;
    Add("_file // " + name + " # " + node + std::to_string(start) + "-" + std::to_string(end) + (isWork ? "]" : ""));
  }

  void AddDirectives() {
    static const std::vector<std::string> settings =
        Lines(TrimRight(ReadFile(ShippedDataFolder() + "/directives.txt").value_or("")));
    for (const std::string& each : settings) Add(each.ends_with(" //") ? each + " " : each);
    Add("_lastupdate // " + FormatDate(Now(), Lists.dateFormatToMemo2s.Current()) + " " +
        FormatDate(Now(), Lists.timeFormatToMemo2s.Current()));
    AddNamesOfLevel();
    if (const std::string& author = Lists.authors.Current(); !author.empty()) Add(author);
    Add(FormatDate(Now(), "yyyy/mm/dd"));
  }

  void AddNamesOfLevel() {
    if (!FindChild(selected->Owner().Root(), IsCompletionNode) || IsInPart(selected, true)) return;
    const int level = selected->Level() + belowSelected;
    for (const Node* node = selected->Owner().Root()->Next(); node; node = node->Next()) {
      const std::string& name = node->rec.name;
      if (node->Level() != level || name.empty() || IsDigit(name[0])) continue;
      const std::string head = GetNodeHeadText(node);
      Add(head.empty() ? name : head);
    }
  }

  // The texts that the language's list has for words which begin so.
  void AddIdioms() {
    const std::string_view suffix = kind == nkVirtual ? NodeKindSuffixes[nkFunc] : NodeKindSuffixes[kind];
    for (const std::string& line : Lines(TextFromFile(ReadFile(GetCompletionsFileName(language)).value_or("")))) {
      if (!line.starts_with('\t') || line.starts_with("\t\t")) continue;
      const bool isData = Contains(line, " (out)") || Contains(line, " (inout)");
      const size_t end = line.find(suffix);
      const TextPair text = SplitAt(line, " // ");
      if (end == line.npos || !text.found || (kind > nkInOut && isData)) continue;
      const std::string_view name = TrimLeft(std::string_view(line).substr(0, end));
      if (!name.starts_with(typed) || name == "_note") continue;
      const std::string_view offer = StripQuotes(SplitAt(text.after, " %% ").before);
      if (!offer.empty()) found.emplace_back(offer);
    }
  }
};

size_t MarkerIn(std::string_view candidate) {  // npos: it has none, as "a || b"
  const size_t marker = candidate.rfind('|');
  const bool isOperator = marker != candidate.npos && marker > 0 && candidate[marker - 1] == '|';
  return isOperator ? candidate.npos : marker;
}

std::string WithoutMarker(std::string_view candidate) {
  std::string text(candidate);
  if (const size_t marker = MarkerIn(candidate); marker != candidate.npos) text.erase(marker, 1);
  return text;
}

// The word before the caret completed from the lists and the nodes beside the new one.
Completion CompleteEntry(std::string_view text, Node* parent, int language, bool isOutput) {
  // The names of the level that the new node will have.
  Node* const next = parent ? parent->NextSibling() : nullptr;
  Node* const holder = parent && !parent->HasChildren() && next && next->HasChildren() ? next : parent;
  Node* const node = holder && holder->HasChildren() ? holder->FirstChild() : parent;
  return CompleteLastWordInText(
      {.language = language, .line = text, .node = node, .isOutputLeaf = isOutput, .isNew = true});
}

}  // namespace

void ItemDialog::Changed() {
  matches_.clear();
  if (Text().empty()) {  // what is typed now has nothing to do with it
    line_ = {};
    holdsLines = false;
  }
  if (byCode_) return;
  RebuildCompletions(Text().substr(0, SelectionLength() ? Caret() : std::string::npos));
}

void ItemDialog::SetTextAtMarker(std::string_view text) {
  const size_t marker = MarkerIn(text);
  const std::string plain = WithoutMarker(text);
  SetText(plain, marker == text.npos ? GetTemplateCaretPos(plain) : marker);
}

void ItemDialog::RebuildCompletions(const std::string& typed) {
  std::vector<std::string> candidates = list_.Items();
  constexpr size_t kLongest = 15;
  const bool isExhausted = !nothingFor_.empty() && typed.starts_with(nothingFor_);
  if (CountChars(typed) >= kLongest) {
    candidates.clear();
  } else if (!isExhausted) {
    const bool isBelow = request.mode == EntryMode::AddChild;
    candidates = Candidates{request.node, request.language, typed, state.Kind(), isBelow, !candidates.empty()}.Find();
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
    const bool isItself = request.mode == EntryMode::Edit && request.node && request.node->rec.name != typed &&
                          (shown + " ").starts_with(request.node->rec.name + " ");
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
  const std::string text = Text();
  std::vector<std::string> values;
  for (const auto& [directive, file] : kValueLists) {
    if (text != directive) continue;
    for (const PartLine& line : ReadTopLines(TemplatePath(file))) {
      const bool isValue = Contains(line.title, " ()") && !line.name.empty() && line.name[0] != '_';
      if (isValue) values.push_back(text + line.name);
    }
  }
  if (values.empty()) return;
  list_.SetItems(Sorted(std::move(values)));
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
    return SetText(OutsideTitle(page.title, "page").append(kHeadBodySeparator).append(OutsideAddress(page.url)));
  }
  const std::string shown = ShownCandidate(), marked = shown.empty() ? text : shown;
  if (Contains(marked, "|")) return SetTextAtMarker(marked);
  const std::string before = text.substr(0, caret), after = text.substr(caret);
  const Completion completed =
      CompleteEntry(before, request.node ? request.place.Parent() : nullptr, request.language, state.Kind() == nkOut);
  if (!completed.found) return Select(caret);
  const std::string whole = completed.text + after;
  Contains(completed.text, "|") ? SetTextAtMarker(whole) : SetText(whole, completed.text.size());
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
  for (Node* node = request.node ? request.node->Owner().Root() : nullptr; node; node = node->Next()) {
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
