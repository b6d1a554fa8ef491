#include "entry/enter_item.h"

#include <algorithm>
#include <utility>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/text.h"
#include "entry/as_typed.h"
#include "entry/conversion/convert_line.h"
#include "entry/conversion/source_line.h"
#include "entry/node_titles.h"
#include "entry/typed_calls.h"
#include "entry/typed_item.h"
#include "outline/create_node.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/title.h"
#include "settings/option.h"

namespace {

// The child that was made of a parameter's name gets its type, its value and its signs.
void DescribeParameter(Node* function, const HistoryEntry& parameter, int language) {
  const bool isTemplate = parameter.state.Has(nsTemplate);
  const std::string_view text =
      std::string_view(parameter.text).substr(isTemplate ? SplitAt(parameter.text, " ").before.size() + 1 : 0);
  const ConvertedLine declaration = ConvertLine(text, parameter.state, {.language = language});
  const NodeLine line = SplitNodeLine(declaration.text);
  for (Node* child = function->FirstChild(); child; child = child->NextSibling()) {
    const std::string_view name =
        std::string_view(child->rec.name)
            .substr(std::min(child->rec.name.find_first_not_of("*&"), child->rec.name.size()));
    if (name != line.title || !child->text.empty()) continue;
    child->text = line.text;
    SetNodeTitle(child, line.title + std::string(NodeKindSuffixes[child->rec.kind]) +
                            GetItemDlgSignSuffix(declaration.state.signs | (isTemplate ? 0 : child->rec.signs)));
    return;
  }
  if (!isTemplate) return;
  // A class lists no parameters by itself.
  CreateNode(Place::FirstChild, function,
             line.title + std::string(NodeKindSuffixes[nkIn]) + GetItemDlgSignSuffix(declaration.state.signs),
             line.text);
}

// These stand beside the statement that they go on with.
constexpr KeywordSet kContinuations{kwElse, kwElseIf, kwCatch, kwFinally, kwExcept, kwRescue, kwEnsure};

// "int a, b = 2" made both variables; here the second one gets its value.
bool DescribeVariable(Node* last, std::string_view text) {
  const NodeLine line = SplitNodeLine(text);
  for (Node* node = last; node && IsOutNode(node); node = node->PrevSibling()) {
    if (node->rec.name != line.title || !line.text.starts_with(node->text) || node->text.empty()) continue;
    node->text = line.text;
    return true;
  }
  return false;
}

// "print x" is a call there.
constexpr LanguageSet kCallsKeywords = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;

bool IsStatement(const TypedItem& item, const NodeLine& line, int language) {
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
    anchor->text = text;
    return anchor;
  }
  const TypedItem item = NormalizeTypedItemText(entered.text, choice, language);
  NodeLine line = SplitNodeLine(item.text, entered.keptBody);
  if (line.title.starts_with("throws ")) {
    line.title.erase(0, 7);
    choice.kind = nkClass;
    choice.signs |= nsThrows;
  } else if (IsStatement(item, line, language)) {
    choice.isCall = choice.isCall && kCallsKeywords(language);
    if (line.title != "_") choice.kind = nkFunc;
  }
  // Where names keep their sigils, those that the conversion took off come back.
  if (IsPerlLanguage(language) && !option::GenVarRef && choice.isConverted && choice.IsLeaf() &&
      !Contains("$@%&(", line.title.substr(0, 1))) {
    line.title.insert(0, choice.signs & nsPrivate ? "@" : choice.signs & nsProtected ? "%" : "$");
  }
  Node* node = DeconstructTypedCall(anchor, {line.title, line.text, entered.mayReplace, place}, choice);
  if (IsPythonLanguage(language) && choice.isConverted && node->rec.name == "print" && !node->text.empty()) {
    node->text = "(" + node->text + ")";
  }
  for (const HistoryEntry& parameter : entered.parameters) DescribeParameter(node, parameter, language);
  return node;
}

Node* EnterLine(Place place, Node* anchor, const EnteredItem& item, const std::vector<HistoryEntry>& rest,
                bool opensBlock) {
  const bool isBelow = place == Place::LastChild || !anchor->Parent();
  Node* const before = isBelow ? anchor->LastChild() : place == Place::Before ? anchor->PrevSibling() : anchor;
  Node* node = EnterItem(place, anchor, item);
  // The dialog's box for classes and methods says that they have no word for their access.
  if (!item.statement.empty() && !IsLeafNode(node) && IsJavaLanguage(GetNodeLanguage(node))) {
    const bool isPublic = Contains(" " + item.statement.substr(0, item.statement.find('(')), " public ");
    const uint32_t signs = (node->rec.signs & ~uint32_t{nsPublic}) | (isPublic ? uint32_t{nsPublic} : 0);
    if (signs != node->rec.signs) SetNodeSigns(node, GetItemDlgSignSuffix(signs));
  }
  Node* last = node;
  bool isStatement = !(item.choice.signs & nsTrans);
  bool isBehind = false;  // the block has ended
  bool isCompared = item.statement.empty() || (item.mayReplace && anchor->HasChildren());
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
    const bool isInside =
        isStatement && opensBlock && !entry.standsBehind && !kContinuations(ClassifyKeyword(entry.text, language));
    Node* const owner = isInside ? node : last->Parent();
    std::vector<HistoryEntry> more;
    bool opensInner = false;
    std::string statement;
    const std::string source = !entry.source.empty()                                                ? entry.source
                               : ReadsAsSource(entry.text, language) || entry.state.Kind() == nkOut ? entry.text
                                                                                                    : "";
    if (!source.empty() && !Contains(source, " // ")) {
      ConvertedLine line =
          ConvertLine(source, entry.state,
                      {.language = language, .parentName = owner->rec.name, .parentHead = GetNodeHeadText(owner)});
      entry = {std::move(line.text), line.state};
      more = std::move(line.entries);
      opensInner = line.state.opensBlock;
      if (!rest[at].source.empty()) statement = std::move(line.statement);
    }
    if (DescribeVariable(last, entry.text)) continue;
    const EnteredItem next{.text = entry.text,
                           .choice = {entry.state.Kind(), entry.state.signs, entry.state.isCall, true},
                           .statement = statement};
    if (isStatement && opensBlock && !isInside && !std::exchange(isBehind, true)) last = node;
    last = EnterLine(isInside ? Place::LastChild : Place::After, isInside ? node : last, next, more, opensInner);
    if (!isStatement) {
      node = last;
      isStatement = !(entry.state.signs & nsTrans);
    }
  }
  compare();
  node->expanded = node->HasChildren();
  return node;
}
