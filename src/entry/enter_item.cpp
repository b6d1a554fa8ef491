#include "entry/enter_item.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/text.h"
#include "entry/conversion/convert_line.h"
#include "entry/conversion/scan.h"
#include "entry/conversion/source_line.h"
#include "entry/declared_words.h"
#include "entry/line_place.h"
#include "entry/typed_calls.h"
#include "entry/typed_item.h"
#include "outline/create_node.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/title.h"
#include "settings/option.h"

namespace {

Keyword FirstWordOf(std::string_view text, int language) {
  return ClassifyKeyword(text.substr(0, text.find_first_of(" (:")), language);
}

// "else" goes on with the block itself, unless that ends with another "if".
bool ContinuesOther(const HistoryEntry& entry, const Node* block) {
  constexpr KeywordSet kContinued{kwIf, kwElseIf, kwTry, kwCatch};
  const int language = GetNodeLanguage(block, true);
  const Node* last = block->LastChild();
  return kContinuations(ClassifyKeyword(entry.text, language)) &&
         !(last && kContinued(ClassifyKeyword(last->rec.name, language)));
}

// Of "case 1: f(); break; case 2: g();" each statement belongs to the label before it.
Node* InnerBlock(Node* block, const HistoryEntry& entry) {
  constexpr KeywordSet kLabels{kwCase, kwDefault};
  const int language = GetNodeLanguage(block, true);
  Node* last = block->LastChild();
  const bool isInLabel = ClassifyKeyword(block->rec.name, language) == kwSwitch && last &&
                         kLabels(ClassifyKeyword(last->rec.name, language)) &&
                         !kLabels(FirstWordOf(entry.source.empty() ? entry.text : entry.source, language));
  return isInLabel ? last : block;
}

// "print x" is a call there.
constexpr LanguageSet kCallsKeywords = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;

bool IsStatement(const TypedItem& item, const NodeLine& line, int language) {
  if (IsMarkupLanguage(language)) return false;  // the attribute "for"
  if (line.text == "enum" || line.text == "struct" || line.text == "union") return false;
  return item.directiveLine || IsKeyword(line.title, language) ||
         (language == kSpecC && (line.title.starts_with("interrupt ") || line.title.starts_with("trap ")));
}

// No program begins with it: "if this works, fine", "rent = 500". What the signs of an outline take apart is none, nor
// is a list of names.
bool IsProse(std::string_view typed, bool commaSeparates) {
  constexpr std::string_view kLeads = " - * case for foreach if new return unless until var while ";
  const bool hasWord = typed.find_first_not_of("{}[]<>-*#=+~") != typed.npos;
  if (!hasWord || Contains(typed, "=") || HasWord(kLeads, SplitAt(typed, " ").before)) return true;
  const bool isOutline = Contains(typed, "//") || Contains(typed, "%%") || typed.ends_with(')');
  const auto isName = [](std::string_view item) { return std::ranges::count(Trim(item), ' ') < 3; };
  const bool isList = commaSeparates && Contains(typed, ",") && !Contains(".,;:!?", typed.substr(typed.size() - 1)) &&
                      std::ranges::all_of(Split(typed, ","), isName);
  return Contains(typed, " ") && !isOutline && !isList;
}

// "%% a note", "// a remark" of a converted line, and a line of a text, in which "=" gives nothing a value. Nothing for
// others.
Node* EnterNote(Place place, Node* anchor, const EnteredItem& entered, int language) {
  const std::string_view typed = TrimLeft(entered.text);
  constexpr std::string_view kText = "_text %% ";
  if (entered.text.starts_with(kText) && !entered.mayReplace) {  // whatever it holds
    return CreateNode(anchor->Parent() ? place : Place::LastChild, anchor, "_text ()",
                      std::string(kHeadBodySeparator) + entered.text.substr(kText.size()));
  }
  const bool isText = IsTextLanguage(language);
  NodeLine line;
  if ((typed.starts_with("%%") && typed.size() > 2) ||
      (typed.starts_with("//") && entered.choice.isConverted && !isText)) {
    line = {"_ ()", std::string(kHeadBodySeparator) + std::string(Trim(typed.substr(2)))};
  } else if (isText && !entered.choice.IsLeaf() && !typed.starts_with('_') &&
             IsProse(typed, entered.choice.commaSeparates)) {
    line = SplitNodeLine(typed);
    line.title += NodeKindSuffixes[entered.choice.kind];
  } else {
    return nullptr;
  }
  if (!entered.mayReplace)
    return CreateNode(anchor->Parent() ? place : Place::LastChild, anchor, line.title, line.text);
  SetNodeTitle(anchor, line.title);
  SetNodeText(anchor, line.text);
  return anchor;
}

// Elements of lists, selectors and the like are no items that could be taken apart. Nothing for others.
Node* EnterAsItStands(Place place, Node* anchor, const EnteredItem& entered, int language) {
  const ItemChoice& choice = entered.choice;
  const Node* owner = place == Place::LastChild || place == Place::FirstChild ? anchor : anchor->Parent();
  if (IsJavaScriptLanguage(language) && HoldsList(owner) && IsElementOfList(entered.text) && !entered.mayReplace) {
    const auto [element, note, hasNote] = SplitAt(entered.text, kHeadBodySeparator);
    return CreateNode(place, anchor, std::string(element).append(NodeKindSuffixes[choice.kind]),
                      hasNote ? std::string(kHeadBodySeparator).append(note) : "");
  }
  if (IsStyleSheetLanguage(language) && !choice.IsLeaf() && !entered.mayReplace) {
    const NodeLine rule = SplitNodeLine(entered.text);  // "h1, h2" and "input[type=text]" are selectors
    return CreateNode(anchor->Parent() ? place : Place::LastChild, anchor, rule.title + " ()", rule.text);
  }
  if (choice.IsLeaf() && (choice.signs & nsTemplate) && !entered.parameters.empty()) {
    Node* last = nullptr;  // "template <class K, class V>" on a line of its own
    for (const HistoryEntry& parameter : std::views::reverse(entered.parameters)) {
      const ConvertedLine line =
          ConvertLine(SplitAt(parameter.text, " ").after, parameter.state, {.language = language});
      last = CreateTemplateParameter(last ? Place::After : place, last ? last : anchor, line);
    }
    return last;
  }
  return nullptr;
}

}  // namespace

// "x (in) & // int" tells its kind itself, an address is part of a name, and a selector is one whatever it holds.
// Nothing for others.
static Node* EnterWholeTitle(Place place, Node* anchor, const EnteredItem& entered, const Node* owner, int language) {
  if (entered.choice.isConverted) return nullptr;
  NodeLine line = SplitNodeLine(entered.text, entered.keptBody);
  if (!ParseTitle(entered.text).hadKind) {
    const bool isSelector = IsStyleSheetLanguage(language) && !IsRuleNode(owner) && !line.title.empty();
    const bool isName = HoldsAddress(line.title) && !IsTextLanguage(language);
    if (!isSelector && !isName) return nullptr;
    line.title += NodeKindSuffixes[isSelector ? nkFunc : entered.choice.kind];
  }
  if (!entered.mayReplace)
    return CreateNode(anchor->Parent() ? place : Place::LastChild, anchor, line.title, line.text);
  SetNodeTitle(anchor, line.title);
  SetNodeText(anchor, line.text);
  return anchor;
}

// In a rule of a style sheet "color" and "color // red" are no rules themselves, as "a" and ".menu" are.
static bool IsProperty(std::string_view typed, const Node* owner, int language) {
  const NodeLine line = SplitNodeLine(typed);
  const bool isName = line.title.find_first_not_of("abcdefghijklmnopqrstuvwxyz-") == line.title.npos;
  return IsStyleSheetLanguage(language) && IsRuleNode(owner) && isName && !line.title.empty() &&
         (!HeadOfText(line.text).empty() || !IsHtmlTagName(line.title));
}

Node* EnterItem(Place place, Node* anchor, const EnteredItem& entered) {
  const bool isBelow = place == Place::LastChild || place == Place::FirstChild;
  const int language = LanguageOfLine({place, anchor});
  ItemChoice choice = entered.choice;
  const Node* owner = isBelow ? anchor : anchor->Parent();
  if (Node* node = EnterWholeTitle(place, anchor, entered, owner, language)) return node;
  if (Node* node = EnterNote(place, anchor, entered, language)) return node;
  if (choice.isConverted) {
    if (Node* node = EnterAsItStands(place, anchor, entered, language)) return node;
  }
  // An enumeration has names alone, except in Java.
  if (choice.kind == nkFunc && owner && !IsJavaLanguage(language) &&
      (owner->text.starts_with("enum") || owner->text.starts_with("typedef enum"))) {
    choice.kind = nkOut;
  }
  if (choice.kind == nkFunc && !choice.isConverted && IsProperty(entered.text, owner, language)) choice.kind = nkOut;
  // "_color // red" is a setting, no data.
  const bool isSetting = isBelow && IsOptionSettingNode.Holds(entered.text.substr(0, entered.text.find(' ')));
  if (isSetting) choice = {.isConverted = choice.isConverted, .commaSeparates = choice.commaSeparates};
  const TypedItem item = NormalizeTypedItemText(entered.text, choice, language);
  NodeLine line = SplitNodeLine(item.text, entered.keptBody);
  if (line.title.starts_with("throws ")) {
    line.title.erase(0, 7);
    choice.kind = nkClass;
    choice.signs |= nsThrows;
  } else if (IsStatement(item, line, language)) {
    constexpr KeywordSet kConditions{kwIf, kwElseIf, kwUnless, kwWhile, kwUntil, kwFor, kwForEach, kwSwitch};
    const bool isCondition = kConditions(ClassifyKeyword(line.title.substr(0, line.title.find(' ')), language));
    choice.isCall = choice.isCall && kCallsKeywords(language) && !isCondition;
    if (line.title != "_") choice.kind = nkFunc;
  }
  // Where names keep their sigils, those that the conversion took off come back.
  if (IsPerlLanguage(language) && !option::GenVarRef && choice.isConverted && choice.IsLeaf() &&
      !Contains("$@%&(", line.title.substr(0, 1))) {
    line.title.insert(0, choice.signs & nsPrivate ? "@" : choice.signs & nsProtected ? "%" : "$");
  }
  Node* node = DeconstructTypedCall(anchor, {line.title, line.text, entered.mayReplace, place}, choice);
  if (IsPythonLanguage(language) && choice.isConverted && node->rec.name == "print" && !node->text.empty()) {
    SetNodeText(node, "(" + node->text + ")");
  }
  for (const HistoryEntry& parameter : entered.parameters) DescribeParameter(node, parameter, language);
  return node;
}

// "color: red; margin: 0" is one entry, and nodes of its own.
static std::vector<HistoryEntry> SplitDeclarations(const std::vector<HistoryEntry>& entries) {
  std::vector<HistoryEntry> split;
  for (const HistoryEntry& entry : entries) {
    for (const std::string_view item : scan::ItemsFromEnd(entry.text, ";")) {
      split.push_back(entry);
      split.back().text = item;
    }
  }
  return split;
}

// One of several statements of a line, as it reads at its place.
static ConvertedLine ReadStatement(const HistoryEntry& entry, const Node* owner, int language) {
  ConvertedLine line{.text = entry.text, .state = entry.state};
  line.state.opensBlock = false;
  const bool isWhole = !entry.source.empty();
  const bool isSource = isWhole || ReadsAsSource(entry.text, language) || entry.state.Kind() == nkOut;
  const std::string& source = isWhole ? entry.source : entry.text;
  if (!isSource || source.empty() || Contains(source, " // ")) return line;
  if (IsClassNode(owner)) line.state.isCall = false;
  line = ConvertLine(source, line.state,
                     {.language = language,
                      .parentName = owner->rec.name,
                      .parentHead = GetNodeHeadText(owner),
                      .parentIsClass = IsClassNode(owner)});
  if (!isWhole) line.statement.clear();
  return line;
}

static EnteredItem ItemOf(const ConvertedLine& line, bool commaSeparates = true) {
  return {.text = std::string(TrimRight(line.text)),
          .choice = {line.state.Kind(), line.state.signs, line.state.isCall, true, commaSeparates},
          .parameters = line.parameters,
          .statement = line.statement};
}

static Node* EnterWithText(Place place, Node* anchor, const EnteredItem& item, const std::vector<HistoryEntry>& rest) {
  Node* const node = EnterItem(place, anchor, item);
  std::string text;
  for (const HistoryEntry& entry : std::views::reverse(rest)) text += " " + entry.text;
  if (!text.empty()) CreateNode(Place::After, node, "_text ()", std::string(kHeadBodySeparator) + text.substr(1));
  return node;
}

static Node* EnterWithRest(Place place, Node* anchor, const EnteredItem& item, const std::vector<HistoryEntry>& left,
                           bool opensBlock, int depth = 1) {
  constexpr int kDeepest = 100;  // blocks in blocks of one line: whoever typed them had no nodes in mind
  const bool isStyle = IsStyleSheetLanguage(GetNodeLanguage(anchor));
  const std::vector<HistoryEntry> declarations = isStyle ? SplitDeclarations(left) : std::vector<HistoryEntry>();
  const std::vector<HistoryEntry>& rest = isStyle ? declarations : left;
  if (depth > kDeepest) return EnterWithText(place, anchor, item, rest);
  Node* node = EnterItem(place, anchor, item);
  // The dialog's box for classes and methods says that they have no word for their access.
  if (!item.statement.empty()) KeepDeclaredWords(node, item.statement);
  Node* last = node;
  // "p = new Foo(a)" ends with its target, as "x = f(a)" does.
  const bool isNew = item.choice.kind == nkClass && item.choice.isCall && !opensBlock && !rest.empty();
  const bool isOperand = (item.choice.signs & nsTrans) && item.choice.kind != nkOut;  // "transient int x" is none
  bool isStatement = !isNew && !isOperand;
  bool isBehind = false;  // the block has ended
  for (size_t at = rest.size(); at-- > 0;) {
    const HistoryEntry& entry = rest[at];
    // A parameter stands below its function already.
    if (entry.isPartOfNext || entry.state.Has(nsArgument) || entry.state.Has(nsTemplate)) continue;
    const int language = GetNodeLanguage(node, true);
    const bool isInside = isStatement && opensBlock && !entry.standsBehind && !ContinuesOther(entry, node);
    Node* const block = isInside ? InnerBlock(node, entry) : node;
    Node* const owner = isInside ? block : last->Parent();
    const ConvertedLine next = ReadStatement(entry, owner, language);
    if (DescribeVariable(last, next.text, next.state.signs)) continue;
    if (isStatement && opensBlock && !isInside && !std::exchange(isBehind, true)) last = node;
    last = EnterWithRest(isInside ? Place::LastChild : Place::After, isInside ? block : last, ItemOf(next),
                         next.entries, next.state.opensBlock, depth + 1);
    if (!isStatement) {
      node = last;
      isStatement = !next.state.Has(nsTrans);
    }
  }
  TakeTemplateParameters(node);
  node->expanded = node->HasChildren();
  return node;
}

EnteredLine EnterLine(LinePlace at, const EnteredItem& item, const ConvertedLine& line) {
  Node* const next = at.place == Place::Before  ? at.anchor
                     : at.place == Place::After ? at.anchor->NextSibling()
                                                : nullptr;
  Node* const node = EnterWithRest(at.place, at.anchor, item, line.entries, line.state.opensBlock);
  return {node, next ? next->PrevSibling() : node->Parent()->LastChild(), line.state.opensBlock};
}

EnteredLine EnterLine(LinePlace at, const ConvertedLine& line) {
  const bool separates = !IsStyleSheetLanguage(GetNodeLanguage(at.anchor, at.IsBelow()));
  return EnterLine(at, ItemOf(line, separates), line);
}
