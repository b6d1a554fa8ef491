#include "entry/enter_item.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <utility>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/as_typed.h"
#include "entry/conversion/convert_line.h"
#include "entry/conversion/scan.h"
#include "entry/conversion/source_line.h"
#include "entry/item_dialog.h"
#include "entry/node_titles.h"
#include "entry/typed_calls.h"
#include "entry/typed_item.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/title.h"
#include "settings/option.h"
#include "srcgen/driver.h"

namespace {

Node* CreateTemplateParameter(Place place, Node* anchor, const ConvertedLine& declaration) {
  const NodeLine line = SplitNodeLine(declaration.text);
  return CreateNode(place, anchor,
                    line.title + std::string(NodeKindSuffixes[nkIn]) + GetItemDlgSignSuffix(declaration.state.signs),
                    line.text);
}

// What was typed before "class Stack" belongs to it.
void TakeTemplateParameters(Node* node) {
  if (IsLeafNode(node) || !IsCppLanguage(GetNodeLanguage(node)) || !HoldsDeclarations(node->Parent())) return;
  std::vector<Node*> parameters;
  Node* each = node->PrevSibling();
  for (; each && IsTemplateLeafNode(each); each = each->PrevSibling()) parameters.insert(parameters.begin(), each);
  if (!each && IsClassNode(node->Parent())) return;  // those of the class around it
  if (!parameters.empty()) MoveNodes(parameters, Place::FirstChild, node);
}

// The child that was made of a parameter's name gets its type, its value and its signs.
void DescribeParameter(Node* function, const HistoryEntry& parameter, int language) {
  const bool isTemplate = parameter.state.Has(nsTemplate);
  const std::string_view text =
      std::string_view(parameter.text).substr(isTemplate ? SplitAt(parameter.text, " ").before.size() + 1 : 0);
  const ConvertedLine declaration = ConvertLine(text, parameter.state, {.language = language});
  NodeLine line = SplitNodeLine(declaration.text);
  std::string name = line.title;
  if (const size_t colon = text.find(':'); IsPythonLanguage(language) && colon != text.npos) {  // "b: int = 2"
    const TextPair value = SplitAt(text, " = ");
    name = TrimRight(text.substr(0, colon));
    line = {std::string(value.before), value.found ? "  " + std::string(value.after) : ""};
  }
  if (const size_t colon = text.find(':'); IsRubyLanguage(language) && colon != text.npos) {  // "c: 5"
    name = text.substr(0, colon);
    line = {std::string(text), ""};
  }
  if (IsJavaScriptLanguage(language) && Contains("{[", text.substr(0, 1))) {  // "{ a, b = 2 } = {}"
    const size_t end = std::min(scan::FindClosing(text, 0), text.size() - 1) + 1;
    const std::string value = scan::Tail(text, end);
    name = text.substr(0, end);
    line = {name, value.starts_with('=') ? "  " + scan::Tail(value, 1) : ""};
  }
  if (const TextPair value = SplitAt(line.title, " = "); value.found && !Contains(line.text, "  ")) {  // "b = None"
    line.text.append("  ").append(value.after);
    name = line.title = std::string(value.before);
  }
  for (Node* child = function->FirstChild(); child; child = child->NextSibling()) {
    const std::string_view declared =
        std::string_view(child->rec.name)
            .substr(std::min(child->rec.name.find_first_not_of("*&"), child->rec.name.size()));
    if (declared != name || !child->text.empty()) continue;
    SetNodeText(child, line.text);
    SetNodeTitle(child, line.title + std::string(NodeKindSuffixes[child->rec.kind]) +
                            GetItemDlgSignSuffix(declaration.state.signs | (isTemplate ? 0 : child->rec.signs)));
    return;
  }
  if (!isTemplate) return;
  // A class lists no parameters by itself.
  CreateTemplateParameter(Place::FirstChild, function, declaration);
}

// These stand beside the statement that they go on with.
constexpr KeywordSet kContinuations{kwElse, kwElseIf, kwCatch, kwFinally, kwExcept, kwRescue, kwEnsure};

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

// "*p" and "a[3]" name "p" and "a".
std::string_view DeclaredName(std::string_view name) {
  name.remove_prefix(std::min(name.find_first_not_of("*&"), name.size()));
  return name.substr(0, name.find('['));
}

// "int a, b = 2" made both variables, and so did "enum { A, B = 2 }"; here the second one gets its value.
bool DescribeVariable(Node* last, std::string_view text, uint32_t signs) {
  NodeLine line = SplitNodeLine(text);
  if (const TextPair value = SplitAt(line.title, " = "); value.found && !Contains(line.text, "  ")) {
    line.text.append("  ").append(value.after);
    line.title = std::string(value.before);
  }
  const bool isEnum = last && last->Parent() && last->Parent()->text.starts_with("enum");
  for (Node* node = last; node && IsOutNode(node); node = node->PrevSibling()) {
    if (DeclaredName(node->rec.name) != line.title || !line.text.starts_with(node->text)) continue;
    if (node->text.empty() && !isEnum) continue;
    SetNodeTitle(node,
                 line.title + std::string(NodeKindSuffixes[nkOut]) + GetItemDlgSignSuffix(node->rec.signs | signs));
    SetNodeText(node, line.text);
    return true;
  }
  return false;
}

// The bases of a C++ class as they were typed: "public A, private B<int>", and those of a Python class with options.
void KeepBases(Node* node, std::string_view statement) {
  if (const size_t open = statement.find('('); IsClassNode(node) && IsPythonLanguage(GetNodeLanguage(node)) &&
                                               open != scan::npos && Contains(statement.substr(open), "=")) {
    while (IsClassNode(node->FirstChild())) EraseNode(node->FirstChild());
    const size_t close = std::min(scan::FindClosing(statement, open), statement.size());
    return SetNodeHead(node, "  " + std::string(statement.substr(open + 1, close - open - 1)));
  }
  if (!IsClassNode(node) || option::TreatChildAsSuperClass) return;
  if (const size_t where = statement.find(" where "); GetNodeLanguage(node) == kCS && where != statement.npos) {
    const size_t colon = statement.find(" : "), gap = node->text.find("  ");
    const std::string bases = scan::Tail(statement, colon < where ? colon + 3 : where);
    return SetNodeHead(node, node->text.substr(0, gap) + "  " + bases);
  }
  if (!IsCppLanguage(GetNodeLanguage(node))) return;
  if (node->text.starts_with("enum")) return;
  const size_t colon = scan::FindTopLevel(":", statement), gap = node->text.find("  ");
  if (colon == scan::npos || gap == std::string::npos || statement.substr(colon).starts_with("::")) return;
  const std::string bases = scan::Tail(statement, colon + 1);
  const bool hasAccess = std::ranges::any_of(std::array{"public ", "protected ", "private ", "virtual "},
                                             [&](std::string_view word) { return bases.starts_with(word); });
  const bool isStruct = node->text.starts_with("struct");
  SetNodeHead(node, node->text.substr(0, gap) + "  " + (hasAccess ? "" : isStruct ? "public " : "private ") + bases);
}

// "print x" is a call there.
constexpr LanguageSet kCallsKeywords = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;

bool IsStatement(const TypedItem& item, const NodeLine& line, int language) {
  if (IsMarkupLanguage(language)) return false;  // the attribute "for"
  if (line.text == "enum" || line.text == "struct" || line.text == "union") return false;
  return item.directiveLine || IsKeyword(line.title, language) ||
         (language == kSpecC && (line.title.starts_with("interrupt ") || line.title.starts_with("trap ")));
}

}  // namespace

Node* EnterItem(Place place, Node* anchor, const EnteredItem& entered) {
  const int language = GetNodeLanguage(anchor, place == Place::LastChild || place == Place::FirstChild);
  ItemChoice choice = entered.choice;
  if (const bool isHead = entered.text.starts_with("//");
      choice.isConverted && !IsTextLanguage(language) && (isHead || entered.text.starts_with(" %%"))) {
    const std::string text = " %% " + std::string(Trim(std::string_view(entered.text).substr(isHead ? 2 : 3)));
    if (!entered.mayReplace) return CreateNode(anchor->Parent() ? place : Place::LastChild, anchor, "_ ()", text);
    SetNodeTitle(anchor, "_ ()");
    SetNodeText(anchor, text);
    return anchor;
  }
  constexpr std::string_view kText = "_text %% ";
  if (choice.isConverted && entered.text.starts_with(kText) && !entered.mayReplace) {  // whatever it holds
    return CreateNode(anchor->Parent() ? place : Place::LastChild, anchor, "_text ()",
                      std::string(kHeadBodySeparator) + entered.text.substr(kText.size()));
  }
  const Node* owner = place == Place::LastChild || place == Place::FirstChild ? anchor : anchor->Parent();
  if (IsJavaScriptLanguage(language) && choice.isConverted && HoldsList(owner) && IsElementOfList(entered.text) &&
      !entered.mayReplace) {
    return CreateNode(place, anchor, entered.text + std::string(NodeKindSuffixes[choice.kind]));
  }
  if (IsStyleSheetLanguage(language) && choice.isConverted && !choice.IsLeaf() && !entered.mayReplace) {
    const NodeLine rule = SplitNodeLine(entered.text);  // "h1, h2" and "input[type=text]" are selectors
    return CreateNode(anchor->Parent() ? place : Place::LastChild, anchor, rule.title + " ()", rule.text);
  }
  if (choice.isConverted && choice.IsLeaf() && (choice.signs & nsTemplate) && !entered.parameters.empty()) {
    Node* last = nullptr;  // "template <class K, class V>" on a line of its own
    for (const HistoryEntry& parameter : std::views::reverse(entered.parameters)) {
      const ConvertedLine line =
          ConvertLine(SplitAt(parameter.text, " ").after, parameter.state, {.language = language});
      last = CreateTemplateParameter(last ? Place::After : place, last ? last : anchor, line);
    }
    return last;
  }
  // An enumeration has names alone, except in Java.
  if (choice.kind == nkFunc && owner && !IsJavaLanguage(language) &&
      (owner->text.starts_with("enum") || owner->text.starts_with("typedef enum"))) {
    choice.kind = nkOut;
  }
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

// Some words of a Java class or method have no sign that writes them: they stay in its text.
static void KeepAccess(Node* node, std::string_view statement) {
  const int language = GetNodeLanguage(node);
  if (!IsJavaLanguage(language) && !IsPhpLanguage(language)) return;
  const std::string head = " " + std::string(statement.substr(0, statement.find('(')));
  uint32_t signs = node->rec.signs & ~uint32_t{nsPublic};
  if (Contains(head, " public ")) signs |= nsPublic;
  const bool isMethod = IsFuncOrVirtualNode(node) && !IsConstructorNode(node) && Contains(statement, "(");
  const std::string_view word = IsClassNode(node) && Contains(head, " final ") ? "final"
                                : isMethod && Contains(head, " protected ")    ? "protected"
                                                                               : "";
  if (IsJavaLanguage(language) && !word.empty()) {
    const std::string text = GetNodeHeadText(node);
    SetNodeHead(node, std::string(word) + (isMethod ? " " : "") + (isMethod && text.empty() ? "void" : text));
    signs &= ~uint32_t{nsProtected | nsFinal};
  }
  if (signs != node->rec.signs) SetNodeSigns(node, GetItemDlgSignSuffix(signs));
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

// "new Foo(a);" before another statement would be what that one is given.
static void StandAlone(Node* node) {
  constexpr LanguageSet kCreates = IsCppFamilyLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage;
  if (!node || !IsClassNode(node) || !kCreates(GetNodeLanguage(node)) || HoldsDeclarations(node->Parent())) return;
  std::string text(Trim(GenerateRangeToText(DocumentOf(node), node, node)));
  if (!text.starts_with("new ") || !text.ends_with(';') || Contains(text, "\n")) return;
  text.pop_back();
  while (node->HasChildren()) EraseNode(node->FirstChild());
  SetNodeTitle(node, "new ()");
  SetNodeHead(node, text.substr(4));
}

// Blocks in blocks of one line: whoever typed them had no nodes in mind.
static int blocksOfLine = 0;

Node* EnterLine(Place place, Node* anchor, const EnteredItem& item, const std::vector<HistoryEntry>& left,
                bool opensBlock) {
  constexpr int kDeepest = 100;
  struct Depth {
    Depth() { ++blocksOfLine; }
    ~Depth() { --blocksOfLine; }
  } const depth;
  const bool isStyle = IsStyleSheetLanguage(GetNodeLanguage(anchor));
  const std::vector<HistoryEntry> declarations = isStyle ? SplitDeclarations(left) : std::vector<HistoryEntry>();
  const std::vector<HistoryEntry>& rest = isStyle ? declarations : left;
  if (blocksOfLine > kDeepest) {
    Node* node = EnterItem(place, anchor, item);
    std::string text;
    for (const HistoryEntry& entry : std::views::reverse(rest)) text += " " + entry.text;
    if (!text.empty()) CreateNode(Place::After, node, "_text ()", std::string(kHeadBodySeparator) + text.substr(1));
    return node;
  }
  const bool isBelow = place == Place::LastChild || !anchor->Parent();
  Node* const before = isBelow ? anchor->LastChild() : place == Place::Before ? anchor->PrevSibling() : anchor;
  if (!item.statement.empty() && !IsTextLanguage(DocumentOf(anchor).language)) StandAlone(before);
  Node* node = EnterItem(place, anchor, item);
  // The dialog's box for classes and methods says that they have no word for their access.
  if (!item.statement.empty() && !IsLeafNode(node)) KeepAccess(node, item.statement);
  const bool isSharpType = IsClassNode(node) && GetNodeLanguage(node) == kCS &&
                           (node->text.starts_with("enum") || node->text.starts_with("struct"));
  if (isSharpType && item.statement.starts_with("public ")) {  // classes are public without it
    SetNodeSigns(node, GetItemDlgSignSuffix(node->rec.signs | nsPublic));
  }
  if (!item.statement.empty()) KeepBases(node, item.statement);
  Node* last = node;
  // "p = new Foo(a)" ends with its target, as "x = f(a)" does.
  const bool isNew = item.choice.kind == nkClass && item.choice.isCall && !opensBlock && !rest.empty();
  const bool isOperand = (item.choice.signs & nsTrans) && item.choice.kind != nkOut;  // "transient int x" is none
  bool isStatement = !isNew && !isOperand;
  bool isBehind = false;  // the block has ended
  const bool isInNote = IsTextLanguage(DocumentOf(node).language);
  bool isCompared =
      isInNote || item.statement.empty() || (item.mayReplace && anchor->HasChildren()) || IsTemplateLeafNode(node);
  const auto compare = [&] {
    if (isCompared || !isStatement) return;
    isCompared = true;
    // What the statement's value needs stands before its node.
    Node* const first = last == before ? before : before ? before->NextSibling() : node->Parent()->FirstChild();
    if (Node* plain = ReplaceUnlessAsTyped(first, last, item.statement, opensBlock)) node = last = plain;
  };
  for (size_t at = rest.size(); at-- > 0;) {
    HistoryEntry entry = rest[at];
    // A parameter stands below its function already.
    if (entry.isPartOfNext || entry.state.Has(nsArgument) || entry.state.Has(nsTemplate)) continue;
    if (opensBlock || !entry.source.empty()) compare();
    const int language = GetNodeLanguage(node, true);
    const bool isInside = isStatement && opensBlock && !entry.standsBehind && !ContinuesOther(entry, node);
    Node* const block = isInside ? InnerBlock(node, entry) : node;
    Node* const owner = isInside ? block : last->Parent();
    std::vector<HistoryEntry> more;
    bool opensInner = false;
    std::string statement;
    std::vector<HistoryEntry> parameters;
    const std::string source = !entry.source.empty()                                                ? entry.source
                               : ReadsAsSource(entry.text, language) || entry.state.Kind() == nkOut ? entry.text
                                                                                                    : "";
    if (!source.empty() && !Contains(source, " // ")) {
      if (IsClassNode(owner)) entry.state.isCall = false;
      ConvertedLine line = ConvertLine(source, entry.state,
                                       {.language = language,
                                        .parentName = owner->rec.name,
                                        .parentHead = GetNodeHeadText(owner),
                                        .parentIsClass = IsClassNode(owner)});
      entry = {std::move(line.text), line.state};
      more = std::move(line.entries);
      parameters = std::move(line.parameters);
      opensInner = line.state.opensBlock;
      if (!rest[at].source.empty()) statement = std::move(line.statement);
    }
    if (DescribeVariable(last, entry.text, entry.state.signs)) continue;
    const EnteredItem next{.text = entry.text,
                           .choice = {entry.state.Kind(), entry.state.signs, entry.state.isCall, true},
                           .parameters = parameters,
                           .statement = statement};
    if (isStatement && opensBlock && !isInside && !std::exchange(isBehind, true)) last = node;
    last = EnterLine(isInside ? Place::LastChild : Place::After, isInside ? block : last, next, more, opensInner);
    if (!isStatement) {
      node = last;
      isStatement = !(entry.state.signs & nsTrans);
    }
  }
  compare();
  TakeTemplateParameters(node);
  node->expanded = node->HasChildren();
  return node;
}
