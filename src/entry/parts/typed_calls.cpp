#include <algorithm>
#include <utility>
#include <vector>

#include "base/language_facts.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/parts/typed_item.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_titles.h"
#include "outline/shown_rows.h"
#include "outline/source_scan.h"
#include "outline/title.h"
#include "settings/option.h"
#include "srcgen/name_lookup.h"
#include "srcgen/operands.h"

namespace {

constexpr size_t npos = std::string_view::npos;
constexpr std::string_view kParameter = " (in) &", kChangedParameter = " (inout) &", kThrown = " () + ~",
                           kInterface = " |";

// The first item of a list, and what follows it.
struct FirstItem {
  std::string_view item, rest;
  SeparatorKind separator = SeparatorKind::None;
};
FirstItem SplitItem(std::string_view text, int language, bool commaSeparates, bool hasBalancedBrackets) {
  if (const TextPair name = SplitAt(text, " "); name.found && IsOperatorSymbol(name.before, true)) {
    return {name.before, TrimLeft(name.after), SeparatorKind::Blank};  // "< other"
  }
  const Separator found = FindAssignmentSeparator(text, language, commaSeparates, hasBalancedBrackets);
  if (found.kind == SeparatorKind::None) return {text, {}};
  std::string_view rest = TrimLeft(text.substr(found.position));
  if (found.kind != SeparatorKind::Blank) rest.remove_prefix(rest.starts_with(":=") ? 2 : 1);
  return {text.substr(0, found.position), TrimLeft(rest), found.kind};
}

std::vector<std::string> ItemsOf(std::string_view list, int language, bool commaSeparates) {
  std::vector<std::string> items;
  const bool isBalanced = HasBalancedBrackets(list);  // asked once: a long list takes no square of its length
  while (!list.empty()) {
    const FirstItem first = SplitItem(list, language, commaSeparates, isBalanced);
    if (!first.item.empty()) items.emplace_back(first.item);
    list = first.rest;
  }
  return items;
}

// Scalars lose their "$", an array is marked by its sign.
std::string WithoutSigil(const std::string& title, int language) {
  if (!IsPerlLanguage(language)) return title;
  for (const std::string_view handle : {"STDIN", "STDOUT", "STDERR"}) {
    if (title.starts_with(handle)) return title + " ?";
  }
  if (!option::GenVarRef || (title[0] != '$' && title[0] != '@')) return title;
  return title.substr(1) + (title[0] == '@' ? " `" : "");
}

// What a value does to the object that it begins with: "a[1]" is the node "a" with the text "[1]".
struct ValueParts {
  std::string name, text;
  bool changes = false;  // "x++"
};

ValueParts AnalyzeValue(std::string_view value, int language) {
  const size_t marks = std::min(value.find_first_not_of(IsPascalLanguage(language) ? "*!&@" : "*!&"), value.size());
  const std::string lead(value.substr(0, marks));
  const auto split = [&](size_t at) {
    const std::string text(value.substr(at));
    return ValueParts{std::string(value.substr(marks, at - marks)), lead.empty() ? text : lead + "  " + text};
  };
  const MemberAccess plain = ExtractMemberAccessObject(value, false, language);
  const MemberAccess access = plain.object.empty() ? ExtractMemberAccessObject(value, true, language) : plain;
  if (access.object.size() > marks) return split(access.object.size());
  for (const std::string_view pair : {"[]", "()", "{}"}) {
    const size_t open = PosOutsideQuotes(pair.substr(0, 1), value, language);
    const bool isGroup =
        open != npos && open > marks && PosOutsideQuotes(pair.substr(1), value, language) + 1 == value.size();
    if (isGroup && (pair != "{}" || IsPerlLanguage(language))) return split(open);
  }
  if (marks > 0) return {std::string(value.substr(marks)), lead};
  if (IsPascalLanguage(language) && value.ends_with('^')) return {std::string(value.substr(0, value.size() - 1)), "^"};
  for (const std::string_view step : {"++", "--"}) {
    if (value.starts_with(step)) return {std::string(value.substr(2)), std::string(step) + "(  )", true};
    if (value.ends_with(step)) return {std::string(value.substr(0, value.size() - 2)), std::string(step), true};
  }
  const size_t blank = PosTopLevelSpace(value, language);
  if (blank == npos) return {std::string(value), {}};
  return {std::string(value.substr(0, blank)), std::string(TrimLeft(value.substr(blank)))};
}

Node* InsertValue(LinePlace at, std::string_view value, int language) {
  const ValueParts parts = AnalyzeValue(value, language);
  if (IsRubyLanguage(language) && parts.text == ".new") return CreateNode(at.place, at.anchor, parts.name + " () +");
  return CreateNode(at.place, at.anchor, WithoutSigil(parts.name, language) + (parts.changes ? " (inout) !" : " (in)"),
                    parts.text);
}

// "a" and "and b // why" give "a and b // why".
std::string WithOperands(std::string_view title, std::string_view text, std::string_view value, int language) {
  constexpr std::string_view kWords[] = {"and ", "or ", "is ", "in ", "not in ", "if ", "unless ", "eq ", "ne "};
  const std::string names = ReplaceAll(ReplaceAll(Join(Split(value, " "), ", "), ",, ", ", "), "my, ", "my ");
  const std::string_view head = text.substr(0, text.find(kHeadBodySeparator));
  if (IsPerlLanguage(language) && title == "foreach" && !head.empty()) {  // "foreach my $x (@a)"
    return names + " (" + std::string(head) + ")" + std::string(text.substr(head.size()));
  }
  if (IsPythonLanguage(language) && head.starts_with('=') && !head.starts_with("==")) {  // "f(x=1)"
    return names + std::string(text);
  }
  const bool goesOn = std::ranges::any_of(kWords, [&](std::string_view word) { return head.starts_with(word); });
  const std::string placed =
      goesOn ? names + " " + std::string(head) : PlaceOperand(std::string(head), names, language);
  return placed + std::string(text.substr(head.size()));
}

// Of "int x, *p, a[3]" the marks belong to the types: "p // int*", "a // int[3]".
NodeLine DeclaredAs(std::string_view item, std::string_view type, const EntryState& choice, int language) {
  const size_t start = std::min(item.find_first_not_of("*&"), item.size()), open = item.find('[', start);
  const bool isPlain = !choice.isConverted || choice.Kind() != nkOut || type.empty() || !IsCOrCppLanguage(language) ||
                       Contains(type, "  ") || (start == 0 && open == item.npos);
  if (isPlain) return {std::string(item), std::string(type)};
  return {std::string(item.substr(start, open - start)),
          std::string(type).append(item.substr(0, start)).append(item.substr(std::min(open, item.size())))};
}

// The object of a call, whose class names it: "p.move" is "Point.move" behind "p", "a[0].move" behind "a // [0]".
DeclaredName FindCalledObject(const LookupPlace& place, std::string_view target, int language) {
  const auto find = [&](std::string_view self) {
    const std::string_view text = target.substr(self.size());
    std::string_view name = ExtractMemberAccessObject(text, false, language).object;
    if (name.empty()) name = ExtractMemberAccessObject(text, true, language).object;
    const bool isWanted = option::DeconstructMethodInvocationOnEntering && !name.empty();
    const size_t index = name.find('[');
    std::string type = isWanted ? GetTypeOfName(place, name.substr(0, index), true) : "";
    if (index != npos) type = type.ends_with(']') ? TrimRight(type.substr(0, type.rfind('['))) : "";
    return DeclaredName{std::string(self).append(name), std::move(type)};
  };
  constexpr std::string_view kSelf = "this->";
  DeclaredName called = target.starts_with(kSelf) ? find(kSelf) : DeclaredName();  // "this->p.move"
  if (called.type.empty()) called = find("");
  if (Contains(called.type, "[")) called.type.clear();  // an array has no methods
  return called;
}

// How the text of a class names its bases: "  Base", "  extends Base implements A", or the names alone. Nothing where
// nodes below the class name them.
std::string BasesInText(const Node* node, std::string_view names, const EntryState& choice, int language) {
  if (choice.Kind() != nkClass || option::TreatChildAsSuperClass) return {};
  if (choice.isConverted && HasBasesBehindName(language)) {
    const bool isAlone = IsWebScriptLanguage(language) && node->text.empty();
    if (!IsJavaLanguage(language) && names.starts_with("extends ")) names.remove_prefix(8);
    return (isAlone ? "" : "  ") + (IsCSharpLanguage(language) ? ReplaceAll(names, " ", ", ") : std::string(names));
  }
  if (!IsCppLanguage(language)) return {};
  if (names.starts_with(": ")) return "  " + std::string(TrimLeft(names.substr(1)));  // as the language has it
  const std::string access = node->text.starts_with("struct") ? "  " : "  public ";
  const std::vector<std::string> bases = ItemsOf(names, language, true);
  return bases.empty() ? "" : access + Join(bases, "," + access.substr(1));
}

// Makes a node of the chosen kind for each item of "a, b", all with the same text, behind this one. Returns the last.
Node* AddTypedItemList(Node* last, std::string_view items, std::string_view text, const EntryState& choice) {
  const int language = LanguageOfLine({Place::After, last});
  for (const std::string& item : ItemsOf(items, language, choice.commaSeparates)) {
    const NodeLine declared = DeclaredAs(item, text, choice, language);
    last = CreateNode(Place::After, last, TitleOf(declared.title, choice.Kind(), choice.signs), declared.text);
  }
  return last;
}

// Makes the nodes below a new one that its arguments name: "a, b throws E", "Shape implements Drawable".
void AnalyzeTypedArguments(Node* parent, std::string_view arguments, const EntryState& choice) {
  if (arguments == "()") return;
  const int language = GetNodeLanguage(parent);
  const bool isClass = choice.Kind() == nkClass, isCatch = parent->rec.name == "catch";
  const bool isTry = choice.Kind() == nkFunc && parent->rec.name == "try";
  std::string suffix(isClass ? NodeKindSuffixes[nkClass] : isTry ? NodeKindSuffixes[nkFunc] : kParameter);
  std::string mark;  // "my", "&optional": the next node's text
  bool isInterface = false;
  for (const std::string& item : ItemsOf(arguments, language, choice.commaSeparates)) {
    if (item == "throws") {
      suffix = kThrown;
    } else if (item == "extends" || item == "implements") {
      isInterface = item == "implements";
    } else if ((language == kLisp && (item == "&optional" || item == "&rest")) ||
               (IsPerlLanguage(language) && item == "my")) {
      mark = item;
    } else {
      std::string title = item + suffix + (isInterface && IsJavaLanguage(language) ? std::string(kInterface) : "");
      if (IsKeyword(item, language)) title = MergeNodeTitles(title, parent->title);
      Node* node = CreateNode(Place::LastChild, parent, WithoutSigil(title, language), mark);
      mark.clear();
      isInterface = isClass;  // a class has one base; what follows it are interfaces
      if (item == "catch") {
        parent = node;
        suffix = kParameter;
      } else if (isCatch) {
        suffix = kChangedParameter;
      }
    }
  }
  SetExpanded(parent, parent->HasChildren());
}

}  // namespace

Node* DeconstructTypedCall(LinePlace at, const NodeLine& call, EntryState choice) {
  const int language = LanguageOfLine(at);
  const FirstItem first =
      SplitItem(TrimLeft(call.title), language, choice.commaSeparates, HasBalancedBrackets(call.title));
  std::string target(first.item);
  std::string_view value = first.rest;
  const LookupPlace lookup{at.anchor, at.Parent()};
  // What a call or an assignment needs stands before it: its object, its value.
  const auto insertValue = [&](std::string_view text) { at = {Place::After, InsertValue(at, text, language)}; };
  if (first.separator == SeparatorKind::Assignment) {
    choice.SetKind(choice.Kind() == nkInOut ? nkInOut : nkOut);
    insertValue(value);
    value = {};
  } else if (!choice.leaf) {
    const DeclaredName called = FindCalledObject(lookup, target, language);
    if (!called.type.empty()) {  // the object stands before its call
      insertValue(called.name);
      target.replace(0, called.name.size(), called.type);
      if (choice.Kind() == nkClass) choice.SetKind(nkFunc);
    } else if (IsPascalLanguage(language) && !called.name.empty() &&
               EqualsNoCase(target.substr(called.name.size()), ".create")) {
      target = called.name;
      choice.SetKind(nkClass);
      choice.signs &= ~uint32_t{nsTrans};
    }
  }

  const bool isList = first.separator == SeparatorKind::Comma;
  const NodeLine declared = isList ? DeclaredAs(target, call.text, choice, language) : NodeLine{target, call.text};
  const std::string title = TitleOf(WithoutSigil(declared.title, language), choice.Kind(), choice.signs);
  Node* const named = CreateNode(at.place, at.anchor, title, declared.text);
  if (value.empty()) return named;
  if (isList || choice.leaf) return AddTypedItemList(named, value, call.text, choice);
  if (choice.isCall && (choice.Kind() == nkClass || IsScriptLanguage(language))) {
    // "new Point(x, y)": what it is made of stands in its text
    SetNodeText(named, WithOperands(target, call.text, value, language));
  } else if (const std::string bases = BasesInText(named, value, choice, language); !bases.empty()) {
    SetNodeText(named, named->text + bases);
  } else {
    AnalyzeTypedArguments(named, value, choice);
  }
  return named;
}
