#include "entry/dialog/completion_candidates.h"

#include <algorithm>
#include <utility>

#include "base/encoding.h"
#include "base/language_facts.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/vocabulary.h"
#include "document/element_types.h"
#include "outline/document.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

constexpr size_t kMostNodes = 50;  // larger outlines are not read at each letter

constexpr std::string_view kCharsets[] = {"_charset // iso-8859-1", "_charset // Shift_JIS", "_charset // utf-8",
                                          "_charset // default"};

struct ValueList {
  std::string_view directive, file;
};
constexpr ValueList kValueLists[] = {{"_color", "Colors.pat"},
                                     {"_itemnumber", "ItemNumber.pat"},
                                     {"_skin", "CSSParts.pat"},
                                     {"_to", "IndentStrToEditText.pat"}};

std::vector<std::string> TopLines(const std::string& file) {
  std::vector<std::string> lines = Lines(TextFromFile(ReadFile(file).value_or("")));
  std::erase_if(lines, [](const std::string& line) { return !line.starts_with('\t') || line.starts_with("\t\t"); });
  return lines;
}

// As the list shows them, each once.
std::vector<std::string> Sorted(std::vector<std::string> texts) {
  std::ranges::sort(texts, {}, [](const std::string& text) { return std::pair(LowerCase(text), text); });
  texts.erase(std::unique(texts.begin(), texts.end()), texts.end());
  return texts;
}

struct Collector : CandidateRequest {
  std::vector<std::string> found = {};

  std::vector<std::string> Run() {
    if (!selected) return {};  // its document went meanwhile
    if (!typed.empty()) {
      AddFromDocumentType();
      if (selected->Owner().Count() <= kMostNodes) kind <= nkInOut ? AddVariables() : AddRoutines();
    }
    if (kind > nkInOut) AddForTrunk();
    const size_t length = CountChars(typed);
    const bool isOneLetter = length == 1 && typed != ".";
    if (option::UseCompletionOfIdiom && (isOneLetter || (length > 1 && (!found.empty() || hadCandidates)))) AddIdioms();
    return Sorted(std::move(found));
  }

  void Add(std::string_view candidate) {
    if (candidate.starts_with(typed)) found.emplace_back(candidate);
  }

  template <class Function>
  void ForEachNode(Function function) const {
    for (Node* node = selected->Owner().Root()->Next(); node; node = node->Next()) function(node);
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
    ForEachNode([&](const Node* node) {
      if (IsOutNode(node) && VariablesOf(node).size() == 1) Add(node->rec.name + std::string(value));
      if (!HasNamesInSource(language)) return;
      const std::string source = IsLeafNode(node) ? node->rec.name + "\n" + SourceOfRow(node) : SourceOfRow(node);
      for (const NameUse& use : NamesIn(source, language)) {
        const std::string name = source.substr(use.begin, use.end - use.begin);
        const bool isOwn = use.role == NameRole::Own && use.sort == NameSort::Value;
        if (isOwn && !IsKeywordName(name, language) && !IsBuiltinType(name, language)) Add(name + std::string(value));
      }
    });
  }

  void AddRoutines() {
    if (!IsPerlLanguage(language)) return;
    ForEachNode([&](const Node* node) {
      if (node->Level() == 1 && node->rec.kind == nkFunc && node->HasChildren()) Add("&" + node->rec.name);
    });
  }

  void AddForTrunk() {
    AddFileReference();
    for (const std::string_view each : {"_ %% ", "_backup", "_secret", "_text %% "}) Add(each);
    if (IsTextLanguage(language)) {
      AddDirectives();
    } else if (IsVrmlLanguage(language)) {
      for (const std::string_view each : kCharsets) Add(each);
      for (const std::string_view each : {"_genwrz", "_viewwrz"}) Add(each);
    } else {
      for (const std::string_view each : {"_doc", "_to // "}) Add(each);
    }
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
    for (const std::string_view each : kCharsets) Add(each);
    AddNamesOfLevel();
    if (const std::string& author = Lists.authors.Current(); !author.empty()) Add(author);
    Add(FormatDate(Now(), "yyyy/mm/dd"));
  }

  void AddNamesOfLevel() {
    if (!FindChild(selected->Owner().Root(), IsCompletionNode) || IsInPart(selected, true)) return;
    const int level = selected->Level() + belowSelected;
    ForEachNode([&](const Node* node) {
      const std::string& name = node->rec.name;
      if (node->Level() != level || name.empty() || IsDigit(name[0])) return;
      const std::string head = GetNodeHeadText(node);
      Add(head.empty() ? name : head);
    });
  }

  // The texts that the language's list has for words which begin so.
  void AddIdioms() {
    const std::string_view suffix = kind == nkVirtual ? NodeKindSuffixes[nkFunc] : NodeKindSuffixes[kind];
    for (const std::string& line : TopLines(GetCompletionsFileName(language))) {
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

}  // namespace

std::vector<std::string> CompletionCandidates(const CandidateRequest& request) { return Collector{request}.Run(); }

size_t MarkerIn(std::string_view candidate) {
  const size_t marker = candidate.rfind('|');
  const bool isOperator = marker != candidate.npos && marker > 0 && candidate[marker - 1] == '|';
  return isOperator ? candidate.npos : marker;
}

std::string WithoutMarker(std::string_view candidate) {
  std::string text(candidate);
  if (const size_t marker = MarkerIn(candidate); marker != candidate.npos) text.erase(marker, 1);
  return text;
}

std::vector<std::string> ValuesOfDirective(std::string_view text) {
  std::vector<std::string> values;
  for (const ValueList& list : kValueLists) {
    if (text != std::string(list.directive) + " // ") continue;
    for (const std::string& line : TopLines(TemplatePath(list.file))) {
      const size_t end = line.find(" ()");
      const std::string_view value = TrimLeft(std::string_view(line).substr(0, end));
      if (end != line.npos && !value.empty() && value[0] != '_') values.push_back(std::string(text).append(value));
    }
  }
  return Sorted(std::move(values));
}

Completion CompleteEntry(std::string_view text, Node* parent, int language, bool isOutput) {
  // The names of the level that the new node will have.
  Node* const next = parent ? parent->NextSibling() : nullptr;
  Node* const holder = parent && !parent->HasChildren() && next && next->HasChildren() ? next : parent;
  Node* const node = holder && holder->HasChildren() ? holder->FirstChild() : parent;
  return CompleteLastWordInText(
      {.language = language, .line = text, .node = node, .isOutputLeaf = isOutput, .isNew = true});
}
