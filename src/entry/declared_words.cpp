#include "entry/declared_words.h"

#include <algorithm>
#include <array>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/conversion/convert_line.h"
#include "entry/conversion/scan.h"
#include "entry/line_place.h"
#include "entry/node_titles.h"
#include "entry/written_rows.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/title.h"
#include "settings/option.h"

Node* CreateTemplateParameter(Place place, Node* anchor, const ConvertedLine& declaration) {
  const NodeLine line = SplitNodeLine(declaration.text);
  return CreateNode(place, anchor,
                    line.title + std::string(NodeKindSuffixes[nkIn]) + GetItemDlgSignSuffix(declaration.state.signs),
                    line.text);
}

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

void TakeTemplateParameters(Node* node) {
  if (IsLeafNode(node) || !IsCppLanguage(GetNodeLanguage(node)) || !HoldsDeclarations(node->Parent())) return;
  std::vector<Node*> parameters;
  Node* each = node->PrevSibling();
  for (; each && IsTemplateLeafNode(each); each = each->PrevSibling()) parameters.insert(parameters.begin(), each);
  if (!each && IsClassNode(node->Parent())) return;  // those of the class around it
  if (!parameters.empty()) MoveNodes(parameters, Place::FirstChild, node);
}

namespace {

// "*p" and "a[3]" name "p" and "a".
std::string_view DeclaredName(std::string_view name) {
  name.remove_prefix(std::min(name.find_first_not_of("*&"), name.size()));
  return name.substr(0, name.find('['));
}

}  // namespace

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

namespace {

bool IsModifier(const std::string& word) {
  return HasWord(
      " abstract default final internal native non-sealed partial private protected public sealed static strictfp "
      "synchronized ",
      word);
}
std::vector<std::string> ModifiersOf(std::string_view statement) {
  const std::vector<std::string> words = Split(statement, " ");
  return {words.begin(), std::ranges::find_if_not(words, IsModifier)};
}
bool HasOneOf(const std::vector<std::string>& words, std::string_view wanted) {
  return std::ranges::any_of(words, [&](const std::string& word) { return HasWord(wanted, word); });
}

// They stay in the text, before the type and the bases, and need no signs.
void KeepModifiers(Node* node, const std::vector<std::string>& words) {
  std::vector<std::string> type = Split(GetNodeHeadText(node), " ");
  type.erase(type.begin(), std::ranges::find_if_not(type, IsModifier));
  std::string text = Join(type, " ");
  if (text.empty() && !IsClassNode(node)) text = "void";
  SetNodeHead(node, Join(words, " ") + (text.empty() || text.starts_with("  ") ? "" : " ") + text);
  constexpr uint32_t kWritten = nsSync | nsPrivate | nsProtected | nsFinal | nsStatic | nsNative | nsPublic;
  SetNodeSigns(node, GetItemDlgSignSuffix(node->rec.signs & ~kWritten));
}

// Where no sign writes one of the words before a Java class or method: "public final", "protected static int".
void KeepAccess(Node* node, std::string_view statement) {
  if (!IsJavaLanguage(GetNodeLanguage(node)) || IsConstructorNode(node)) return;
  const std::vector<std::string> words = ModifiersOf(statement);
  const bool isClass = IsClassNode(node);
  if (HasOneOf(words, isClass ? " abstract final non-sealed sealed strictfp " : " default protected strictfp "))
    KeepModifiers(node, words);
}

// In C# many types and methods are public without a sign.
void KeepPublic(Node* node, std::string_view statement) {
  if (IsLeafNode(node) || GetNodeLanguage(node) != kCS) return;
  const bool saysAccess = HasOneOf(Split(statement, " "), " internal private protected public ");
  const bool isPublic = TrimLeft(WrittenBy(node, node)).starts_with("public ");
  if (!isPublic && statement.starts_with("public ")) {
    SetNodeSigns(node, GetItemDlgSignSuffix(node->rec.signs | nsPublic));
  } else if (isPublic && !saysAccess) {  // nothing is private and public
    const uint32_t none = IsClassNode(node) ? nsPrivate : nsPrivate | nsPublic;
    SetNodeSigns(node, GetItemDlgSignSuffix(node->rec.signs | none));
  }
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
  SetNodeHead(node, node->text.substr(0, gap) + "  " + (!hasAccess && isStruct ? ": " : "") + bases);
}

}  // namespace

// The sign for "inline" declares the function first and defines it behind all others.
static void KeepInline(Node* node, std::string_view statement) {
  if (!IsFuncNode(node) || !IsArgumentNode(node) || !IsCOrCppLanguage(GetNodeLanguage(node))) return;
  if (!statement.starts_with("inline ") && !Contains(statement, " inline ")) return;
  SetNodeSigns(node, GetItemDlgSignSuffix(node->rec.signs & ~uint32_t{nsArgument}));
  SetNodeHead(node, "inline " + GetNodeHeadText(node));
}

void KeepDeclaredWords(Node* node, std::string_view statement) {
  KeepInline(node, statement);
  if (!IsLeafNode(node)) KeepAccess(node, statement);
  KeepPublic(node, statement);
  KeepBases(node, statement);
}
