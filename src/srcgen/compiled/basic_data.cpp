// Data nodes in Basic: Dim, Set and assignments, and the parameters of procedures.
#include <algorithm>
#include <cctype>

#include "base/text.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "settings/option.h"
#include "srcgen/compiled/basic_generator.h"
#include "srcgen/data_statements.h"
#include "srcgen/operands.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// "(3)  Integer" is a bound and a type, "(3)    5" an index and a value.
DataHead SplitBasicHead(const Node* node, int language) {
  DataHead head{{}, SourceHead(node)};
  if (head.text.size() > 1 && (head.text[0] == '=' || StartsWithCompoundOperator(head.text))) {
    head.text.insert(0, "  ");
  } else if (IsAttachedToken(head.text, false, language)) {
    const TypeAndName parts = SplitAtDoubleSpace(head.text);
    head = {parts.head, parts.tail};
  }
  return head;
}

// "n = n * (a + 1)" for "*= a + 1".
std::string Update(const std::string& name, std::string_view value, std::string_view pad = " ") {
  const std::string rest(Trim(value.substr(2)));
  const bool isJoined = value[0] != '+' && value[0] != '&' && rest.find_first_of(" +-*/") != npos;
  const std::string operand = isJoined && !IsWholeParenthesized(rest) ? "(" + rest + ")" : rest;
  return name + std::string(pad) + "= " + name + " " + value[0] + " " + operand;
}

std::string MakeInOutStatement(GenerationRun& run, Node* node, const std::string& name, bool isInline) {
  const std::string text = MakeUpdate(run, node, name, SplitDataHead(node), isInline);
  if (text.ends_with("++") || text.ends_with("--")) {
    const std::string target = text.substr(0, text.size() - 2), step = std::string(1, text.back()) + "= 1";
    const bool isOperator = Contains(SourceHead(node), text.substr(target.size()));
    return isOperator && !option::ConvertLang ? target + " " + step : Update(target, step);
  }
  const size_t at = std::min(PosCompoundAssign(text), text.find("\\="));
  if (!option::ConvertLang || at == npos || !Contains("+-*/&^\\", text.substr(at, 1))) return text;
  const std::string target(TrimRight(std::string_view(text).substr(0, at)));
  return Update(target, std::string_view(text).substr(at), PadAfter(run, node, target, isInline));
}

// "[5]" behind a type, and the parentheses of "dim(5)", are bounds of the name.
void MoveBounds(std::string& type, std::string& suffix, const std::string& size) {
  const std::string lowered = LowerCase(type);
  const bool isDim = (lowered.starts_with("dim(") || lowered.starts_with("redim(")) && type.ends_with(')');
  const size_t open = isDim ? type.find('(') : PosCharOutsideQuotes('[', type);
  if (open != npos && (isDim || type.ends_with(']'))) {
    const std::string bounds = type.substr(open + 1, type.size() - open - 2);
    suffix = "(" + (bounds.empty() ? size : bounds) + ")";
    type.resize(open);
  } else if (type.ends_with("()")) {
    suffix = "(" + size + ")";
    type.resize(type.size() - 2);
  }
  if (EqualsNoCase(type, "dim") || EqualsNoCase(type, "redim")) type.clear();
}

// "Integer", "dim(3)", but no value like "5" or "New Point".
bool NamesType(std::string_view text) {
  const auto isPart = [](unsigned char c) {
    return std::isalnum(c) || std::string_view("_.()[]").find(static_cast<char>(c)) != npos;
  };
  return !text.empty() && std::isalpha(static_cast<unsigned char>(text[0])) && std::ranges::all_of(Trim(text), isPart);
}

std::string MakeOutStatement(GenerationRun& run, Node* node, const std::string& name, bool isInline) {
  DataHead head = SplitBasicHead(node, run.language);
  const bool isFilled = run.generator->ConvertArrayBrackets(run, node, head.suffix);
  Node* owner = isFilled ? node->Prev() : node;
  TypeAndName parts = SplitAtDoubleSpace(head.text);
  if (IsVbScriptLanguage(run.language) && !parts.found && !NamesType(parts.head)) std::swap(parts.head, parts.tail);
  std::string type(Trim(parts.head));
  std::string value = TranslateExpression(run, parts.tail, owner);
  if (value.starts_with('=')) value = TrimLeft(std::string_view(value).substr(1));

  const std::string modifiers = run.generator->GetMemberModifiers(run, node);
  const auto assigned = [&](std::string text) {
    if (value.empty()) return text;
    const std::string pad = PadAfter(run, node, text, isInline);
    return text + pad + (StartsWithCompoundOperator(value) ? "" : "= ") + value;
  };
  const std::string lowered = LowerCase(type);
  if (lowered == "var") return assigned(modifiers + name + head.suffix);
  if (lowered == "redim" || lowered == "redim preserve") {
    const std::string text = (lowered == "redim" ? "Redim " : "Redim Preserve ") + name + head.suffix;
    return value.starts_with('(') ? text + value : assigned(text);
  }
  const bool hasRange = Contains(LowerCase(head.suffix), " to ");
  const bool isLocal = !isInline && modifiers.empty() && !IsSyncNode(node) && !IsClassNode(MemberOwner(node));
  if (type.empty() && value.empty() && isLocal && NamesType(name) && !Contains(name, ".")) {
    return "Dim " + name + head.suffix;  // nothing else could be meant
  }
  if (type.empty() && !hasRange) return assigned((IsSyncNode(node) ? "Set " : "") + modifiers + name + head.suffix);

  const Node* parent = MemberOwner(node);
  const bool isField = IsClassNode(parent) && EqualsNoCase(Trim(SourceHead(parent)), "type");
  std::string word = !modifiers.empty() || isField || isInline ? modifiers : "Dim ";
  if (Contains(lowered, "redim") && modifiers.empty()) word = "Redim ";
  const bool takesSize = type.ends_with("[]") || type.ends_with("()");
  const bool hasSize = takesSize && !value.empty() && IsInNode(GetPrevCodeSibling(node));
  if (constexpr std::string_view kEvents = "withevents "; lowered.starts_with(kEvents)) {
    word += "WithEvents ";
    type.erase(0, kEvents.size());
  }
  MoveBounds(type, head.suffix, hasSize ? value : "");
  if (hasSize) value.clear();

  std::string text = word + name + head.suffix;
  if (IsVbScriptLanguage(run.language)) {  // declares names alone
    if (value.empty() || !modifiers.empty()) return assigned(text);
    return isInline ? assigned(name) : text + "\n" + assigned(name);
  }
  if (value.starts_with('(')) text += std::exchange(value, {});
  if (!type.empty()) text += PadAfter(run, node, text, isInline) + "As " + MapBasicType(type);
  return value.empty() ? text : text + " = " + value;
}

// An in node that the statement behind it takes writes nothing itself.
bool IsTaken(Node* node) {
  if (ConsumedByFollower(node)) return true;
  const Node* next = GetNextCodeSibling(node);
  if (!next) return false;
  const std::string head = SourceHead(next);
  const Node* second = GetNextCodeSibling(next);
  return head.starts_with("()") || IsWholeParenthesized(head) ||
         (second && IsLeafNode(second) && SourceHead(second).starts_with("()"));
}

}  // namespace

std::string MapBasicType(std::string_view type) {
  if (type.ends_with("()")) return MapBasicType(type.substr(0, type.size() - 2)) + "()";
  constexpr std::pair<std::string_view, std::string_view> kTypes[] = {
      {"bool", "Boolean"}, {"float", "Single"}, {"int", "Integer"}, {"long", "Long"}, {"string", "String"}};
  for (const auto& [name, mapped] : kTypes) {
    if (type == name) return std::string(mapped);
  }
  return std::string(type);
}

std::string BasicGenerator::MakeDataStatement(GenerationRun& run, Node* node, DataUse use) const {
  if (IsInterfaceNode(node) || IsTemplateNode(node)) return {};
  const bool isInline = use == DataUse::Inline;
  const std::string& name = node->rec.name;
  if (IsOutNode(node) || use == DataUse::Declaration) return MakeOutStatement(run, node, name, isInline);
  const bool isPart = HasArgumentOrTemplateSign(node);
  if (IsInNode(node)) {
    if (!isPart && IsTaken(node)) return {};
    DataHead head = SplitBasicHead(node, run.language);
    ConvertArrayBrackets(run, node, head.suffix);
    const TypeAndName parts = SplitTypeAndName(head.text, false, isInline, run.language);
    return JoinWords(parts.head, name) + head.suffix + parts.tail;
  }
  if (IsTransNode(node) && IsTaken(node)) return {};
  return MakeInOutStatement(run, node, name, isInline);
}

std::string BasicGenerator::MakeTypeDeclaration(GenerationRun& run, Node* node, bool terminated) const {
  if (terminated && IsObjectForFollower(node)) return {};
  const std::string text = Generator::MakeTypeDeclaration(run, node, false);
  return "New " + (text.ends_with("()") ? text.substr(4, text.size() - 6) : text.substr(4));
}

std::string BasicGenerator::MakeOperandText(GenerationRun& run, Node* node) const {
  Node* operand = GetPrevCodeSibling(node);
  if (IsPlainInNode(operand) && !IsSyncNode(operand)) {
    std::string head = SourceHead(operand);
    if (head.starts_with("()") && ConvertArrayBrackets(run, operand, head)) return operand->rec.name + head;
    if (IsWholeParenthesized(head)) return operand->rec.name + head;
  }
  return Generator::MakeOperandText(run, node);
}

bool BasicGenerator::ConvertArrayBrackets(GenerationRun& run, Node* node, std::string& text) const {
  const size_t open = text.find("()");
  if (open == npos) return false;
  text.insert(open + 1, MakeOperandText(run, node));
  return true;
}

std::string BasicGenerator::MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments,
                                             ArgumentUse use) const {
  std::vector<std::string> entries;
  for (Node* argument : arguments) {
    if (use == ArgumentUse::Values) {
      entries.push_back(MakeDataStatement(run, argument, DataUse::Inline));
      continue;
    }
    const TypeAndName head = SplitAtDoubleSpace(SourceHead(argument));  // "Integer  5"
    const std::string_view value = Trim(head.tail);
    std::string type = IsVbScriptLanguage(run.language) ? "" : MapBasicType(Trim(head.head));
    if (type.empty() && HasSpareSign(argument) && !IsInScriptBlock(argument) && !IsVbScriptLanguage(run.language))
      type = "Variant";
    std::string text = IsFinalNode(argument) && !IsTransNode(argument) ? "ByVal " : "";
    const bool isList = IsPrivateNode(argument) && !type.empty();
    text += (isList ? "ParamArray " : "") + argument->rec.name;
    if (type.ends_with("()"))
      type.resize(type.size() - 2), text += "()";
    else if (isList)
      text += "()";
    if (!type.empty()) text += " As " + type;
    entries.push_back(value.empty() ? text : "Optional " + text + " = " + std::string(value));
  }
  return Join(entries, use == ArgumentUse::Values ? "  " : ", ");
}

std::string BasicGenerator::GetMemberModifiers(GenerationRun&, const Node* node, bool) const {
  std::string words;
  if (IsNativeNode(node)) words += "Global ";
  if (HasPublicSign(node)) words += "Public ";
  if (IsPrivateNode(node)) words += "Private ";
  if (IsProtectedNode(node)) words += "Protected ";
  if (IsConstNode(node)) words += "Const ";
  if (IsStaticNode(node)) words += "Static ";
  return words;
}
