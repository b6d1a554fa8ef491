#include "editing/sort.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "base/html_text.h"
#include "base/japanese.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/words.h"
#include "editing/edit.h"
#include "editing/search/tree_search.h"
#include "editing/title_editor.h"
#include "outline/declarations.h"
#include "outline/description.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/label.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/type_heads.h"
#include "platform/dictionary_order.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "srcgen/compiled/compiled_generator.h"

namespace {

struct SortKey {
  int section = 0;  // of a class: "private:" begins one, and the constants of an enumeration are the first
  bool isMisc = false;
  int rank = 0;
  double number = 0;
  long place = 0;  // of the text in a dictionary
  std::string text;
  auto operator<=>(const SortKey&) const = default;
};

std::string TextFor(const Node* node, const SortRequest& request) {
  switch (request.key) {
    case NodeKey::Name:
      return DisplayedTitle(node);
    case NodeKey::Text:
    case NodeKey::Suffix:
    case NodeKey::Number:
      return GetNodeBodyText(node);
    case NodeKey::Type:
      return GetNodeHeadText(node);
    case NodeKey::Date: {
      const size_t at = node->rec.name.rfind(" - ");
      return at == std::string::npos ? std::string() : node->rec.name.substr(at + 3);
    }
    case NodeKey::Element:
      return std::string(GetTabField(request.index, GetNodeBodyFirstLine(node)));
    case NodeKey::ChildText: {
      const Node* value = ChildAt(node, request.index);
      const std::string text = GetNodeBodyText(value);
      const bool areNames = node->rec.name.empty() || IsItemNode(node);  // the values of an item
      return text.empty() && value && areNames ? value->rec.name : text;
    }
  }
  return {};
}

// What is commented out has the title and the text of its first row.
const Node* SaidBy(const Node* node) { return IsNoteNode(node) && node->HasChildren() ? node->FirstChild() : node; }

// "1.250,50", "-3.5 EUR", "$ 1,000" or "2,6667". Nothing for what is no amount, as "page12.html".
std::optional<double> AmountIn(std::string_view text) {
  static const Regex amount("^([^-0-9. ]+ )?-?[$€£¥\\\\]?[0-9]+([.,'][0-9][0-9][0-9])*([.,][0-9]+)?( *[^0-9. ]+)?$");
  if (!amount.Find(text)) return {};
  const size_t digits = text.find_first_of("0123456789"), end = text.find_last_of("0123456789") + 1;
  const std::string_view number = text.substr(digits, end - digits);
  const size_t mark = number.find_last_of(".,"), places = mark == number.npos ? 0 : number.size() - mark - 1;
  double value = 0;
  for (const char c : number) {
    if (IsDigit(c)) value = value * 10 + (c - '0');
  }
  if (places != 3 || number.starts_with('0')) value /= std::pow(10, places);  // "0,333" holds no thousands
  return Contains(text.substr(0, digits), "-") ? -value : value;
}

bool IsBehindLetter(std::string_view text, size_t at) {
  text = text.substr(0, at);
  const auto ends = [&](std::string_view sign) { return text.ends_with(sign); };
  return !text.empty() && IsPartOfName(text.back()) && !ends("€") && !ends("£") && !ends("¥");
}

// A column is in order when its numbers are: "9" stands before "10", "-3" behind "-10", "2026/3/9" before "2026/12/1",
// "A-2" before "A-10". So all get the same length, but for decimals.
std::string AsInColumn(std::string text) {
  constexpr size_t kLongest = 15;
  static const Regex commas("^[^0-9]*[1-9][0-9]*(,[0-9][0-9][0-9])+($|[^0-9])"),
      points("^[^0-9]*[0-9]+(\\.[0-9][0-9][0-9])+,");
  if (commas.Find(text)) text = ReplaceAll(text, ",", "");
  if (points.Find(text)) text = ReplaceAll(text, ".", "");
  const auto isDigit = [&](size_t at) { return at < text.size() && IsDigit(text[at]); };
  std::string result;
  bool isNegative = false;
  for (size_t at = 0; at < text.size(); ++at) {
    if (isDigit(at) && !isDigit(at - 1)) {
      const char sign = at > 0 ? text[at - 1] : ' ';
      const bool goesOn = isDigit(at - 2), isDecimal = goesOn && (sign == '.' || sign == ',');
      if (!isDecimal) {
        isNegative = sign == '-' && !goesOn && !IsBehindLetter(text, at - 1);
        const size_t end = std::min(text.find_first_not_of("0123456789", at), text.size());
        result.append(kLongest - std::min(end - at, kLongest), isNegative ? '9' : '0');
      }
    }
    result += isDigit(at) && isNegative ? static_cast<char>('0' + '9' - text[at]) : text[at];
  }
  return result;
}

SortKey KeyOf(const Node* node, const SortRequest& request) {
  const bool isPublic = request.key == NodeKey::Name && HasPublicSign(node);
  node = SaidBy(node);
  std::string text = TextFor(node, request);
  const bool isColumn = request.key == NodeKey::Element || request.key == NodeKey::ChildText;
  if (isColumn || request.key == NodeKey::Number) text = ToHalfWidth(text);  // an input method writes "１０"
  if (request.key == NodeKey::Number)
    return {.number = AmountIn(Trim(text)).value_or(SplitNumberedFileName(text).number)};
  if (option::DeleteHtmlTagsOnSort) text = StripEnclosingTag(text);
  if (request.key == NodeKey::Suffix) text = ExtensionOf(text);
  if (isColumn) text = AsInColumn(text);
  return {.rank = isPublic ? 0 : 1, .text = text};
}

bool IsMisc(const Node* node) {
  return StartsWithNoCase(node->rec.name, "misc") || node->rec.name.starts_with("その他");
}

// The names of the columns, above their values.
bool IsHeadOfTable(const Node* row) {
  return IsElementNamed(row, "tr") && row->HasChildren() &&
         AllChildren(row, [](const Node* cell) { return IsElementNamed(cell, "th"); });
}

// What holds for the members below it, or says what the class is or is derived from.
bool IsHeadOfMembers(const Node* row) {
  const Node* const owner = row->Parent();
  const int language = GetNodeLanguage(row);
  if (!IsClassNode(owner)) return false;
  if (IsCppLanguage(language)) return IsAccessLabel(row->rec.name);
  const bool isCalled = IsFuncNode(row) && !row->HasChildren();  // "private", a description
  return (IsPythonLanguage | IsRubyLanguage)(language) && (isCalled || std::ranges::count(BaseRowsOf(owner), row) > 0);
}

// Settings, style sheets and the glossary are about all of the outline.
bool IsAboutAll(const Node* row) {
  return (IsDirectiveNode(row) && !IsCommentLikeNode(row)) || IsGlossaryNode(row) || IsStyleSheetPartNode(row);
}

bool HasNoTitle(const Node* row) {
  row = SaidBy(row);
  return row->rec.name.empty() || IsOwnRow(row) || IsMarkupOfPage(row);
}

class Siblings {
 public:
  Siblings(const Node* parent, NodeKey key);
  bool HasTitle(const Node* row) const;
  bool KeepsItsPlace(const Node* row) const;
  bool EndsList(const Node* row) const;

  const std::vector<Node*> rows;
  const int language;

 private:
  const NodeKey key_;
  const bool areSortedByCells_;
  bool haveTitles_ = false, areEntries_ = false;  // of a list
};

// A row of a table, an item without a title.
bool HoldsCells(const Node* row) { return row->HasChildren() && IsCell(row->FirstChild()); }

Siblings::Siblings(const Node* parent, NodeKey key)
    : rows(SiblingsFrom(parent->FirstChild())),
      language(LanguageBelow(parent)),
      key_(key),
      areSortedByCells_(key == NodeKey::ChildText && std::ranges::any_of(rows, HoldsCells)) {
  haveTitles_ = std::ranges::any_of(rows, [&](const Node* row) { return HasTitle(row); });
  const auto isEntry = [&](const Node* row) { return IsLeafNode(row) || row->rec.name == rows.back()->rec.name; };
  areEntries_ = std::ranges::all_of(rows, isEntry);
}

// The title of the next list of items, which have none.
bool Siblings::EndsList(const Node* row) const { return areSortedByCells_ && !HasNoTitle(row); }

// What a text says under a title has none of its own, nor has what a program includes and runs.
bool Siblings::HasTitle(const Node* row) const {
  if (IsProgrammingLanguage(language)) return !IsStatement(row);
  if (key_ == NodeKey::ChildText && row->HasChildren()) return true;  // a row of a table, an item
  return !HasNoTitle(row);
}

// By what they hold, texts and pictures without titles are sorted, too.
bool Siblings::KeepsItsPlace(const Node* row) const {
  if (IsHeadOfTable(row) || IsHeadOfMembers(row) || IsCell(row) || EndsList(row)) return true;
  const bool byTitle = key_ == NodeKey::Name || key_ == NodeKey::Date, hasTitle = HasTitle(row);
  if (!hasTitle && haveTitles_) return true;
  if (!hasTitle && IsMarkupOfPage(row)) return !areEntries_ || IsLeafNode(row) || (byTitle && NodeNamed{"p"}(row));
  return byTitle ? IsOwnRow(SaidBy(row)) : IsDirectiveNode(row) || IsGlossaryNode(row);
}

using Group = std::vector<Node*>;

// "_ () %% Counts." above a function
bool IsRemark(const Node* row) {
  return IsProgrammingLanguage(GetTreeLanguage(row)) && IsCommentLikeNode(row) && !row->HasChildren();
}
Node* TitleOf(const Group& group) {
  const auto row = std::ranges::find_if_not(group, IsRemark);
  return DecoratedBy(row == group.end() ? group.front() : *row);
}

// Rows that can't stand alone go with their own, and in a text those without a title with the title before them.
std::vector<Group> GroupsOf(const Siblings& siblings) {
  std::vector<Group> groups;
  constexpr size_t kNone = std::string::npos;
  size_t title = kNone;  // of the text that goes on
  for (Group& group : EachWithBranches(siblings.rows)) {
    const Node* first = group.front();
    const bool hasTitle = siblings.HasTitle(first);
    const bool isTold = !groups.empty() && IsRemark(groups.back().back()) && !IsHeadOfMembers(first);
    if (isTold || (title != kNone && !hasTitle && !IsAboutAll(first))) {
      Group& before = isTold ? groups.back() : groups[title];
      before.insert(before.end(), group.begin(), group.end());
      continue;
    }
    if (hasTitle && IsTextLanguage(siblings.language)) title = groups.size();
    if (IsGlossaryNode(first)) title = kNone;
    groups.push_back(std::move(group));
  }
  return groups;
}

using SortedGroup = std::pair<SortKey, Group>;

// Without a request only "misc" goes behind all others.
void SortOneLevel(Node* parent, NodeKey key, const SortRequest* request) {
  const Siblings siblings(parent, key);
  const Group& before = siblings.rows;
  std::vector<Group> groups = GroupsOf(siblings);
  std::vector<SortedGroup> sorted;
  std::vector<Group*> places;
  std::vector<std::string> texts;
  const bool hasConstants = std::ranges::any_of(before, IsEnumerator) && IsClassNode(parent) && IsEnumeration(parent);
  const bool isProgram = IsProgrammingLanguage(siblings.language);
  int section = 0;
  for (Group& group : groups) {
    const Node* row = TitleOf(group);
    if (siblings.KeepsItsPlace(row)) {
      section += isProgram || siblings.EndsList(row);
      continue;
    }
    places.push_back(&group);
    SortKey sortKey = request ? KeyOf(row, *request) : SortKey();
    sortKey.section = hasConstants ? !IsEnumerator(row) : section;
    sortKey.isMisc = option::MiscToEndOnSort && IsMisc(row);
    texts.push_back(sortKey.text);
    sorted.emplace_back(std::move(sortKey), group);
  }
  if (request && !option::SetToCaseSensitive) {
    const std::vector<long> order = DictionaryPlaces(texts);
    for (size_t i = 0; i < order.size(); ++i) sorted[i].first.place = order[i];
  }
  if (std::ranges::is_sorted(sorted, {}, &SortedGroup::first)) return;
  std::ranges::stable_sort(sorted, {}, &SortedGroup::first);
  for (size_t i = 0; i < places.size(); ++i) *places[i] = std::move(sorted[i].second);
  Group children;
  for (const Group& group : groups) children.insert(children.end(), group.begin(), group.end());
  if (children != before) parent->Owner().Reorder(parent, children);
}

// --- The commands

struct KeyItem {
  std::string_view variant;  // behind "all-by-" and "siblings-by-"
  NodeKey key;
};
constexpr KeyItem kKeys[] = {
    {"name", NodeKey::Name},     {"text", NodeKey::Text}, {"type", NodeKey::Type},       {"number", NodeKey::Number},
    {"suffix", NodeKey::Suffix}, {"date", NodeKey::Date}, {"element", NodeKey::Element}, {"rows", NodeKey::ChildText},
};

// A leaf stands for its siblings.
Node* ParentToSort(const Document& document, bool isSibling, SortRequest& request) {
  Node* selected = document.tree.Selected();
  Node* parent = selected->Parent();
  if (request.key == NodeKey::ChildText) {
    request.index = selected->SiblingIndex();
    return parent ? parent->Parent() : nullptr;
  }
  if (isSibling || !selected->HasChildren()) {
    request.recursive = false;
    return parent;
  }
  // The entries of a completion list belong together.
  if (!parent && FileNameOf(document.fileName).starts_with("Completions_")) request.recursive = false;
  return selected;
}

void DoSortByText(Command& command) {
  const TextPair way = SplitAt(command.variant, "-by-");
  const auto* row = RowOf(kKeys, way.found ? way.after : way.before);
  Document& document = FocusedDocument();
  if (!row) return;
  if (IsEditingTitle(document)) {
    if (command.variant != "siblings-by-name") return;
    command.variant = "replace";  // the key that both share means the editor here
    return FindCommand("MoveTextToNodeName")(command);
  }
  const bool areSiblings = way.before == "siblings";
  SortRequest request{row->key, way.before == "all", static_cast<size_t>(std::max(command.index - 1, 0))};
  std::vector<Node*> parents;
  if (!areSiblings && row->key != NodeKey::ChildText && MarkFits(document, Shape::Siblings)) {
    parents = TakeOperand(document).nodes;
  } else if (Node* parent = ParentToSort(document, areSiblings, request);
             parent && (request.recursive || parent->FirstChild() != parent->LastChild())) {
    parents = {parent};
  }
  if (parents.empty()) return;
  const TreeEdit edit(document, Reason::Sorting);
  NoteLoss(document.tree);  // of an order that nobody remembers
  KeepLinksTo(parents);     // pages with one title have numbers
  for (Node* parent : parents) SortChildNodes(parent, request);
}
const CommandEntry doSortByText{"DoSortByText", DoSortByText};

// --- The elements of a text, divided by tabs

const Node* NodeWithElements(const MenuItem& item) {
  const Node* selected = FocusedDocument().tree.Selected();
  if (!item.name.starts_with("MenuSortByElement")) return selected;
  return FindChild(selected, [](const Node* child) { return !IsNoteNode(child) && !GetNodeBodyText(child).empty(); });
}

std::vector<MenuChoice> ElementChoices(const MenuItem& item) {
  constexpr size_t kLongest = 50;
  std::vector<MenuChoice> choices;
  const std::string line = GetNodeBodyFirstLine(NodeWithElements(item));
  if (line.empty()) return choices;
  for (std::string element : Split(line, "\t")) {
    const int number = static_cast<int>(choices.size()) + 1;
    if (TextWidth(element) > kLongest) element = std::string(CutToWidth(element, kLongest)) + "...";
    std::string caption = ForMenu(element);
    if (number < 10) caption += "(&" + std::to_string(number) + ")";
    choices.push_back({.caption = caption, .value = element, .index = number});
  }
  return choices;
}
const MenuListEntry textElements{"TextElements", ElementChoices};

}  // namespace

ReadsLists::ReadsLists(const Document& document) {
  if (IsList(document)) asText_.emplace(document.tree, kText);
}

bool GoesOnWithTitle(const Node* row) {
  return row && IsTextLanguage(GetNodeLanguage(row)) && HasNoTitle(row) && !IsAboutAll(row);
}

bool IsStatement(const Node* row) {
  constexpr StatementTest isAnnouncement{kwHashPragma, kwHashDefine, kwHashUndef, kwTypeDef, kwExtern,
                                         kwFriend,     kwClass,      kwStruct,    kwUnion,   kwEnum};
  if (IsImportNode(row) || IsControlBlockNode(row) || isAnnouncement(row)) return true;
  const int language = GetNodeLanguage(row);
  if (!IsProgrammingLanguage(language) || DeclaresAtTop(language) || IsClassNode(row->Parent())) return false;
  if (IsFuncNode(row)) return !row->HasChildren();
  const std::string head = GetNodeHeadText(row);  // "total += 5", "total = add(1)"
  return IsLeafNode(row) && (IsInOutNode(row) || (Contains(head, "(") && !Contains(head, "=>")));
}

bool HoldsSteps(const Node* row) {
  if (!row->Parent() || !IsProgrammingLanguage(GetNodeLanguage(row)) || IsOwnRow(row)) return false;
  if (IsClassNode(row)) return IsEnumeration(row) || IsCLanguage(GetNodeLanguage(row));  // "{1, 2}" is in their order
  return KeywordOf(row) == kNoKeyword || (IsControlBlockNode(row) && !row->rec.name.starts_with('#'));
}

void SortChildNodes(Node* parent, const SortRequest& request) {
  const ReadsLists lists(DocumentOf(parent));
  const Node* end = parent->NextOutside();
  for (Node* node = parent; node != end;) {
    const bool isSorted = node == parent || request.recursive, hasOrder = node != parent && HoldsSteps(node);
    if (node->HasChildren() && !hasOrder) SortOneLevel(node, request.key, isSorted ? &request : nullptr);
    if (!request.recursive && !option::MiscToEndOnSort) break;
    node = hasOrder ? node->NextOutside() : NextSearched(node, {.styleSheets = true}, end);
  }
}
